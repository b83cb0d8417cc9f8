// The exact test is a boolean, and costs more than the whole unfolding. But nearly all pairs have a straight
// line between them, along an edge of their convex hulls, or one hull lies in a bay of the other outline.
// Only the others get the exact test.
#include "host/tjx/occ/sheet/FlatOverlap.h"

#include <BOPAlgo_BOP.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <Bnd_Box2d.hxx>
#include <GCPnts_UniformDeflection.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Integrals.h"

namespace tjx::occ {
namespace {

// Anything that reaches less deep than this counts as touching, so neighbours with a common edge
// can be told apart without the boolean.
constexpr double kTouch = 10 * get_resabs();

// Counter-clockwise.
std::vector<gp_XY> ConvexHull(std::vector<gp_XY> points)
{
  // Sorted points are walked once forwards for the lower chain and once backwards for the upper
  // one. The square (0,0), (0,1), (1,0), (1,1) gives (0,0), (1,0), (1,1), (0,1). At least one
  // point is needed.
  std::ranges::sort(points, {}, [](gp_XY const& point) { return std::pair(point.X(), point.Y()); });
  std::vector<gp_XY> hull;
  for (int half = 0; half < 2; ++half) {
    std::size_t const start = hull.size();
    for (gp_XY const& point : points) {
      // Anything but a left turn drops the middle point, which also removes repeated and collinear
      // ones. Counting from start keeps the second pass from eating into the first chain.
      while (hull.size() >= start + 2 && (hull.back() - hull.end()[-2]).Crossed(point - hull.back()) <= 0)
        hull.pop_back();
      hull.push_back(point);
    }
    // The last point of this chain is the first of the next, so it would appear twice.
    hull.pop_back();
    std::ranges::reverse(points);
  }
  return hull;
}

// The outer wire of a face in the plane's coordinates, as short chords. Holes are left out, so a
// face inside another's hole is not found apart here and goes on to the exact test.
struct Outline {
  std::vector<std::pair<gp_XY, gp_XY>> sides;  // in any order, but all run the same way round
  std::vector<gp_XY> hull;
  Bnd_Box2d box;

  Outline(TopoDS_Shape const& face, gp_Ax3 const& plane)
  {
    std::vector<gp_XY> points;
    auto const add = [&](gp_Pnt const& point) {
      gp_XYZ const offset = point.XYZ() - plane.Location().XYZ();
      points.emplace_back(offset.Dot(plane.XDirection().XYZ()), offset.Dot(plane.YDirection().XYZ()));
      box.Add(gp_Pnt2d(points.back()));
    };
    for (TopExp_Explorer edges(OuterWireOf(TopoDS::Face(face)), TopAbs_EDGE); edges.More(); edges.Next()) {
      BRepAdaptor_Curve const curve(TopoDS::Edge(edges.Current()));
      bool const isReversed = edges.Current().Orientation() == TopAbs_REVERSED;
      GCPnts_UniformDeflection const samples(curve, get_resfit());
      for (int i = 1; i <= samples.NbPoints(); ++i) {
        add(samples.Value(i));
        // The curve ignores the edge's orientation, so a reversed edge has its chords swapped.
        // Otherwise their angles would cancel out in Surrounds.
        if (i > 1)
          sides.emplace_back(points.end()[isReversed ? -1 : -2], points.end()[isReversed ? -2 : -1]);
      }
    }
    hull = ConvexHull(points);
  }

  bool HasSideThatExcludes(Outline const& other) const
  {
    for (std::size_t i = 0; i < hull.size(); ++i) {
      gp_XY const side = hull[(i + 1) % hull.size()] - hull[i];
      auto const isOutside = [&](gp_XY const& point) {
        // The cross product divided by the side's length is the distance to its left, which is the
        // inner side of a counter-clockwise hull. Very short sides are skipped below, as their
        // direction means little.
        return side.Crossed(point - hull[i]) < kTouch * side.Modulus();
      };
      if (side.Modulus() > kTouch && std::ranges::all_of(other.hull, isOutside))
        return true;
    }
    return false;
  }

  // What is left of the side within the hull has some length.
  bool IsEnteredBy(std::pair<gp_XY, gp_XY> const& side) const
  {
    // The side is clipped against one border after another, and from and to bound the part that is
    // left. Depths -1 and 3 move from to -1 / -4 = 0.25; depths 3 and -1 move to to 0.75.
    double from = 0, to = 1;
    for (std::size_t i = 0; i < hull.size(); ++i) {
      gp_XY const border = hull[(i + 1) % hull.size()] - hull[i];
      auto const depthOf = [&](gp_XY const& point) {
        return border.Crossed(point - hull[i]) - kTouch * border.Modulus();
      };
      double const start = depthOf(side.first), end = depthOf(side.second);
      if (start <= 0 && end <= 0)
        return false;
      if (start < 0)
        from = std::max(from, start / (start - end));
      else if (end < 0)
        to = std::min(to, start / (start - end));
    }
    return from < to;
  }

  // By how far round the sides lead, seen from the point. Sides meet in corners but for a rounding.
  bool Surrounds(gp_XY const& point) const
  {
    // The angles add up to about a full turn either way for a point inside, and to about zero
    // outside. Half a turn as the limit leaves ample room for rounding.
    double turn = 0;
    for (auto const& [from, to] : sides)
      turn += std::atan2((from - point).Crossed(to - point), (from - point).Dot(to - point));
    return std::abs(turn) > std::numbers::pi;
  }

  bool HasBayFor(Outline const& other) const
  {
    gp_XY middle;
    for (gp_XY const& corner : other.hull)
      middle += corner / static_cast<double>(other.hull.size());
    // If no side enters the other hull, that hull lies wholly inside or wholly outside this
    // outline, and one inner point tells which. The mean of the corners is such a point.
    return std::ranges::none_of(sides, [&](auto const& side) { return other.IsEnteredBy(side); }) &&
           !Surrounds(middle);
  }

  bool IsApartFrom(Outline const& other) const
  {
    // The tests run from cheap to costly. A false result proves no overlap; it only means that the
    // exact test must decide.
    return box.IsOut(other.box) || HasSideThatExcludes(other) || other.HasSideThatExcludes(*this) ||
           HasBayFor(other) || other.HasBayFor(*this);
  }
};

bool ShareArea(TopoDS_Shape const& a, TopoDS_Shape const& b)
{
  BOPAlgo_BOP common;
  common.AddArgument(a);
  common.AddTool(b);
  common.SetOperation(BOPAlgo_COMMON);
  // One face takes part in many pairs, so the boolean must leave its arguments as they are.
  common.SetNonDestructive(true);
  common.SetFuzzyValue(get_resabs());
  common.Perform();
  // A failed boolean must not be read as an empty result, which would hide an overlap.
  Require(!common.HasErrors());
  return TopExp_Explorer(common.Shape(), TopAbs_FACE).More();
}

}  // namespace

std::vector<std::pair<std::size_t, std::size_t>> FindOverlaps(Shapes const& faces, gp_Ax3 const& plane)
{
  std::vector<Outline> outlines;
  for (TopoDS_Shape const& face : faces)
    outlines.emplace_back(face, plane);

  std::vector<std::pair<std::size_t, std::size_t>> pairs;
  // Each pair is tried once, with the smaller place first; the outlines are made beforehand, once
  // per face.
  for (std::size_t i = 0; i < faces.size(); ++i)
    for (std::size_t j = i + 1; j < faces.size(); ++j)
      if (!outlines[i].IsApartFrom(outlines[j]) && ShareArea(faces[i], faces[j]))
        pairs.emplace_back(i, j);
  return pairs;
}

}  // namespace tjx::occ
