#include "host/wd/WDxTagMgrPunchToolHole.h"

#include "host/wd/WDxRecord.h"

void WDxTagMgrPunchToolHole::TagPunchToolFace(TJxFACE const& face, std::uint32_t centre)
{
  WDxRecord::Edit(face, [&](WDxRecord& record) { record.punchCentre = centre; });
}

bool WDxTagMgrPunchToolHole::GetPunchToolHoleTag(TJxFACE const& face)
{
  std::uint32_t centre = 0;
  return GetPunchToolHoleTag(face, centre);
}

bool WDxTagMgrPunchToolHole::GetPunchToolHoleTag(TJxFACE const& face, std::uint32_t& centre)
{
  auto const record = WDxRecord::Of(face);
  if (!record || record->punchCentre == 0)
    return false;
  centre = record->punchCentre;
  return true;
}
