#pragma once

#include "host/oze/OzeIDed.h"
#include "host/wd/WDxGenTag.h"

#include <vector>

// Lets a feature keep its names when its sketch is exchanged for one whose geometry has other tags.
class WDiSketchTagTable : public OzeIDed {
  OZE_PERSISTENT(WDiSketchTagTable)

public:
  using OzeIDed::OzeIDed;

  void Map(WDxGenTag const& inSketch, WDxGenTag const& inFeature);
  // The table's entry; the same tag without one, or without a table.
  static WDxGenTag Translate(OzeRef<WDiSketchTagTable> const& table, WDxGenTag const& inSketch);

private:
  void Fields(OzeFields& f);

  std::vector<std::pair<WDxGenTag, WDxGenTag>> m_entries;
};
