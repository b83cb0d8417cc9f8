#include "host/wd/WDxOriginalWalls.h"

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxRecord.h"
#include "host/wd/WDxTagMgrCut.h"

namespace {

// "12[1]/7:face,back(5.0)" is a copy of "7:face,back(5.0)".
std::string KeyOfOriginal(std::string const& key)
{
  std::size_t const patterns = key.rfind('/', key.find(':'));
  return patterns == std::string::npos ? key : key.substr(patterns + 1);
}

// A side that was drawn in a sketch may stand in the air, beyond the rim, and have its copy in the sheet.
// Across bends no side does.
bool MayHaveStoodInTheAir(TJxFACE const& wall)
{
  std::uint32_t first = 0, second = 0;
  return WDxRecord::Of(wall)->tag.Has(WDxGenTag::kLateral) &&
         !WDxCutXBendNameUtil::GetCutXBendRimFaceData(wall, first, second);
}

}  // namespace

void WDxOriginalWalls::Add(TJxBODY const& body)
{
  for (TJxFACE const& face : tjx::get_all_faces(body))
    m_keys.merge(WDxRecord::AllKeysOf(face));
}

bool WDxOriginalWalls::LackOriginalOf(TJxFACE const& wall) const
{
  auto const record = WDxRecord::Of(wall);
  return record && !MayHaveStoodInTheAir(wall) && !m_keys.contains(KeyOfOriginal(record->Key()));
}
