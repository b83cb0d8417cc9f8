#include "host/tjx/occ/sheet/Spiral.h"

#include <BRepAdaptor_Curve.hxx>
#include <ElSLib.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numbers>

namespace tjx::occ {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kNarrowestSlot = 1e-5;  // as an angle

// Points (turn, height) along an edge; the turn makes no jump.
using Track = std::vector<gp_XY>;

Track TrackOf(TopoDS_Shape const& edge, gp_Ax3 const& frame)
{
  constexpr int kSteps = 64;
  BRepAdaptor_Curve const curve(TopoDS::Edge(edge));
  Track track;
  for (int step = 0; step <= kSteps; ++step) {
    gp_Pnt const point =
        curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), 1.0 * step / kSteps));
    double turn = 0, height = 0;
    ElSLib::CylinderParameters(frame, 1, point, turn, height);
    double const before = track.empty() ? turn : track.back().X();
    track.emplace_back(before + std::remainder(turn - before, kTurn), height);
  }
  return track;
}

// The turn at height 0 of a helix with this twist that meets no track.
std::optional<double> FindSlot(std::vector<Track> const& tracks, double twist)
{
  std::vector<std::pair<double, double>> covered;
  double reached = 0;
  for (Track const& track : tracks) {
    auto const untwisted = [&](gp_XY const& point) { return point.X() - twist * point.Y(); };
    auto const [low, high] = std::ranges::minmax(track, {}, untwisted);
    double const shift = kTurn * std::floor(untwisted(low) / kTurn);
    covered.emplace_back(untwisted(low) - shift, untwisted(high) - shift);
    reached = std::max(reached, covered.back().second);
  }
  std::ranges::sort(covered);
  reached -= kTurn;
  for (auto const& [from, to] : covered) {
    if (from > reached + kNarrowestSlot)
      return (from + reached) / 2;
    reached = std::max(reached, to);
  }
  return {};
}

Spiral SpiralBeside(double slot, double twist, std::vector<Track> const& tracks, gp_Ax3 const& frame)
{
  double const middleLine = slot + kTurn / 2;
  std::vector<double> turns;
  for (Track const& track : tracks)
    for (gp_XY const& point : track) {
      double const middle = middleLine + twist * point.Y();
      turns.push_back(middle + std::remainder(point.X() - middle, kTurn));
    }
  auto const [low, high] = std::ranges::minmax(turns);
  return {{Arc{frame.XDirection().XYZ()}.At(low, frame.Axis()), high - low},
          twist,
          ((low + high) / 2 - middleLine) / twist};
}

}  // namespace

std::optional<Spiral> Spiral::Of(Shapes const& faces, gp_Ax1 const& axis)
{
  gp_Ax3 const frame(axis.Location(), axis.Direction());
  std::vector<Track> tracks;
  for (TopoDS_Shape const& face : faces)
    for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE))
      tracks.push_back(TrackOf(edge, frame));

  for (Track const& track : tracks) {
    gp_XY const way = track.back() - track.front();
    if (std::abs(way.X()) < kNarrowestSlot || std::abs(way.Y()) < get_resfit())
      continue;
    if (std::optional<double> const slot = FindSlot(tracks, way.X() / way.Y()))
      return SpiralBeside(*slot, way.X() / way.Y(), tracks, frame);
  }
  return {};
}

}  // namespace tjx::occ
