#include <set>

#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

std::vector<std::vector<TJxFACE>> WDxTagMgrPunchToolHole::GetPunchedPatches(TJxBODY const& body)
{
  std::vector<std::vector<TJxFACE>> patches;
  std::set<TJxFACE> seen;
  auto const isNew = [&](TJxFACE const& face) {
    return GetPunchToolHoleTag(face) && seen.insert(face).second;
  };
  for (TJxFACE const& first : tjx::get_all_faces(body)) {
    if (!isNew(first))
      continue;
    std::vector<TJxFACE>& patch = patches.emplace_back(1, first);
    for (std::size_t next = 0; next < patch.size(); ++next)
      for (TJxFACE const& face : tjx::get_all_adjacent_faces(patch[next]))
        if (isNew(face))
          patch.push_back(face);
  }
  return patches;
}
