// The bends at an older corner.
#include <algorithm>

#include "Plekt/Util/Corner/Older/PKxOlderCorner.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/queries/TJxQueries.h"

namespace PKxOlderCorner {
namespace {

// Flange, bend, base plate, bend, flange: in such a path index 0 and 4 are the flanges, and index
// 2 is the plate that both bends stand on.
constexpr std::size_t kFacesOverTwoBends = 5;

// ---- The common base

std::vector<TJxFACE> PathBetween(TJxGenericGraph const& sheet, TJxFACE const& start, Side const& target)
{
  std::vector<TJxFACE> path;
  for (TJxFACE const& skin : {target.sheetFace, target.oppositeFace}) {
    // The target's opposite face is tried only when its sheet face gave no path, so the result
    // stays empty when neither skin is reached.
    if (path.empty())
      tjx::get_graph_faces(tjx::find_shortest_path(sheet, start, skin), true, path);
  }
  return path;
}

// Behind the plane of the flange's end.
TJxEDGE PickNearestEdgeBehindPlane(std::vector<TJxEDGE> edges, Side const& side)
{
  // Measured against the outward direction. With the flange's end at 10 along it, an edge whose
  // middle is at 8 has depth 2, and one at 12 has depth -2.
  auto const depth = [&](TJxEDGE const& edge) {
    return (tjx::edge_start_position(side.edge) - tjx::edge_mid_position(edge)).dotProduct(side.outward);
  };
  // Edges level with the end or in front of it go, so that the smallest depth left belongs to the
  // nearest edge behind.
  std::erase_if(edges, [&](TJxEDGE const& edge) { return depth(edge) <= tjx::get_resabs(); });
  return edges.empty() ? TJxEDGE() : std::ranges::min(edges, {}, depth);
}

// None unless the picked edge begins right at the bend.
std::optional<Bend> FindBaseBend(TJxGenericGraph const& sheet, TJxFACE const& flange, TJxFACE const& base,
                                 Side const& side, double thickness)
{
  // Candidates are the edges that the base shares with the faces on the way to the flange.
  std::vector<TJxEDGE> edges;
  for (TJxFACE const& face : PKxCornerUtil::CollectPathFaces(sheet, flange, base))
    std::ranges::copy(PKxCornerUtil::GetEdgesSharedWithFace(base, face), std::back_inserter(edges));
  TJxEDGE const edge = PickNearestEdgeBehindPlane(edges, side);
  if (!tjx::is_CylindricalFace(tjx::get_adjacent_face(edge, base)))
    return std::nullopt;

  // The vertex wanted is the end of the edge that lies further along outward. An edge that runs
  // against outward has it at its start. The bend's own direction `along` then points from the
  // middle of the edge to that vertex.
  bool const runsAway = tjx::edge_mid_direction(edge).dotProduct(side.outward) < -tjx::get_resabs();
  Bend const bend(base, edge, runsAway ? tjx::get_start_vertex(edge) : tjx::get_end_vertex(edge), flange,
                  thickness);
  // The axis, dropped square onto the flange's plane, gives the line where the round of the bend
  // passes into the flat flange. One end of the picked edge has to lie on it. Which one depends on
  // the edge's sense, so both are tried.
  KyGeLine3d const junction(bend.axis.pointOnLine().orthoProject(side.plane), bend.along);
  KyGeLineSeg3d const picked = side.GetProjectedCornerEdge();
  if (!junction.isOn(picked.startPoint(), kResolution) && !junction.isOn(picked.endPoint(), kResolution))
    return std::nullopt;
  return bend;
}

// ---- The other bends of a flange

bool AreParallel(TJxCOEDGE const& a, TJxCOEDGE const& b)
{
  // Only the first edge is tested for being straight; the second counts by its direction at the
  // middle.
  return tjx::is_LinearEdge(tjx::get_edge(a)) &&
         tjx::coedge_mid_direction(a).isParallelTo(tjx::coedge_mid_direction(b), kResolution);
}

// A walk along the outline of a face.
struct Walk {
  TJxCOEDGE coedge;
  TJxVERTEX ahead;  // the end of the coedge that it goes towards

  TJxVERTEX Behind() const { return tjx::get_other_vertex(coedge, ahead); }
  TJxEDGE Edge() const { return tjx::get_edge(coedge); }
  TJxFACE Across() const { return tjx::get_face(tjx::get_partner_coedge(coedge)); }
  // Goes by the vertex ahead and not by the loop's sense, so a walk can run either way round the
  // face and keeps its direction from step to step.
  Walk Next() const
  {
    TJxCOEDGE const next = tjx::get_adjacent_coedge(coedge, ahead);
    return {next, tjx::get_other_vertex(next, ahead)};
  }
};

// Starts on the picked edge of the flange and looks for the edge where the flange passes into its
// bend. In the result the bend lies across, `Behind()` is the end at the corner, and `ahead`
// points away from it.
std::optional<Walk> WalkToBend(Walk const& picked)
{
  Walk walk = picked.Next();
  // A sharp edge right after the picked one ends the search.
  if (!tjx::is_blend_smooth(walk.Edge()))
    return std::nullopt;
  // One smooth stretch that carries on parallel to the picked edge is passed over. This is a
  // single step, so a second such stretch would make the search fail at the last test.
  if (AreParallel(walk.coedge, picked.coedge))
    walk = walk.Next();
  // A flat neighbour is not yet the bend. Where the outline goes on parallel past it, the next
  // stretch is tried in its place.
  if (tjx::is_PlanarFace(walk.Across()) && AreParallel(walk.Next().coedge, walk.coedge))
    walk = walk.Next();
  return tjx::is_CylindricalFace(walk.Across()) ? std::optional(walk) : std::nullopt;
}

// On the plate beyond the bend, towards the end of the bend that `onFlange` leaves. Of several common edges
// the nearest end is taken; of a single one not, as on a slanted bend that may be the other.
std::optional<Walk> WalkOnFarPlate(Walk const& onFlange, TJxFACE const& flange)
{
  TJxFACE const bend = onFlange.Across();
  std::vector<Walk> walks;
  for (TJxFACE const& plate : PKxCornerUtil::GetSmoothNeighbourFaces(bend)) {
    // One smooth neighbour that is not flat, such as a second round face, gives up the whole
    // search, even if a usable plate was already seen.
    if (!tjx::is_PlanarFace(plate))
      return std::nullopt;
    // Leaves out the flange itself, which is a smooth neighbour of the bend as well.
    if (tjx::plane_normal(plate).isCodirectionalTo(tjx::plane_normal(flange), kResolution))
      continue;
    for (TJxEDGE const& edge : PKxCornerUtil::GetEdgesSharedWithFace(bend, plate)) {
      // Each common edge goes in twice, once towards either end, so that choosing a walk settles
      // the edge and the direction together.
      for (TJxVERTEX const& end : tjx::get_all_vertices(edge))
        walks.push_back({tjx::find_coedge(edge, plate), end});
    }
  }
  if (walks.empty())
    return std::nullopt;
  KyGePoint3d const corner = tjx::get_position(onFlange.Behind());
  KyGeVector3d const away = tjx::get_position(onFlange.ahead) - corner;
  // Two walks mean one edge. Then the end lying furthest back against `away` wins: with away
  // (10,0,0) and ends at x = -12 and x = 5, the products are -120 and 50, so the first is taken
  // although the second is nearer.
  bool const isOneEdge = walks.size() == 2;
  return std::ranges::min(walks, {}, [&](Walk const& walk) {
    KyGeVector3d const offset = tjx::get_position(walk.ahead) - corner;
    return isOneEdge ? offset.dotProduct(away) : offset.length();
  });
}

TJxRayHit LastHit(KyGePoint3d const& start, KyGeVector3d const& direction, TJxFACE const& face)
{
  // Counts on the hits being listed in order along the ray. Without a hit, the caller gets a
  // default-made one.
  std::vector<TJxRayHit> const hits = tjx::ray_test_entity(start, direction, tjx::get_resabs(), 0, face);
  return hits.empty() ? TJxRayHit() : hits.back();
}

// The plate may go on beyond the bend's end: straight, or behind the notch of a bend relief.
void FindLeavingEdge(Walk const& alongBend, KyGeVector3d const& outward, CornerEnd& end)
{
  // `alongBend` heads for the corner, so the next edge is the one with which the plate's outline
  // leaves the bend.
  Walk const next = alongBend.Next();
  // The plate goes on straight: the end of that stretch takes the place of the bend's end, and the
  // edge after it is the one that leaves.
  if (AreParallel(next.coedge, alongBend.coedge)) {
    end.plateEnd = next.ahead;
    end.leavingEdge = next.Next().Edge();
    end.cornerPoint = tjx::get_position(next.ahead);
    return;
  }
  TJxFACE const& plate = end.bend.plate;
  end.plateEnd = alongBend.ahead;
  // These values stand when the second ray below finds no better edge. The distance can be used as
  // a factor because outward is a unit normal.
  end.leavingEdge = next.Edge();
  end.cornerPoint = end.bend.start + outward * LastHit(end.bend.start, outward, plate).distance;
  // From the middle of the notch's side the ray crosses the notch and goes on to the far border of
  // the plate.
  TJxENTITY const hit = LastHit(tjx::coedge_mid_position(next.coedge), outward, plate).entity;
  // The first edge at the hit that belongs to the plate and is not parallel to the bend replaces
  // the notch's side as the leaving edge. A hit right on a vertex gives the corner point exactly.
  for (TJxEDGE const& edge : tjx::get_all_edges(hit)) {
    TJxCOEDGE const side = tjx::find_coedge(edge, plate);
    if (!side || AreParallel(side, alongBend.coedge))
      continue;
    end.leavingEdge = edge;
    if (tjx::is_VERTEX(hit))
      end.cornerPoint = tjx::get_position(TJxVERTEX(hit));
    return;
  }
}

}  // namespace

// ---- One bend

Bend::Bend(TJxFACE const& plateFace, TJxEDGE const& edgeOfPlate, TJxVERTEX const& end,
           TJxFACE const& flangeFace, double sheetThickness)
    : plate(plateFace),
      face(tjx::get_adjacent_face(edgeOfPlate, plateFace)),
      flange(flangeFace),
      edge(edgeOfPlate),
      vertex(end),
      start(tjx::get_position(end)),
      along((start - tjx::edge_mid_position(edge)).normal()),
      normal(tjx::plane_normal(plate)),
      thickness(sheetThickness),
      angle(tjx::get_cylinder_angle(plate, face, flange))
{
  // The initialisers of `start`, `along` and `angle` read other members, so those must stay
  // declared before them.
  bool const isInner = tjx::IsInnerCylinder(face);
  double const radius = tjx::get_cylinder_radius(face);
  // The plate's loop keeps its face on the left, so this points out of the plate and over the
  // bend: direction (1,0,0) and normal (0,0,1) give (0,-1,0).
  across = tjx::coedge_mid_direction(tjx::find_coedge(edge, plate)).crossProduct(normal);
  // From the plate's skin to the side on which the axis lies.
  inward = isInner ? normal : -normal;
  axis = {start + inward * radius, along};
  // The radius is that of the plate's own skin. If this is the outer one, with radius 3 and
  // thickness 1, the inner radius is 2.
  innerRadius = isInner ? radius : radius - thickness;
}

// Takes the point of the bend's axis that is closest to the side's end line, so the side's line
// must have been set before.
double Bend::AdvanceOf(Side const& side) const
{
  KyGePoint3d onAxis, onLine;
  axis.getClosestPoints(side.line, onAxis, onLine);
  return Advance(onAxis);
}

// The axis of rotation is chosen so that a positive angle turns `across` towards `inward`; at 90
// degrees the one becomes the other.
KyGeMatrix3d Bend::Turn() const
{
  return KyGeMatrix3d::rotation(angle, across.crossProduct(inward), axis.pointOnLine());
}

BLxResult Bend::MeasureFlat(SheetMetalVariableData const* ruleData)
{
  return PKxCornerUtil::GetBendFlatLength(ruleData, face, innerRadius, angle, flatLength);
}

// ---- The corner

BLxResult Corner::RunCommonBaseFaceCheck()
{
  // The graph holds the faces of the second side's body, so a path presupposes that the first
  // flange is on that body too. The faces of both sides must have been found already.
  TJxGenericGraph const sheet = tjx::generate_sheet_metal_graph_from_faces(tjx::get_all_faces(sides[1].body));
  // One path for each skin of the first flange.
  paths = {PathBetween(sheet, sides[0].sheetFace, sides[1]),
           PathBetween(sheet, sides[0].oppositeFace, sides[1])};
  // Set ahead of the next test, as a corner of three bends leaves there, without an error and with
  // `base` still empty.
  hasThreeBends = std::ranges::all_of(paths, [&](std::vector<TJxFACE> const& path) {
    return PKxCornerUtil::IsThreeBendPath(path, sides[0].edge, sides[1].edge);
  });
  if (paths[0].size() != kFacesOverTwoBends || paths[1].size() != kFacesOverTwoBends)
    return {};

  std::vector<TJxFACE> const& path = paths[0];
  std::optional<Bend> const first = FindBaseBend(sheet, path.front(), path[2], sides[0], settings.thickness),
                            second = FindBaseBend(sheet, path.back(), path[2], sides[1], settings.thickness);
  // Not an error either: the flanges are then treated as having no common base, and `base` stays
  // empty.
  if (!first || !second)
    return {};
  // From here on `base` is filled even if a check below fails, so the result has to be looked at
  // first.
  base.emplace().bends = {*first, *second};
  if (!first->LineAt(0).intersectWith(second->LineAt(0), base->corner, kResolution))
    return PKxCode::kNotFound;
  // A bend's start is half an edge length from its middle. With an edge of 100, an advance below
  // -50 puts the corner past the middle, where the bend leads away from it.
  bool const facesAway = std::ranges::any_of(base->bends, [&](Bend const& bend) {
    return bend.Advance(base->corner) < -tjx::edge_length(bend.edge) / 2;
  });
  if (facesAway)
    return BLxError(PKxCode::kSeamEdgesDoNotFace, kSource);
  // There the plate itself lies ahead of each bend, and would be taken for an ear.
  bool const isInner = first->along.dotProduct(second->across) < 0;
  return isInner ? BLxError(PKxCode::kSeamAtInnerCorner, kSource) : BLxResult();
}

bool Corner::FitBaseCornerRelief()
{
  auto const [type, size] = settings.relief;
  // Other types need no room worked out here: they fit, except for the relief that belongs to
  // three bends.
  if (!PKxCornerUtil::IsRoundRelief(type) && !PKxCornerUtil::IsSquareRelief(type))
    return !PKxCornerUtil::IsThreeBendRelief(type);

  auto const& [first, second] = base->bends;
  // Where the end line of each flange passes its bend. `base` is used without a test from here on,
  // so it must be filled.
  KyGePoint3d const p1 = first.FarPoint(first.AdvanceOf(sides[0])),
                    p2 = second.FarPoint(second.AdvanceOf(sides[1]));
  // Either way the centre is left in `base->reliefCentre`, which the tests below read. Older seams
  // take the plain crossing of the two middle lines, so that they keep their shape.
  bool const isPlaced =
      settings.birthday < Since::kBothBendTools
          ? first.LineAt(0.5).intersectWith(second.LineAt(0.5), base->reliefCentre, kResolution)
          : PKxCornerUtil::IsLineIntersectionNearPoints(type, size, base->reliefCentre, base->corner, p1, p2,
                                                        first.LineAt(0.5), second.LineAt(0.5));
  if (isPlaced && PKxCornerUtil::IsSquareRelief(type))
    return PKxCornerUtil::AlignedSquareFits(size, base->reliefCentre, base->corner, p1, p2, first.LineAt(1),
                                            second.LineAt(1));
  // An unplaced relief of either type ends here with false, before its centre is used.
  return isPlaced && PKxCornerUtil::MakeEdgesFromCurvePoints(type, size, base->reliefCentre, base->corner, p1,
                                                             p2, first.LineAt(1), second.LineAt(1));
}

// Goes from the picked edge over the flange to the bend, then across the bend to the plate beyond.
// It gives nothing as soon as one of these steps fails.
std::optional<CornerEnd> FindCornerBendTopology(Side const& side, TJxVERTEX const& end, double thickness)
{
  std::optional<Walk> const onFlange = WalkToBend({tjx::find_coedge(side.edge, side.sheetFace), end});
  if (!onFlange)
    return std::nullopt;
  std::optional<Walk> const onPlate = WalkOnFarPlate(*onFlange, side.sheetFace);
  if (!onPlate)
    return std::nullopt;
  TJxFACE const plate = tjx::get_face(onPlate->coedge);
  // The plate must have its other skin at the given thickness.
  if (!tjx::find_partner_face(plate, onPlate->Edge(), thickness))
    return std::nullopt;

  // The bend goes in first because `FindLeavingEdge` reads its start and plate, and fills in the
  // remaining fields.
  CornerEnd found{.bend = {plate, onPlate->Edge(), onPlate->ahead, side.sheetFace, thickness},
                  .flangeEdge = onFlange->Edge()};
  FindLeavingEdge(*onPlate, side.outward, found);
  return found;
}

}  // namespace PKxOlderCorner
