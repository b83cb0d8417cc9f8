#pragma once

#include "host/gy/units/GYxUnit.h"

// A product of units. The empty product is unitless, and equal to GYxUnitConstant.
class GYxUnitComplex : public GYxUnit {
public:
  GYxUnitComplex() = default;
  GYxUnitComplex(GYxUnit const& unit) : GYxUnit(unit) {}
  GYxUnitComplex(GYxUnit const& first, GYxUnit const& second) : GYxUnit(Product(first, second)) {}

  void Clear() { *this = {}; }
};

void OzeSaveData(GYxUnitComplex const&, OzeStream&);
void OzeLoadData(GYxUnitComplex&, OzeStream&);
