#include "tests/Plekt/Fixtures/RandomPart.h"

#include <ostream>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/ContourFlange.h"
#include "commands/CornerRound.h"
#include "host/blx/BLxText.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/tjx/queries/TJxQueries.h"

namespace random_part {
namespace {

using namespace commands;
using sheets::kPi;
using Outline = std::vector<Sketch::Corner>;
using Polygon = std::vector<KyGePoint2d>;

// Everything is drawn to the measure of the outer radius of a bend.
double ZoneOf(Recipe const& recipe)
{
  return recipe.radius + recipe.thickness;
}

// ---- The plate

Polygon DrawPolygon(Dice& dice, double size)
{
  double const w = size * dice.Between(1, 2), h = size * dice.Between(1, 1.5);
  double const x = w * dice.Between(0.25, 0.4), y = h * dice.Between(0.35, 0.65);
  switch (dice.Below(6)) {
    case 0:
    case 1:
      return {{0, 0}, {w, 0}, {w, h}, {0, h}};
    case 2:
      return {{0, 0}, {w, 0}, {w, y}, {x, y}, {x, h}, {0, h}};
    case 3:
      return {{0, 0}, {w, 0}, {w, h}, {w - x, h}, {w - x, y}, {x, y}, {x, h}, {0, h}};
    default:
      break;
  }
  Polygon star(3 + dice.Below(5));
  double const nearest = star.size() > 5 ? 0.5 : 0.9;
  for (std::size_t i = 0; i < star.size(); ++i) {
    double const angle = 2 * kPi * (i + dice.Between(-0.15, 0.15)) / star.size();
    double const reach = size * dice.Between(nearest, 1.2);
    star[i] = {reach * std::cos(angle), reach * std::sin(angle)};
  }
  return star;
}

// Some corners are rounded or chamfered, by at most `most` along their sides.
Outline DrawOutline(Dice& dice, Polygon const& polygon, double most)
{
  std::size_t const chance = dice.OneOf<std::size_t>({0, 0, 30, 100});
  Outline outline;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    KyGePoint2d const corner = polygon[i];
    KyGeVector2d const in = (corner - polygon[(i + polygon.size() - 1) % polygon.size()]).normal();
    KyGeVector2d const out = (polygon[(i + 1) % polygon.size()] - corner).normal();
    double const turn = std::atan2(in.crossProduct(out), in.dotProduct(out));
    if (!dice.Percent(chance) || std::abs(turn) < 0.2) {
      outline.push_back({corner});
      continue;
    }
    double const cut = most * dice.Between(0.2, 1);
    outline.push_back({corner - in * cut, std::nullopt, turn < 0});
    if (dice.Percent(70))
      outline.back().arcCentre = outline.back().position + in.perpVector() * (cut / std::tan(turn / 2));
    outline.push_back({corner + out * cut});
  }
  return outline;
}

// Near the sides, where a bend may come to lie: at most one beside each.
std::vector<Slot> DrawSlots(Dice& dice, Polygon const& polygon, double zone)
{
  std::vector<Slot> slots;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    KyGeVector2d const side = polygon[(i + 1) % polygon.size()] - polygon[i];
    if (side.length() < 14 * zone || !dice.Percent(25))
      continue;
    KyGeVector2d const inward = side.normal().perpVector();
    double const radius = zone * dice.Between(0.2, 0.6);
    KyGePoint2d const centre =
        polygon[i] + side * dice.Between(0.42, 0.52) + inward * (radius + zone * dice.Between(0.2, 1.2));
    slots.push_back(
        {centre,
         centre +
             dice.OneOf<KyGeVector2d>({{}, {}, inward, side.normal(), inward + side.normal()}) * (0.7 * zone),
         radius});
  }
  return slots;
}

KyGePlane DrawPlane(Dice& dice, double millimetre)
{
  if (dice.Percent(50))
    return {};
  auto const vector = [&] {
    return KyGeVector3d{dice.Between(-1, 1), dice.Between(-1, 1), dice.Between(-1, 1)};
  };
  KyGePoint3d const origin = KyGePoint3d() + vector() * (dice.OneOf<double>({100, 10'000}) * millimetre);
  return {origin, vector().normal()};
}

// ---- Edges

struct SkinEdge : Place {
  TJxCOEDGE coedge;
};

// Of the edges between two planes at a right angle, those whose other plane ends one thickness down.
std::vector<SkinEdge> SkinEdgesOf(SheetMetalPart const& part)
{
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
    double const depth = (middle - tjx::get_entity_extrema(side, -normal)).dotProduct(normal);
    if (tjx::point_in_face(middle - normal * thickness, side) == tjx::kPointOnBoundary && depth > 0)
      edges.push_back({{KyGePoint3d() + (middle - KyGePoint3d()) / unit, normal,
                        tjx::coedge_mid_direction(coedge), tjx::edge_length(edge) / unit},
                       coedge});
  }
  return edges;
}

TJxCOEDGE CoedgeAt(std::vector<SkinEdge> const& edges, Place const& place)
{
  auto const remoteness = [&](SkinEdge const& edge) {
    return std::pair((edge.normal - place.normal).length() + (edge.along - place.along).length() > 0.2,
                     edge.middle.distanceTo(place.middle));
  };
  return std::ranges::min(edges, {}, remoteness).coedge;
}

// Those that are long enough to carry a feature, or else the longest.
std::vector<SkinEdge> LongEdgesOf(SheetMetalPart const& part, Recipe const& recipe)
{
  std::vector<SkinEdge> edges = SkinEdgesOf(part);
  double const enough = std::min(4 * ZoneOf(recipe), std::ranges::max(edges, {}, &Place::length).length);
  std::erase_if(edges, [&](SkinEdge const& edge) { return edge.length < enough; });
  return edges;
}

KyGeVector3d OutwardOf(Place const& place)
{
  return place.along.crossProduct(place.normal);
}

Sketch SketchOnSkin(SheetMetalPart& part, Place const& place)
{
  return AddSketch(part, tjx::get_face(CoedgeAt(SkinEdgesOf(part), place)));
}

KyGePoint2d Projected(KyGePoint3d const& point, Sketch const& sketch, SheetMetalPart const& part)
{
  KyGePoint3d const drawn =
      sketch.Node()->GetTransform()->GetTransform().inverse() * part.InCentimetres(point);
  return {drawn.x / part.CentimetresPerUnit(), drawn.y / part.CentimetresPerUnit()};
}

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
  TJxCOEDGE const coedge = CoedgeAt(SkinEdgesOf(part), place);
  return {tjx::get_edge(coedge), ExtentOf(place, coedge)};
}

// ---- Flanges

FlangePlace DrawExtent(Dice& dice, Place const& place)
{
  auto const margin = [&] { return place.length * dice.OneOf<double>({0, 0.02, 0.1, 0.25, -0.1}); };
  double const first = margin(), second = margin();
  switch (dice.Below(12)) {
    case 0:
      return {place, FlangePlace::kCentred, place.length - 2 * first};
    case 1:
      return {place, FlangePlace::kWidthFromStart, first, place.length - first - second};
    case 2:
      return {place, FlangePlace::kBetweenEnds, first, second};
    default:
      return {place};
  }
}

// One edge, or with it the next ones round its face.
std::vector<FlangePlace> DrawPlaces(Dice& dice, std::vector<SkinEdge> const& edges)
{
  SkinEdge const first = dice.OneOf(edges);
  std::size_t const count = dice.OneOf<std::size_t>({1, 1, 1, 2, 2, 2, 3, 4});
  std::vector<FlangePlace> places{DrawExtent(dice, first)};
  for (TJxCOEDGE next = tjx::get_next_coedge(first.coedge); next != first.coedge && places.size() < count;
       next = tjx::get_next_coedge(next)) {
    if (auto const edge = std::ranges::find(edges, next, &SkinEdge::coedge); edge != edges.end())
      places.push_back(dice.Percent(30) ? DrawExtent(dice, *edge) : FlangePlace{*edge});
  }
  return places;
}

void DrawWall(Dice& dice, Recipe const& recipe, FlangeStep& step)
{
  using enum PKxFlangeUtil::PKxBendLocationType;
  using enum PKxFlangeUtil::PKxHeightType;
  FlangeOptions& options = step.options;
  // The inside of a bend must be some micrometres long.
  double const slightest = std::clamp(0.1 / (recipe.radius * (recipe.inches ? 25.4 : 1)), 0.2, 14.0);
  double const turn = dice.OneOf<double>({90, 90, 90, 90, 45, 135, 180, dice.Between(slightest, 15),
                                          dice.Between(15, 90), dice.Between(90, 170)});
  step.angle = dice.Percent(10) ? -turn : turn;
  options.reversed = dice.Percent(15);
  options.distanceAlongFlange = turn < 30 || turn > 150 || dice.Percent(85);
  options.heightType = dice.OneOf<PKxFlangeUtil::PKxHeightType>({kFromInnerFaces, kFromOuterFaces});
  if (turn >= 90 && turn < 180 && options.distanceAlongFlange && dice.Percent(20))
    options.heightType = kFromBendTangent;

  // A sharp bend would begin far inside the face, were one of the wall's faces to go through the edge.
  options.bendLocation = turn <= 135 ? dice.OneOf<PKxFlangeUtil::PKxBendLocationType>(
                                           {kBendStartsAtEdge, kInnerFaceAtEdge, kOuterFaceAtEdge})
                                     : kBendStartsAtEdge;
  bool const rises = step.angle > 0 && !options.reversed;
  if ((turn == 90 || (turn > 90 && rises)) && dice.Percent(15))
    options.bendLocation = kBendTangentToEdge;
  if (dice.Percent(15))
    options.radius = recipe.radius * dice.Between(0.3, 1);

  bool const fromSharpCorner = turn < 180 && options.heightType != kFromBendTangent;
  step.distance = ZoneOf(recipe) * (dice.Between(4, 9) + (fromSharpCorner ? std::tan(turn * kPi / 360) : 1));
}

void DrawReliefs(Dice& dice, Recipe const& recipe, FlangeOptions& options)
{
  using enum PKxReliefType::PKxReliefTypeValue;
  using enum PKxBendTransitionType::PKxBendTransitionTypeValue;
  using Relief = PKxReliefType::Value;
  if (dice.Percent(50))
    options.relief.type = dice.OneOf<Relief>({kRound, kStraight, kTear});
  if (dice.Percent(20)) {
    options.relief.width = recipe.thickness * dice.Between(0.5, 2);
    options.relief.depth = recipe.thickness * dice.Between(1, 2);
  }
  if (dice.Percent(60))
    options.transition.type =
        dice.OneOf<PKxBendTransitionType::Value>({kNone, kNone, kTrimToBend, kStraightLine, kArc});
  if (dice.Percent(40)) {
    options.corner.reliefType =
        dice.OneOf<Relief>({kCornerLinearWeld, kCornerTear, kCornerRound, kCornerSquare, kCornerStraight,
                            kCornerRoundAtVertex, kCornerArcWeld, kCornerSquareAtVertex});
    options.corner.reliefSize = ZoneOf(recipe) * dice.Between(2.5, 3.5);
  }
  if (dice.Percent(30))
    options.corner.gap = recipe.thickness * dice.Between(0.05, 1.5);
}

FlangeStep DrawFlange(Dice& dice, Recipe const& recipe, std::vector<SkinEdge> const& edges)
{
  FlangeStep step{DrawPlaces(dice, edges)};
  DrawWall(dice, recipe, step);
  DrawReliefs(dice, recipe, step.options);
  if (dice.Percent(10))
    step.options.corner.seam = PKxCornerTypeEnum::kNoMiter;
  if (step.places.size() > 1 && dice.Percent(25)) {
    CornerOptions corner = step.options.corner;
    corner.seam =
        dice.Percent(50) ? PKxCornerTypeEnum::kFlangeOverlap : PKxCornerTypeEnum::kFlangeReverseOverlap;
    corner.overlap = dice.OneOf<double>({1, 0.5, 0});
    step.options.corners.push_back({0, 1, corner});
  }
  return step;
}

OzeRef<GYxNode> Add(FlangeStep const& step, SheetMetalPart& part)
{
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
  auto const at = [&](double along, double out) {
    return Projected(step.place.middle + step.place.along * along + OutwardOf(step.place) * out, sketch,
                     part);
  };
  double const half = step.width / 2, hold = step.reach / 2;
  sketch.AddPolygon({at(-half, -hold), at(-half, step.reach), at(half, step.reach), at(half, -hold)});
  return AddFace(part, sketch, {.reversed = true});
}

// ---- Seams

class OpenCorner {
public:
  OpenCorner(Dice& dice, Recipe& recipe, SheetMetalPart& part) : m_dice(dice), m_recipe(recipe), m_part(part)
  {
  }

  std::optional<SeamStep> Build()
  {
    std::vector<SkinEdge> edges = SkinEdgesOf(m_part);
    std::erase_if(edges, [&](SkinEdge const& edge) { return edge.length < 6 * ZoneOf(m_recipe); });
    Place const first = m_dice.OneOf(edges);
    Place second = std::ranges::min(edges, {}, [&](Place const& edge) {
      return std::pair(edge.normal.dotProduct(first.normal) < 0, EndOf(edge, -1).distanceTo(EndOf(first, 1)));
    });
    double const turn = first.along.angleTo(second.along);
    if (turn < 0.3)
      return {};

    double setBack = m_dice.OneOf<double>({0, 0, 0.5, 2});
    bool isOfThree = false;
    if (first.along.crossProduct(second.along).dotProduct(first.normal) < 0) {
      setBack = 9;
    } else if (m_dice.Percent(30) && first.along.isPerpendicularTo(second.along, kParallel)) {
      isOfThree = true;
      Raise(second, -1, 0, 90, 30);
      second = NearestOfNewWall(EndOf(second, -1), [&](Place const& edge) {
        return edge.along.isCodirectionalTo(first.normal, kParallel);
      });
      setBack = 9;
    }
    double const angle = DrawAngle(), height = m_dice.Between(4, 7),
                 lip = m_dice.OneOf<double>({0, 0, 0, 90, 45});
    Place const firstEnd = Raise(first, 1, setBack, angle, height, lip);
    Place const secondEnd = isOfThree || m_dice.Percent(70)
                                ? Raise(second, -1, setBack, angle, height, lip)
                                : Raise(second, -1, setBack, DrawAngle(), m_dice.Between(4, 7));
    if (!sheets::IsHealthy(m_part))
      return {};
    SeamStep seam{firstEnd, secondEnd, DrawSeam()};
    if (isOfThree)
      seam.options.reliefType = static_cast<PKxReliefType::Value>(m_dice.OneOf<int>({300, 300, 301, 302}));
    return seam;
  }

private:
  inline static KyGeTol const kParallel{1e-6, 1e-6};

  static KyGePoint3d EndOf(Place const& edge, double sense)
  {
    return edge.middle + edge.along * (sense * edge.length / 2);
  }

  double DrawAngle() { return m_dice.OneOf<double>({90, 90, 60, m_dice.Between(30, 110)}); }

  // Answers the flange's end at that end of the edge, on either skin. Lengths count in zones.
  Place Raise(Place const& edge, double sense, double setBack, double angle, double height, double lip = 0)
  {
    using enum PKxFlangeUtil::PKxBendLocationType;
    double const margin = std::min(setBack * ZoneOf(m_recipe), 0.6 * edge.length);
    FlangeStep flange{{{edge, margin > 0 ? FlangePlace::kBetweenEnds : FlangePlace::kWhole,
                        sense < 0 ? margin : 0, sense > 0 ? margin : 0}},
                      height * ZoneOf(m_recipe),
                      angle};
    flange.options.bendLocation = m_dice.OneOf<PKxFlangeUtil::PKxBendLocationType>(
        {kBendStartsAtEdge, kBendStartsAtEdge, kInnerFaceAtEdge, kOuterFaceAtEdge});
    if (m_dice.Percent(30))
      flange.options.relief.type =
          m_dice.OneOf<PKxReliefType::Value>({PKxReliefType::kRound, PKxReliefType::kTear});
    flange.options.transition.type = PKxBendTransitionType::kNone;
    m_oldFaces = tjx::get_all_faces(m_part.Body());
    Take(flange);

    bool const inner = m_dice.Percent(50);
    auto const isOnSkin = [&](Place const& side, bool ofInner) {
      return (side.normal.dotProduct(edge.normal.crossProduct(edge.along)) > 0) == ofInner;
    };
    Place const end = NearestOfNewWall(EndOf(edge, sense), [&](Place const& side) {
      return side.along.isPerpendicularTo(edge.along, kParallel) && isOnSkin(side, inner);
    });
    if (lip > 0 && m_part.Problems().empty()) {
      Place const top = NearestOfNewWall(edge.middle, [&](Place const& side) {
        return side.along.isParallelTo(edge.along, kParallel) && isOnSkin(side, false);
      });
      Take({{{top}}, 3 * ZoneOf(m_recipe), lip});
    }
    return end;
  }

  void Take(FlangeStep const& flange) { Apply(m_recipe.steps.emplace_back(flange), m_part); }

  Place NearestOfNewWall(KyGePoint3d const& point, std::function<bool(Place const&)> const& isWanted) const
  {
    return std::ranges::min(SkinEdgesOf(m_part), {}, [&](SkinEdge const& edge) {
      bool const isOld = std::ranges::count(m_oldFaces, tjx::get_face(edge.coedge)) > 0;
      return std::pair(isOld || !isWanted(edge), edge.middle.distanceTo(point));
    });
  }

  CornerSeamOptions DrawSeam()
  {
    using enum PKxReliefType::PKxReliefTypeValue;
    using enum PKxCornerTypeEnum::PKxCornerTypeEnumValue;
    CornerSeamOptions seam{.seam = m_dice.OneOf<PKxCornerTypeEnum::Value>({kGap, kOverlap, kAutoMiter}),
                           .gap = m_recipe.thickness * m_dice.Between(0.05, 1.5),
                           .overlap = m_dice.OneOf<double>({1, 1, 0.5, 0}),
                           .secondLeads = m_dice.Percent(50)};
    if (m_dice.Percent(60)) {
      seam.reliefType =
          m_dice.OneOf<PKxReliefType::Value>({kCornerLinearWeld, kCornerTear, kCornerRound, kCornerSquare,
                                              kCornerStraight, kCornerRoundAtVertex, kCornerSquareAtVertex});
      seam.reliefSize = ZoneOf(m_recipe) * m_dice.Between(2, 3.5);
    }
    if (m_dice.Percent(70))
      seam.transition.type = static_cast<PKxBendTransitionType::Value>(m_dice.OneOf<int>({0, 1, 2, 4}));
    return seam;
  }

  Dice& m_dice;
  Recipe& m_recipe;
  SheetMetalPart& m_part;
  std::vector<TJxFACE> m_oldFaces;  // before the last wall
};

OzeRef<GYxNode> Add(SeamStep const& step, SheetMetalPart& part)
{
  std::vector<SkinEdge> const edges = SkinEdgesOf(part);
  CornerSeamOptions options = step.options;
  options.first = tjx::get_edge(CoedgeAt(edges, step.first));
  options.second = tjx::get_edge(CoedgeAt(edges, step.second));
  return AddCornerSeam(part, options).Feature();
}

// ---- Rounds and chamfers

// Empty unless it is sharp, and two flat side faces meet in it that stand square on flat skins.
TJxEDGE CornerAtEndOf(TJxCOEDGE const& coedge)
{
  TJxCOEDGE const onSide = tjx::get_partner_coedge(coedge);
  TJxEDGE const corner = tjx::get_edge(tjx::get_adjacent_coedge(onSide, tjx::get_end_vertex(coedge)));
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

OzeRef<GYxNode> Add(BlendStep const& step, SheetMetalPart& part)
{
  TJxEDGE const corner = CornerOf(step, part);
  if (step.isRound)
    return AddCornerRound(part, {.groups = {{.edges = {corner}, .radius = step.size}}}).Feature();
  return AddCornerChamfer(part, {.edges = {corner}, .distance = step.size}).Feature();
}

// ---- Hems, folds, bends, contour flanges and cuts

OzeRef<GYxNode> Add(HemStep const& step, SheetMetalPart& part)
{
  HemOptions options = step.options;
  options.edge = EdgeOf(step.place, part);
  return AddHem(part, options).Feature();
}

// None unless the line, and the sheet as far as its bend may reach, ends at free edges on both sides.
std::optional<FoldStep> DrawFold(Dice& dice, Recipe const& recipe, SkinEdge const& edge,
                                 SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe), depth = zone * dice.Between(2.5, 4);
  TJxFACE const skin = tjx::get_face(edge.coedge);
  auto const freeEnd = [&](double inward, double sense) -> std::optional<KyGePoint3d> {
    KyGePoint3d const from = edge.middle - OutwardOf(edge) * inward;
    KyGeVector3d const way = edge.along * sense;
    if (tjx::point_in_face(part.InCentimetres(from), skin) != tjx::kPointInside)
      return {};
    double const far = tjx::get_entity_box(skin).diagonal();
    std::vector<TJxRayHit> const hits =
        tjx::ray_test_entity(part.InCentimetres(from) + way * far, -way, 1e-7, 0, skin);
    if (hits.empty())
      return {};
    KyGePoint3d const end = from + way * ((far - hits.front().distance) / part.CentimetresPerUnit());
    TJxEDGE const rim = tjx::find_edge_at_point(part.Body(), part.InCentimetres(end), 1e-6);
    return rim && !tjx::is_blend_smooth(rim) ? std::optional(end) : std::nullopt;
  };
  for (double const inward : {depth - 2 * zone, depth, depth + 2 * zone}) {
    if (!freeEnd(inward, -1) || !freeEnd(inward, 1))
      return {};
  }
  return FoldStep{
      edge,
      *freeEnd(depth, 1),
      *freeEnd(depth, -1),
      dice.OneOf<double>({90, dice.Between(10, 110)}),
      {.position = FoldOptions::Position(dice.Below(3)), .reversed = dice.Percent(50), .otherSide = true}};
}

OzeRef<GYxNode> Add(FoldStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  FoldOptions options = step.options;
  options.lines = {sketch.AddLine(Projected(step.start, sketch, part), Projected(step.end, sketch, part))};
  options.angle = step.angle;
  return AddFold(part, options).Feature();
}

KyGeVector3d AwayFrom(Place const& place, double degrees)
{
  return OutwardOf(place) * std::cos(degrees * kPi / 180) + place.normal * std::sin(degrees * kPi / 180);
}

BendStep DrawBend(Dice& dice, double zone, Place const& place)
{
  double const angle = dice.OneOf<double>({90, dice.Between(20, 120)});
  return {place,
          place.middle +
              (AwayFrom(place, angle) * dice.Between(2, 4) + OutwardOf(place) * dice.Between(2, 4)) * zone,
          angle,
          place.length * dice.Between(0.3, 0.8),
          zone * dice.Between(5, 9),
          dice.Percent(50)};
}

OzeRef<GYxNode> Add(BendStep const& step, SheetMetalPart& part)
{
  Sketch plate = AddSketch(part, KyGePlane(step.near, AwayFrom(step.place, step.angle), step.place.along));
  plate.AddRectangle({0, -step.width / 2}, {step.reach, step.width / 2});
  TJxEDGE const edge = EdgeOf({step.place}, part).edge;
  if (step.asFace)
    return AddFace(part, plate, {.bend = BendOptions{.edges = {edge}}});
  AddFace(part, plate, {.newBody = true});
  return AddBend(part, {.edges = {edge, part.EdgeAt(step.near)}}).Feature();
}

ContourStep DrawContour(Dice& dice, double zone, Place const& place)
{
  ContourStep step{DrawExtent(dice, place), {{0, 0}}};
  double heading = 0;
  for (double const sense : {1.0, dice.OneOf<double>({1, -1})}) {
    heading += sense * dice.OneOf<double>({90, dice.Between(20, 90)}) * kPi / 180;
    step.path.push_back(step.path.back() +
                        KyGeVector2d(std::cos(heading), std::sin(heading)) * (zone * dice.Between(5, 9)));
  }
  return step;
}

OzeRef<GYxNode> Add(ContourStep const& step, SheetMetalPart& part)
{
  Sketch sketch = AddSketch(part, KyGePlane(step.place.middle, OutwardOf(step.place), step.place.normal));
  return AddContourFlange(part, {.path = sketch.AddPolyline(step.path), .edges = {EdgeOf(step.place, part)}})
      .Feature();
}

// A notch or a hole, often at an end of the edge, where it may meet a bend.
CutStep DrawCut(Dice& dice, double zone, SkinEdge const& place, SheetMetalPart const& part)
{
  double const size = zone * dice.Between(0.6, 1.5);
  double const along = dice.OneOf<double>({-0.5, 0.5, dice.Between(-0.4, 0.4)}) * place.length;
  auto const inward = [&](double sizes) {
    return place.middle + place.along * along - OutwardOf(place) * (size * sizes);
  };
  bool const isHole =
      dice.Percent(50) &&
      tjx::point_in_face(part.InCentimetres(inward(2.5)), tjx::get_face(place.coedge)) != tjx::kPointOutside;
  return {place, inward(isHole ? 2.5 : 0.3), size, dice.Percent(50), dice.Percent(60)};
}

OzeRef<GYxNode> Add(CutStep const& step, SheetMetalPart& part)
{
  Sketch sketch = SketchOnSkin(part, step.place);
  auto const at = [&](double along, double out) {
    return Projected(step.centre + (step.place.along * along + OutwardOf(step.place) * out) * step.size,
                     sketch, part);
  };
  if (step.isRound)
    sketch.AddCircle(at(0, 0), step.size);
  else
    sketch.AddPolygon({at(-1, -1), at(-1, 1), at(1, 1), at(1, -1)});
  return AddCut(part, sketch, {.acrossBends = step.acrossBends, .normalToSheet = !step.acrossBends}).Node();
}

// ---- In words

std::ostream& operator<<(std::ostream& out, KyGePoint2d const& point)
{
  return out << '{' << point.x << ", " << point.y << '}';
}

void Print(std::ostream& out, Place const& place)
{
  out << "edge of " << place.length << " at {" << place.middle.x << ", " << place.middle.y << ", "
      << place.middle.z << '}';
}

void Print(std::ostream& out, char const* name, std::optional<Value> const& value)
{
  if (value)
    out << ", " << name << ' ' << std::stod(value->Text());
}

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
  out << (step.isRound ? "round " : "chamfer ") << step.size << " at the end of the ";
  Print(out, step.place);
}

void Print(std::ostream& out, HemStep const& step)
{
  Print(out << "hem " << step.options.shape << ", extent " << step.place.extent << ", on the ", step.place);
}

void Print(std::ostream& out, FoldStep const& step)
{
  Print(out << "fold of " << step.angle << ", " << step.start.distanceTo(step.end) << " long, behind the ",
        step.place);
}

void Print(std::ostream& out, BendStep const& step)
{
  Print(out << (step.asFace ? "face with a bend of " : "bend of ") << step.angle << " from the ", step.place);
}

void Print(std::ostream& out, ContourStep const& step)
{
  Print(out << "contour flange " << step.path[1] << ' ' << step.path[2] << ", extent " << step.place.extent
            << ", on the ",
        step.place);
}

void Print(std::ostream& out, CutStep const& step)
{
  Print(out << (step.isRound ? "round cut " : "square cut ") << step.size
            << (step.acrossBends ? " across bends" : " normal to the sheet") << " at the ",
        step.place);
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
    if (place.extent != FlangePlace::kWhole)
      out << ", extent " << place.extent << ": " << place.first << ", " << place.second;
  }
}

}  // namespace

Recipe DrawPlate(Dice& dice)
{
  Recipe recipe{.inches = dice.Percent(20)};
  double const millimetre = recipe.inches ? 1 / 25.4 : 1;
  recipe.thickness = millimetre * dice.OneOf<double>({0.3, 0.5, 1, 1, 1.5, 2, 3, 6, dice.Between(0.3, 6)});
  recipe.radius = recipe.thickness * dice.OneOf<double>({1, 1, 1, 0.5, 2, 0.02, 8, dice.Between(0.1, 3)});
  recipe.kFactor = dice.OneOf<double>({0.44, 0.33, 0.5, dice.Between(0.2, 0.5)});
  recipe.plane = DrawPlane(dice, millimetre);
  recipe.behindPlane = dice.Percent(20);

  double const zone = ZoneOf(recipe);
  Polygon const polygon = DrawPolygon(dice, std::ceil(dice.Between(20, 40)) * zone);
  recipe.outline = DrawOutline(dice, polygon, 2.5 * zone);
  recipe.slots = DrawSlots(dice, polygon, zone);
  return recipe;
}

Step DrawStep(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  std::vector<SkinEdge> const edges = LongEdgesOf(part, recipe);
  if (recipe.steps.empty() || dice.Percent(85))
    return DrawFlange(dice, recipe, edges);
  Place const place = dice.OneOf(edges);
  return TabStep{place, place.length * dice.Between(0.3, 0.7), zone * dice.Between(3, 6)};
}

HemOptions DrawHem(Dice& dice, Recipe const& recipe)
{
  double const thickness = recipe.thickness;
  return {.shape = dice.OneOf<PKxHemProfile::PKxHemType>({kSingle, kDouble, kRolled, kTearDrop}),
          .length = thickness * dice.Between(3.5, 5),
          .gap = thickness * dice.Between(0.05, 1),
          .radius = thickness * dice.Between(0.4, 1),
          .angle = dice.Between(205, 265),
          .reversed = dice.Percent(50),
          .relief = {dice.OneOf<PKxReliefType::Value>({PKxReliefType::kStraight, PKxReliefType::kRound})}};
}

Step DrawAnyStep(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  std::vector<SkinEdge> const edges = LongEdgesOf(part, recipe);
  SkinEdge const edge = dice.OneOf(edges);
  switch (dice.Below(7)) {
    case 0:
      return HemStep{DrawExtent(dice, edge), DrawHem(dice, recipe)};
    case 1:
      return DrawBend(dice, zone, edge);
    case 2:
      return DrawContour(dice, zone, edge);
    case 3:
      return DrawCut(dice, zone, edge, part);
    case 4:
      for (int tries = 0; tries < 5; ++tries) {
        if (std::optional<FoldStep> const fold = DrawFold(dice, recipe, dice.OneOf(edges), part))
          return *fold;
      }
      [[fallthrough]];
    default:
      return DrawFlange(dice, recipe, edges);
  }
}

std::optional<SeamStep> AddOpenCorner(Dice& dice, Recipe& recipe, SheetMetalPart& part)
{
  return OpenCorner(dice, recipe, part).Build();
}

std::optional<BlendStep> DrawBlend(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  std::vector<SkinEdge> edges = SkinEdgesOf(part);
  std::erase_if(edges, [](SkinEdge const& edge) { return !CornerAtEndOf(edge.coedge); });
  if (edges.empty())
    return {};
  return BlendStep{dice.OneOf(edges), dice.Percent(50), recipe.thickness * dice.Between(0.3, 6)};
}

TJxEDGE CornerOf(BlendStep const& step, SheetMetalPart const& part)
{
  return CornerAtEndOf(CoedgeAt(SkinEdgesOf(part), step.place));
}

SheetMetalPart Build(Recipe const& recipe)
{
  SheetMetalPart part({.unit = recipe.inches ? GYxUnit::Symbol::kInch : GYxUnit::Symbol::kMillimetre,
                       .thickness = recipe.thickness,
                       .bendRadius = recipe.radius,
                       .kFactor = recipe.kFactor});
  Sketch sketch = AddSketch(part, recipe.plane);
  sketch.AddOutline(recipe.outline);
  for (Slot const& slot : recipe.slots) {
    if (slot.centre.isEqualTo(slot.otherCentre))
      sketch.AddCircle(slot.centre, slot.radius);
    else
      sketch.AddSlot(slot.centre, slot.otherCentre, slot.radius);
  }
  AddFace(part, sketch, {.reversed = recipe.behindPlane});
  for (Step const& step : recipe.steps)
    Apply(step, part);
  return part;
}

OzeRef<GYxNode> Apply(Step const& step, SheetMetalPart& part)
{
  return std::visit([&](auto const& kind) { return Add(kind, part); }, step);
}

std::ostream& operator<<(std::ostream& out, Recipe const& recipe)
{
  out << "sheet " << recipe.thickness << (recipe.inches ? " in" : " mm") << ", radius " << recipe.radius
      << ", K " << recipe.kFactor << (recipe.plane.isEqualTo(KyGePlane()) ? "" : ", askew")
      << (recipe.behindPlane ? ", behind its plane" : "") << "\n  outline";
  for (Sketch::Corner const& corner : recipe.outline)
    out << ' ' << corner.position << (corner.arcCentre ? " arc" : "");
  for (Slot const& slot : recipe.slots)
    out << "\n  slot " << slot.centre << ' ' << slot.otherCentre << ' ' << slot.radius;
  for (Step const& step : recipe.steps)
    std::visit([&](auto const& kind) { Print(out << "\n  ", kind); }, step);
  return out;
}

}  // namespace random_part
