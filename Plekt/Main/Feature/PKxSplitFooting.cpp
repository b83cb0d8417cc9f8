#include "Plekt/Main/Feature/PKxSplitFooting.h"

#include <algorithm>
#include <set>

#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/gy/core/GYxFirstSeenAttribute.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Makers = std::multiset<WDxFeatureTag>;

Makers MakersAt(TJxEDGE const& edge)
{
  Makers makers;
  for (TJxFACE const& face : tjx::get_all_faces(edge))
    makers.insert(WDxNameUtil::GetOwnerFeature(face));
  return makers;
}

// Only what grows on edges is doubled when an edge is parted.
bool IsOfFlange(Makers const& makers, OzeRef<GYxFragment> const& fragment)
{
  return std::ranges::all_of(makers, [&](WDxFeatureTag const& maker) {
    return PKxNameUtil::IsFlangeSubFeature(GYxFeatureUtil::GetFeature(maker, fragment));
  });
}

// Those that go on in line with the picked ones, and were made by the same features.
std::uint32_t CountEdgesInLine(std::vector<std::vector<TJxEDGE>> const& edgeLists,
                               OzeRef<GYxFragment> const& fragment)
{
  std::set<TJxEDGE> picked, inLine;
  for (std::vector<TJxEDGE> const& pieces : edgeLists)
    picked.insert(pieces.begin(), pieces.end());
  for (TJxEDGE const& edge : picked) {
    Makers const makers = MakersAt(edge);
    if (!tjx::is_LinearEdge(edge) || !IsOfFlange(makers, fragment))
      continue;
    KyGeLine3d const line(tjx::edge_mid_position(edge), tjx::edge_mid_direction(edge));
    for (TJxEDGE const& other : tjx::get_all_edges(tjx::get_body(edge)))
      if (tjx::is_LinearEdge(other) && !picked.contains(other) &&
          line.isColinearTo(KyGeLine3d(tjx::edge_mid_position(other), tjx::edge_mid_direction(other))) &&
          MakersAt(other) == makers)
        inLine.insert(other);
  }
  return static_cast<std::uint32_t>(inLine.size());
}

}  // namespace

bool StandsOnLessThanPicked(OzeRef<GYxFeature> const& feature,
                            std::vector<std::vector<TJxEDGE>> const& edgeLists)
{
  std::uint32_t const count = CountEdgesInLine(edgeLists, feature->GetFragment());
  if (auto const atFirst = feature->FindAttribute<GYxFirstSeenAttribute>())
    return count > atFirst->GetNumber();
  OzeNew<GYxFirstSeenAttribute>(feature, feature, count);
  return false;
}
