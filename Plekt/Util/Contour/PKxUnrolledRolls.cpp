/*
 * Unrolls the contour rolls of a body and notes for each what its lines on the blank will need.
 * Either way in, by ends or by neutral arc, reads the marks on the body into lists that share one
 * index per roll, drops the faces at the rolls' extents and hands TJxUnbendPart the rolls that
 * aren't flat yet. Unroll then computes them in one go, and only after success records planes,
 * features and junctions.
 */
#include "Plekt/Util/Contour/PKxUnrolledRolls.h"

#include <algorithm>

#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxPref_Reg.h"
#include "host/blx/BLxUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/entities/TJxTracking.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnbendPart.h"
#include "host/tjx/sheet/TJxUnfoldCodes.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Faces = std::vector<TJxFACE>;
using Edges = std::vector<TJxEDGE>;

bool PrefersArcs()
{
  BLxPrefKey* const preferences =
      BLxPref_Reg::OpenKey(BLxUtil::GetSystemKey(), BLxUtil::GetSystemPreferencesKeyString());
  BLxPrefKey* const sheetMetal =
      BLxPref_Reg::OpenKey(preferences, BLxUtil::GetPreferencesSheetMetalKeyString());
  bool byArc = false;
  BLxPref_Reg::Read(sheetMetal, L"UseArcUnrollAPI", byArc);
  BLxPref_Reg::CloseKey(sheetMetal);
  BLxPref_Reg::CloseKey(preferences);
  return byArc;
}

Faces BetweenEnds(Faces faces)
{
  // A roll may be left with no faces, but its list stays in place, so index i still means the same
  // roll in the other lists.
  std::erase_if(faces, tjx::has_contour_roll_extent_face_data);
  return faces;
}

bool IsRolled(Faces const& roll)
{
  // The first face speaks for the whole roll, and an empty roll counts as not rolled.
  return !roll.empty() && !tjx::is_unrolled_entity(roll.front());
}

// Each roll's own faces tell how its plane moves: bends may lie between it and the stationary face.
void NoteFlatRoll(Faces const& roll, double thickness, PKxUnrolledRolls& rolls)
{
  // A skin is known by its twin at sheet thickness. A roll without such a face adds to none of the
  // lists, so they stay in step.
  auto const skin = std::ranges::find_if(roll, [&](TJxFACE const& face) {
    TJxFACE twin;
    return PKxUtil::FindOffsetFace(face, thickness, twin);
  });
  if (skin == roll.end())
    return;
  // CentreLineMaker::Draw reads this motion back from the flat body to carry the centre plane
  // along.
  tjx::tag_transform_track_faces(roll);
  TJxUnbendPart::get_bend_center_planes(*skin, rolls.centrePlanes);
  WDxFeatureTag& feature = rolls.features.emplace_back(WDxNameUtil::GetOwnerFeature(*skin));
  feature.emplace(feature.begin(), WDxFeatureId::kFlatPatternCopy);

  Edges start, end;
  TJxUnbendPart::get_junction_edges(*skin, start, end);
  // A known end gives an empty list instead of none, which keeps one entry per roll. If roll A is
  // noted first and B starts where A ends, A's second list has the edges and B's first list is
  // empty.
  auto const unlessKnown = [&](Edges const& edges) {
    return IsJunctionEdgeListKnown(edges, rolls.firstJunctions, rolls.secondJunctions) ? Edges() : edges;
  };
  rolls.firstJunctions.push_back(unlessKnown(start));
  rolls.secondJunctions.push_back(unlessKnown(end));
}

// Those that lay flat before get their lines too.
BLxResult Unroll(TJxUnbendPart& unbend, std::vector<Faces> const& all, double thickness,
                 PKxUnrolledRolls& rolls)
{
  if (BLxResult unrolled = unbend.compute(); !unrolled.IsOk()) {
    if (unrolled == tjx::code::kRollHeld)
      std::ranges::copy(unbend.get_holding_faces(), std::back_inserter(rolls.obstacles));
    return unrolled;
  }
  for (Faces const& roll : all)
    NoteFlatRoll(roll, thickness, rolls);
  return {};
}

}  // namespace

BLxResult PKxFlatPatternUtils::process_contour_roll(TJxBODY const& body, double thickness,
                                                    PKxUnrolledRolls& rolls)
{
  if (PrefersArcs())
    return process_contour_roll_by_arc(body, thickness, rolls);

  std::vector<std::string> ids;
  std::vector<double> radii, angles;
  std::vector<Faces> faces;
  std::vector<Edges> edges;
  tjx::get_contour_roll_entities_data(body, ids, radii, angles, faces, edges);
  std::ranges::transform(faces, faces.begin(), BetweenEnds);

  TJxUnbendPart unbend(body);
  for (std::size_t i = 0; i < ids.size(); ++i) {
    Edges start, end;
    // An edge without this roll's start mark is taken for its end.
    for (TJxEDGE const& edge : edges[i])
      (tjx::has_contour_roll_start_edge_data(edge, ids[i]) ? start : end).push_back(edge);
    if (IsRolled(faces[i]))
      unbend.set_unbend(faces[i], start, end, radii[i]);
  }
  return Unroll(unbend, faces, thickness, rolls);
}

BLxResult process_contour_roll_by_arc(TJxBODY const& body, double thickness, PKxUnrolledRolls& rolls)
{
  std::vector<KyGeCircArc3d> arcs;
  std::vector<Faces> faces;
  tjx::get_contour_roll_entities_arc(body, arcs, faces);
  std::ranges::transform(faces, faces.begin(), BetweenEnds);

  TJxUnbendPart unbend(body);
  for (std::size_t i = 0; i < arcs.size(); ++i) {
    KyGeCircArc3d const& arc = arcs[i];
    KyGePoint3d onRoll;
    KyGeVector3d normal;
    if (!IsRolled(faces[i]) ||
        !tjx::find_nearest_point_on_entity(arc.startPoint(), faces[i].front(), onRoll, normal))
      continue;
    // With the centre at the origin, a start at (2, 0, 0) and the normal along z, outward is (2,
    // 0, 0) and z cross x gives (0, 1, 0), the way the arc sets off as its angle grows.
    KyGeVector3d const outward = arc.startPoint() - arc.center();
    unbend.set_unbend(arc.startPoint(), -outward, arc.normal().crossProduct(outward).normal(), arc.radius(),
                      arc.endAng() - arc.startAng(), {onRoll});
  }
  return Unroll(unbend, faces, thickness, rolls);
}

bool IsJunctionEdgeListKnown(Edges const& edges, PKxUnrolledRolls::EdgeLists const& first,
                             PKxUnrolledRolls::EdgeLists const& second)
{
  auto const sharesOne = [&](Edges const& known) {
    // An empty list shares nothing, so the blanks left for known ends match no later roll.
    return std::ranges::find_first_of(known, edges) != known.end();
  };
  return std::ranges::any_of(first, sharesOne) || std::ranges::any_of(second, sharesOne);
}
