#pragma once

#include "host/oze/OzeIDed.h"

// The root of a document's scene, under which a display hangs its graphics.
class SMxGroupNode : public OzeIDed {
  OZE_PERSISTENT(SMxGroupNode)

public:
  using OzeIDed::OzeIDed;
};
