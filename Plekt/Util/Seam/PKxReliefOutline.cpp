/*
 * Describes a circle or a square around a movable centre and cuts it into pieces along given
 * lines. Reach is the basis of the shape: Covers compares distances with it, and the square's
 * corners are placed by it. Clip has the outline cut by the method for its shape, then filters the
 * pieces. The centre may be changed between calls, as nothing derived from it is stored.
 */
#include "Plekt/Util/Seam/PKxReliefOutline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/kyge/KyGe.h"

namespace {

constexpr double kShortestPiece = 10 * tjx::get_resabs();

}  // namespace

PKxReliefOutline::PKxReliefOutline(bool isRound, double size, KyGePoint3d const& at,
                                   KyGeVector3d const& first, KyGeVector3d const& second)
    : centre(at),
      m_isRound(isRound),
      m_size(size),
      m_diagonal((first + second).normal()),
      m_otherDiagonal((first - second).normal())
{
}

bool PKxReliefOutline::Covers(KyGePoint3d const& point) const
{
  // The centre is tested first because it has no direction to measure along.
  return point.isEqualTo(centre) ||
         point.distanceTo(centre) <= Reach((point - centre).normal()) + tjx::get_resabs();
}

double PKxReliefOutline::Reach(KyGeVector3d const& direction) const
{
  if (m_isRound)
    return m_size / 2;
  // For size 10 this gives 7.07 along a diagonal and 5 square to a side.
  return m_size / std::numbers::sqrt2 /
         (std::abs(direction.dotProduct(m_diagonal)) + std::abs(direction.dotProduct(m_otherDiagonal)));
}

KyGeVector3d PKxReliefOutline::Inward(KyGePoint3d const& point) const
{
  KyGeVector3d const way = centre - point;
  if (m_isRound)
    return way.normal();
  // The two signs pick the quarter between the diagonals, and each quarter holds one side, whose
  // normal is the sum.
  return (m_diagonal * std::copysign(1, way.dotProduct(m_diagonal)) +
          m_otherDiagonal * std::copysign(1, way.dotProduct(m_otherDiagonal)))
      .normal();
}

PKxReliefOutline::Pieces PKxReliefOutline::Clip(std::vector<KyGeLine3d> const& lines,
                                                std::function<bool(KyGePoint3d const&)> const& isWanted) const
{
  Pieces pieces = m_isRound ? CircleCutBy(lines) : SquareCutBy(lines);
  std::erase_if(pieces, [&](auto const& piece) {
    // No line crosses a piece inside it, so its middle decides for all of it. Slivers and doubled
    // cuts are dropped by length.
    return piece->length(piece->interval()) <= kShortestPiece || !isWanted(piece->evalShare(0.5));
  });
  return pieces;
}

PKxReliefOutline::Pieces PKxReliefOutline::CircleCutBy(std::vector<KyGeLine3d> const& lines) const
{
  KyGeCircArc3d const circle(centre, m_diagonal.crossProduct(m_otherDiagonal), m_size / 2);
  std::vector<double> angles;
  for (KyGeLine3d const& line : lines) {
    int count = 0;
    std::array<KyGePoint3d, 2> points;
    circle.intersectWith(line, count, points[0], points[1], kResolution);
    for (int i = 0; i < count; ++i)
      angles.push_back(circle.paramOf(points[i]));
  }
  std::ranges::sort(angles);
  Pieces pieces;
  for (std::size_t i = 0; i < angles.size(); ++i) {
    // The last arc runs on over the full turn to the first cut: cuts at 0.5, 2 and 4 give arcs to
    // 2, 4 and 6.78. A single cut gives the whole circle, none gives no piece.
    double const end = i + 1 < angles.size() ? angles[i + 1] : angles.front() + 2 * std::numbers::pi;
    if (end > angles[i])
      pieces.push_back(std::make_unique<KyGeCircArc3d>(centre, circle.normal(), circle.refVec(), m_size / 2,
                                                       angles[i], end));
  }
  return pieces;
}

PKxReliefOutline::Pieces PKxReliefOutline::SquareCutBy(std::vector<KyGeLine3d> const& lines) const
{
  std::array const corners{m_diagonal, m_otherDiagonal, -m_diagonal, -m_otherDiagonal, m_diagonal};
  Pieces pieces;
  for (std::size_t i = 1; i < corners.size(); ++i) {
    KyGeLineSeg3d const side(centre + corners[i - 1] * Reach(m_diagonal),
                             centre + corners[i] * Reach(m_diagonal));
    // Both ends are always cuts, so an uncrossed side stays whole, and a cut at 0.3 gives 0 to 0.3
    // and 0.3 to 1.
    std::vector<double> shares{0, 1};
    for (KyGeLine3d const& line : lines) {
      if (KyGePoint3d point; side.intersectWith(line, point, kResolution))
        shares.push_back(side.paramOf(point));
    }
    std::ranges::sort(shares);
    for (std::size_t j = 1; j < shares.size(); ++j)
      pieces.push_back(
          std::make_unique<KyGeLineSeg3d>(side.evalPoint(shares[j - 1]), side.evalPoint(shares[j])));
  }
  return pieces;
}
