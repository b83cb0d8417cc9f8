// The library compares each outline of a face with each other: half a minute for a plate with 1,600 holes.
// But nearly all outlines are clear of each other. A line that sweeps over the face finds the others, by
// chords and boxes, and only they are put to the library. So the sweep may suspect too much, never too
// little.
#include "host/tjx/sheet/TJxPlateCheck.h"

#include <BRepCheck_Face.hxx>
#include <BRepCheck_Wire.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GCPnts_QuasiUniformDeflection.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <cmath>
#include <set>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx::occ {
namespace {

constexpr double kLeastGap = 10 * get_resabs();

// The plane seen from outside the solid: an outline has the material to its left.
class View {
public:
  explicit View(TopoDS_Face const& face) : m_frame(PlaneOf(face)) {}

  gp_XY operator()(gp_Pnt const& point) const
  {
    gp_XYZ const offset = point.XYZ() - m_frame.Location().XYZ();
    return {offset.Dot(m_frame.XDirection().XYZ()), offset.Dot(m_frame.YDirection().XYZ())};
  }

private:
  static gp_Ax2 PlaneOf(TopoDS_Face const& face)
  {
    gp_Pnt const origin = GeomAdaptor_Surface(SurfaceOf(face)).Plane().Location();
    return {origin, KyGe::ToOccDir(NormalAt(face, origin))};
  }

  gp_Ax2 m_frame;
};

// An edge as it runs, by chords.
struct Side {
  int loop, start, end;
  bool isSpline = false;
  double slack = kLeastGap;  // within which it lies about its chords
  std::vector<gp_XY> points;
  gp_XY low, high;

  Side(Topology::Coedge const& coedge, View const& view)
      : loop(coedge.loop), start(coedge.start), end(coedge.end)
  {
    TopLoc_Location place;
    double first = 0, last = 0;
    Handle(Geom_Curve) const curve = BRep_Tool::Curve(coedge.shape, place, first, last);
    for (double const parameter : Breaks(GeomAdaptor_Curve(curve, first, last)))
      points.push_back(view(curve->Value(parameter).Transformed(place.Transformation())));
    if (coedge.shape.Orientation() == TopAbs_REVERSED)
      std::ranges::reverse(points);

    auto const [left, right] = std::ranges::minmax(points, {}, &gp_XY::X);
    auto const [bottom, top] = std::ranges::minmax(points, {}, &gp_XY::Y);
    low = {left.X() - slack, bottom.Y() - slack};
    high = {right.X() + slack, top.Y() + slack};
  }

  bool IsNear(Side const& other) const
  {
    return low.X() <= other.high.X() && other.low.X() <= high.X() && low.Y() <= other.high.Y() &&
           other.low.Y() <= high.Y();
  }

private:
  // Where the chords end.
  std::vector<double> Breaks(GeomAdaptor_Curve const& curve)
  {
    double const first = curve.FirstParameter(), last = curve.LastParameter();
    if (curve.GetType() == GeomAbs_Line)
      return {first, last};
    std::vector<double> breaks;
    if (curve.GetType() == GeomAbs_Circle) {
      constexpr double kShareOfRadius = 0.02, kMost = 0.005;
      double const radius = curve.Circle().Radius(), sagitta = std::min(kShareOfRadius * radius, kMost);
      int const chords = 1 + static_cast<int>((last - first) / (2 * std::acos(1 - sagitta / radius)));
      for (int i = 0; i <= chords; ++i)
        breaks.push_back(std::lerp(first, last, static_cast<double>(i) / chords));
      slack += sagitta;
      return breaks;
    }
    isSpline = true;
    GCPnts_QuasiUniformDeflection const samples(curve, get_resfit());
    for (int i = 1; i <= samples.NbPoints(); ++i)
      breaks.push_back(samples.Parameter(i));
    slack += get_resfit();
    return breaks;
  }
};

struct Chord {
  gp_XY from, to;

  bool Meets(Chord const& other, double gap) const
  {
    return DoSidesCross(from, to, other.from, other.to) || DistanceToSide(from, other.from, other.to) < gap ||
           DistanceToSide(to, other.from, other.to) < gap || DistanceToSide(other.from, from, to) < gap ||
           DistanceToSide(other.to, from, to) < gap;
  }
};

// Two sides that follow each other share a corner, and suspect is only what meets elsewhere, or turns back
// there.
bool MayClash(Side const& a, Side const& b)
{
  constexpr double kSpike = 1e-3;
  std::size_t const lastOfA = a.points.size() - 1, lastOfB = b.points.size() - 1;
  for (std::size_t i = 0; i < lastOfA; ++i)
    for (std::size_t j = &a == &b ? i + 1 : 0; j < lastOfB; ++j) {
      Chord const one{a.points[i], a.points[i + 1]}, other{b.points[j], b.points[j + 1]};
      bool const leadsOn = &a == &b ? j == i + 1 : a.end == b.start && i + 1 == lastOfA && j == 0;
      bool const comesFrom = b.end == a.start && j + 1 == lastOfB && i == 0;
      if (!leadsOn && !comesFrom) {
        if (one.Meets(other, a.slack + b.slack))
          return true;
        continue;
      }
      gp_XY const way = one.to - one.from, next = other.to - other.from;
      if (way.Dot(next) < 0 && std::abs(way.Crossed(next)) < kSpike * way.Modulus() * next.Modulus())
        return true;
    }
  return false;
}

class Sweep {
public:
  Sweep(Topology const& topology, int face) : m_topology(topology), m_face(topology.faces[face])
  {
    View const view(m_face.shape);
    for (int const loop : m_face.loops) {
      double area = 0;
      for (int const coedge : topology.loops[loop].coedges) {
        Side const& side = m_sides.emplace_back(topology.coedges[coedge], view);
        for (std::size_t i = 1; i < side.points.size(); ++i)
          area += (side.points[i - 1] - m_sides.front().points.front())
                      .Crossed(side.points[i] - m_sides.front().points.front());
      }
      (area > 0 ? m_outer : m_holes).insert(loop);
    }
    std::ranges::sort(m_sides, {}, [](Side const& side) { return side.low.X(); });
  }

  // Empty when the face is sound.
  std::set<int> Suspects() const
  {
    std::set<int> suspects;
    if (m_outer.size() != 1)
      suspects = m_outer.empty() ? m_holes : m_outer;
    std::set<int> met;
    std::vector<Side const*> under;  // the sweeping line
    for (Side const& side : m_sides) {
      std::erase_if(under, [&](Side const* other) { return other->high.X() < side.low.X(); });
      if (met.insert(side.loop).second && !BeginsInPlace(side, under))
        suspects.insert(side.loop);
      for (Side const* other : under)
        if (side.IsNear(*other) && MayClash(side, *other))
          suspects.insert({side.loop, other->loop});
      if (side.isSpline && MayClash(side, side))
        suspects.insert(side.loop);
      under.push_back(&side);
    }
    if (!suspects.empty())
      suspects.insert(m_outer.begin(), m_outer.end());
    return suspects;
  }

private:
  // Below its leftmost point, a hole has the material once more from the left than from the right.
  bool BeginsInPlace(Side const& side, std::vector<Side const*> const& under) const
  {
    gp_XY const first = *std::ranges::min_element(side.points, {}, &gp_XY::X);
    auto const isLeft = [&](gp_XY const& point) { return point.X() < first.X() ? 1 : 0; };
    int below = 0;
    for (Side const* other : under) {
      if (other->loop == side.loop || other->low.Y() > first.Y())
        continue;
      if (other->high.Y() < first.Y()) {
        below += isLeft(other->points.front()) - isLeft(other->points.back());
        continue;
      }
      for (std::size_t i = 1; i < other->points.size(); ++i) {
        gp_XY const from = other->points[i - 1], way = other->points[i] - from;
        if (int const sense = isLeft(from) - isLeft(other->points[i]);
            sense != 0 && way.Crossed(first - from) * sense > 0)
          below += sense;
      }
    }
    return below == (m_holes.contains(side.loop) ? 1 : 0);
  }

  Topology const& m_topology;
  Topology::Face const& m_face;
  std::vector<Side> m_sides;
  std::set<int> m_outer, m_holes;
};

// A wire may begin with an edge that the topology leaves out.
bool IsAmong(TopoDS_Shape const& wire, std::set<int> const& loops, Topology const& topology)
{
  for (TopExp_Explorer edge(wire, TopAbs_EDGE); edge.More(); edge.Next()) {
    int const index = topology.IndexOf(edge.Current());
    if (index != kNone && std::ranges::any_of(topology.edges[index].coedges, [&](int coedge) {
          return loops.contains(topology.coedges[coedge].loop);
        }))
      return true;
  }
  return false;
}

// As the library sees it, of the outer outline and these.
bool IsSound(Topology const& topology, int face, std::set<int> const& loops)
{
  TopoDS_Face const whole = TopoDS::Face(topology.faces[face].shape.Oriented(TopAbs_FORWARD));
  TopoDS_Face part = TopoDS::Face(whole.EmptyCopied());
  for (TopoDS_Iterator wire(whole); wire.More(); wire.Next()) {
    if (IsAmong(wire.Value(), loops, topology))
      BRep_Builder().Add(part, wire.Value());
  }
  for (TopoDS_Iterator wire(part); wire.More(); wire.Next()) {
    TopoDS_Edge first, second;
    if (BRepCheck_Wire(TopoDS::Wire(wire.Value())).SelfIntersect(part, first, second, true) !=
        BRepCheck_NoError)
      return false;
  }
  BRepCheck_Face check(part);
  return check.IntersectWires(true) == BRepCheck_NoError && check.ClassifyWires(true) == BRepCheck_NoError &&
         check.OrientationOfWires(true) == BRepCheck_NoError;
}

bool BoundsOneRegion(Topology const& topology, int face)
{
  std::set<int> const suspects = Sweep(topology, face).Suspects();
  return suspects.empty() || IsSound(topology, face, suspects);
}

}  // namespace
}  // namespace tjx::occ

std::vector<TJxENTITY> tjx::find_damaged_plates(TJxBODY const& body)
{
  std::vector<TJxENTITY> damaged;
  for (TJxFACE const& face : get_all_faces(body)) {
    occ::Place const at = occ::PlaceOf(face);
    if (is_PlanarFace(face) && !occ::Ask(false, [&] { return occ::BoundsOneRegion(*at.topology, at.index); }))
      damaged.push_back(face);
  }
  return damaged;
}

std::vector<TJxENTITY> tjx::find_clashing_walls(TJxFACE const& plate)
{
  std::vector<TJxENTITY> walls;
  occ::Place const at = occ::PlaceOf(plate);
  std::set<int> const loops =
      occ::Ask(std::set<int>(), [&] { return occ::Sweep(*at.topology, at.index).Suspects(); });
  for (TJxLOOP const& loop : at.body->At<TJxLOOP>({loops.begin(), loops.end()}))
    for (TJxCOEDGE const& coedge : is_loop_external(loop) ? std::vector<TJxCOEDGE>() : get_all_coedges(loop))
      walls.push_back(get_face(get_partner_coedge(coedge)));
  return walls;
}
