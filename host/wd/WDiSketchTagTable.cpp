#include "host/wd/WDiSketchTagTable.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(WDiSketchTagTable, OzeIDed, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D10000000002}")

void WDiSketchTagTable::Map(WDxGenTag const& inSketch, WDxGenTag const& inFeature)
{
  std::erase_if(m_entries, [&](auto const& entry) { return entry.first == inSketch; });
  m_entries.emplace_back(inSketch, inFeature);
}

WDxGenTag WDiSketchTagTable::Translate(OzeRef<WDiSketchTagTable> const& table, WDxGenTag const& inSketch)
{
  if (table)
    for (auto const& [from, to] : table->m_entries)
      if (from == inSketch)
        return to;
  return inSketch;
}

void WDiSketchTagTable::Fields(OzeFields& f)
{
  f(m_entries);
}
