#include "host/tjx/building/TJxWireBuilding.h"

#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <Geom_BSplineCurve.hxx>

#include <Geom_Line.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxFaceQueries.h"
#include "host/tjx/queries/TJxWalk.h"

namespace tjx {

using namespace occ;
using KyGe::OccCurve;
using KyGe::ToOcc;

namespace {

bool Meet(gp_Pnt const& a, gp_Pnt const& b)
{
  return a.Distance(b) <= kGap;
}

bool EndsAt(OccCurve const& piece, gp_Pnt const& point)
{
  return Meet(StartOf(piece), point) || Meet(EndOf(piece), point);
}

double ParameterOn(OccCurve const& piece, gp_Pnt const& point)
{
  double const parameter = NearestParameter(piece, point);
  Require(Meet(piece.curve->Value(parameter), point), code::kNothing);
  return parameter;
}

OccCurve PieceBetween(OccCurve const& whole, gp_Pnt const& start, gp_Pnt const& end)
{
  if (Meet(StartOf(whole), start) && Meet(EndOf(whole), end))
    return whole;
  if (Meet(EndOf(whole), start) && Meet(StartOf(whole), end))
    return Reversed(whole);

  double const from = ParameterOn(whole, start), to = ParameterOn(whole, end);
  if (whole.curve->IsPeriodic() && Meet(StartOf(whole), EndOf(whole))) {
    double const fullTurn = from + whole.curve->Period();
    return {whole.curve, from, Meet(start, end) ? fullTurn : ElCLib::InPeriod(to, from, fullTurn)};
  }
  return from < to ? OccCurve{whole.curve, from, to} : Reversed({whole.curve, to, from});
}

// The last curve of a closed chain may fail to return.
gp_Pnt EndOfClosingCurve(OccCurve const& curve, gp_Pnt const& start, gp_Pnt const& home)
{
  if (!EndsAt(curve, start) || Meet(curve.curve->Value(NearestParameter(curve, home)), home))
    return home;
  return Meet(StartOf(curve), start) ? EndOf(curve) : StartOf(curve);
}

TopoDS_Shape Chain(bool closed, std::vector<KyGePoint3d> const& points,
                   std::vector<KyGeCurve3d const*> const& curves)
{
  Require(!points.empty() && std::ranges::find(curves, nullptr) == curves.end(), code::kNothing);
  bool const repeatsStart = points.size() > 1 && Meet(ToOcc(points.front()), ToOcc(points.back()));
  std::size_t const count =
      !curves.empty() ? curves.size() : points.size() - (closed && !repeatsStart ? 0 : 1);
  Require(count > 0 && (points.size() == count + 1 || (closed && points.size() == count)), code::kNothing);

  WireMaker maker(WireMaker::kNeighbours);
  for (std::size_t i = 0; i < count; ++i) {
    gp_Pnt const start = ToOcc(points[i]), end = ToOcc(points[(i + 1) % points.size()]);
    if (curves.empty()) {
      maker.Add(Segment(start, end));
      continue;
    }
    OccCurve const curve = Bounded(*curves[i]);
    OccCurve const piece =
        PieceBetween(curve, start, i + 1 == points.size() ? EndOfClosingCurve(curve, start, end) : end);
    maker.Add(piece);
  }
  return maker.Finish().shape;
}

// Each edge runs on from the one before it; one that begins a chain runs towards the next.
void OrientAlongList(Shapes& edges)
{
  for (std::size_t i = 0; i < edges.size(); ++i) {
    OccCurve const piece = RunningCurve(edges[i]);
    bool turn = false;
    if (i > 0 && EndsAt(piece, EndOf(RunningCurve(edges[i - 1]))))
      turn = !Meet(StartOf(piece), EndOf(RunningCurve(edges[i - 1])));
    else if (i + 1 < edges.size())
      turn = !EndsAt(RunningCurve(edges[i + 1]), EndOf(piece)) &&
             EndsAt(RunningCurve(edges[i + 1]), StartOf(piece));
    if (turn)
      edges[i].Reverse();
  }
}

void AddOnce(std::vector<TJxBODY>& bodies, TJxBODY const& body)
{
  if (std::ranges::find(bodies, body) == bodies.end())
    bodies.push_back(body);
}

Shapes FreeEdgesOf(TJxBODY const& body)
{
  RequireAlive(body);
  Require(BodyOf(body)->topology->faces.empty(), code::kWrongOperand);
  return SubShapes(ShapeOf(body), TopAbs_EDGE);
}

Change Welded(Shapes const& edges, Shapes const& untouched = {})
{
  WireMaker maker;
  for (TopoDS_Shape const& edge : edges)
    maker.Keep(edge);
  return maker.Finish(untouched);
}

bool LiesOnLoop(TJxVERTEX const& vertex, Body const& body, Topology::Loop const& loop)
{
  return std::ranges::any_of(loop.coedges, [&](int coedge) {
    OccCurve const piece = CurveOf(body.topology->coedges[coedge].shape);
    gp_Pnt const point = ToOcc(get_position(vertex));
    return Meet(piece.curve->Value(NearestParameter(piece, point)), point);
  });
}

}  // namespace

BLxResult build_wire(bool closed, std::vector<KyGePoint3d> const& points,
                     std::vector<KyGeCurve3d const*> const& curves, TJxBODY& wire,
                     OzeRef<TJxPartition> const& partition)
{
  return Produce(wire, [&] { return MakeBody(Chain(closed, points, curves), partition.Get()); });
}

TJxEDGE make_edge(KyGeCurve3d const& curve, OzeRef<TJxPartition> const& partition)
{
  return Ask(TJxEDGE(), [&] { return MakeFreeEdge(Bounded(curve), partition.Get()); });
}

TJxEDGE make_edge(KyGePoint3d const& start, KyGePoint3d const& end, OzeRef<TJxPartition> const& partition)
{
  return Ask(TJxEDGE(), [&] { return MakeFreeEdge(Segment(ToOcc(start), ToOcc(end)), partition.Get()); });
}

TJxCOEDGE make_coedge(TJxEDGE const& edge)
{
  Place const at = PlaceOf(edge);
  return at ? at.body->At<TJxCOEDGE>(at.topology->edges[at.index].coedges.front()) : TJxCOEDGE();
}

void invert_sense(TJxCOEDGE const& coedge)
{
  if (TJxBODY const carrier = CarrierOf(coedge))
    (void)reverse_wire(carrier);
}

BLxResult make_ewire(std::vector<TJxEDGE> const& freeEdges, TJxBODY& wire,
                     OzeRef<TJxPartition> const& partition)
{
  return Produce(wire, [&] {
    Require(!freeEdges.empty(), code::kNothing);
    Shapes edges;
    std::vector<TJxBODY> tools, donors;
    for (TJxEDGE const& edge : freeEdges) {
      RequireAlive(edge);
      edges.push_back(ShapeOf(edge));
      AddOnce(CarrierOf(edge) ? tools : donors, BodyOf(edge)->Self());
    }
    OrientAlongList(edges);
    Change change = Welded(edges);
    change.tools = std::move(tools);
    change.donors = std::move(donors);
    TJxBODY made = NewBody(partition ? partition.Get() : BodyOf(freeEdges.front())->partition);
    Settle(made, change);
    return made;
  });
}

BLxResult make_ewire(std::vector<TJxCOEDGE> const& copied, TJxBODY& wire)
{
  return Operate([&] {
    Require(!copied.empty(), code::kNothing);
    WireMaker maker;
    std::vector<TJxBODY> donors;
    TJxLOOP loop = get_loop(copied.front());
    for (TJxCOEDGE const& coedge : copied) {
      RequireAlive(coedge);
      if (get_face(coedge) == get_face(loop) && get_loop(coedge) != loop)
        maker.Break();
      loop = get_loop(coedge);
      maker.Add(RunningCurve(ShapeOf(coedge)), ShapeOf(coedge));
      AddOnce(donors, BodyOf(coedge)->Self());
    }
    Change change = maker.Finish(PartsOf(ShapeOf(wire)));
    change.donors = std::move(donors);
    TJxBODY const target = wire ? wire : NewBody(BodyOf(copied.front())->partition);
    Settle(target, change);
    wire = target;
  });
}

BLxResult unite_wires(TJxBODY const& tool, TJxBODY const& into)
{
  return Operate([&] {
    Shapes edges = FreeEdgesOf(into);
    std::ranges::copy(FreeEdgesOf(tool), std::back_inserter(edges));
    Require(tool != into, code::kWrongOperand);
    Change change = Welded(edges);
    change.tools = {tool};
    Settle(into, change);
  });
}

TJxBODY make_branching_wires(TJxBODY const& wires)
{
  TJxBODY joined;
  (void)Produce(joined, [&] {
    TJxBODY copy;
    Require(copy_body(wires, copy, PartitionOf(wires)));
    Settle(copy, Welded(FreeEdgesOf(copy)));
    return copy;
  });
  return joined;
}

BLxResult reverse_wire(TJxBODY const& wire)
{
  return Operate([&] {
    Require(!FreeEdgesOf(wire).empty(), code::kNothing);
    Topology const& topology = *BodyOf(wire)->topology;
    WireMaker maker;
    for (Topology::Wire const& part : topology.wires) {
      for (TopoDS_Shape const& edge : EdgesOf(topology, part))
        maker.Add(Reversed(RunningCurve(edge)), edge);
      maker.Break();
    }
    Settle(wire, maker.Finish());
  });
}

BLxResult make_wire_on_surface(KyGeNurbCurve2d const& curve, TJxsurface const& surface, TJxBODY& wire,
                               OzeRef<TJxPartition> const& partition)
{
  return Produce(wire, [&] {
    Handle(Geom2d_BSplineCurve) const path = ToOcc(curve);
    Require(!path.IsNull() && surface, code::kNothing);
    double const first = path->FirstParameter(), last = path->LastParameter();
    auto const pointAt = [&](double at) {
      return ToOcc(eval_surface(surface, KyGe::FromOcc(path->Value(at)))).XYZ();
    };
    // Walls are ruled on such wires and go into booleans, whose time grows with the poles.
    Handle(Geom_Curve) spline = FitLightCurve(pointAt, first, last);
    if (spline.IsNull())
      spline = FitCurve(pointAt, {first, last});
    return MakeBody(WireMaker().Add({spline, first, last}), partition.Get());
  });
}

BLxResult set_vertex_position(TJxVERTEX const& vertex, KyGePoint3d const& position)
{
  return Operate([&] {
    RequireAlive(vertex);
    Place const at = PlaceOf(vertex);
    Require(at.topology->faces.empty() && !at.topology->vertices[at.index].edges.empty(),
            code::kWrongOperand);
    Topology::Edge const& first = at.topology->edges[at.topology->vertices[at.index].edges.front()];
    Topology::Wire const& wire = at.topology->wires[at.topology->coedges[first.coedges.front()].wire];

    WireMaker maker;
    for (int const index : wire.coedges) {
      Topology::Coedge const& coedge = at.topology->coedges[index];
      if (coedge.start != at.index && coedge.end != at.index) {
        maker.Keep(coedge.shape);
        continue;
      }
      OccCurve const line = RunningCurve(coedge.shape);
      Require(line.curve->IsKind(STANDARD_TYPE(Geom_Line)), code::kWrongOperand);
      maker.Add(coedge.start == at.index ? Segment(ToOcc(position), EndOf(line))
                                         : Segment(StartOf(line), ToOcc(position)),
                coedge.shape);
    }
    maker.Follow(ShapeOf(vertex), ToOcc(position));
    Settle(at.body->Self(), maker.Finish(PartsBeside(at.body->Self(), wire.shape)));
  });
}

BLxResult split_edge_at_point(TJxEDGE const& edge, KyGePoint3d const& point, std::vector<TJxEDGE>& parts)
{
  return Operate([&] {
    RequireAlive(edge);
    Place const at = PlaceOf(edge);
    Topology::Coedge const split = at.topology->coedges[at.topology->edges[at.index].coedges.front()];
    Require(split.wire != kNone, code::kWrongOperand);
    OccCurve const whole = RunningCurve(split.shape);
    if (EndsAt(whole, ToOcc(point)))
      return parts.push_back(edge);

    bool const isFree = static_cast<bool>(CarrierOf(edge));
    double const cut = ParameterOn(whole, ToOcc(point));
    Topology::Wire const& wire = at.topology->wires[split.wire];
    WireMaker maker;
    for (TopoDS_Shape const& other : EdgesOf(*at.topology, wire)) {
      if (!other.IsSame(split.shape))
        maker.Keep(other);
    }
    TopoDS_Edge const before = maker.Add({whole.curve, whole.first, cut}, split.shape);
    if (isFree)
      maker.Break();
    TopoDS_Edge const after = maker.Add({whole.curve, cut, whole.last}, split.shape);

    TJxBODY const body = at.body->Self();
    Settle(body, maker.Finish(PartsBeside(body, wire.shape)));
    parts.emplace_back(at.body->Find(before));
    parts.emplace_back(at.body->Find(after));
    if (isFree)
      SettlePieces(body, {before, after});
  });
}

BLxResult intersect_Edge_Edge(TJxEDGE const& a, TJxEDGE const& b, std::vector<KyGePoint3d>& points)
{
  return Operate([&] {
    RequireAlive(a);
    RequireAlive(b);
    // Copies, so that a vertex that both have shows as one that they have come to share.
    Shapes const edges{WireMaker().Keep(ShapeOf(a)), WireMaker().Keep(ShapeOf(b))};
    Fusion const fusion(edges);
    Shapes const ofB = SubShapes(CompoundOf(fusion.PiecesOf(edges[1])), TopAbs_VERTEX);
    for (TopoDS_Shape const& vertex : SubShapes(CompoundOf(fusion.PiecesOf(edges[0])), TopAbs_VERTEX)) {
      if (std::ranges::any_of(ofB, [&](TopoDS_Shape const& other) { return other.IsSame(vertex); }))
        points.push_back(KyGe::FromOcc(BRep_Tool::Pnt(TopoDS::Vertex(vertex))));
    }
  });
}

BLxResult intersect_Edge_Face(TJxEDGE const& edge, TJxFACE const& face, std::vector<TJxEDGE>& inside)
{
  return Operate([&] {
    RequireAlive(edge);
    RequireAlive(face);
    TopoDS_Edge const copy = WireMaker().Keep(ShapeOf(edge));
    Fusion const fusion({copy, ShapeOf(face)});
    Shapes const onFace = SubShapes(CompoundOf(fusion.PiecesOf(ShapeOf(face))), TopAbs_EDGE);
    std::vector<TJxEDGE> found;
    for (TopoDS_Shape const& piece : fusion.PiecesOf(copy)) {
      if (std::ranges::any_of(onFace, [&](TopoDS_Shape const& other) { return other.IsSame(piece); }))
        found.push_back(MakeFreeEdge(RunningCurve(piece), BodyOf(edge)->partition));
    }
    inside.insert(inside.end(), found.begin(), found.end());
  });
}

TJxBODY add_edge_between_vertices_on_same_inner_loop(TJxFACE const& face,
                                                     std::vector<TJxVERTEX> const& vertices)
{
  return Ask(TJxBODY(), [&] {
    RequireAlive(face);
    Place const at = PlaceOf(face);
    Shapes edges;
    for (std::size_t i = 1; i < vertices.size(); ++i) {
      auto const isCrossed = [&](int index) {
        Topology::Loop const& loop = at.topology->loops[index];
        return !loop.outer && LiesOnLoop(vertices[i - 1], *at.body, loop) &&
               LiesOnLoop(vertices[i], *at.body, loop);
      };
      if (std::ranges::any_of(at.topology->faces[at.index].loops, isCrossed))
        edges.push_back(
            WireMaker().Add(Segment(ToOcc(get_position(vertices[i - 1])), ToOcc(get_position(vertices[i])))));
    }
    return edges.empty() ? TJxBODY() : MakeBody(CompoundOf(edges), at.body->partition);
  });
}

}  // namespace tjx
