/*
 * Builds sheet metal parts by replaying recipes, and puts recipes into words. Build sets up an
 * empty part, draws the plate if there is an outline, and passes the steps in order to Apply,
 * which picks the Add overload for the kind of step. A step names its edge by a Place, that is
 * position and directions, and Add looks for the nearest matching edge on the body as it then
 * stands, so earlier steps may have changed the topology. Places are in the part's own unit, while
 * the body is measured in centimetres, so lengths are converted wherever the two meet.
 */
#include "tests/Plekt/Fixtures/Recipe.h"

#include <cmath>
#include <ostream>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Main/Unfold/PKxURBaseFeature.h"
#include "commands/ContourFlange.h"
#include "commands/ContourRoll.h"
#include "commands/CornerRound.h"
#include "commands/Holes.h"
#include "commands/LoftedFlange.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "commands/Unfold.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFlatBends.h"

namespace recipes {

using namespace commands;
using sheets::kPi;

// ---- Places on a part

// Everything is drawn to the measure of the outer radius of a bend.
double ZoneOf(Recipe const& recipe)
{
  // In the recipe's unit: radius 2 and thickness 1 give 3.
  return recipe.radius + recipe.thickness;
}

// Of the edges between two planes at a right angle, those whose other plane ends one thickness down.
std::vector<SkinEdge> SkinEdgesOf(SheetMetalPart const& part)
{
  // The thickness is compared with lengths on the body, so it is in centimetres too. Results are
  // divided by `unit`: in a millimetre part an edge 5 cm long is given as 50. The limit of 1.5
  // thicknesses below drops the short edges that run across the sheet at its corners.
  double const thickness = part.Settings()->GetThickness(), unit = part.CentimetresPerUnit();
  std::vector<SkinEdge> edges;
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(part.Body())) {
    TJxEDGE const edge = tjx::get_edge(coedge);
    TJxFACE const side = tjx::get_face(tjx::get_partner_coedge(coedge));
    KyGeVector3d const normal = tjx::plane_normal(tjx::get_face(coedge));
    KyGePoint3d const middle = tjx::edge_mid_position(edge);
    if (normal.isZeroLength() || !tjx::is_PlanarFace(side) || !tjx::is_edge_convex(edge) ||
        !normal.isPerpendicularTo(tjx::plane_normal(side)) || tjx::edge_length(edge) < 1.5 * thickness)
      continue;
    // Both coedges of an edge come by, and this keeps the one on the skin. From there, one
    // thickness down the side face is its far rim. Seen from the side face, the same step leads
    // into the middle of the skin, which is inside and not on a boundary, unless the skin is only
    // one thickness wide.
    double const depth = (middle - tjx::get_entity_extrema(side, -normal)).dotProduct(normal);
    if (tjx::point_in_face(middle - normal * thickness, side) == tjx::kPointOnBoundary && depth > 0)
      edges.push_back({{KyGePoint3d() + (middle - KyGePoint3d()) / unit, normal,
                        tjx::coedge_mid_direction(coedge), tjx::edge_length(edge) / unit},
                       coedge});
  }
  return edges;
}

// For unit vectors the sum allows a turn of about 11 degrees about either vector. An edge that
// runs the opposite way differs by 2 and so doesn't match.
bool HaveSameDirections(Place const& a, Place const& b)
{
  return (a.normal - b.normal).length() + (a.along - b.along).length() <= 0.2;
}

// False sorts before true, so directions count before distance: a matching edge 40 away beats one
// at 1 that points elsewhere. When none matches, the nearest is still given, so callers get some
// edge in any case. The list must not be empty, since the minimum of nothing is undefined.
SkinEdge NearestTo(Place const& place, std::vector<SkinEdge> const& edges)
{
  auto const remoteness = [&](SkinEdge const& edge) {
    return std::pair(!HaveSameDirections(edge, place), edge.middle.distanceTo(place.middle));
  };
  return std::ranges::min(edges, {}, remoteness);
}

// A fold line parallel to the edge, `inward` behind it, that crosses the skin from rim to rim.
// Empty when the line, or a parallel on either side of it, starts outside the skin or doesn't end
// at a sharp edge.
std::optional<FoldStep> FoldBehind(Place const& place, double inward, double zone, SheetMetalPart const& part)
{
  TJxFACE const skin = tjx::get_face(NearestTo(place, SkinEdgesOf(part)).coedge);
  // Where the parallel that lies `behind` the edge leaves the skin, going along the edge for sense
  // 1 and against it for -1.
  auto const freeEnd = [&](double behind, double sense) -> std::optional<KyGePoint3d> {
    KyGePoint3d const from = place.middle - OutwardOf(place) * behind;
    KyGeVector3d const way = place.along * sense;
    if (tjx::point_in_face(part.InCentimetres(from), skin) != tjx::kPointInside)
      return {};
    // The diagonal of the box is long enough to start the ray beyond the skin, and from there it
    // is shot back. With `far` 20 and a hit after 15, the rim is 5 cm from the start, which is 50
    // in a millimetre part.
    double const far = tjx::get_entity_box(skin).diagonal();
    std::vector<TJxRayHit> const hits =
        tjx::ray_test_entity(part.InCentimetres(from) + way * far, -way, 1e-7, 0, skin);
    if (hits.empty())
      return {};
    KyGePoint3d const end = from + way * ((far - hits.front().distance) / part.CentimetresPerUnit());
    // A smooth rim leads on into a bend, and a fold line that ended there would run into it.
    TJxEDGE const rim = tjx::find_edge_at_point(part.Body(), part.InCentimetres(end), 1e-6);
    return rim && !tjx::is_blend_smooth(rim) ? std::optional(end) : std::nullopt;
  };
  // The outer two keep room for the new bend. With `inward` 10 and a zone of 3 the parallels lie
  // at 4, 10 and 16.
  for (double const behind : {inward - 2 * zone, inward, inward + 2 * zone}) {
    if (!freeEnd(behind, -1) || !freeEnd(behind, 1))
      return {};
  }
  // The loop has tried `inward` in both senses, so neither optional is empty here.
  return FoldStep{place, *freeEnd(inward, 1), *freeEnd(inward, -1), 45, {.otherSide = true}};
}

KyGePoint2d Projected(KyGePoint3d const& point, Sketch const& sketch, SheetMetalPart const& part)
{
  return sheets::InSketch(sketch, point, part.CentimetresPerUnit());
}

// Points off the sheet, in the plane of the skin, because a coedge has its face on the left. With
// `along` on x and the normal on z it is -y.
KyGeVector3d OutwardOf(Place const& place)
{
  return place.along.crossProduct(place.normal);
}

// At 0 degrees this goes straight on in the plane of the skin, at 90 it stands up along the
// normal, and beyond that it leans back over the sheet.
KyGeVector3d AwayFrom(Place const& place, double degrees)
{
  return OutwardOf(place) * std::cos(degrees * kPi / 180) + place.normal * std::sin(degrees * kPi / 180);
}

// Empty unless it is sharp, and two flat side faces meet in it that stand square on flat skins.
TJxEDGE CornerAtEndOf(TJxCOEDGE const& coedge)
{
  // The partner runs on the side face, and its neighbour at the shared vertex is the edge that
  // goes down through the thickness.
  TJxCOEDGE const onSide = tjx::get_partner_coedge(coedge);
  TJxEDGE const corner = tjx::get_edge(tjx::get_adjacent_coedge(onSide, tjx::get_end_vertex(coedge)));
  // A plain end has just three faces, all flat: the two side faces and a skin whose normal is
  // parallel to the corner edge. A bend or a further face at either end rules the corner out.
  auto const isPlain = [&](TJxVERTEX const& end) {
    std::vector<TJxFACE> const faces = tjx::get_all_faces(end);
    return faces.size() == 3 && std::ranges::all_of(faces, tjx::is_PlanarFace) &&
           std::ranges::any_of(faces, [&](TJxFACE const& face) {
             return tjx::plane_normal(face).isParallelTo(tjx::edge_mid_direction(corner));
           });
  };
  return !tjx::is_blend_smooth(corner) && std::ranges::all_of(tjx::get_all_vertices(corner), isPlain)
             ? corner
             : TJxEDGE();
}

// An empty edge when the place no longer ends in a plain corner.
TJxEDGE CornerOf(BlendStep const& step, SheetMetalPart const& part)
{
  return CornerAtEndOf(NearestTo(step.place, SkinEdgesOf(part)).coedge);
}

namespace {

Sketch SketchOnSkin(SheetMetalPart& part, Place const& place)
{
  return AddSketch(part, tjx::get_face(NearestTo(place, SkinEdgesOf(part)).coedge));
}

// Start and end are those of the coedge, which agree with the `along` of the place. The edge
// itself may run the other way, and the distances would then be measured from the wrong end. A
// centred extent uses `first` alone.
Extent ExtentOf(FlangePlace const& place, TJxCOEDGE const& coedge)
{
  switch (place.extent) {
    case FlangePlace::kCentred:
      return Centred{place.first};
    case FlangePlace::kWidthFromStart:
      return WidthFrom{tjx::get_start_vertex(coedge), place.first, place.second};
    case FlangePlace::kBetweenEnds:
      return Between{tjx::get_start_vertex(coedge), tjx::get_end_vertex(coedge), place.first, place.second};
    default:
      return WholeEdge();
  }
}

FlangeEdge EdgeOf(FlangePlace const& place, SheetMetalPart const& part)
{
  TJxCOEDGE const coedge = NearestTo(place, SkinEdgesOf(part)).coedge;
  return {tjx::get_edge(coedge), ExtentOf(place, coedge)};
}

// ---- Steps

OzeRef<GYxNode> Add(FlangeStep const& step, SheetMetalPart& part)
{
  // The distance, the angle and the edges of the step go into a copy of its options. All places
  // are looked up before the flange is made, so they refer to the same body.
  FlangeOptions options = step.options;
  options.distance = step.distance;
  options.angle = step.angle;
  for (FlangePlace const& place : step.places)
    options.edges.push_back(EdgeOf(place, part));
  return AddFlange(part, options).Feature();
}

OzeRef<GYxNode> Add(TabStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  // `along` and `out` are measured from the middle of the edge, so negative `out` lies on the
  // sheet.
  auto const at = [&](double along, double out) {
    return Projected(step.place.middle + step.place.along * along + OutwardOf(step.place) * out, sketch,
                     part);
  };
  // The tab begins half its reach inside the sheet, so that it overlaps the sheet and doesn't
  // merely touch it at the edge. Width 20 and reach 10 give a rectangle from -10 to 10 along the
  // edge and from 5 inside to 10 beyond.
  double const half = step.width / 2, hold = step.reach / 2;
  sketch.AddPolygon({at(-half, -hold), at(-half, step.reach), at(half, step.reach), at(half, -hold)});
  return AddFace(part, sketch, {.reversed = true});
}

OzeRef<GYxNode> Add(SeamStep const& step, SheetMetalPart& part)
{
  std::vector<SkinEdge> const edges = SkinEdgesOf(part);
  CornerSeamOptions options = step.options;
  options.first = tjx::get_edge(NearestTo(step.first, edges).coedge);
  options.second = tjx::get_edge(NearestTo(step.second, edges).coedge);
  return AddCornerSeam(part, options).Feature();
}

OzeRef<GYxNode> Add(BlendStep const& step, SheetMetalPart& part)
{
  TJxEDGE const corner = CornerOf(step, part);
  if (step.isRound)
    return AddCornerRound(part, {.groups = {{.edges = {corner}, .radius = step.size}}}).Feature();
  CornerChamferOptions chamfer{.edges = {corner}, .distance = step.size};
  // Two unequal distances need a face to tell which goes where. It is the side face below the edge
  // of the place.
  if (step.otherSize) {
    chamfer.secondDistance = *step.otherSize;
    chamfer.face = tjx::get_face(tjx::get_partner_coedge(NearestTo(step.place, SkinEdgesOf(part)).coedge));
  }
  return AddCornerChamfer(part, chamfer).Feature();
}

OzeRef<GYxNode> Add(HemStep const& step, SheetMetalPart& part)
{
  HemOptions options = step.options;
  options.edge = EdgeOf(step.place, part);
  return AddHem(part, options).Feature();
}

OzeRef<GYxNode> Add(FoldStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  FoldOptions options = step.options;
  options.lines = {sketch.AddLine(Projected(step.start, sketch, part), Projected(step.end, sketch, part))};
  options.angle = step.angle;
  return AddFold(part, options).Feature();
}

OzeRef<GYxNode> Add(BendStep const& step, SheetMetalPart& part)
{
  // The first axis of the sketch leads away from the edge at the bend's angle and the second runs
  // along the edge. The plate thus starts at `near` and reaches out from there, centred on it.
  Sketch plate = AddSketch(part, KyGePlane(step.near, AwayFrom(step.place, step.angle), step.place.along));
  plate.AddRectangle({0, -step.width / 2}, {step.reach, step.width / 2});
  // Looked up before the plate exists, as one of the plate's own edges might otherwise be the
  // nearest.
  BendOptions bend{.edges = {EdgeOf({step.place}, part).edge}, .doubleBend = step.doubleBend};
  if (step.asFace)
    return AddFace(part, plate, {.bend = bend});
  // The plate is a body of its own at first, and the bend joins the two. Its edge is found through
  // `near`, which lies in the middle of the plate's near side.
  AddFace(part, plate, {.newBody = true});
  bend.edges.push_back(part.EdgeAt(step.near));
  return AddBend(part, bend).Feature();
}

OzeRef<GYxNode> Add(ContourStep const& step, SheetMetalPart& part)
{
  // The plane stands square to the edge, so a path point (x, y) is x outward from the sheet and y
  // above the skin.
  Sketch sketch = AddSketch(part, KyGePlane(step.place.middle, OutwardOf(step.place), step.place.normal));
  return AddContourFlange(part, {.path = sketch.AddPolyline(step.path), .edges = {EdgeOf(step.place, part)}})
      .Feature();
}

OzeRef<GYxNode> Add(CutStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  // Offsets are multiples of the size, which is a radius for the circle and half a side for the
  // square. Size 4 gives a circle 8 across or a square of 8 by 8.
  auto const at = [&](double along, double out) {
    return Projected(step.centre + (step.place.along * along + OutwardOf(step.place) * out) * step.size,
                     sketch, part);
  };
  if (step.isRound)
    sketch.AddCircle(at(0, 0), step.size);
  else
    sketch.AddPolygon({at(-1, -1), at(-1, 1), at(1, 1), at(1, -1)});
  return AddCut(part, sketch,
                {.throughAll = step.way == CutStep::kThroughAll,
                 .acrossBends = step.way == CutStep::kAcrossBends,
                 .normalToSheet = step.way == CutStep::kNormalToSheet})
      .Node();
}

PunchTool BossOf(double radius, SheetMetalPart& part)
{
  // The count of nodes tells the tools of one part apart, as it grows with what is added.
  std::wstring const name = L"Boss" + std::to_wstring(part.Fragment()->GetNodes().size());
  PunchTool tool = AddPunchTool(part, {.name = name});
  Sketch outside = tool.AddSketch(), inside = tool.AddSketch();
  outside.AddCircle({0, 0}, radius);
  // The hollow has 0.7 of the radius and goes one thickness less far than the outside. A boss of
  // radius 10 keeps a wall of 3.
  inside.AddCircle({0, 0}, radius * 0.7);
  tool.Join(outside, L"Thickness + Depth");
  tool.Cut(inside, L"Depth");
  tool.AddPlan({0, 0}).AddCircle({0, 0}, radius);
  return tool;
}

OzeRef<GYxNode> Add(StampStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  auto const point = [&](double along) {
    return sketch.AddPoint(Projected(
        step.place.middle + step.place.along * along - OutwardOf(step.place) * step.inward, sketch, part));
  };
  if (step.isBoss)
    return AddPunch(part, {.tool = BossOf(step.size, part),
                           .sketch = sketch,
                           .points = {point(0)},
                           .depth = step.size / 2})
        .Node();
  Holes const hole = AddHoles(part, {.sketch = sketch, .points = {point(0)}, .diameter = step.size});
  // The step is two diameters, so holes of 5 have their centres 10 apart and 5 of sheet between
  // them.
  return AddPattern(part, {.features = {hole.Node()}, .step = step.place.along * (2 * step.size), .count = 3})
      .Node();
}

OzeRef<GYxNode> Add(BendPunchStep const& step, SheetMetalPart& part)
{
  PunchTool tool =
      AddPunchTool(part, {.name = L"Tool" + std::to_wstring(part.Fragment()->GetNodes().size())});
  double const half = step.size / 2;
  // A rib is twice as long as wide and keeps that shape at each length. With size 10 the outside
  // is 20 by 10, and the hollow at 0.8 is 16 by 8. The round punch ignores the length and has the
  // size as its diameter.
  auto const draw = [&](Sketch sketch, double length) {
    if (step.isRib)
      sketch.AddRectangle({-length, -half * length / step.size}, {length, half * length / step.size});
    else
      sketch.AddCircle({0, 0}, half);
    return sketch;
  };
  if (step.isRib)
    tool.Join(draw(tool.AddSketch(), step.size), L"Thickness + Depth");
  // Material is joined before it is cut, for a rib is hollowed from what the join gave. A round
  // punch has no join and only cuts through the thickness.
  tool.Cut(draw(tool.AddSketch(), 0.8 * step.size), step.isRib ? L"Depth" : L"Thickness");
  draw(tool.AddPlan({0, 0}), step.size);

  Sketch sketch = SketchOnSkin(part, step.place);
  return AddPunch(part, {.tool = tool,
                         .sketch = sketch,
                         .points = {sketch.AddPoint(Projected(step.centre, sketch, part))},
                         .angle = step.angle,
                         .acrossBends = true})
      .Node();
}

OzeRef<GYxNode> Add(MirrorStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  KyGePoint3d const centre =
      step.place.middle + step.place.along * step.along - OutwardOf(step.place) * step.inward;
  Holes const hole = AddHoles(part, {.sketch = sketch,
                                     .points = {sketch.AddPoint(Projected(centre, sketch, part))},
                                     .diameter = step.size});
  // The mirror plane stands across the edge at its middle. A hole at 15 along gets its image at
  // -15, 30 away.
  return AddMirror(part, {.features = {hole.Node()}, .plane = KyGePlane(step.place.middle, step.place.along)})
      .Node();
}

// One face of each bend that begins at the skin, the nearest to the centre first. Of two about as near it is
// the longer, lest a small edit change the order.
std::vector<TJxFACE> BendsBeside(TJxFACE const& skin, KyGePoint3d const& centre)
{
  // The centre must be in centimetres, like the body. Bends are found by the straight smooth edges
  // of the skin, so this has to run while they are still folded.
  std::vector<TJxEDGE> lines = tjx::get_all_edges(skin);
  std::erase_if(lines,
                [](TJxEDGE const& line) { return !tjx::is_LinearEdge(line) || !tjx::is_blend_smooth(line); });
  std::ranges::sort(lines, {}, [&](TJxEDGE const& line) {
    return tjx::edge_mid_position(line).distanceTo(centre) - tjx::edge_length(line) / 8;
  });
  std::vector<TJxFACE> bends;
  for (TJxEDGE const& line : lines) {
    TJxFACE const bend = tjx::get_face(tjx::get_partner_coedge(tjx::find_coedge(line, skin)));
    // A hole may part the line, and a lofted floor go on level.
    if (!tjx::is_PlanarFace(bend) && std::ranges::count(bends, bend) == 0)
      bends.push_back(bend);
  }
  return bends;
}

OzeRef<GYxNode> Add(RefoldStep const& step, SheetMetalPart& part)
{
  // Never a bend that lies flat, which couldn't be folded about itself.
  auto const skin = [&] {
    std::vector<SkinEdge> edges = SkinEdgesOf(part);
    std::erase_if(edges, [](SkinEdge const& edge) {
      return tjx::is_unfolded_bend_face_entity(tjx::get_face(edge.coedge));
    });
    return tjx::get_face(NearestTo(step.place, edges).coedge);
  };
  std::vector<TJxFACE> bends;
  // The bends are collected before the unfolding, which makes them flat. An empty list, also when
  // none is found beside the skin, leaves the choice of bends open, and the whole part is then
  // unfolded.
  if (step.bends != RefoldStep::kAllAtOnce)
    bends = BendsBeside(skin(), part.InCentimetres(step.centre));
  if (step.bends == RefoldStep::kOnlyNearest)
    bends.resize(std::min<std::size_t>(bends.size(), 1));
  AddUnfold(part, {.stationary = skin(), .bends = bends});
  Sketch sketch = SketchOnSkin(part, step.place);
  sketch.AddCircle(Projected(step.centre, sketch, part), step.size / 2);
  AddCut(part, sketch);
  OzeRef<GYxNode> last;
  // Starts at 1, so the nearest bend is left for the final refold. Of three bends, the second and
  // third are folded singly and the first at the end. With one bend or none the loop does nothing
  // and `last` stays empty.
  for (std::size_t i = 1; i < bends.size(); ++i)
    last = AddRefold(part, {.stationary = skin(), .bends = {bends[i]}}).Node();
  // The pieces of one bend are folded together, which may leave none for the end.
  bool const isFolded =
      std::ranges::none_of(tjx::get_all_faces(part.Body()), tjx::is_unfolded_bend_face_entity);
  // The final refold names no bends and so takes whatever is still flat. It is left out only if a
  // single refold was made and no flat bend remains.
  return last && isFolded ? last : AddRefold(part, {.stationary = skin()}).Node();
}

OzeRef<GYxNode> Add(RollStep const& step, SheetMetalPart& part)
{
  // Its plane is that of the side face, so its normal leads out of the sheet.
  Sketch sketch = AddSketch(part, KyGePlane(step.place.middle, step.place.along, step.place.normal));
  // The path covers the whole edge, and the axis runs parallel to it, `radius` above the skin.
  double const half = step.place.length / 2;
  return AddContourRoll(part, {.path = sketch.AddPolyline({{-half, 0}, {half, 0}}),
                               .axis = sketch.AddLine({-half, step.radius}, {half, step.radius}),
                               .angle = step.angle})
      .Feature();
}

OzeRef<GYxNode> Add(LoftStep const& step, SheetMetalPart& part)
{
  auto const path = [&](LoftStep::Section const& section, double depth) {
    double const half = section.halfWidth, round = section.cornerRadius;
    auto const arc = [&](double side) {
      return round > 0 ? std::optional(KyGePoint2d(side * (half - round), round)) : std::nullopt;
    };
    // An open channel: down one side, along the floor and up the other. An arc centre belongs to
    // the corner where its arc begins. Half width 20, height 30 and radius 5 give (-20, 30), (-20,
    // 5), an arc about (-15, 5) to (-15, 0), then (15, 0) and the same mirrored. With radius 0 the
    // ends of the arcs would repeat corners, so they are left out.
    std::vector<Sketch::Corner> corners{{{-half, section.height}}, {{-half, round}, arc(-1)}};
    if (round > 0)
      corners.push_back({{round - half, 0}});
    corners.push_back({{half - round, 0}, arc(1)});
    if (round > 0)
      corners.push_back({{half, round}});
    corners.push_back({{half, section.height}});
    // The second section lies `depth` outward from the first, in a parallel plane.
    KyGePoint3d const origin = step.place.middle + OutwardOf(step.place) * depth;
    return AddSketch(part, KyGePlane(origin, step.place.along, step.place.normal)).AddPath(corners);
  };
  LoftedFlangeOptions options{.first = path(step.first, 0), .second = path(step.second, step.depth)};
  if (step.facetAngle)
    options.facets = FacetAngle{*step.facetAngle};
  return AddLoftedFlange(part, options).Feature();
}

// ---- In words

void Print(std::ostream& out, Place const& place)
{
  out << "edge of " << place.length << " at {" << place.middle.x << ", " << place.middle.y << ", "
      << place.middle.z << '}';
}

void Print(std::ostream& out, char const* name, std::optional<Value> const& value)
{
  // Only the leading number is printed. A text that doesn't begin with one, such as a formula with
  // a name in front, makes stod throw.
  if (value)
    out << ", " << name << ' ' << std::stod(value->Text());
}

// For the other optional options, mostly enumerations. Overload resolution prefers the plain
// function above for a Value.
template <class Kind>
void Print(std::ostream& out, char const* name, std::optional<Kind> const& kind)
{
  if (kind)
    out << ", " << name << ' ' << *kind;
}

void Print(std::ostream& out, TabStep const& step)
{
  out << "tab " << step.width << " x " << step.reach << " on the ";
  Print(out, step.place);
}

void Print(std::ostream& out, BlendStep const& step)
{
  out << (step.isRound ? "round " : "chamfer ") << step.size;
  Print(out, "and", step.otherSize);
  Print(out << " at the end of the ", step.place);
}

void PrintExtent(std::ostream& out, FlangePlace const& place)
{
  // Both numbers are printed for each partial extent, though a centred one uses only the first.
  if (place.extent != FlangePlace::kWhole)
    out << ", extent " << place.extent << ": " << place.first << ", " << place.second;
}

void Print(std::ostream& out, HemStep const& step)
{
  HemOptions const& options = step.options;
  out << "hem " << options.shape << (options.reversed ? " reversed" : "");
  // These two shapes are described by length and gap, the rest by radius and angle.
  if (options.shape == kSingle || options.shape == kDouble) {
    Print(out, "length", std::optional(options.length));
    Print(out, "gap", std::optional(options.gap));
  } else {
    Print(out, "radius", options.radius);
    Print(out, "angle", options.angle);
  }
  Print(out, "relief", options.relief.type);
  Print(out << " on the ", step.place);
  PrintExtent(out, step.place);
}

void Print(std::ostream& out, FoldStep const& step)
{
  Print(out << "fold of " << step.angle << ", " << step.start.distanceTo(step.end) << " long, behind the ",
        step.place);
}

void Print(std::ostream& out, BendStep const& step)
{
  out << (step.asFace ? "face with a bend of " : "bend of ") << step.angle << " to a plate " << step.width
      << " x " << step.reach << " at {" << step.near.x << ", " << step.near.y << ", " << step.near.z << '}';
  Print(out << " from the ", step.place);
}

void Print(std::ostream& out, ContourStep const& step)
{
  // The path needs at least three points. The first is not printed.
  Print(out << "contour flange " << step.path[1] << ' ' << step.path[2] << ", extent " << step.place.extent
            << ", on the ",
        step.place);
}

void Print(std::ostream& out, CutStep const& step)
{
  Print(out << (step.isRound ? "round cut " : "square cut ") << step.size << ", way " << step.way
            << ", at the ",
        step.place);
}

void Print(std::ostream& out, StampStep const& step)
{
  Print(out << (step.isBoss ? "boss " : "three holes ") << step.size << ", " << step.inward << " from the ",
        step.place);
}

void Print(std::ostream& out, BendPunchStep const& step)
{
  Print(out << (step.isRib ? "rib " : "round punch ") << step.size << " at " << step.angle
            << " across the bend beside the ",
        step.place);
}

void Print(std::ostream& out, MirrorStep const& step)
{
  Print(out << "two holes " << step.size << ", " << step.inward << " from the ", step.place);
}

void Print(std::ostream& out, LoftStep const& step)
{
  out << "loft " << step.depth << " long";
  for (LoftStep::Section const& section : {step.first, step.second})
    out << ", " << section.halfWidth << ' ' << section.height << ' ' << section.cornerRadius;
  Print(out << (step.facetAngle ? ", with facets" : "") << " on the ", step.place);
}

void Print(std::ostream& out, RefoldStep const& step)
{
  Print(out << "hole " << step.size << " in the unfolded sheet, bends " << step.bends << ", seen from the ",
        step.place);
}

void Print(std::ostream& out, RollStep const& step)
{
  Print(out << "roll of " << step.angle << " about " << step.radius << " above the ", step.place);
}

void Print(std::ostream& out, SeamStep const& step)
{
  out << "seam " << step.options.seam << (step.options.secondLeads ? ", second leads" : "");
  Print(out, "gap", step.options.gap);
  Print(out, "overlap", std::optional(step.options.overlap));
  Print(out, "relief", step.options.reliefType);
  Print(out, "size", step.options.reliefSize);
  Print(out, "transition", step.options.transition.type);
  for (Place const& place : {step.first, step.second})
    Print(out << "\n    ", place);
}

// Optional settings appear only where the step gives them, so what is missing from the text was
// left to the part's defaults.
void Print(std::ostream& out, FlangeStep const& step)
{
  FlangeOptions const& options = step.options;
  out << "flange " << step.distance << (options.distanceAlongFlange ? "" : " square") << " at " << step.angle
      << (options.reversed ? " reversed" : "") << ", location " << options.bendLocation << ", height type "
      << options.heightType;
  Print(out, "radius", options.radius);
  Print(out, "relief", options.relief.type);
  Print(out, "width", options.relief.width);
  Print(out, "depth", options.relief.depth);
  Print(out, "transition", options.transition.type);
  Print(out, "corner relief", options.corner.reliefType);
  Print(out, "size", options.corner.reliefSize);
  Print(out, "gap", options.corner.gap);
  Print(out, "seam", options.corner.seam);
  for (CornerOverride const& corner : options.corners) {
    Print(out, "first seam", corner.options.seam);
    Print(out, "overlap", corner.options.overlap);
  }
  for (FlangePlace const& place : step.places) {
    Print(out << "\n    ", place);
    PrintExtent(out, place);
  }
}

void AddPlate(Recipe const& recipe, SheetMetalPart& part)
{
  Sketch sketch = AddSketch(part, recipe.plane);
  sketch.AddOutline(recipe.outline);
  for (Slot const& slot : recipe.slots) {
    // A slot whose centres coincide has no length, and is drawn as a circle.
    if (slot.centre.isEqualTo(slot.otherCentre))
      sketch.AddCircle(slot.centre, slot.radius);
    else
      sketch.AddSlot(slot.centre, slot.otherCentre, slot.radius);
  }
  AddFace(part, sketch, {.reversed = recipe.behindPlane});
}

}  // namespace

SheetMetalPart Build(Recipe const& recipe)
{
  SheetMetalPart part({.unit = recipe.inches ? GYxUnit::Symbol::kInch : GYxUnit::Symbol::kMillimetre,
                       .thickness = recipe.thickness,
                       .bendRadius = recipe.radius,
                       .kFactor = recipe.kFactor});
  // Set before any geometry is made, so that the plate and all the steps are built with these
  // defaults.
  if (recipe.reliefs)
    Apply(*recipe.reliefs, part);
  // Without an outline the body is still empty here, so the first step has to be one that needs no
  // edge to start from.
  if (!recipe.outline.empty())
    AddPlate(recipe, part);
  for (Step const& step : recipe.steps)
    Apply(step, part);
  return part;
}

OzeRef<GYxNode> Apply(Step const& step, SheetMetalPart& part)
{
  // The overload is chosen at compile time for each kind in the variant. A new kind needs its own
  // Add here and its own Print for the output below, or this file won't compile.
  return std::visit([&](auto const& kind) { return Add(kind, part); }, step);
}

void Apply(Reliefs const& reliefs, SheetMetalPart& part)
{
  part.Settings()->SetBendReliefType(reliefs.ofBends);
  part.Settings()->SetCornerReliefType(reliefs.ofCorners);
  part.Settings()->SetBendTransitionType(reliefs.transition);
  // One update after all three settings.
  part.Update();
}

std::ostream& operator<<(std::ostream& out, Recipe const& recipe)
{
  // An oblique plane and a plate behind its plane are mentioned only where they occur.
  out << "sheet " << recipe.thickness << (recipe.inches ? " in" : " mm") << ", radius " << recipe.radius
      << ", K " << recipe.kFactor << (recipe.plane.isEqualTo(KyGePlane()) ? "" : ", askew")
      << (recipe.behindPlane ? ", behind its plane" : "");
  if (recipe.reliefs)
    out << "\n  reliefs " << recipe.reliefs->ofBends << ' ' << recipe.reliefs->ofCorners << ", transition "
        << recipe.reliefs->transition;
  out << (recipe.outline.empty() ? "" : "\n  outline");
  for (Sketch::Corner const& corner : recipe.outline)
    out << ' ' << corner.position << (corner.arcCentre ? " arc" : "");
  for (Slot const& slot : recipe.slots)
    out << "\n  slot " << slot.centre << ' ' << slot.otherCentre << ' ' << slot.radius;
  for (Step const& step : recipe.steps)
    std::visit([&](auto const& kind) { Print(out << "\n  ", kind); }, step);
  return out;
}

}  // namespace recipes
