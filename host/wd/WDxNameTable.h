#pragma once

#include "host/oze/OzeIDed.h"

// The scope in which the names of one part are compared. Names hold their whole content, so the table is an
// identity and needs no entries.
class WDxNameTable : public OzeIDed {
  OZE_PERSISTENT(WDxNameTable)

public:
  using OzeIDed::OzeIDed;
};

// Translates the tags of a sketch for a feature that was built on a copy of it. An empty reference, which
// is legal everywhere, translates nothing.
class WDiSketchTagTable : public OzeIDed {
  OZE_PERSISTENT(WDiSketchTagTable)

public:
  using OzeIDed::OzeIDed;
};
