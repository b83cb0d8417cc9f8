#pragma once

#include "host/oze/IFxInterface.h"

#include <cstdint>

// The home of the ways in which a bend's angle is told to the user.
class IFxBendFactory : public IFxStaticInterface {
public:
  enum EBendAngleRepType : std::int32_t { kDefaultBendAngleRep = 1 };
};
