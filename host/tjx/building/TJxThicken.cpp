// Each skin is the sheet with every point moved along its normal. Curves and surfaces keep their parameters,
// so the traces of the edges still fit, and each side face is a band between the two images of an edge.
#include "host/tjx/building/TJxThicken.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepLProp_SLProps.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <Geom_OffsetSurface.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>

#include "host/tjx/entities/TJxTagManager.h"
#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/RuledSurface.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

constexpr int kProbes = 16;
constexpr double kExact = 1e-9;
constexpr double kExactRuling = 10 * kExact;  // metres from the origin, a sharp bend's normals are no better
constexpr double kSmooth = 1e-5;

double Probe(double first, double last, int probe)
{
  return std::lerp(first, last, static_cast<double>(probe) / kProbes);
}

double SenseOf(TopoDS_Shape const& face)
{
  return face.Orientation() == TopAbs_REVERSED ? -1 : 1;
}

// The normals of a face along one of its edges.
class EdgeNormals {
public:
  EdgeNormals(TopoDS_Edge const& edge, TopoDS_Face const& face)
      : m_surface(SurfaceOf(face)), m_trace(edge, face), m_sense(SenseOf(face))
  {
  }

  gp_XYZ At(double parameter) const
  {
    gp_Pnt2d const place = m_trace.Value(parameter);
    gp_Pnt point;
    gp_Vec du, dv;
    m_surface->D1(place.X(), place.Y(), point, du, dv);
    return du.Crossed(dv).Normalized().XYZ() * m_sense;
  }
  gp_XYZ AtShare(double share) const
  {
    return At(std::lerp(m_trace.FirstParameter(), m_trace.LastParameter(), share));
  }

private:
  Handle(Geom_Surface) m_surface;
  BRepAdaptor_Curve2d m_trace;
  double m_sense;
};

// Whether a skin at this height would reach a centre of curvature. On a developable the tightest place lies
// on an edge.
bool IsTooCurved(TopoDS_Face const& face, double height)
{
  BRepAdaptor_Surface const surface(face, false);
  if (surface.GetType() == GeomAbs_Plane || height == 0)
    return false;
  BRepLProp_SLProps shape(surface, 2, Precision::Confusion());
  for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE)) {
    BRepAdaptor_Curve2d const trace(TopoDS::Edge(edge), face);
    for (int probe = 0; probe <= kProbes; ++probe) {
      gp_Pnt2d const place = trace.Value(Probe(trace.FirstParameter(), trace.LastParameter(), probe));
      shape.SetParameters(place.X(), place.Y());
      if (!shape.IsCurvatureDefined())
        return true;
      double const towards = std::copysign(1, height) * SenseOf(face);
      double const curvature = std::max(towards * shape.MinCurvature(), towards * shape.MaxCurvature());
      if (curvature * (std::abs(height) + 10 * get_resabs()) > 1)
        return true;
    }
  }
  return false;
}

Handle(Geom_Surface) OffsetSurface(TopoDS_Face const& face, double height)
{
  Handle(Geom_Surface) const surface = SurfaceOf(face);
  if (height == 0)
    return surface;
  if (auto const ruled = RuledSurface::Of(face); ruled && !ruled->IsCone()) {
    auto const rimAt = [&](double v) {
      return [&, v](double u) { return surface->Value(u, v).XYZ() + ruled->At(u).normal * height; };
    };
    return FitRuledSurface(rimAt(0), rimAt(1), {ruled->Reach().first, ruled->Reach().second});
  }
  Handle(Geom_OffsetSurface) const offset = new Geom_OffsetSurface(surface, height * SenseOf(face));
  return offset->Surface() ? offset->Surface() : Handle(Geom_Surface)(offset);
}

Handle(Geom_Curve)
    OffsetCurve(KyGe::OccCurve const& piece, EdgeNormals const& normals, double height, bool light)
{
  if (height == 0)
    return piece.curve;
  auto const image = [&](double at) { return piece.curve->Value(at).XYZ() + normals.At(at) * height; };
  double const accuracy = piece.curve->IsKind(STANDARD_TYPE(Geom_Line)) ? kExactRuling : kExact;
  auto const fits = [&](Handle(Geom_Curve) const& curve) {
    for (int probe = 1; probe <= kProbes; probe += 3)
      if (double const at = Probe(piece.first, piece.last, probe);
          !curve->Value(at).IsEqual(image(at), accuracy))
        return false;
    return true;
  };

  gp_XYZ const shift = normals.At(piece.first) * height;
  if (auto moved = Handle(Geom_Curve)::DownCast(piece.curve->Translated(shift)); fits(moved))
    return moved;
  if (auto const circle = Handle(Geom_Circle)::DownCast(piece.curve)) {
    gp_XYZ const axis = circle->Axis().Direction().XYZ();
    gp_Ax2 const frame = circle->Position().Translated(axis * shift.Dot(axis));
    if (Handle(Geom_Curve) wider = new Geom_Circle(frame, frame.Location().Distance(image(piece.first)));
        fits(wider))
      return wider;
  }
  if (Handle(Geom_Curve) curve = light ? FitLightCurve(image, piece.first, piece.last) : nullptr)
    return curve;
  return FitCurve(image, BreaksOf(piece.curve, piece.first, piece.last));
}

// The images of a sheet's faces, edges and vertices at one height.
class Skin {
public:
  Skin(double height, bool light) : m_height(height), m_light(light) {}

  // Oriented as the shape is.
  TopoDS_Shape Of(TopoDS_Shape const& shape) const { return m_images(shape).Oriented(shape.Orientation()); }
  ShapeMap<TopoDS_Shape> const& Images() const { return m_images; }

  TopoDS_Shape Add(TopoDS_Face const& face)
  {
    TopoDS_Face image;
    m_builder.MakeFace(image, OffsetSurface(face, m_height), BRep_Tool::Tolerance(face));
    for (TopoDS_Iterator loops(face.Oriented(TopAbs_FORWARD)); loops.More(); loops.Next()) {
      TopoDS_Wire loop;
      m_builder.MakeWire(loop);
      for (TopoDS_Iterator edges(loops.Value()); edges.More(); edges.Next())
        m_builder.Add(loop, AddEdge(TopoDS::Edge(edges.Value()), face));
      loop.Closed(true);
      m_builder.Add(image, loop);
    }
    for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE))
      AddTrace(TopoDS::Edge(edge.Oriented(TopAbs_FORWARD)), TopoDS::Face(face.Oriented(TopAbs_FORWARD)),
               image);
    m_images.Bind(face, image);
    return Of(face);
  }

private:
  TopoDS_Shape AddEdge(TopoDS_Edge const& edge, TopoDS_Face const& face)
  {
    if (m_images.IsBound(edge))
      return Of(edge);
    KyGe::OccCurve const piece = CurveOf(edge);
    Require(!piece.curve.IsNull(), code::kNoSurface);
    Handle(Geom_Curve) const curve = OffsetCurve(piece, EdgeNormals(edge, face), m_height, m_light);

    TopoDS_Edge image;
    m_builder.MakeEdge(image, curve, BRep_Tool::Tolerance(edge));
    m_builder.Range(image, piece.first, piece.last);
    m_builder.Add(image, AddVertex(TopExp::FirstVertex(edge), curve->Value(piece.first)));
    m_builder.Add(image, AddVertex(TopExp::LastVertex(edge), curve->Value(piece.last)));
    m_images.Bind(edge, image);
    return Of(edge);
  }

  TopoDS_Shape AddVertex(TopoDS_Vertex const& vertex, gp_Pnt const& place)
  {
    if (!m_images.IsBound(vertex))
      m_builder.MakeVertex(TopoDS::Vertex(*m_images.Bound(vertex, TopoDS_Vertex())), place,
                           BRep_Tool::Tolerance(vertex));
    TopoDS_Vertex const& image = TopoDS::Vertex(m_images(vertex));
    m_builder.UpdateVertex(image, 2 * BRep_Tool::Pnt(image).Distance(place));
    return Of(vertex);
  }

  // The library works out traces on planes whenever it needs them.
  void AddTrace(TopoDS_Edge const& edge, TopoDS_Face const& face, TopoDS_Face const& image) const
  {
    if (GeomAdaptor_Surface(BRep_Tool::Surface(image)).GetType() == GeomAbs_Plane)
      return;
    auto const traceOf = [&](TopoDS_Shape const& side) {
      double first = 0, last = 0;
      return BRep_Tool::CurveOnSurface(TopoDS::Edge(side), face, first, last);
    };
    TopoDS_Edge const moved = TopoDS::Edge(Of(edge));
    if (IsSeamOf(edge, face))
      m_builder.UpdateEdge(moved, traceOf(edge), traceOf(edge.Reversed()), image, 0.0);
    else
      m_builder.UpdateEdge(moved, traceOf(edge), image, 0.0);
    AdaptTolerances(moved, image);
  }

  double m_height;
  bool m_light;
  BRep_Builder m_builder;
  ShapeMap<TopoDS_Shape> m_images;
};

class Thickening {
public:
  Thickening(TJxBODY const& sheet, double lowest, double highest, bool lightSides)
      : m_lightSides(lightSides),
        m_sheet(sheet),
        m_topology(*BodyOf(sheet)->topology),
        m_lower(lowest, lightSides),
        m_upper(highest, lightSides)
  {
  }

  void Run(TJxTagManager* tags)
  {
    Shapes solids;
    for (Topology::Lump const& lump : m_topology.lumps)
      solids.push_back(SolidOver(lump));
    Change change{CompoundOf(solids)};
    change.history.Then([this](TopoDS_Shape const& old, Shapes& successors) {
      for (Skin const* skin : {&m_upper, &m_lower})
        if (TopoDS_Shape const* const image = skin->Images().Seek(old))
          successors.push_back(*image);
    });
    Settle(m_sheet, change);
    Body& body = *BodyOf(m_sheet);
    body.twoSided = body.loose = false;
    for (std::size_t i = 0; tags && i < m_reports.size(); ++i)
      tags->OnMade(body.Find(m_reports[i].made), m_reports[i].from, m_reports[i].how);
  }

private:
  struct Report {
    TopoDS_Shape made;
    TJxENTITY from;
    TJxTagManager::EMade how;
  };

  TopoDS_Shape SolidOver(Topology::Lump const& lump)
  {
    Require(!lump.IsSolid(), code::kNoSurface);
    Shapes faces;
    auto const add = [&](TopoDS_Shape const& made, TopoDS_Shape const& from, TJxTagManager::EMade how) {
      faces.push_back(made);
      m_reports.push_back({made, BodyOf(m_sheet)->Find(from), how});
    };
    for (int const index : lump.faces) {
      TopoDS_Face const& face = m_topology.faces[index].shape;
      add(m_upper.Add(face), face, TJxTagManager::StartCap);
      add(m_lower.Add(face).Reversed(), face, TJxTagManager::EndCap);
    }
    for (Topology::Edge const& edge : m_topology.edges) {
      if (edge.coedges.empty() ||
          m_topology.faces[CoedgeOf(edge, 0).face].lump != &lump - m_topology.lumps.data())
        continue;
      if (edge.coedges.size() == 1)
        add(SideFaceOver(CoedgeOf(edge, 0).shape), edge.shape, TJxTagManager::Lateral);
      else
        RequireSmooth(edge);
    }
    return MakeSolid(faces);
  }

  Topology::Coedge const& CoedgeOf(Topology::Edge const& edge, std::size_t which) const
  {
    return m_topology.coedges[edge.coedges[which]];
  }

  void RequireSmooth(Topology::Edge const& edge) const
  {
    auto const normalOf = [&](std::size_t side) {
      return EdgeNormals(edge.shape, m_topology.faces[CoedgeOf(edge, side).face].shape).AtShare(0.5);
    };
    Require(edge.coedges.size() == 2 && (normalOf(0) - normalOf(1)).Modulus() < kSmooth, code::kNoSurface);
  }

  TopoDS_Face SideFaceOver(TopoDS_Edge const& coedge)
  {
    return MakeBand({.first = m_lower.Of(coedge),
                     .second = m_upper.Of(coedge),
                     .start = RiserAt(TopExp::FirstVertex(coedge, true)),
                     .end = RiserAt(TopExp::LastVertex(coedge, true)),
                     .light = m_lightSides});
  }

  // The edge from skin to skin.
  TopoDS_Shape RiserAt(TopoDS_Shape const& vertex)
  {
    if (TopoDS_Shape const* const known = m_risers.Seek(vertex))
      return *known;
    TopoDS_Vertex const low = TopoDS::Vertex(m_lower.Of(vertex.Oriented(TopAbs_FORWARD)));
    TopoDS_Vertex const high = TopoDS::Vertex(m_upper.Of(vertex.Oriented(TopAbs_REVERSED)));
    KyGe::OccCurve const line = Segment(BRep_Tool::Pnt(low), BRep_Tool::Pnt(high));
    BRep_Builder const builder;
    TopoDS_Edge riser;
    builder.MakeEdge(riser, line.curve, Precision::Confusion());
    builder.Range(riser, line.first, line.last);
    builder.Add(riser, low);
    builder.Add(riser, high);
    return *m_risers.Bound(vertex, riser);
  }

  bool m_lightSides;
  TJxBODY m_sheet;
  Topology const& m_topology;  // until the solid is settled
  Skin m_lower, m_upper;
  ShapeMap<TopoDS_Shape> m_risers;
  std::vector<Report> m_reports;
};

}  // namespace

BLxResult TJxThicken::compute(double thickness, TJxBODY& sheet)
{
  m_tooCurved.clear();
  return Operate([&] {
    RequireAlive(sheet);
    std::vector<TJxFACE> const faces = BodyOf(sheet)->All<TJxFACE>();
    Require(thickness > get_resabs() && std::isfinite(thickness) && !faces.empty(), code::kNoSurface);
    double const lowest = -m_behind * thickness, highest = lowest + thickness;
    std::ranges::copy_if(faces, std::back_inserter(m_tooCurved), [&](TJxFACE const& face) {
      return IsTooCurved(ShapeOf(face), lowest) || IsTooCurved(ShapeOf(face), highest);
    });
    Require(m_tooCurved.empty(), code::kTooCurved);
    Require(Attempt([&] { Thickening(sheet, lowest, highest, m_asTool).Run(m_tags); }).IsOk(),
            code::kNoSurface);
  });
}
