#include "commands/BlankHoles.h"

#include <algorithm>
#include <cmath>

#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace commands {
namespace {

// By how much the walls that a bend has shaped may miss their circle, in centimetres.
constexpr double kRoundness = 1e-4;

bool IsPunched(TJxFACE const& face)
{
  return WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face);
}

bool IsWholeHole(TJxFACE const& face)
{
  KyGePoint3d origin;
  KyGeVector3d axis;
  return GYxExtrusionUtil::IsHoleWall(face) && !IsPunched(face) && tjx::is_CylindricalFace(face) &&
         tjx::IsInnerCylinder(face) && tjx::get_face_axis(face, origin, axis) &&
         axis.isParallelTo(KyGeVector3d::kZAxis) &&
         std::ranges::any_of(tjx::get_all_edges(face), tjx::is_ClosedCurveEdge);
}

// In centimetres, as all here. `wall`: the hole's, or a piece of it.
BlankHole HoleWithin(TJxFACE const& wall, KyGePoint3d const& centre, double radius, BlankSheet const& sheet)
{
  KyGeExtents3d const box = tjx::get_entity_box(wall);
  bool const isOpenAbove = box.maxPoint.z > sheet.top - tjx::get_resfit();
  return {{centre.x, centre.y, isOpenAbove ? box.maxPoint.z : box.minPoint.z},
          2 * radius,
          box.maxPoint.z - box.minPoint.z};
}

// Null unless all edges of the loop lie on one circle.
std::optional<KyGeCircArc3d> CircleOf(TJxLOOP const& loop)
{
  constexpr int kSamples = 9;
  std::vector<KyGePoint3d> points;
  for (TJxEDGE const& edge : tjx::get_all_edges(loop)) {
    std::vector<KyGePoint3d> ofEdge;
    tjx::make_curve3d(edge)->getSamplePoints(kSamples, ofEdge);
    points.insert(points.end(), ofEdge.begin(), ofEdge.end());
  }
  KyGePoint3d const& start = points.front();
  auto const distance = [&](KyGePoint3d const& point) { return point.distanceTo(start); };
  KyGePoint3d const opposite = std::ranges::max(points, {}, distance);
  auto const fromBoth = [&](KyGePoint3d const& point) {
    return std::min(point.distanceTo(start), point.distanceTo(opposite));
  };
  KyGeCircArc3d const circle(start, std::ranges::max(points, {}, fromBoth), opposite);
  bool const isRound = circle.radius() > 0 && std::ranges::all_of(points, [&](KyGePoint3d const& point) {
                         return std::abs(point.distanceTo(circle.center()) - circle.radius()) < kRoundness;
                       });
  return isRound ? std::optional(circle) : std::nullopt;
}

// A bend parts the wall of a hole that crosses it. In a section halfway down the pieces are one loop again.
std::vector<BlankHole> HolesAcrossBends(TJxBODY const& blank, BlankSheet const& sheet)
{
  KyGePlane const middle({0, 0, (sheet.top + sheet.bottom) / 2}, KyGeVector3d::kZAxis);
  TJxBODY solid, lowerHalf;
  TJxFACE plane;
  BLxResult result = tjx::copy_body(blank, solid);
  result.KeepFirst(tjx::make_unbounded_planar_face(middle, false, plane, lowerHalf));
  Require(result.KeepFirst(tjx::intersect(solid, lowerHalf)));

  std::vector<TJxFACE> sections = tjx::get_all_faces(lowerHalf);
  std::erase_if(sections, [&](TJxFACE const& face) {
    return !tjx::plane_normal(face).isParallelTo(middle.normal()) ||
           middle.distanceTo(tjx::plane_point(face)) > tjx::get_resfit();
  });
  std::vector<BlankHole> holes;
  for (TJxFACE const& face : sections)
    for (TJxLOOP const& loop : tjx::get_all_loops(face)) {
      TJxFACE const wall = tjx::find_face_at_point(
          blank, tjx::edge_mid_position(tjx::get_all_edges(loop).front()), kRoundness);
      if (loop == tjx::get_outer_loop(face) || IsPunched(wall) || IsWholeHole(wall))
        continue;
      if (std::optional<KyGeCircArc3d> const circle = CircleOf(loop))
        holes.push_back(HoleWithin(wall, circle->center(), circle->radius(), sheet));
    }
  return holes;
}

}  // namespace

std::vector<BlankHole> ReadHoles(Blank const& blank, double centimetresPerUnit)
{
  BlankSheet const sheet(blank.body);
  std::vector<BlankHole> holes;
  for (TJxFACE const& face : tjx::get_all_faces(blank.body)) {
    KyGePoint3d centre;
    KyGeVector3d axis;
    if (IsWholeHole(face) && tjx::get_face_axis(face, centre, axis))
      holes.push_back(HoleWithin(face, centre, tjx::get_cylinder_radius(face), sheet));
  }
  if (!blank.bends.empty())
    std::ranges::copy(HolesAcrossBends(blank.body, sheet), std::back_inserter(holes));
  for (BlankHole& hole : holes) {
    hole.centre = Scaling(1 / centimetresPerUnit) * hole.centre;
    hole.diameter /= centimetresPerUnit;
    hole.depth /= centimetresPerUnit;
  }
  return holes;
}

}  // namespace commands
