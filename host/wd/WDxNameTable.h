#pragma once

#include "host/oze/OzeIDed.h"

// The scope in which the names of one part are compared. Names hold their whole content, so the table is an
// identity and needs no entries.
class WDxNameTable : public OzeIDed {
  OZE_PERSISTENT(WDxNameTable)

public:
  using OzeIDed::OzeIDed;
};
