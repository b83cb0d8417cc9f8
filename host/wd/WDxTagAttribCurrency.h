#pragma once

#include "host/tjx/entities/TJxAttrib.h"

// A handle on the naming record of an entity; empty for an entity without a name. It also points at one of
// the features that the record lists: place 0 is the maker, the modifiers follow.
class WDxTagAttribCurrency : public TJxATTRIB_TJX {
public:
  WDxTagAttribCurrency(TJxATTRIB_TJX const& attribute = {}, std::uint32_t place = 0)
      : TJxATTRIB_TJX(attribute), m_place(place)
  {
  }

  std::uint32_t Place() const { return m_place; }

private:
  std::uint32_t m_place;
};

class WDxNameTagAttribCurrency : public WDxTagAttribCurrency {
public:
  using WDxTagAttribCurrency::WDxTagAttribCurrency;
};
