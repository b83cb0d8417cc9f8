/*
 * Chooses the centre of a corner relief between two bends and tests whether a relief of that type
 * and size takes in the corner. IsLineIntersectionNearPoints writes the centre;
 * MakeEdgesFromCurvePoints takes a centre and returns only a verdict, building no edges. Round
 * reliefs go to CircleFits and square ones to one of two square tests, while other types pass
 * untested. Relief sizes are full widths, so a round relief of size 10 has a radius of 5.
 */
#include "Plekt/Util/Corner/PKxCornerUtil.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace {

constexpr double kResolution = tjx::get_resabs();

// One of the two bends, seen from the corner point.
struct Leg {
  Leg(KyGeLine3d const& line, KyGePoint3d const& wallStart, KyGePoint3d const& centre,
      KyGePoint3d const& cornerPoint)
      : wall(wallStart),
        reach(line.distanceTo(centre)),
        towardsCentre((line.closestPointTo(centre) - cornerPoint).normal()),
        towardsWall(wallStart - line.closestPointTo(cornerPoint))
  {
  }

  // A relief that lies to one side of the corner can't part a wall that begins on the other. The wall of a
  // bend that ends square begins level with the corner, and is parted.
  bool WallIsOnReliefSide() const { return towardsWall.dotProduct(towardsCentre) >= -kResolution; }

  KyGePoint3d wall;
  double reach;                // from the centre to the bend's line
  KyGeVector3d towardsCentre;  // along that line
  KyGeVector3d towardsWall;
};

bool CircleFits(double radius, KyGePoint3d const& centre, KyGePoint3d const& cornerPoint, Leg const& a,
                Leg const& b)
{
  // The corner point must lie in the circle or on its rim, whatever the walls do.
  if (centre.distanceTo(cornerPoint) - radius > kResolution)
    return false;
  // A circle that clearly holds both wall starts fits at once. With radius 5 and walls 4 and 4.5
  // from the centre it does; with a wall at 6 the test below decides.
  if (radius - std::max(centre.distanceTo(a.wall), centre.distanceTo(b.wall)) > kResolution)
    return true;
  // Otherwise the circle must at least touch both bend lines, and neither wall may begin on the
  // far side of the corner.
  return std::max(a.reach, b.reach) <= radius + kResolution && a.WallIsOnReliefSide() &&
         b.WallIsOnReliefSide();
}

}  // namespace

bool PKxCornerUtil::IsRoundRelief(std::int32_t reliefType)
{
  return reliefType == PKxReliefType::kCornerRound || reliefType == PKxReliefType::kCornerRoundAtVertex;
}

bool PKxCornerUtil::IsSquareRelief(std::int32_t reliefType)
{
  return reliefType == PKxReliefType::kCornerSquare || reliefType == PKxReliefType::kCornerSquareAtVertex;
}

bool PKxCornerUtil::IsThreeBendRelief(std::int32_t reliefType)
{
  return reliefType >= PKxReliefType::kThreeBendNoReplacement &&
         reliefType <= PKxReliefType::kThreeBendRoundWithRadius;
}

bool PKxCornerUtil::IsLineIntersectionNearPoints(std::int32_t reliefType, double reliefSize,
                                                 KyGePoint3d& centre, KyGePoint3d const& cornerPoint,
                                                 KyGePoint3d const& p1, KyGePoint3d const& p2,
                                                 KyGeLine3d const& line1, KyGeLine3d const& line2)
{
  if (!line1.intersectWith(line2, centre))
    return false;

  auto const covers = [&](KyGePoint3d const& point) { return centre.distanceTo(point) <= reliefSize / 2; };
  bool const movable =
      reliefType == PKxReliefType::kCornerRound || reliefType == PKxReliefType::kCornerSquare;
  // Types that aren't movable keep the intersection as centre, even if the relief then misses one
  // of the points.
  if (!movable || (covers(cornerPoint) && covers(p1) && covers(p2)))
    return true;
  // Halfway between p1 and p2 is tried first. With size 10, p1 (0, 0), p2 (6, 0) and the corner at
  // (3, 4), the centre (3, 0) is 4 from the corner and stays. A corner at (3, 6) is too far, and
  // the circle through all three points gives (3, 2.25).
  centre = p1 + (p2 - p1) * 0.5;
  if (!covers(cornerPoint))
    centre = KyGeCircArc3d(p1, cornerPoint, p2).center();
  return true;
}

bool PKxCornerUtil::MakeEdgesFromCurvePoints(std::int32_t reliefType, double reliefSize,
                                             KyGePoint3d const& centre, KyGePoint3d const& cornerPoint,
                                             KyGePoint3d const& p1, KyGePoint3d const& p2,
                                             KyGeLine3d const& line1, KyGeLine3d const& line2)
{
  if (IsRoundRelief(reliefType))
    return CircleFits(reliefSize / 2, centre, cornerPoint, {line1, p1, centre, cornerPoint},
                      {line2, p2, centre, cornerPoint});
  if (!IsSquareRelief(reliefType))
    return true;

  // The diagonals of the square halve the angles between the bends.
  KyGeVector3d const diagonal = (line1.direction() + line2.direction()).normal();
  KyGeVector3d const otherDiagonal = (line1.direction() - line2.direction()).normal();
  // When the corner lies on a diagonal through the centre, the walls are judged by their place
  // along the bends instead.
  if ((centre - cornerPoint).isParallelTo(diagonal) || (centre - cornerPoint).isParallelTo(otherDiagonal))
    return AlignedSquareFits(reliefSize, centre, cornerPoint, p1, p2, line1, line2);

  return std::ranges::all_of(std::array{p1, p2, cornerPoint}, [&](KyGePoint3d const& point) {
    KyGeVector3d const offset = point - centre;
    double const reach = std::abs(offset.dotProduct(diagonal)) + std::abs(offset.dotProduct(otherDiagonal));
    // In the directions of its diagonals a square is the set of points whose two distances add up
    // to at most half a diagonal. Size 10 gives about 7.07, so a point 4 along one and 3 along the
    // other lies inside.
    return reach <= reliefSize / std::numbers::sqrt2 + kResolution;
  });
}

bool PKxCornerUtil::AlignedSquareFits(double reliefSize, KyGePoint3d const& centre,
                                      KyGePoint3d const& cornerPoint, KyGePoint3d const& p1,
                                      KyGePoint3d const& p2, KyGeLine3d const& line1, KyGeLine3d const& line2)
{
  double const half = reliefSize / 2;
  // Half a diagonal is the furthest that a corner on the diagonal can be from the centre.
  if (centre.distanceTo(cornerPoint) > kResolution + std::numbers::sqrt2 * half)
    return false;
  Leg const a(line1, p1, centre, cornerPoint), b(line2, p2, centre, cornerPoint);
  // Measured along each bend line, away from the corner: positive when the wall begins beyond the
  // centre. With half 5 and walls at 3 and -1 the overhang is 3, which the square still covers.
  double const overhang =
      std::max(a.towardsCentre.dotProduct(a.wall - centre), b.towardsCentre.dotProduct(b.wall - centre));
  return std::abs(overhang) < kResolution + half || (a.WallIsOnReliefSide() && b.WallIsOnReliefSide());
}
