#include "host/tjx/occ/building/Wires.h"

#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GCPnts_UniformDeflection.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Line.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/tjx/occ/entities/Guard.h"

namespace tjx::occ {

gp_Pnt StartOf(KyGe::OccCurve const& piece)
{
  return piece.curve->Value(piece.first);
}

gp_Pnt EndOf(KyGe::OccCurve const& piece)
{
  return piece.curve->Value(piece.last);
}

KyGe::OccCurve Reversed(KyGe::OccCurve const& piece)
{
  return {piece.curve->Reversed(), piece.curve->ReversedParameter(piece.last),
          piece.curve->ReversedParameter(piece.first)};
}

KyGe::OccCurve Segment(gp_Pnt const& start, gp_Pnt const& end)
{
  Require(start.Distance(end) > get_resabs(), code::kNothing);
  return {new Geom_Line(start, gp_Vec(start, end)), 0, start.Distance(end)};
}

double NearestParameter(KyGe::OccCurve const& piece, gp_Pnt const& point)
{
  // Of a periodic curve the library may miss a foot that lies in a range past the period's end.
  bool const isPeriodic = piece.curve->IsPeriodic();
  GeomAPI_ProjectPointOnCurve feet;
  if (isPeriodic)
    feet.Init(point, piece.curve);
  else
    feet.Init(point, piece.curve, piece.first, piece.last);

  std::vector<double> places{piece.first, piece.last};
  for (int i = 1; i <= feet.NbPoints(); ++i)
    places.push_back(
        isPeriodic ? ElCLib::InPeriod(feet.Parameter(i), piece.first, piece.first + piece.curve->Period())
                   : feet.Parameter(i));
  std::erase_if(places, [&](double place) { return place > piece.last; });
  return std::ranges::min(places, {},
                          [&](double place) { return piece.curve->Value(place).Distance(point); });
}

KyGe::OccCurve Bounded(KyGeCurve3d const& curve)
{
  KyGe::OccCurve const piece = KyGe::ToOcc(curve);
  Require(!piece.curve.IsNull(), code::kNothing);
  return {piece.curve, std::max(piece.first, -kEndless), std::min(piece.last, kEndless)};
}

KyGe::OccCurve RunningCurve(TopoDS_Shape const& edge)
{
  KyGe::OccCurve const piece = CurveOf(TopoDS::Edge(edge));
  Require(!piece.curve.IsNull());
  return edge.Orientation() == TopAbs_REVERSED ? Reversed(piece) : piece;
}

Shapes EdgesOf(Topology const& topology, Topology::Wire const& wire)
{
  Shapes edges;
  for (int const coedge : wire.coedges)
    edges.push_back(topology.coedges[coedge].shape);
  return edges;
}

std::vector<gp_Pnt> PolygonOf(Shapes const& edges)
{
  std::vector<gp_Pnt> polygon;
  for (TopoDS_Shape const& edge : edges) {
    KyGe::OccCurve const piece = RunningCurve(edge);
    GCPnts_UniformDeflection const points(GeomAdaptor_Curve(piece.curve, piece.first, piece.last),
                                          get_resfit());
    Require(points.IsDone());
    for (int i = polygon.empty() ? 1 : 2; i <= points.NbPoints(); ++i)
      polygon.push_back(points.Value(i));
  }
  return polygon;
}

std::optional<gp_Pln> PlaneOf(std::vector<gp_Pnt> const& polygon)
{
  // The widest triangle gives the plane: the area alone vanishes for a figure of eight.
  gp_Pnt const& origin = polygon.front();
  gp_Vec const along(
      origin, std::ranges::max(polygon, {}, [&](gp_Pnt const& p) { return p.SquareDistance(origin); }));
  gp_Pnt const aside = std::ranges::max(polygon, {}, [&](gp_Pnt const& p) {
    return along.CrossSquareMagnitude({origin, p});
  });
  gp_Vec const normal = along.Crossed({origin, aside});
  if (normal.Magnitude() <= get_resabs() * along.Magnitude())
    return std::nullopt;

  double area = 0;
  for (std::size_t i = 1; i < polygon.size(); ++i)
    area += normal.DotCross({origin, polygon[i - 1]}, {origin, polygon[i]});
  gp_Pln const plane(origin, area < 0 ? -normal : normal);
  if (std::ranges::any_of(polygon, [&](gp_Pnt const& p) { return plane.Distance(p) > kGap; }))
    return std::nullopt;
  return plane;
}

double DistanceToSide(gp_XY const& point, gp_XY const& from, gp_XY const& to)
{
  gp_XY const side = to - from;
  double const share = std::clamp((point - from).Dot(side) / side.SquareModulus(), 0.0, 1.0);
  return (from + side * share - point).Modulus();
}

bool DoSidesCross(gp_XY const& a, gp_XY const& b, gp_XY const& from, gp_XY const& to)
{
  gp_XY const side = to - from, other = b - a;
  return side.Crossed(a - from) * side.Crossed(b - from) < 0 &&
         other.Crossed(from - a) * other.Crossed(to - a) < 0;
}

bool IsPlainLoop(std::vector<gp_XY> const& corners, bool isOutline)
{
  std::size_t const count = corners.size();
  auto const corner = [&](std::size_t i) { return corners[i % count]; };
  double area = 0;
  for (std::size_t i = 0; i < count; ++i) {
    gp_XY const a = corner(i), b = corner(i + 1);
    area += a.Crossed(b);
    for (std::size_t k = i + 2; k < i + count; ++k)
      if (!(DistanceToSide(corner(k), a, b) > get_resfit()) ||  // or that side has no length
          (k + 1 < i + count && DoSidesCross(a, b, corner(k), corner(k + 1))))
        return false;
  }
  return count >= 3 && (area > 0) == isOutline;
}

TopoDS_Vertex WireMaker::VertexAt(gp_Pnt const& place, double tolerance)
{
  Require(std::isfinite(place.XYZ().SquareModulus()), code::kNothing);
  BRep_Builder const builder;
  for (auto vertex = m_vertices.rbegin(); vertex != m_vertices.rend(); ++vertex) {
    if (double const gap = BRep_Tool::Pnt(*vertex).Distance(place); gap <= kGap) {
      builder.UpdateVertex(*vertex, std::max(tolerance, 1.01 * gap));
      return *vertex;
    }
  }
  builder.MakeVertex(m_vertices.emplace_back(), place, tolerance);
  return m_vertices.back();
}

void WireMaker::Succeed(TopoDS_Shape const& old, TopoDS_Shape const& successor)
{
  if (!m_successors.IsBound(old))
    m_successors.Bind(old, {});
  m_successors(old).push_back(successor);
}

TopoDS_Edge WireMaker::Add(KyGe::OccCurve const& piece, TopoDS_Shape const& old)
{
  Require(!piece.curve.IsNull() && piece.first < piece.last, code::kNothing);
  double const tolerance = old.IsNull() ? Precision::Confusion() : BRep_Tool::Tolerance(TopoDS::Edge(old));
  TopoDS_Vertex const start = VertexAt(StartOf(piece), tolerance), end = VertexAt(EndOf(piece), tolerance);
  gp_Pnt const middle = piece.curve->Value((piece.first + piece.last) / 2);
  Require(!start.IsSame(end) || middle.Distance(StartOf(piece)) > kGap, code::kNothing);

  BRep_Builder const builder;
  TopoDS_Edge edge;
  builder.MakeEdge(edge, piece.curve, tolerance);
  builder.Add(edge, start.Oriented(TopAbs_FORWARD));
  builder.Add(edge, end.Oriented(TopAbs_REVERSED));
  builder.Range(edge, piece.first, piece.last);
  m_edges.push_back(edge);
  if (m_sharing == kNeighbours) {
    bool const isFirst = m_firstEnds.empty();
    if (isFirst)
      m_firstEnds = {start, end};
    m_vertices = m_firstEnds;
    if (!isFirst)
      m_vertices.insert(m_vertices.end(), {start, end});
  }
  if (old.IsNull())
    return edge;

  Succeed(old, edge);
  for (TopoDS_Shape const& corner : SubShapes(old, TopAbs_VERTEX)) {
    for (TopoDS_Vertex const& vertex : {start, end}) {
      if (BRep_Tool::Pnt(TopoDS::Vertex(corner)).Distance(BRep_Tool::Pnt(vertex)) <= 2 * kGap)
        Succeed(corner, vertex);
    }
  }
  return edge;
}

TopoDS_Edge WireMaker::Keep(TopoDS_Shape const& edge)
{
  Add(CurveOf(TopoDS::Edge(edge)), edge);
  m_edges.back().Orientation(edge.Orientation());
  return TopoDS::Edge(m_edges.back());
}

void WireMaker::Follow(TopoDS_Shape const& old, gp_Pnt const& place)
{
  Succeed(old, VertexAt(place, Precision::Confusion()));
}

Change WireMaker::Finish(Shapes const& untouched) const
{
  Change change{CompoundOf({CompoundOf(untouched), CompoundOf(m_edges)})};
  change.history.Then(
      [map = std::make_shared<ShapeMap<Shapes>>(m_successors)](TopoDS_Shape const& old, Shapes& successors) {
        if (Shapes const* const found = map->Seek(old))
          successors.insert(successors.end(), found->begin(), found->end());
      });
  return change;
}

Shapes PartsBeside(TJxBODY const& body, TopoDS_Shape const& part)
{
  Shapes parts = PartsOf(ShapeOf(body));
  std::erase_if(parts, [&](TopoDS_Shape const& other) { return other.IsSame(part); });
  return parts;
}

TJxEDGE MakeFreeEdge(KyGe::OccCurve const& piece, TJxPartition* partition)
{
  TJxBODY const carrier = MakeBody(WireMaker().Add(piece), partition);
  BodyOf(carrier)->loose = true;
  return BodyOf(carrier)->At<TJxEDGE>(0);
}

}  // namespace tjx::occ
