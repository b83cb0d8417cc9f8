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

// The other pieces of its edge: in line with it, and made by the same features.
std::vector<TJxEDGE> PiecesBeside(TJxEDGE const& edge, std::set<TJxEDGE> const& picked)
{
  std::vector<TJxEDGE> others;
  Makers const makers = MakersAt(edge);
  KyGeLine3d const line(tjx::edge_mid_position(edge), tjx::edge_mid_direction(edge));
  for (TJxEDGE const& other : tjx::get_all_edges(tjx::get_body(edge)))
    if (tjx::is_LinearEdge(other) && !picked.contains(other) &&
        line.isColinearTo(KyGeLine3d(tjx::edge_mid_position(other), tjx::edge_mid_direction(other))) &&
        MakersAt(other) == makers)
      others.push_back(other);
  return others;
}

struct Pick {
  OzeRef<GYxMatchedEdge> edge;
  std::vector<TJxEDGE> found;

  WDxName::Content const& Name() const { return edge->GetName().GetContent(); }
};

// What was put on all pieces of an edge, and is on all of them, can't stand on a wrong one.
bool IsOnAllPieces(Pick const& pick, std::vector<Pick> const& picks, std::set<TJxEDGE> const& picked)
{
  std::set<std::uint32_t> pieces;
  for (Pick const& other : picks)
    if (other.Name().pieces == pick.Name().pieces)
      pieces.insert(other.Name().piece);
  return pieces.size() == pick.Name().pieces.CountPieces() &&
         std::ranges::all_of(pick.found,
                             [&](TJxEDGE const& edge) { return PiecesBeside(edge, picked).empty(); });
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
    if (!tjx::is_LinearEdge(edge) || !IsOfFlange(MakersAt(edge), fragment))
      continue;
    KyGeVector3d const along = DirectionOf(edge);
    auto const place = [&](KyGePoint3d const& point) {
      return (point - KyGePoint3d::kOrigin).dotProduct(along);
    };
    double const middle = place(tjx::edge_mid_position(edge)), half = tjx::edge_length(edge) / 2;
    double before = 0;
    for (TJxEDGE const& other : PiecesBeside(edge, picked)) {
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
  std::vector<Pick> found;
  std::set<TJxEDGE> picked;
  for (OzeRef<GYxEdge> const& edge : picks) {
    Pick pick{.edge = OzeCast<GYxMatchedEdge>(edge)};
    if (!pick.edge || !pick.edge->GetEdgeWithoutHealthChange(pick.found))
      continue;
    picked.insert(pick.found.begin(), pick.found.end());
    found.push_back(std::move(pick));
  }

  std::vector<TJxEDGE> numbered;
  for (Pick const& pick : found) {
    if (!pick.edge->IsSure() && !IsOnAllPieces(pick, found, picked))
      return PKxSplitFooting::kElsewhere;
    // A name from a whole edge finds all pieces of that. What lies in line with it is another edge's.
    if (!pick.Name().IsPiece() && !pick.Name().whole)
      numbered.insert(numbered.end(), pick.found.begin(), pick.found.end());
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
