// An outline is drawn in the flat, from the line on which the bend leaves its plate to the one on which it
// meets the flange, and then carried onto the bend. Early versions fit a wall through some of its points;
// later ones rule it between its exact images on the two skins.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Util/Bend/PKxNetSurface.h"
#include "Plekt/Util/Corner/Older/PKxOlderTools.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Seam/PKxIntCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxDetailFace.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxBendTools.h"
#include "host/vel/VelConstrainedCurve.h"

namespace PKxOlderCorner {
namespace {

using Relief = PKxReliefType;
// In the parameters of Bend::Flat. None when the shape doesn't cross the bend.
using Outline = std::optional<KyGeNurbCurve2d>;

// ---- In the flat

Outline Straight(Bend const& bend, KyGePoint3d const& from, KyGePoint3d const& to)
{
  // Degree one with both end knots doubled gives the plain segment between the two points.
  // Parameter 0 lies where the bend leaves the plate and 1 where it meets the flange.
  return KyGeNurbCurve2d(1, {0, 0, 1, 1}, {bend.Flat().paramOf(from), bend.Flat().paramOf(to)});
}

// It leaves the plate square, and arrives as if from the middle line.
Outline Smooth(Bend const& bend, double from, double to)
{
  // Two points and two directions fix the curve. The first coordinate runs along the bend and the
  // second across its flat length, so the start tangent (0, 1) is square to the plate. A system
  // that can't be solved gives no outline.
  VelConstrainedCurve fit;
  fit.Add(VelCurveThroughConstraint(0, {from, 0, 0}));
  fit.Add(VelCurveThroughConstraint(1, {to, bend.flatLength, 0}));
  fit.Add(VelCurveTangentConstraint(0, {0, 1, 0}));
  // Followed backwards, this tangent hits the middle line straight above the start. With from 0,
  // to 10 and a flat length of 8 it is (10, 4), and from (10, 8) it leads back to (0, 4).
  fit.Add(VelCurveTangentConstraint(1, {to - from, bend.flatLength / 2, 0}));
  return fit.Solve() == VelConstrainedCurve::kSolved ? Outline(fit.GetCurve().curve) : std::nullopt;
}

// The one that lies less far along the bend.
std::optional<KyGePoint3d> Crossing(Corner const& corner, Bend const& bend, double share)
{
  // The size of a relief is a diameter here, hence the half. A circle that misses the line is an
  // ordinary result, and the callers decide what replaces the point.
  KyGeCircArc3d const circle(corner.base->reliefCentre, bend.normal, corner.settings.relief.size / 2);
  int count = 0;
  KyGePoint3d first, second;
  if (!circle.intersectWith(bend.LineAt(share), count, first, second, kResolution))
    return std::nullopt;
  // With one crossing there is no second point to compare, so the count has to be asked first.
  return count == 1 || bend.Advance(first) < bend.Advance(second) ? first : second;
}

// One rational cubic is exact for arcs of less than 240 degrees; a bend holds at most half a circle.
Outline BuildArcParamCurve(Corner const& corner, Bend const& bend, std::optional<KyGePoint3d> const& start)
{
  // The arc is taken through three points: at the plate, halfway and at the flange. The start
  // comes from the caller, which may put another point in place of a missing crossing; the other
  // two have no substitute.
  std::optional<KyGePoint3d> const middle = Crossing(corner, bend, 0.5), end = Crossing(corner, bend, 1);
  if (!start || !middle || !end)
    return std::nullopt;
  KyGeCircArc3d const arc(*start, *middle, *end);
  // The outer poles weigh 1 and the inner two share this weight. For a quarter circle half is 45
  // degrees, the weight 0.805 and the handle 0.586 radii; for a half circle they are 1/3 and 2
  // radii. The weight falls to zero at 240 degrees, which is where the limit above comes from.
  double const half = arc.endAng() / 2, weight = (1 + 2 * std::cos(half)) / 3;
  double const handle = 2 * std::sin(half) / (3 * weight);
  KyGeVector3d leaving, arriving;
  arc.evalShare(0, &leaving);
  arc.evalShare(1, &arriving);
  KyGePlane const flat = bend.Flat();
  return KyGeNurbCurve2d(
      3, {0, 0, 0, 0, 1, 1, 1, 1},
      {flat.paramOf(*start), flat.paramOf(*start + leaving.normal() * (handle * arc.radius())),
       flat.paramOf(*end - arriving.normal() * (handle * arc.radius())), flat.paramOf(*end)},
      {1, weight, weight, 1});
}

// The side of the square that faces the bend, as long as it takes.
Outline SideOfSquare(Corner const& corner, std::size_t side)
{
  // Both tips are chosen on the side that lies less far along this bend, by turning each diagonal
  // against bend.along. With size 10 and bends at right angles, reach is 7.07 and the tips lie 5
  // back from the centre and 5 to either side of it, so the line through them is one side of the
  // square.
  Bend const &bend = corner.base->bends[side], &other = corner.base->bends[1 - side];
  auto const tip = [&](KyGeVector3d const& diagonal) {
    double const reach = corner.settings.relief.size / std::numbers::sqrt2;
    return corner.base->reliefCentre +
           diagonal.normal() * (diagonal.dotProduct(bend.along) > 0 ? -reach : reach);
  };
  KyGeLine3d const line(tip(bend.along + other.along), tip(bend.along - other.along));
  KyGePoint3d start, end;
  return line.intersectWith(bend.LineAt(0), start) && line.intersectWith(bend.LineAt(1), end)
             ? Straight(bend, start, end)
             : std::nullopt;
}

// Where the inner skins of the two bends would run into each other, sheared so that it ends at the flange's
// end. At one height above the base, each bend has turned by an angle of its own.
KyArray<KyGePoint2d> BuildTearReliefPoints(Bend const& bend, Bend const& other, double from, double to)
{
  // The samples are even in the angle of this bend, not in height. Each is the place where this
  // inner skin, at that height, meets the inner skin of the other bend; its second coordinate is
  // the arc length on the neutral layer, as the flat outline needs.
  constexpr int kSteps = 24;
  double const radius = bend.innerRadius, otherRadius = other.innerRadius;
  // The curve can rise no higher than the lower of the two bends. With two right-angled bends of
  // radius 3 and 2, top is 2, and the bend of radius 3 is followed up to acos(1/3), about 70.5
  // degrees; the other goes its full 90.
  double const top = std::min(radius * (1 - std::cos(bend.angle)), otherRadius * (1 - std::cos(other.angle)));
  double const lastAngle = std::acos(1 - top / radius);

  KyArray<KyGePoint2d> points;
  for (int i = 0; i <= kSteps; ++i) {
    double const angle = lastAngle * i / kSteps, height = radius * (1 - std::cos(angle));
    // The horizontal reach of a circle at that height, measured from where the other bend leaves
    // the base. Rounding can push the product just below zero at the ends, which would make the
    // root NaN.
    double const otherReach = std::sqrt(std::max(height * (2 * otherRadius - height), 0.0));
    // Solves for the distance along this bend at which the point lies otherReach across the other
    // one. The part that this bend's own sideways reach contributes is taken off first. The
    // divisor is zero for parallel bends, so the two must meet at an angle.
    double const advance = (otherReach - radius * std::sin(angle) * bend.across.dotProduct(other.across)) /
                           bend.along.dotProduct(other.across);
    points.emplace_back(from + advance, angle * bend.NeutralRadius());
  }
  double const shear = std::abs(points.back().x - to) / bend.flatLength;
  for (KyGePoint2d& point : points)
    point.x -= shear * point.y;
  // When the other bend is the lower one, the samples stop short of the flange. One more point at
  // the flange's end then takes the outline over the full flat length.
  if (!IsSameLength(points.back().y, bend.flatLength))
    points.emplace_back(to, bend.flatLength);
  return points;
}

// Trimming to the bend is dealt with by the caller and doesn't arrive here. A circle that misses
// the plate line starts at the corner point instead, which ExactOutline doesn't allow. Types
// without a shape of their own get a straight line.
Outline EarlyOutline(Corner const& corner, std::size_t side, KyGePoint3d const& cornerPoint)
{
  Bend const& bend = corner.base->bends[side];
  Relief::Value const type = corner.settings.relief.type;
  double const flangeEnd = bend.AdvanceOf(corner.sides[side]);
  if (PKxCornerUtil::IsRoundRelief(type))
    return BuildArcParamCurve(corner, bend, Crossing(corner, bend, 0).value_or(cornerPoint));
  if (PKxCornerUtil::IsSquareRelief(type))
    return SideOfSquare(corner, side);
  if (type != Relief::kCornerTear)
    return Straight(bend, cornerPoint, bend.FarPoint(flangeEnd));
  KyGeNurbCurve2d tear;
  return KyGeNurbCurve2d::interpolate(
             BuildTearReliefPoints(bend, corner.base->bends[1 - side], bend.Advance(cornerPoint), flangeEnd),
             {}, tear)
             ? Outline(tear)
             : std::nullopt;
}

// Later versions take the flange's end from its edge, not from the endless line.
double FlangeEnd(Corner const& corner, std::size_t side)
{
  // The edge is taken as a segment, so the nearest point on the axis belongs to a place the edge
  // really reaches.
  Bend const& bend = corner.base->bends[side];
  KyGePoint3d onAxis, onEdge;
  bend.axis.getClosestPoints(corner.sides[side].segment, onAxis, onEdge);
  return bend.Advance(onAxis);
}

// None has a meaning for the caller: both bends are then cut square. Trimming asks for that
// outright, while a round or square relief gets there by missing one of the lines it has to cross.
// The tear has walls of its own and doesn't come here.
Outline ExactOutline(Corner const& corner, std::size_t side)
{
  Bend const& bend = corner.base->bends[side];
  Relief::Value const type = corner.settings.relief.type;
  if (PKxCornerUtil::IsRoundRelief(type))
    return BuildArcParamCurve(corner, bend, Crossing(corner, bend, 0));
  if (PKxCornerUtil::IsSquareRelief(type))
    return SideOfSquare(corner, side);
  if (type == Relief::kCornerTrimToBend)
    return std::nullopt;
  if (type == Relief::kCornerLinearWeld || corner.settings.birthday < Since::kSmoothOutline)
    return Straight(bend, corner.base->corner, bend.FarPoint(FlangeEnd(corner, side)));
  return Smooth(bend, bend.Advance(corner.base->corner), FlangeEnd(corner, side));
}

// ---- Onto the bend

BLxResult FitWall(Bend const& bend, KyGeNurbCurve2d const& outline, TJxBODY& sheet)
{
  constexpr int kPoints = 15;
  // The flat outline measures lengths on the neutral layer, so the plane to wrap from touches the
  // bend at the neutral radius, where it leaves the plate. At another radius the same length would
  // wrap to a different angle.
  KyGePoint3d const neutral = bend.axis.pointOnLine() - bend.inward * bend.NeutralRadius();
  KyGePlane const layer(neutral, bend.along, bend.across);
  KyArray<KyGePoint3d> points(kPoints);
  BLxResult result;
  for (int i = 0; i < kPoints; ++i) {
    KyGeVector3d radial;
    KyGeMatrix3d rotation;
    // The 15 samples divide the parameter into 14 equal steps, both ends included. The divisor is
    // a double, since whole numbers would give 0 for all but the last.
    result.KeepFirst(PKxCutXBendUtil::WrapPointOnBend(KyGeLine3d(neutral, bend.along), bend.axis,
                                                      layer.evalPoint(outline.evalPoint(i / (kPoints - 1.0))),
                                                      points[i], radial, rotation));
  }
  TJxFACE face;
  result.KeepFirst(PKxCutXBendUtil::FitSheetThroughPointGrid(points, bend.axis, bend.innerRadius,
                                                             bend.thickness, nullptr, nullptr, face));
  sheet = tjx::get_body(face);
  return result;
}

// Both rails come from the one flat outline, mapped into the parameters of each skin, so the wall
// passes through its image on either side of the sheet. FitWall has just a row of points on the
// neutral layer to go by.
BLxResult RuleWall(Bend const& bend, KyGeNurbCurve2d const& outline, TJxBODY& sheet)
{
  TJxFACE const twin = tjx::find_partner_face(bend.face, bend.edge, bend.thickness);
  KyGeNurbCurve2d onBend, onTwin;
  TJxBODY near, far;
  BLxResult result = PKxCornerUtil::BuildParamSpaceCurves(
      bend.face, twin, bend.edge, bend.thickness, bend.NeutralRadius(), outline, bend.Flat(), onBend, onTwin);
  // Each step runs only while the result is good, so the first failure is the one returned and no
  // wall is ruled from a missing rail.
  auto const draw = [&](KyGeNurbCurve2d const& curve, TJxFACE const& skin, TJxBODY& rail) {
    if (result.IsOk())
      result = tjx::make_wire_on_surface([&](double share) { return curve.evalPoint(share); },
                                         tjx::get_geometry(skin), rail);
  };
  draw(onBend, bend.face, near);
  draw(onTwin, twin, far);
  return result.IsOk() ? PKxCornerUtil::CreateRuledNetSurface(near, far, sheet) : result;
}

// ---- The exact tear

// By how much the flange ends beyond the place where that skin of its bend would meet the other bend.
std::optional<double> Overhang(PKxIntCornerUtil const& toolkit, TJxFACE const& skin, Bend const& bend,
                               double flangeEnd)
{
  // This plane holds the axis and is square to the direction in which the flange leaves, so it
  // marks the end of the bend. An intersection curve that has an end on it reaches the flange
  // there; without one there is no answer.
  KyGePlane const junction(bend.axis.pointOnLine(), bend.Turn() * bend.across);
  for (TJxEDGE const& edge : toolkit.GetIntersectionGeometry(skin)) {
    for (KyGePoint3d const& end : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
      if (junction.distanceTo(end) < tjx::get_resfit())
        return flangeEnd - bend.Advance(end);
    }
  }
  return std::nullopt;
}

// The bend leaves the base as far from the corner as its flange ends from the other. Under an overlap only
// the second stands back, and by more than a narrow gap.
double SetBack(Settings const& settings, std::size_t side, double first, double second)
{
  // Compared by size but kept with its sign, since a flange may also end before the meeting place.
  double const shorter = std::abs(first) <= std::abs(second) ? first : second;
  if (settings.cornerType != PKxCornerTypeEnum::kOverlap)
    return shorter;
  // With thickness 2 and overhangs of 0.5 and 1.5, spread is 1 and half of it is added, so the
  // second side stands back by 1. At a shorter overhang of 0 the whole spread is added, and from
  // half the thickness upwards nothing is.
  double const spread = std::abs(std::abs(first) - std::abs(second));
  double const extra = spread * std::max(1 - std::abs(shorter) / (settings.thickness / 2), 0.0);
  return side == 0 ? 0 : shorter + std::copysign(extra, shorter);
}

// Besides the sheets, this fills in warpedEdgeStart, from which the tear in the base is cut later.
// It has to succeed before ApplyCornerRelief is called for a tear.
BLxResult BuildWarpedWalls(Corner& corner, std::array<TJxBODY, 2>& sheets)
{
  if (!corner.IsSymmetric() && corner.settings.cornerType != PKxCornerTypeEnum::kOverlap)
    return PKxCode::kNotFound;
  PKxIntCornerUtil toolkit(corner.settings.thickness, tjx::get_entity_box(corner.sides[0].body).diagonal());
  // Both skins are intersected before the loop, because the setback of either side needs the
  // overhang on both.
  for (std::vector<TJxFACE> const& path : corner.paths)
    toolkit.build_Intersection_Geometry_CornerRelief({path[0], path[1], path[2], path[3], path[4]});

  for (std::size_t side : {0, 1}) {
    Bend const& bend = corner.base->bends[side];
    // In each path the bends stand at 1 and 3, between the plates. Path 0 follows one skin of the
    // sheet and path 1 the other; which of them is the inner one depends on the way the bend
    // turns.
    TJxFACE const &skin = corner.paths[0][1 + 2 * side], &twin = corner.paths[1][1 + 2 * side];
    double const flangeEnd = FlangeEnd(corner, side);
    std::optional<double> const first = Overhang(toolkit, skin, bend, flangeEnd),
                                second = Overhang(toolkit, twin, bend, flangeEnd);
    if (!first || !second)
      return PKxCode::kNotFound;
    KyGePoint3d const start =
        corner.base->corner + bend.along * SetBack(corner.settings, side, *first, *second);
    TJxFACE const& inner = tjx::IsInnerCylinder(skin) ? skin : twin;
    sheets[side] = toolkit.BuildDetailBody(
        toolkit.BuildLinearWarpedEdge(inner, bend.Turn() * bend.At(flangeEnd), start), inner, -bend.along);
    if (!sheets[side])
      return PKxCode::kNotFound;
    corner.base->warpedEdgeStart[side] = start;
  }
  return {};
}

}  // namespace

BLxResult BuildSquareEnd(Bend const& bend, double advance, TJxBODY& sheet)
{
  // Centred on the axis and sized by twice the outer radius, the disk spans the full thickness of
  // the bend.
  return tjx::make_planar_disk(bend.axis.pointOnLine() + bend.along * advance, -bend.along,
                               2 * (bend.innerRadius + bend.thickness), sheet);
}

BLxResult BuildCornerReliefBody(Corner const& corner, std::size_t side, KyGePoint3d const& cornerPoint,
                                TJxBODY& sheet)
{
  Bend const& bend = corner.base->bends[side];
  if (corner.settings.relief.type == Relief::kCornerTrimToBend)
    return BuildSquareEnd(bend, std::min(bend.Advance(cornerPoint), bend.AdvanceOf(corner.sides[side])),
                          sheet);
  Outline const outline = EarlyOutline(corner, side, cornerPoint);
  return outline ? FitWall(bend, *outline, sheet) : PKxCode::kNotFound;
}

// On return the relief type may have changed, so later steps must read it from the corner and not
// from an earlier copy.
BLxResult BuildBendToBendCorner(Corner& corner, std::array<KyGePoint3d, 2> const& cornerPoints,
                                std::array<TJxBODY, 2>& sheets)
{
  if (corner.settings.relief.type == Relief::kCornerTear)
    return BuildWarpedWalls(corner, sheets);
  // Both outlines are drawn before the type is touched, since ExactOutline reads it. If one is
  // missing, both bends end square, and the new type also keeps ApplyCornerRelief from cutting a
  // relief into the plates.
  std::array const outlines{ExactOutline(corner, 0), ExactOutline(corner, 1)};
  bool const endsSquare = !outlines[0] || !outlines[1];
  if (endsSquare)
    corner.settings.relief.type = Relief::kCornerTrimToBend;

  BLxResult result;
  for (std::size_t side : {0, 1}) {
    Bend const& bend = corner.base->bends[side];
    double const shorter = std::min(bend.Advance(cornerPoints[side]), FlangeEnd(corner, side));
    result.KeepFirst(endsSquare ? BuildSquareEnd(bend, shorter, sheets[side])
                                : RuleWall(bend, *outlines[side], sheets[side]));
  }
  return result;
}

BLxResult BuildCornerNetSurfaceBody(Side const& side, CornerEnd const& end, Settings const& settings,
                                    OzeRefBase const& owner, TJxBODY& patch)
{
  Bend const& bend = end.bend;
  // Just the two ends of the edge count, so a curved one is replaced by its chord.
  KyGeLineSeg3d const leaving(tjx::edge_start_position(end.leavingEdge),
                              tjx::edge_end_position(end.leavingEdge));
  return BuildNetSurface(bend.flange, bend.plate, bend.face, end.flangeEdge, side.segment, bend.edge, leaving,
                         settings.thickness, owner, patch, settings.ruleData, settings.birthday, true, false);
}

}  // namespace PKxOlderCorner
