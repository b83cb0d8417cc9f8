#include "commands/BlankHoles.h"

#include <algorithm>
#include <cmath>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace commands {
namespace {

// By how much the walls that a bend has shaped may miss their circle, in centimetres.
constexpr double kRoundness = 1e-4;

// Null unless all edges of the wire lie on one circle.
std::optional<KyGeCircArc3d> CircleOf(TJxWIRE const& wire)
{
  constexpr int kSamples = 9;
  std::vector<KyGePoint3d> points;
  for (TJxEDGE const& edge : tjx::get_all_edges(wire)) {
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

// The round openings of the sheet at this height. Whether a wall is in one piece, as a bend or a drawing with
// arcs parts it, makes no difference here.
std::vector<KyGeCircArc3d> OpeningsAt(double height, TJxBODY const& blank)
{
  TJxBODY slice;
  Require(tjx::planar_slice(blank, {0, 0, height}, KyGeVector3d::kZAxis, slice));
  std::vector<KyGeCircArc3d> openings;
  for (TJxWIRE const& wire : tjx::get_all_wires(slice)) {
    std::optional<KyGeCircArc3d> const circle = CircleOf(wire);
    if (!circle)
      continue;
    KyGePoint3d const onWall = tjx::edge_mid_position(tjx::get_all_edges(wire).front());
    TJxFACE const wall = tjx::find_face_at_point(blank, onWall, kRoundness);
    if (!WDxTagMgrPunchToolHole::GetPunchToolHoleTag(wall) &&
        tjx::face_normal(wall, onWall).dotProduct(circle->center() - onWall) > 0)
      openings.push_back(*circle);
  }
  return openings;
}

// The skins of the sheet, the floors of its pockets and the tops of its punches, from below.
std::vector<double> LevelsOf(TJxBODY const& blank)
{
  std::vector<double> levels;
  for (TJxFACE const& face : tjx::get_all_faces(blank))
    if (tjx::plane_normal(face).isParallelTo(KyGeVector3d::kZAxis))
      levels.push_back(tjx::plane_point(face).z);
  std::ranges::sort(levels);
  auto const repeated = std::ranges::unique(levels, [](double a, double b) { return b - a < kRoundness; });
  levels.erase(repeated.begin(), repeated.end());
  return levels;
}

}  // namespace

std::vector<BlankHole> ReadHoles(Blank const& blank, double centimetresPerUnit)
{
  std::vector<double> const levels = LevelsOf(blank.body);
  std::vector<BlankHole> holes;  // in centimetres, with their centres at the top
  for (std::size_t level = 1; level < levels.size(); ++level) {
    double const bottom = levels[level - 1], top = levels[level];
    for (KyGeCircArc3d const& opening : OpeningsAt((bottom + top) / 2, blank.body)) {
      KyGePoint3d const centre(opening.center().x, opening.center().y, bottom);
      auto below = std::ranges::find_if(holes, [&](BlankHole const& hole) {
        return hole.centre.distanceTo(centre) < kRoundness &&
               std::abs(hole.diameter - 2 * opening.radius()) < kRoundness;
      });
      if (below == holes.end())
        below = holes.insert(below, {centre, 2 * opening.radius()});
      below->centre.z = top;
      below->depth += top - bottom;
    }
  }
  double const top = BlankSheet(blank.body).top;
  for (BlankHole& hole : holes) {
    if (hole.centre.z < top - kRoundness)
      hole.centre.z -= hole.depth;
    hole.centre = Scaling(1 / centimetresPerUnit) * hole.centre;
    hole.diameter /= centimetresPerUnit;
    hole.depth /= centimetresPerUnit;
  }
  return holes;
}

}  // namespace commands
