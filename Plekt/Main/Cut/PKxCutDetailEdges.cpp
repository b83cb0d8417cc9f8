// A plain cut through a bend that lies flat leaves walls that run straight over its bend lines. They are
// parted there, and kept so, for each piece goes its own way when the bend is folded again.

#include <set>

#include "Plekt/Main/Cut/PKxCut.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"

namespace {

using Faces = std::vector<TJxFACE>;

// Those beside the strip, and the floors of pockets, which touch only these.
Faces CutFacesAt(TJxFACE const& strip, WDxFeatureTag const& cut)
{
  Faces all, found;
  GYxFeatureUtil::GetFeatureFaces(tjx::get_body(strip), cut, all);
  std::set<TJxFACE> unfound(all.begin(), all.end());
  auto const takeNeighboursOf = [&](TJxFACE const& face) {
    for (TJxFACE const& neighbour : tjx::get_all_adjacent_faces(face))
      if (unfound.erase(neighbour) > 0)
        found.push_back(neighbour);
  };
  takeNeighboursOf(strip);
  for (TJxFACE const& wall : Faces(found))
    takeNeighboursOf(wall);
  return found;
}

void PartAtBendLines(TJxFACE const& strip, WDxFeatureTag const& cut)
{
  TJxEDGE first, second;
  std::vector<KyGePlane> planes;
  std::vector<KyGeVector3d> directions;
  tjx::GetBendJunctionEdges(strip, first, second, planes, directions);
  for (std::size_t line = 0; line < planes.size(); ++line) {
    // The cut stands also where its walls can't be parted.
    std::vector<TJxEDGE> made;
    (void)tjx::imprint_faces(tjx::get_body(strip), planes[line], CutFacesAt(strip, cut), made);
    for (TJxEDGE const& edge : made)
      if (!tjx::edge_start_direction(edge).isParallelTo(directions[line]))
        tjx::set_detailedgeinfo_attrib(edge);
  }
}

void ProtectDetailEdges(TJxBODY const& body)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(body)) {
    for (TJxFACE const& face : tjx::is_detail_edge_entity(edge) ? tjx::get_all_faces(edge) : Faces())
      if (std::ranges::any_of(tjx::get_all_adjacent_faces(face), tjx::is_unfolded_bend_face_entity))
        tjx::set_no_combine_attrib(face);
  }
}

}  // namespace

void PKxCut::MarkDetailEdgesAcrossUnfoldedBends(GYxComputeContext* context, GYxStates const& states)
{
  GYxToolCompute const compute(*context, states);
  for (OzeRef<GYxBody> const& target : compute.BodiesAt(GYxExtrusionUtil::kBodies, GYxExtrusionUtil::kBody)) {
    Faces strips = tjx::get_all_faces(target->GetModelerBody());
    std::erase_if(strips, std::not_fn(tjx::is_unfolded_bend_face_entity));
    for (TJxFACE const& strip : strips)
      PartAtBendLines(strip, compute.Identifier().FeatureTag());
    if (!strips.empty())
      ProtectDetailEdges(target->GetModelerBody());
  }
}
