/*
 * Draws random sheet metal parts: a plate or another base, then steps such as flanges, seams, cuts
 * and blends. Most functions just describe a step and read edges from the part as it stands, so
 * the steps before must have been applied. AddOpenCorner differs: it raises walls at once and
 * enters them in the recipe. Sizes are mostly multiples of the zone or the thickness, which keeps
 * shapes in proportion in either unit. Functions draw from the Dice they are handed, so the order
 * of calls is part of the outcome.
 */
#include "tests/Plekt/Fixtures/RandomPart.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxSheetEdge.h"
#include "host/tjx/queries/TJxQueries.h"

namespace random_part {
namespace {

using namespace commands;
using sheets::kPi;
using Outline = std::vector<Sketch::Corner>;
using Polygon = std::vector<KyGePoint2d>;

// ---- The plate

Polygon DrawPolygon(Dice& dice, double size)
{
  // The corners run anticlockwise in each shape, and DrawSlots relies on it to find the inside. At
  // most 0.4 of the width goes to x, so the two arms of the U leave a gap of 0.2 widths or more.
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
    // The corners stay in order, as each strays by at most 0.15 of a step. Even with three, a step
    // of 120 degrees widens to 156 at most, so the centre stays inside.
    double const angle = 2 * kPi * (i + dice.Between(-0.15, 0.15)) / star.size();
    double const reach = size * dice.Between(nearest, 1.2);
    star[i] = {reach * std::cos(angle), reach * std::sin(angle)};
  }
  return star;
}

// Some corners are rounded or chamfered, by at most `most` along their sides.
Outline DrawOutline(Dice& dice, Polygon const& polygon, double most)
{
  // Two of the four entries keep all corners sharp; the last cuts each one that turns enough.
  std::size_t const chance = dice.OneOf<std::size_t>({0, 0, 30, 100});
  Outline outline;
  for (std::size_t i = 0; i < polygon.size(); ++i) {
    KyGePoint2d const corner = polygon[i];
    KyGeVector2d const in = (corner - polygon[(i + polygon.size() - 1) % polygon.size()]).normal();
    KyGeVector2d const out = (polygon[(i + 1) % polygon.size()] - corner).normal();
    double const turn = std::atan2(in.crossProduct(out), in.dotProduct(out));
    // Below 0.2 radians, about 11 degrees, the corner stays as it is: an arc there would need a
    // radius of about ten times the cut or more.
    if (!dice.Percent(chance) || std::abs(turn) < 0.2) {
      outline.push_back({corner});
      continue;
    }
    double const cut = most * dice.Between(0.2, 1);
    outline.push_back({corner - in * cut, std::nullopt, turn < 0});
    // At a right angle tan(turn / 2) is 1: the centre lies one cut to the left of the arc's start,
    // and the radius equals the cut. A reentrant corner has a negative turn, which puts the centre
    // on the right.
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
    // A slot near the middle of a side this long stays away from the corners: 0.42 of 14 zones
    // leaves 5.9, while a corner is cut by 2.5 at most.
    if (side.length() < 14 * zone || !dice.Percent(25))
      continue;
    KyGeVector2d const inward = side.normal().perpVector();
    double const radius = zone * dice.Between(0.2, 0.6);
    KyGePoint2d const centre =
        polygon[i] + side * dice.Between(0.42, 0.52) + inward * (radius + zone * dice.Between(0.2, 1.2));
    // The second centre is the same as the first for a round hole, or lies further along the side
    // or inwards, never nearer to the side. The rim thus keeps 0.2 zones or more of sheet beside
    // it.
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

// Those that are long enough to carry a feature, or else the longest. A side with a step in it takes none.
std::vector<SkinEdge> LongEdgesOf(SheetMetalPart const& part, Recipe const& recipe)
{
  std::vector<SkinEdge> edges = SkinEdgesOf(part);
  std::erase_if(edges, [&](SkinEdge const& edge) {
    return !ValidateSheetMetalEdge(tjx::get_edge(edge.coedge), part.Settings()->GetThickness()).IsOk();
  });
  // Never more than the longest edge has, so that at least one survives the next filter. The part
  // must have a valid edge, as the maximum of an empty range is undefined.
  double const enough = std::min(4 * ZoneOf(recipe), std::ranges::max(edges, {}, &Place::length).length);
  std::erase_if(edges, [&](SkinEdge const& edge) { return edge.length < enough; });
  return edges;
}

// ---- Flanges

// The gap of a corner, and the width of a relief, are the thickness unless they are drawn.
FlangePlace DrawExtent(Dice& dice, Recipe const& recipe, Place const& place)
{
  // A negative margin lets the flange stand out beyond the end of its edge.
  auto const margin = [&] {
    return dice.OrOneOf(place.length * dice.OneOf<double>({0, 0.02, 0.1, 0.25, -0.1}),
                        {recipe.thickness, recipe.radius, ZoneOf(recipe), -recipe.thickness});
  };
  // Both are drawn whichever way the extent is given. On an edge of 20 with margins 2 and 3,
  // centred gives a width of 16, the next two ways the stretch from 2 to 17.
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
std::vector<FlangePlace> DrawPlaces(Dice& dice, Recipe const& recipe, std::vector<SkinEdge> const& edges)
{
  SkinEdge const first = dice.OneOf(edges);
  std::size_t const count = dice.OneOf<std::size_t>({1, 1, 1, 2, 2, 2, 3, 4});
  std::vector<FlangePlace> places{DrawExtent(dice, recipe, first)};
  // Edges that aren't in the list are skipped and not counted, so there may be fewer places than
  // were drawn, and two that follow each other needn't touch.
  for (TJxCOEDGE next = tjx::get_next_coedge(first.coedge); next != first.coedge && places.size() < count;
       next = tjx::get_next_coedge(next)) {
    if (auto const edge = std::ranges::find(edges, next, &SkinEdge::coedge); edge != edges.end())
      places.push_back(dice.Percent(30) ? DrawExtent(dice, recipe, *edge) : FlangePlace{*edge});
  }
  return places;
}

// The turn is drawn first, because it decides which ways of measuring and which bend locations are
// allowed; the height comes last, because it depends on both the turn and the way of measuring.
void DrawWall(Dice& dice, Recipe const& recipe, FlangeStep& step)
{
  using enum PKxFlangeUtil::PKxBendLocationType;
  using enum PKxFlangeUtil::PKxHeightType;
  FlangeOptions& options = step.options;
  // The inside of a bend must be some micrometres long.
  double const slightest = std::clamp(0.1 / (recipe.radius * (recipe.inches ? 25.4 : 1)), 0.2, 14.0);
  // The lower limit stands for an arc of about 1.7 micrometres: a radius of 0.5 mm gives 0.1 / 0.5
  // = 0.2 degrees, and 0.5 * 0.2 * pi / 180 is 0.0017 mm. Its cap of 14 keeps it below the 15 that
  // ends the range.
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
  // At exactly 90 degrees the tangent location is open to both directions; above that, only to a
  // wall that is neither turned down nor reversed.
  bool const rises = step.angle > 0 && !options.reversed;
  if ((turn == 90 || (turn > 90 && rises)) && dice.Percent(15))
    options.bendLocation = kBendTangentToEdge;
  if (dice.Percent(15))
    options.radius = dice.OrOneOf(recipe.radius * dice.Between(0.3, 1), {recipe.thickness});

  // Measured from where the faces would meet without the bend, the distance includes the piece up
  // to the bend, which grows with the tangent of half the turn. At 90 degrees that adds 1 zone, at
  // 135 about 2.4. At 180 the faces never meet, so a plain 1 is added.
  bool const fromSharpCorner = turn < 180 && options.heightType != kFromBendTangent;
  step.distance = ZoneOf(recipe) * (dice.Between(4, 9) + (fromSharpCorner ? std::tan(turn * kPi / 360) : 1));
}

// What isn't drawn keeps the value that the options came with, so a step can mix reliefs of its
// own with the defaults. Width and depth are set together, whether or not a type was drawn.
void DrawReliefs(Dice& dice, Recipe const& recipe, FlangeOptions& options)
{
  using enum PKxReliefType::PKxReliefTypeValue;
  using enum PKxBendTransitionType::PKxBendTransitionTypeValue;
  using Relief = PKxReliefType::Value;
  if (dice.Percent(50))
    options.relief.type = dice.OneOf<Relief>({kRound, kStraight, kTear});
  if (dice.Percent(20)) {
    options.relief.width =
        dice.OrOneOf(recipe.thickness * dice.Between(0.5, 2), {recipe.thickness, recipe.radius});
    options.relief.depth =
        dice.OrOneOf(recipe.thickness * dice.Between(1, 2), {recipe.thickness, ZoneOf(recipe)});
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
    options.corner.gap =
        dice.OrOneOf(recipe.thickness * dice.Between(0.05, 1.5), {recipe.thickness, recipe.radius});
}

FlangeStep DrawFlange(Dice& dice, Recipe const& recipe, std::vector<SkinEdge> const& edges)
{
  FlangeStep step{DrawPlaces(dice, recipe, edges)};
  DrawWall(dice, recipe, step);
  DrawReliefs(dice, recipe, step.options);
  if (dice.Percent(10))
    step.options.corner.seam = PKxCornerTypeEnum::kNoMiter;
  if (step.places.size() > 1 && dice.Percent(25)) {
    // Copied after DrawReliefs, so that this corner differs from the others just in its seam and
    // overlap.
    CornerOptions corner = step.options.corner;
    corner.seam =
        dice.Percent(50) ? PKxCornerTypeEnum::kFlangeOverlap : PKxCornerTypeEnum::kFlangeReverseOverlap;
    corner.overlap = dice.OneOf<double>({1, 0.5, 0});
    step.options.corners.push_back({0, 1, corner});
  }
  std::vector<std::size_t> order(step.places.size());
  std::iota(order.begin(), order.end(), 0);
  dice.Disorder(order);
  std::vector<FlangePlace> places;
  for (std::size_t const place : order)
    places.push_back(step.places[place]);
  step.places = places;
  // The overrides name places by index and have to follow the shuffle. At each new index `order`
  // holds the old one: with {2, 0, 1}, the pair 0 and 1 becomes 1 and 2.
  for (CornerOverride& corner : step.options.corners)
    for (std::size_t* const edge : {&corner.first, &corner.second})
      *edge = std::ranges::find(order, *edge) - order.begin();
  return step;
}

// ---- Seams

class OpenCorner {
public:
  // Keeps references, so dice, recipe and part have to outlive it. The part must already have the
  // recipe's steps, since new ones are added to both.
  OpenCorner(Dice& dice, Recipe& recipe, SheetMetalPart& part) : m_dice(dice), m_recipe(recipe), m_part(part)
  {
  }

  // Raises walls from edges that meet at a corner and describes the seam between two of them. An
  // empty answer undoes nothing: walls raised by then stay in the recipe and the part.
  std::optional<SeamStep> Build()
  {
    std::vector<SkinEdge> edges = SkinEdgesOf(m_part);
    std::erase_if(edges, [&](SkinEdge const& edge) { return edge.length < 6 * ZoneOf(m_recipe); });
    // Kept as a Place, without the coedge, which belongs to a body that the walls are going to
    // change.
    Place const first = m_dice.OneOf(edges);
    // The edge that begins nearest to where the first one ends. False sorts before true, so edges
    // that face the other way come last.
    Place second = std::ranges::min(edges, {}, [&](Place const& edge) {
      return std::pair(edge.normal.dotProduct(first.normal) < 0, EndOf(edge, -1).distanceTo(EndOf(first, 1)));
    });
    // Edges within about 17 degrees of parallel make no corner.
    if (std::sin(first.along.angleTo(second.along)) < 0.3)
      return {};

    double setBack = m_dice.OneOf<double>({0, 0, 0.5, 2});
    bool isOfThree = false;
    // At a reentrant corner the walls would run into each other, so both keep away from it.
    if (first.along.crossProduct(second.along).dotProduct(first.normal) < 0) {
      setBack = 9;
    } else if (m_dice.Percent(30) && first.along.isPerpendicularTo(second.along, kParallel)) {
      // Three walls meet here: one of 30 zones goes up from the second edge, and its upright end
      // takes the place of that edge. The seam then joins a flange of the sheet with a flange of
      // that wall, both set back from the corner by up to 9 zones.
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
    // With the same angle, height and lip the two walls match; otherwise the second gets a shape
    // of its own and no lip.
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
    // The cap leaves the flange at least 0.4 of its edge: on an edge of 6 zones, a setback of 9
    // shrinks to 3.6.
    double const margin = std::min(setBack * ZoneOf(m_recipe), 0.6 * edge.length);
    // The margin goes to the end where the corner is; the other end stays flush.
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
    // Has to be taken right before the flange is built, for NearestOfNewWall knows new faces by
    // their absence here.
    m_oldFaces = tjx::get_all_faces(m_part.Body());
    Take(flange);

    bool const inner = m_dice.Percent(50);
    // The cross product of the edge's normal and direction points into the sheet, so the inner
    // skin is the one that looks back over it.
    auto const isOnSkin = [&](Place const& side, bool ofInner) {
      return (side.normal.dotProduct(edge.normal.crossProduct(edge.along)) > 0) == ofInner;
    };
    Place const end = NearestOfNewWall(EndOf(edge, sense), [&](Place const& side) {
      return side.along.isPerpendicularTo(edge.along, kParallel) && isOnSkin(side, inner);
    });
    // The lip goes on the outer skin, at the wall's edge that runs parallel to the one below. The
    // end was looked up before, so it describes the wall without its lip.
    if (lip > 0 && m_part.Problems().empty()) {
      Place const top = NearestOfNewWall(edge.middle, [&](Place const& side) {
        return side.along.isParallelTo(edge.along, kParallel) && isOnSkin(side, false);
      });
      Take({{{top}}, 3 * ZoneOf(m_recipe), lip});
    }
    return end;
  }

  // The step enters the recipe first and is applied from there, so that recipe and part stay in
  // step.
  void Take(FlangeStep const& flange) { Apply(m_recipe.steps.emplace_back(flange), m_part); }

  // Ranks instead of filtering: old or unwanted edges sort behind the wanted ones, and the
  // distance decides within each group. One of them is answered only when nothing fits.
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
                           .gap = m_dice.OrOneOf(m_recipe.thickness * m_dice.Between(0.05, 1.5),
                                                 {m_recipe.thickness, m_recipe.radius}),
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

// ---- Rounds and chamfers

// ---- Hems, folds, bends, contour flanges and cuts

std::optional<FoldStep> DrawFold(Dice& dice, Recipe const& recipe, SkinEdge const& edge,
                                 SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  // FoldBehind can answer nothing; that is passed on, and DrawAnyStep tries again with an edge
  // drawn anew.
  std::optional<FoldStep> fold = FoldBehind(edge, zone * dice.Between(2.5, 4), zone, part);
  if (fold) {
    fold->angle = dice.OneOf<double>({90, dice.Between(10, 110)});
    // Takes the numbers 0 to 2 as positions, so the enumeration has to cover these.
    fold->options.position = FoldOptions::Position(dice.Below(3));
    fold->options.reversed = dice.Percent(50);
  }
  return fold;
}

// The new plate begins 2 to 4 zones out from the edge and as far along the direction that AwayFrom
// gives for the angle, which leaves a gap for the bend.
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

ContourStep DrawContour(Dice& dice, Recipe const& recipe, Place const& place)
{
  double const zone = ZoneOf(recipe);
  ContourStep step{DrawExtent(dice, recipe, place), {{0, 0}}};
  // Headings add up: turns of 90 and -90 degrees give a step, 90 and 90 a channel that runs back.
  // The first leg never leaves straight, for its turn is 20 degrees at least.
  double heading = 0;
  for (double const sense : {1.0, dice.OneOf<double>({1, -1})}) {
    heading += sense * dice.OneOf<double>({90, dice.Between(20, 90)}) * kPi / 180;
    step.path.push_back(step.path.back() +
                        KyGeVector2d(std::cos(heading), std::sin(heading)) * (zone * dice.Between(5, 9)));
  }
  return step;
}

// A notch or a hole, often at an end of the edge, where it may meet a bend.
CutStep DrawCut(Dice& dice, double zone, SkinEdge const& place, SheetMetalPart const& part)
{
  double const size = dice.OrOneOf(zone * dice.Between(0.6, 1.5), {zone});
  double const along = dice.OneOf<double>({-0.5, 0.5, dice.Between(-0.4, 0.4)}) * place.length;
  auto const inward = [&](double sizes) {
    return place.middle + place.along * along - OutwardOf(place) * (size * sizes);
  };
  // A hole needs its centre on the face, 2.5 sizes in. On a narrow sheet that point falls outside,
  // and a notch is cut instead, centred only 0.3 sizes in so that it opens through the edge.
  bool const isHole =
      dice.Percent(50) &&
      tjx::point_in_face(part.InCentimetres(inward(2.5)), tjx::get_face(place.coedge)) != tjx::kPointOutside;
  bool const isRound = dice.Percent(50);
  return {place, inward(isHole ? 2.5 : 0.3), size, isRound,
          dice.Percent(60) ? CutStep::kAcrossBends : CutStep::kNormalToSheet};
}

}  // namespace

Recipe DrawPlate(Dice& dice)
{
  Recipe recipe{.inches = dice.Percent(20)};
  // One millimetre in the recipe's unit: in inches, a sheet of 1 mm is 0.039 thick.
  double const millimetre = recipe.inches ? 1 / 25.4 : 1;
  recipe.thickness = millimetre * dice.OneOf<double>({0.3, 0.5, 1, 1, 1.5, 2, 3, 6, dice.Between(0.3, 6)});
  recipe.radius = recipe.thickness * dice.OneOf<double>({1, 1, 1, 0.5, 2, 0.02, 8, dice.Between(0.1, 3)});
  recipe.kFactor = dice.OneOf<double>({0.44, 0.33, 0.5, dice.Between(0.2, 0.5)});
  recipe.plane = DrawPlane(dice, millimetre);
  recipe.behindPlane = dice.Percent(20);

  double const zone = ZoneOf(recipe);
  // A whole number of zones: a draw of 23.4 gives 24, and a rectangle 24 to 48 zones wide. Corner
  // cuts and slots both start from this sharp polygon.
  Polygon const polygon = DrawPolygon(dice, std::ceil(dice.Between(20, 40)) * zone);
  recipe.outline = DrawOutline(dice, polygon, 2.5 * zone);
  recipe.slots = DrawSlots(dice, polygon, zone);
  return recipe;
}

Step DrawStep(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  std::vector<SkinEdge> const edges = LongEdgesOf(part, recipe);
  // An empty recipe gets a flange without a roll of the dice, so a tab is never the first step.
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
          .gap = dice.OrOneOf(thickness * dice.Between(0.05, 1), {thickness}),
          .radius = dice.OrOneOf(thickness * dice.Between(0.4, 1), {thickness, thickness / 2}),
          .angle = dice.Between(205, 265),
          .reversed = dice.Percent(50),
          .relief = {dice.OneOf<PKxReliefType::Value>({PKxReliefType::kStraight, PKxReliefType::kRound})}};
}

FlangePlace DrawFlangePlace(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  // Draws again until a flange comes up, at once for an empty recipe and in 85 of 100 tries
  // otherwise. DrawPlaces starts from one edge, so a flange has a place; after the shuffle, the
  // first can be any of them.
  for (;;) {
    Step const step = DrawStep(dice, recipe, part);
    if (auto const* const flange = std::get_if<FlangeStep>(&step); flange && !flange->places.empty())
      return flange->places.front();
  }
}

Step DrawAnyStep(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  std::vector<SkinEdge> const edges = LongEdgesOf(part, recipe);
  SkinEdge const edge = dice.OneOf(edges);
  switch (dice.Below(7)) {
    case 0:
      return HemStep{DrawExtent(dice, recipe, edge), DrawHem(dice, recipe)};
    case 1:
      return DrawBend(dice, zone, edge);
    case 2:
      return DrawContour(dice, recipe, edge);
    case 3:
      return DrawCut(dice, zone, edge, part);
    case 4:
      // Each try draws an edge anew, since not every one has sheet behind it for a fold. After
      // five failures a flange is drawn instead.
      for (int tries = 0; tries < 5; ++tries) {
        if (std::optional<FoldStep> const fold = DrawFold(dice, recipe, dice.OneOf(edges), part))
          return *fold;
      }
      [[fallthrough]];
    default:
      return DrawFlange(dice, recipe, edges);
  }
}

namespace {

// To a plate that lies level with the edge, or back over the sheet.
BendStep DrawDoubleBend(Dice& dice, double zone, Place const& place)
{
  using enum DoubleBend;
  // The sizes of DrawBend are kept, but its angle and near point are replaced, since the plate has
  // to lie parallel to the sheet.
  BendStep step = DrawBend(dice, zone, place);
  bool const isLevel = dice.Percent(60);
  step.angle = isLevel ? 0 : 180;
  step.doubleBend = isLevel ? dice.OneOf<DoubleBend>({kGeneral, kFortyFive, kFixedEdges})
                            : dice.OneOf<DoubleBend>({kFlatU, kRoundU});
  // Level plates lie 2 to 4 zones above the sheet and 3 to 8 out, which leaves room for two bends;
  // those that turn back stay within 1 zone of the edge.
  step.near = place.middle + place.normal * (zone * dice.Between(2, 4)) +
              OutwardOf(place) * (zone * (isLevel ? dice.Between(3, 8) : dice.Between(-1, 1)));
  return step;
}

// No sheet lies beside either end, so far.
bool StandsFree(Place const& place, double reach, double thickness, SheetMetalPart const& part)
{
  // Shoots a ray away from the end of the edge, from just beside it and half a thickness deep. An
  // odd count of hits means that it began inside the material; after an even one, such as 2, the
  // first hit must still lie beyond the reach.
  auto const isFree = [&](double sense, double out) {
    KyGePoint3d const beside = place.middle +
                               place.along * (sense * (0.5 * place.length + 1e-3 * thickness)) -
                               place.normal * (thickness / 2) + OutwardOf(place) * (out * thickness);
    std::vector<TJxRayHit> const hits =
        tjx::ray_test_entity(part.InCentimetres(beside), place.along * sense, 1e-7, 0, part.Body());
    return hits.size() % 2 == 0 &&
           (hits.empty() || hits.front().distance > reach * part.CentimetresPerUnit());
  };
  // Both ends are tested a thousandth of the thickness outside and inside the line of the edge,
  // where a neighbour could be flush with it.
  return isFree(1, 1e-3) && isFree(1, -1e-3) && isFree(-1, 1e-3) && isFree(-1, -1e-3);
}

// Its floor is wider than the edge is long, so that its bends begin beside the sheet.
LoftStep DrawLoft(Dice& dice, double zone, Place const& place)
{
  // On an edge of 20 zones the half width is 11.5 to 13, so the floor stands out by 1.5 to 3 on
  // either side.
  double const half = place.length / 2 + zone * dice.Between(1.5, 3), height = zone * dice.Between(4, 7);
  LoftStep step{place,
                zone * dice.Between(8, 16),
                {half, height},
                {half * dice.Between(0.7, 1.3), height * dice.Between(0.8, 1.5)}};
  if (dice.Percent(50))
    step.facetAngle = dice.Between(20, 45);
  if (dice.Percent(step.facetAngle ? 80 : 10))  // die formed it takes splines, and long
    step.second.cornerRadius = zone * dice.Between(1.5, 3);
  return step;
}

// For what is stamped, which may not reach into a bend or another opening.
bool HasRoom(SkinEdge const& edge, double inward, double halfWidth, double halfDepth,
             SheetMetalPart const& part)
{
  // Samples fifteen points, five along the edge by three deep. Each has to lie strictly inside the
  // face: a point on its border counts as no room.
  for (double const along : {-halfWidth, -halfWidth / 2, 0.0, halfWidth / 2, halfWidth}) {
    for (double const depth : {inward - halfDepth, inward, inward + halfDepth}) {
      KyGePoint3d const point = edge.middle + edge.along * along - OutwardOf(edge) * depth;
      if (tjx::point_in_face(part.InCentimetres(point), tjx::get_face(edge.coedge)) != tjx::kPointInside)
        return false;
    }
  }
  return true;
}

// Looks for a cylinder with at least two straight edges that pass smoothly into their neighbours,
// as a bend has towards its two plates. A curl that ends in the open has one such edge and doesn't
// count.
bool IsBendBetweenPlates(TJxFACE const& face)
{
  return tjx::is_CylindricalFace(face) && std::ranges::count_if(tjx::get_all_edges(face), [](auto& edge) {
                                            return tjx::is_LinearEdge(edge) && tjx::is_blend_smooth(edge);
                                          }) > 1;
}

}  // namespace

Step DrawFinish(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  SkinEdge const edge = dice.OneOf(LongEdgesOf(part, recipe));
  double const inward = zone * dice.Between(1.5, 4), size = zone * dice.Between(0.5, 1);
  bool const isBoss = dice.Percent(60);
  // A tenth more than the size, as clearance. Even 1.5 zones in and with a size of 1 zone, the
  // tested area keeps 1.5 - 1.1 = 0.4 zones from the edge.
  double const reach = 1.1 * size;
  switch (dice.Below(5)) {
    case 0:
    case 1:
      if (HasRoom(edge, inward, isBoss ? reach : 5 * reach, reach, part))
        return StampStep{edge, inward, size, isBoss};
      break;
    case 2:
      return RollStep{edge, zone * dice.Between(2, 20), dice.Between(10, 120)};
    case 3:
      if (std::optional<BlendStep> const blend = DrawBlend(dice, recipe, part))
        return *blend;
      break;
    default:
      break;
  }
  // Takes over when a stamp has no room or no corner can be blended, so that a step always comes
  // back.
  return RefoldStep{edge, edge.middle - OutwardOf(edge) * inward, size};
}

Step DrawFinishOfAnyKind(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  if (dice.Percent(60))
    return DrawFinish(dice, recipe, part);
  SkinEdge const edge = dice.OneOf(LongEdgesOf(part, recipe));
  double const size = zone * dice.Between(0.5, 1), along = size * dice.Between(1.2, 3);
  // The room is tested on both sides of the edge's middle, for the shape and its image: with a
  // size of 1 zone and 2 along, from -3 to 3.
  if (dice.Percent(30) && HasRoom(edge, 2 * zone, along + size, size, part))
    return MirrorStep{edge, along, 2 * zone, size};

  // The first bend line that is straight and at least 6 zones long is used; without one,
  // DrawFinish takes over below.
  for (TJxEDGE const& bendLine : tjx::get_all_edges(tjx::get_face(edge.coedge))) {
    double const length = tjx::edge_length(bendLine) / part.CentimetresPerUnit();
    if (!tjx::is_LinearEdge(bendLine) || !tjx::is_blend_smooth(bendLine) || length < 6 * zone)
      continue;
    KyGePoint3d const middle =
        KyGePoint3d() + (tjx::edge_mid_position(bendLine) - KyGePoint3d()) / part.CentimetresPerUnit();
    KyGeVector3d const direction = tjx::edge_mid_direction(bendLine);
    // A rib can't cross the bend of a loft, nor hang over the end of the sheet.
    bool const isPlainBend = std::ranges::any_of(tjx::get_all_faces(bendLine), IsBendBetweenPlates);
    // The second offset lies in the face, square to the bend line, so the punch is centred at most
    // half a zone off it.
    return BendPunchStep{edge,
                         middle + direction * (length * dice.Between(-0.2, 0.2)) +
                             direction.crossProduct(edge.normal) * (zone * dice.Between(-0.5, 0.5)),
                         zone * dice.Between(0.8, 1.5), dice.OneOf<double>({0, 90, dice.Between(0, 180)}),
                         isPlainBend && recipe.radius > 0.4 * recipe.thickness && dice.Percent(50)};
  }
  return DrawFinish(dice, recipe, part);
}

Step DrawStepOfAnyKind(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  if (dice.Percent(80))
    return DrawAnyStep(dice, recipe, part);
  SkinEdge const edge = dice.OneOf(LongEdgesOf(part, recipe));
  // A loft stands out beyond the edge by up to 3 zones, so 4 must be free at both ends; an edge
  // without that room gets a double bend.
  if (dice.Percent(50) && StandsFree(edge, 4 * ZoneOf(recipe), recipe.thickness, part))
    return DrawLoft(dice, ZoneOf(recipe), edge);
  return DrawDoubleBend(dice, ZoneOf(recipe), edge);
}

Step DrawRareStep(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  double const zone = ZoneOf(recipe);
  std::vector<SkinEdge> const edges = LongEdgesOf(part, recipe);
  SkinEdge const edge = dice.OneOf(edges);
  switch (dice.Below(5)) {
    case 0:
    case 1: {
      CutStep cut = DrawCut(dice, zone, edge, part);
      // Replaces the way that DrawCut chose, which is never one of these two.
      cut.way = dice.Percent(70) ? CutStep::kPlain : CutStep::kThroughAll;
      return cut;
    }
    case 2:
      if (std::optional<BlendStep> blend = DrawBlend(dice, recipe, part)) {
        if (!blend->isRound)
          blend->otherSize = blend->size * dice.Between(0.4, 2);
        return *blend;
      }
      [[fallthrough]];
    default:
      return RefoldStep{edge, edge.middle - OutwardOf(edge) * (zone * dice.Between(1.5, 4)),
                        zone * dice.Between(0.5, 1),
                        dice.Percent(50) ? RefoldStep::kOneByOne : RefoldStep::kOnlyNearest};
  }
}

Reliefs DrawDefaultReliefs(Dice& dice)
{
  using enum PKxReliefType::PKxReliefTypeValue;
  using enum PKxBendTransitionType::PKxBendTransitionTypeValue;
  return {dice.OneOf<PKxReliefType::Value>({kRound, kStraight, kTear}),
          dice.OneOf<PKxReliefType::Value>({kCornerLinearWeld, kCornerTear, kCornerRound, kCornerSquare,
                                            kCornerTrimToBend, kCornerRoundAtVertex, kCornerArcWeld,
                                            kCornerSquareAtVertex}),
          dice.OneOf<PKxBendTransitionType::Value>({kNone, kSmooth, kStraightLine, kTrimToBend})};
}

namespace {

SectionStep DrawSection(Dice& dice, Recipe const& recipe)
{
  double const zone = ZoneOf(recipe);
  SectionStep step{recipe.plane, {{0, 0}}, zone * dice.Between(12, 40)};
  double heading = 0;
  for (std::size_t legs = 1 + dice.Below(4); legs > 0; --legs) {
    step.path.push_back(step.path.back() +
                        KyGeVector2d(std::cos(heading), std::sin(heading)) * (zone * dice.Between(6, 12)));
    // Flat and slanted legs alternate, and a slant is at most 90 degrees, so x never falls and the
    // section can't cross itself. Four legs might run at 0, 60, 0 and -60 degrees.
    heading = heading == 0 ? dice.OneOf<double>({1, -1}) * dice.Between(0.5, kPi / 2) : 0;
  }
  return step;
}

DuctStep DrawDuct(Dice& dice, Recipe const& recipe)
{
  double const zone = ZoneOf(recipe), width = zone * dice.Between(12, 25),
               depth = zone * dice.Between(12, 25);
  DuctStep step{.plane = recipe.plane,
                .length = zone * dice.Between(12, 30),
                .thickness = recipe.thickness,
                .gap = recipe.thickness * dice.Between(0.1, 1)};
  step.opening = DuctStep::Opening(dice.Below(4));
  // Where the wall of a sharp duct is taken out, the next ones end slanted.
  if (step.opening == DuctStep::kWallOut || (step.opening != DuctStep::kCorner && dice.Percent(50))) {
    step.outerRadius = zone;
    step.outline = {{0, 0}, {width, 0}, {width, depth}, {0, depth}};
    return step;
  }
  std::size_t const corners = 3 + dice.Below(4);
  for (std::size_t i = 0; i < corners; ++i) {
    // Corners on an ellipse, taken in order, make a convex outline. With three of them, neighbours
    // are at most 1.2 * 120 = 144 degrees apart, so the centre stays inside.
    double const angle = 2 * kPi * (i + dice.Between(-0.1, 0.1)) / corners;
    step.outline.emplace_back(width * std::cos(angle), width * std::sin(angle));
  }
  return step;
}

}  // namespace

Step DrawBase(Dice& dice, Recipe const& recipe)
{
  double const zone = ZoneOf(recipe);
  switch (dice.Below(5)) {
    case 0:
    case 1:
      return DrawSection(dice, recipe);
    case 2:
    case 3:
      return DrawDuct(dice, recipe);
    default:
      return BoxStep{recipe.plane,
                     zone * dice.Between(14, 25),
                     zone * dice.Between(14, 25),
                     zone * dice.Between(5, 10),
                     recipe.thickness,
                     recipe.thickness * dice.Between(0.1, 1)};
  }
}

Step DrawRareBase(Dice& dice, Recipe const& recipe)
{
  double const zone = ZoneOf(recipe);
  if (dice.Percent(30)) {
    TurnedStep step{recipe.plane, DrawSection(dice, recipe).path, dice.Between(20, 300)};
    // The path of DrawSection starts at x = 0 and never goes below it, so this shift keeps the
    // whole of it at least 2 zones from the line x = 0.
    double const inner = zone * dice.Between(2, 20);
    for (KyGePoint2d& corner : step.path)
      corner.x += inner;
    return step;
  }
  using enum PKxCornerTypeEnum::PKxCornerTypeEnumValue;
  BoxStep box{recipe.plane,
              zone * dice.Between(14, 25),
              zone * dice.Between(14, 25),
              zone * dice.Between(5, 10),
              recipe.thickness,
              recipe.thickness * dice.Between(0.1, 1),
              dice.OneOf<BoxStep::Drawn>({BoxStep::kSharp, BoxStep::kSharp, BoxStep::kSharp,
                                          BoxStep::kBentFloor, BoxStep::kRoundWithout, BoxStep::kRoundSlit})};
  // Sharp boxes keep the radius they were made with; the two round kinds get a lower limit on top
  // of this draw.
  if (box.drawn != BoxStep::kSharp)
    box.outerRadius = zone * dice.Between(1, 2);
  // Else the reliefs, half as deep as the sheet is thick, cut off the round corner of the floor.
  if (box.drawn == BoxStep::kRoundWithout || box.drawn == BoxStep::kRoundSlit)
    box.outerRadius = std::max(box.outerRadius, zone + 0.51 * recipe.thickness);
  if (box.drawn == BoxStep::kSharp)
    box.type = dice.OneOf<PKxCornerTypeEnum::Value>({kOverlap, kOverlap, kGap, kAutoMiter});
  if (box.drawn == BoxStep::kBentFloor)  // an overlap can leave its corners joined
    box.type = dice.OneOf<PKxCornerTypeEnum::Value>({kGap, kAutoMiter});
  box.reversed = dice.Percent(50);
  return box;
}

std::optional<SeamStep> AddOpenCorner(Dice& dice, Recipe& recipe, SheetMetalPart& part)
{
  return OpenCorner(dice, recipe, part).Build();
}

std::optional<BlendStep> DrawBlend(Dice& dice, Recipe const& recipe, SheetMetalPart const& part)
{
  std::vector<SkinEdge> edges = SkinEdgesOf(part);
  // A blend needs a corner, so edges without one at their end are left out. With none left there
  // is no blend, and the callers fall back on a refold.
  std::erase_if(edges, [](SkinEdge const& edge) { return !CornerAtEndOf(edge.coedge); });
  if (edges.empty())
    return {};
  return BlendStep{dice.OneOf(edges), dice.Percent(50), recipe.thickness * dice.Between(0.3, 6)};
}

}  // namespace random_part
