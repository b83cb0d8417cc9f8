#include "host/tjx/building/TJxSimplify.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepTools_ReShape.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomLib_IsPlanarSurface.hxx>
#include <GeomProjLib.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Plane.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <gce_MakeCirc.hxx>
#include <numbers>

#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Geometry.h"

namespace tjx {

using namespace occ;

namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr int kProbes = 24;

GeomAbs_SurfaceType KindOfFace(TopoDS_Shape const& face)
{
  return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
}

// ---- Faces

// The same face on a plane; null unless it is a flat spline.
TopoDS_Shape OnPlane(TopoDS_Face const& face)
{
  if (KindOfFace(face) <= GeomAbs_Torus)
    return {};
  GeomLib_IsPlanarSurface const flatness(SurfaceOf(face), get_resabs());
  if (!flatness.IsPlanar())
    return {};

  gp_Pnt const corner = BRep_Tool::Pnt(TopoDS::Vertex(SubShapes(face, TopAbs_VERTEX).at(0)));
  gp_Dir normal = flatness.Plan().Axis().Direction();
  if (KyGe::ToOcc(NormalAt(face, corner)).Dot(normal) < 0)
    normal.Reverse();

  BRep_Builder const builder;
  TopoDS_Face plane;
  builder.MakeFace(plane, new Geom_Plane(flatness.Plan().Location(), normal), BRep_Tool::Tolerance(face));
  for (TopoDS_Iterator wire(face); wire.More(); wire.Next())
    builder.Add(plane, wire.Value());
  return plane;
}

// ---- Edges

// No curve unless the piece is a spline along a line or a circle.
KyGe::OccCurve Recognized(KyGe::OccCurve const& piece)
{
  if (piece.curve.IsNull() || GeomAdaptor_Curve(piece.curve).GetType() <= GeomAbs_Parabola)
    return {};
  std::vector<gp_Pnt> points;
  for (int probe = 0; probe <= kProbes; ++probe)
    points.push_back(piece.curve->Value(std::lerp(piece.first, piece.last, double(probe) / kProbes)));
  auto const liesOn = [&](auto const& curve) {
    return std::ranges::all_of(points,
                               [&](gp_Pnt const& point) { return curve.Distance(point) < get_resabs(); });
  };

  gp_Pnt const &start = points.front(), &end = points.back();
  bool const closed = start.Distance(end) < kGap;
  if (!closed && liesOn(gp_Lin(start, gp_Vec(start, end))))
    return Segment(start, end);

  gce_MakeCirc const through(start, points[kProbes / 3], closed ? points[2 * kProbes / 3] : end);
  if (!through.IsDone() || !liesOn(through.Value()))
    return {};
  gp_Pnt const centre = through.Value().Location();
  gp_Circ const circle(gp_Ax2(centre, through.Value().Axis().Direction(), gp_Vec(centre, start)),
                       through.Value().Radius());
  return {new Geom_Circle(circle), 0, closed ? kTurn : ElCLib::Parameter(circle, end)};
}

// In the same turn round the cylinder as the trace of the old edge.
void AddTrace(TopoDS_Edge const& edge, KyGe::OccCurve const& piece, TopoDS_Edge const& old,
              TopoDS_Face const& cylinder)
{
  Handle(Geom2d_Curve) const trace =
      GeomProjLib::Curve2d(piece.curve, piece.first, piece.last, SurfaceOf(cylinder));
  Require(!trace.IsNull());
  BRepAdaptor_Curve2d const former(old, cylinder);
  double const apart = former.Value(former.FirstParameter()).X() - trace->Value(piece.first).X();
  trace->Translate(gp_Vec2d(kTurn * std::round(apart / kTurn), 0));
  BRep_Builder().UpdateEdge(edge, trace, cylinder, 0.0);
}

// The same edge as a line or a circle; null when it stays.
TopoDS_Shape OnExactCurve(TopoDS_Edge const& old, TopTools_ListOfShape const& faces)
{
  auto const needsOldTrace = [&](TopoDS_Shape const& face) {
    return KindOfFace(face) > GeomAbs_Cylinder || BRep_Tool::IsClosed(old, TopoDS::Face(face));
  };
  if (std::any_of(faces.cbegin(), faces.cend(), needsOldTrace))
    return {};
  KyGe::OccCurve const piece = Recognized(CurveOf(old));
  if (piece.curve.IsNull())
    return {};

  BRep_Builder const builder;
  TopoDS_Edge edge;
  builder.MakeEdge(edge, piece.curve, BRep_Tool::Tolerance(old));
  for (TopoDS_Iterator end(old); end.More(); end.Next())
    builder.Add(edge, end.Value());
  for (TopoDS_Shape const& face : faces)
    if (KindOfFace(face) == GeomAbs_Cylinder)
      AddTrace(edge, piece, old, TopoDS::Face(face));
  builder.Range(edge, piece.first, piece.last);
  return edge;
}

// Adds one step to the change, unless `simpler` answers null for all parts of the type.
void Replace(Change& change, TopAbs_ShapeEnum type,
             std::function<TopoDS_Shape(TopoDS_Shape const&)> const& simpler)
{
  Handle(BRepTools_ReShape) const reshaper = new BRepTools_ReShape;
  bool found = false;
  for (TopoDS_Shape const& part : SubShapes(change.shape, type)) {
    TopoDS_Shape const forward = part.Oriented(TopAbs_FORWARD);
    if (TopoDS_Shape const successor = simpler(forward); !successor.IsNull()) {
      reshaper->Replace(forward, successor);
      found = true;
    }
  }
  if (!found)
    return;
  change.shape = reshaper->Apply(change.shape);
  change.history.Then([reshaper](TopoDS_Shape const& old, Shapes& successors) {
    successors.push_back(reshaper->Value(old));
  });
}

}  // namespace

BLxResult simplify_body(TJxBODY const& body)
{
  return Operate([&] {
    RequireAlive(body);
    Change change{ShapeOf(body)};
    Replace(change, TopAbs_FACE, [](TopoDS_Shape const& face) { return OnPlane(TopoDS::Face(face)); });

    TopTools_IndexedDataMapOfShapeListOfShape facesAtEdges;
    TopExp::MapShapesAndAncestors(change.shape, TopAbs_EDGE, TopAbs_FACE, facesAtEdges);
    Replace(change, TopAbs_EDGE, [&](TopoDS_Shape const& edge) {
      return OnExactCurve(TopoDS::Edge(edge), facesAtEdges.FindFromKey(edge));
    });

    MergeNeighbours(body, change);
    if (!change.shape.IsSame(ShapeOf(body)))
      Settle(body, change);
  });
}

}  // namespace tjx
