#include "Plekt/Main/Feature/PKxSplitFooting.h"

#include <algorithm>
#include <set>

#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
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

// Picks from before names knew the pieces of an edge go by the number of a piece, which may since be that of
// another one.
struct Footing {
  // For each picked edge: where it starts and ends on its line, and how many of the others come before it.
  std::vector<double> places;
  std::set<TJxEDGE> others;  // in line with those, and made by the same features
};

KyGeVector3d DirectionOf(TJxEDGE const& edge)
{
  KyGeVector3d const along = tjx::edge_mid_direction(edge);
  return along.dotProduct({1, 1e-3, 1e-6}) < 0 ? -along : along;
}

Footing FootingOn(std::vector<TJxEDGE> const& edges, std::set<TJxEDGE> const& picked,
                  OzeRef<GYxFragment> const& fragment)
{
  Footing footing;
  for (TJxEDGE const& edge : edges) {
    Makers const makers = MakersAt(edge);
    if (!tjx::is_LinearEdge(edge) || !IsOfFlange(makers, fragment))
      continue;
    KyGeVector3d const along = DirectionOf(edge);
    auto const place = [&](KyGePoint3d const& point) {
      return (point - KyGePoint3d::kOrigin).dotProduct(along);
    };
    double const middle = place(tjx::edge_mid_position(edge)), half = tjx::edge_length(edge) / 2;
    double before = 0;
    KyGeLine3d const line(tjx::edge_mid_position(edge), along);
    for (TJxEDGE const& other : tjx::get_all_edges(tjx::get_body(edge))) {
      if (!tjx::is_LinearEdge(other) || picked.contains(other) ||
          !line.isColinearTo(KyGeLine3d(tjx::edge_mid_position(other), tjx::edge_mid_direction(other))) ||
          MakersAt(other) != makers)
        continue;
      footing.others.insert(other);
      before += place(tjx::edge_mid_position(other)) < middle;
    }
    footing.places.insert(footing.places.end(), {middle - half, middle + half, before});
  }
  return footing;
}

// An edge that was moved or resized with the part keeps its turn among the others.
bool IsAnother(std::vector<double> const& now, std::vector<double> const& first, bool someAreGone)
{
  if (now.size() != first.size())
    return false;
  for (std::size_t i = 0; i < now.size(); i += 3)
    if ((now[i + 1] < first[i] || now[i] > first[i + 1]) && (someAreGone || now[i + 2] != first[i + 2]))
      return true;
  return false;
}

}  // namespace

PKxSplitFooting CheckFooting(OzeRef<GYxFeature> const& feature, std::vector<OzeRef<GYxEdge>> const& picks)
{
  std::set<TJxEDGE> picked;
  std::vector<TJxEDGE> numbered;
  for (OzeRef<GYxEdge> const& pick : picks) {
    std::vector<TJxEDGE> pieces;
    auto const matched = OzeCast<GYxMatchedEdge>(pick);
    if (!matched || !matched->GetEdgeWithoutHealthChange(pieces))
      continue;
    picked.insert(pieces.begin(), pieces.end());
    if (!matched->IsSure())
      return PKxSplitFooting::kElsewhere;
    if (matched->GetName().GetContent().pieces.IsEmpty())
      numbered.insert(numbered.end(), pieces.begin(), pieces.end());
  }
  if (numbered.empty())
    return PKxSplitFooting::kAsPicked;

  Footing const footing = FootingOn(numbered, picked, feature->GetFragment());
  auto const count = static_cast<std::uint32_t>(footing.others.size());
  auto const atFirst = feature->FindAttribute<GYxFirstSeenAttribute>();
  if (!atFirst) {
    OzeNew<GYxFirstSeenAttribute>(feature, feature, count,
                                  count > 0 ? footing.places : std::vector<double>());
    return PKxSplitFooting::kAsPicked;
  }
  if (count > atFirst->GetNumber())
    return PKxSplitFooting::kOnLess;
  return IsAnother(footing.places, atFirst->GetMeasures(), count < atFirst->GetNumber())
             ? PKxSplitFooting::kElsewhere
             : PKxSplitFooting::kAsPicked;
}
