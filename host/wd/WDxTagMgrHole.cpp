/*
 * Stores a sketch point's number in the record of a hole's face and reads it back.
 */
#include "host/wd/WDxTagMgrHole.h"

#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxRecord.h"

void WDxTagMgrHole::TagHoleFace(TJxFACE const& face, std::uint32_t centre)
{
  WDxRecord::Edit(face, [&](WDxRecord& record) { record.holeCentre = centre; });
}

bool WDxTagMgrHole::GetHoleTag(TJxFACE const& face, WDxHoleTag& tag)
{
  auto const record = WDxRecord::Of(face);
  // 0 means that no centre was noted; the caller's tag then stays unchanged.
  if (!record || record->holeCentre == 0)
    return false;
  tag.centre = record->holeCentre;
  return true;
}
