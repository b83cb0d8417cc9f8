/*
 * Tells by geometry alone what kind of corner relief a set of edges forms. It is round if each
 * edge is an arc of the given radius, and square if each is straight and the blank has no material
 * at the plate's corner.
 */
#include "host/tjx/occ/sheet/OlderRelief.h"

#include <algorithm>
#include <cmath>

#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx::occ {
namespace {

bool IsArcOfRadius(TJxEDGE const& edge, double radius)
{
  constexpr int kPoints = 17;
  KyArray<KyGePoint3d> points;
  make_curve3d(edge)->getSamplePoints(kPoints, points);
  // Of 17 points these are numbers 0, 5 and 11, which stay apart even on a full circle, where the
  // first and the last coincide.
  KyGePoint3d const centre =
      KyGeCircArc3d(points.front(), points[points.size() / 3], points[2 * points.size() / 3]).center();
  return std::ranges::all_of(
      points, [&](auto const& point) { return std::abs(point.distanceTo(centre) - radius) < get_resfit(); });
}

}  // namespace

bool IsOlderRoundRelief(std::vector<TJxEDGE> const& relief, double radius)
{
  return std::ranges::all_of(relief, [&](TJxEDGE const& edge) { return IsArcOfRadius(edge, radius); });
}

bool IsOlderSquareRelief(std::vector<TJxEDGE> const& relief, Blank const& blank, KyGePoint3d const& corner)
{
  return std::ranges::all_of(relief, IsStraight) && !blank.HasMaterialAt(corner);
}

}  // namespace tjx::occ
