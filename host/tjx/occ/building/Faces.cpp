#include "host/tjx/occ/building/Faces.h"

#include <BOPTools_AlgoTools.hxx>
#include <BOPTools_ConnexityBlock.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Plane.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numbers>

#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Geometry.h"
#include "host/tjx/occ/queries/Integrals.h"

namespace tjx::occ {
namespace {

// What counts as exactly on a plane or cone: below the tolerance of an edge.
constexpr double kOnSurface = 5e-8;
constexpr int kProbes = 7;

void AllowGap(TopoDS_Edge const& edge, double gap)
{
  BRep_Builder const builder;
  builder.UpdateEdge(edge, gap);
  for (TopoDS_Iterator ends(edge); ends.More(); ends.Next())
    builder.UpdateVertex(TopoDS::Vertex(ends.Value()), gap);
}

bool TurnsClockwise(Shapes const& loop, Trace const& trace)
{
  std::vector<gp_XY> polygon;
  for (std::size_t i = 0; i < loop.size(); ++i)
    for (double const share : {0.0, 0.5})
      polygon.push_back(trace(i, loop[i].Orientation() == TopAbs_REVERSED ? 1 - share : share));
  double area = 0;
  for (std::size_t i = 2; i < polygon.size(); ++i)
    area += (polygon[i - 1] - polygon[0]).Crossed(polygon[i] - polygon[0]);
  return area < 0;
}

gp_XYZ PointAt(KyGe::OccCurve const& piece, double share)
{
  return piece.curve->Value(std::lerp(piece.first, piece.last, share)).XYZ();
}

class BandMaker {
public:
  explicit BandMaker(Band const& band)
      : m_band(band),
        m_first(RunningCurve(band.first)),
        m_second(RunningCurve(band.second)),
        m_loop{band.first, band.end, band.second.Reversed(), band.start.Reversed()}
  {
  }

  TopoDS_Face Make() const
  {
    gp_Pnt corner;
    gp_Vec tangent;
    m_first.curve->D1(m_first.first, corner, tangent);
    gp_Pln const plane(corner, tangent.Crossed(RulingAt(0)));
    if (Everywhere([&](double at) { return std::max(plane.Distance(Near(at)), plane.Distance(Far(at))); }))
      return m_band.start.IsSame(m_band.end) ? Ring(plane) : MakePlaneFace(plane, m_loop);
    if (TopoDS_Face const round = Round(); !round.IsNull())
      return round;
    auto const near = [&](double at) { return Near(at); };
    auto const far = [&](double at) { return Far(at); };
    Handle(Geom_BSplineSurface) const light = m_band.light ? FitLightRuledSurface(near, far) : nullptr;
    return On(light ? light : FitRuledSurface(near, far, BreaksOfShares()), {1, 1});
  }

private:
  gp_XYZ Near(double share) const { return PointAt(m_first, share); }
  gp_XYZ Far(double share) const { return PointAt(m_second, m_band.onSecond(share)); }
  gp_XYZ RulingAt(double share) const { return Far(share) - Near(share); }

  static bool Everywhere(std::function<double(double)> const& gapAt)
  {
    for (int probe = 0; probe <= kProbes; ++probe)
      if (gapAt(static_cast<double>(probe) / kProbes) > kOnSurface)
        return false;
    return true;
  }

  Breaks BreaksOfShares() const
  {
    Breaks shares;
    for (KyGe::OccCurve const& rim : {m_first, m_second})
      if (Breaks const own = BreaksOf(rim.curve, rim.first, rim.last);
          own.inner.size() > shares.inner.size()) {
        shares.inner = own.inner;
        for (Breaks::Break& inner : shares.inner)
          inner.at = (inner.at - rim.first) / (rim.last - rim.first);
      }
    return shares;
  }

  // A plane has no seam.
  TopoDS_Face Ring(gp_Pln const& plane) const
  {
    TopoDS_Face face = MakePlaneFace(plane, {m_loop[0]});
    BRep_Builder().Add(face, MakeLoop({m_loop[2]}));
    return face;
  }

  // Null unless it is a piece of a cylinder or cone.
  TopoDS_Face Round() const
  {
    auto const circle = Handle(Geom_Circle)::DownCast(m_first.curve);
    if (!circle)
      return {};
    gp_XYZ const radial = (Near(0) - circle->Location().XYZ()).Normalized();
    gp_Ax3 const frame(circle->Location(), circle->Axis().Direction(), radial);
    double const rise = RulingAt(0).Dot(frame.Direction().XYZ()), widening = RulingAt(0).Dot(radial);
    if (std::abs(rise) < get_resabs())
      return {};

    Handle(Geom_Surface) surface = new Geom_CylindricalSurface(frame, circle->Radius());
    if (std::abs(widening) > kOnSurface)
      surface = new Geom_ConicalSurface(frame, std::atan(widening / rise), circle->Radius());
    gp_XY const size(m_first.last - m_first.first, std::copysign(RulingAt(0).Modulus(), rise));
    bool const fits =
        Everywhere([&](double at) { return surface->Value(at * size.X(), size.Y()).Distance(Far(at)); });
    return fits ? On(surface, size) : TopoDS_Face();
  }

  // Its parameters run from 0 to `size`: along the rims, and along the rulings.
  TopoDS_Face On(Handle(Geom_Surface) const& surface, gp_XY const& size) const
  {
    Shapes const sides{m_band.first, m_band.end, m_band.second, m_band.start};
    return MakeCurvedFace(surface, m_loop, [&](std::size_t side, double share) {
      double const run = sides[side].Orientation() == TopAbs_REVERSED ? 1 - share : share;
      gp_XY const places[] = {{run, 0}, {1, run}, {side == 2 ? m_band.onFirst(run) : 0, 1}, {0, run}};
      return places[side].Multiplied(size);
    });
  }

  Band const& m_band;
  KyGe::OccCurve m_first, m_second;
  Shapes m_loop;
};

}  // namespace

void AdaptTolerances(TopoDS_Edge const& edge, TopoDS_Face const& face)
{
  constexpr int kSteps = 44;
  constexpr double kReserve = 1.5;
  if (BRep_Tool::Degenerated(edge))
    return;
  BRepAdaptor_Curve const curve(edge), onFace(edge, face);
  double gap = 0;
  int const steps = curve.GetType() == GeomAbs_Line ? 2 : kSteps;
  for (int step = 0; step <= steps; ++step) {
    double const at =
        std::lerp(curve.FirstParameter(), curve.LastParameter(), static_cast<double>(step) / steps);
    gap = std::max(gap, curve.Value(at).Distance(onFace.Value(at)));
  }
  AllowGap(edge, kReserve * gap);
  for (TopoDS_Iterator ends(edge); ends.More(); ends.Next()) {
    TopoDS_Vertex const& end = TopoDS::Vertex(ends.Value());
    double const at = BRep_Tool::Parameter(end, edge);
    BRep_Builder().UpdateVertex(end, kReserve * (gap + BRep_Tool::Pnt(end).Distance(curve.Value(at))));
  }
}

gp_Pnt2d MiddleOf(TopoDS_Face const& face)
{
  double left = 0, right = 0, bottom = 0, top = 0;
  BRepTools::UVBounds(face, left, right, bottom, top);
  return {(left + right) / 2, (bottom + top) / 2};
}

gp_Trsf2d BetweenFrames(Handle(Geom_Surface) const& from, gp_Pnt2d const& here,
                        Handle(Geom_Surface) const& to, double near)
{
  gp_Pnt point;
  gp_Vec u, v, itsU, itsV;
  from->D1(here.X(), here.Y(), point, u, v);
  gp_Pnt2d const there = FootOn(to, point);
  to->D1(there.X(), there.Y(), point, itsU, itsV);
  double const around = std::copysign(1, u.Dot(itsU)), along = std::copysign(1, v.Dot(itsV)),
               angle = near + std::remainder(there.X() - near, 2 * std::numbers::pi);
  gp_Trsf2d move;
  move.SetValues(around, 0, angle - around * here.X(), 0, along, there.Y() - along * here.Y());
  return move;
}

TopoDS_Face OnSurfaceOf(TopoDS_Face const& other, double near, TopoDS_Face const& face)
{
  gp_Trsf2d const move =
      BetweenFrames(BRep_Tool::Surface(face), MiddleOf(face), BRep_Tool::Surface(other), near);
  TopoDS_Face const forward = TopoDS::Face(face.Oriented(TopAbs_FORWARD));
  auto const traceOf = [&](TopoDS_Shape const& edge) {
    double first = 0, last = 0;
    return Handle(Geom2d_Curve)::DownCast(
        BRep_Tool::CurveOnSurface(TopoDS::Edge(edge), forward, first, last)->Transformed(move));
  };
  // The normal of a mirrored surface points the other way.
  TopAbs_Orientation const side = move.IsNegative() ? TopAbs_REVERSED : TopAbs_FORWARD;
  BRep_Builder const builder;
  TopoDS_Face moved = TopoDS::Face(other.EmptyCopied().Oriented(TopAbs_FORWARD));
  for (TopoDS_Shape const& shape : SubShapes(forward, TopAbs_EDGE)) {
    TopoDS_Edge const edge = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
    double const tolerance = BRep_Tool::Tolerance(edge);
    if (BRep_Tool::IsClosed(edge, forward))
      builder.UpdateEdge(edge, traceOf(edge.Oriented(side)), traceOf(edge.Oriented(TopAbs::Reverse(side))),
                         moved, tolerance);
    else
      builder.UpdateEdge(edge, traceOf(edge), moved, tolerance);
  }
  for (TopoDS_Iterator wire(forward); wire.More(); wire.Next())
    builder.Add(moved, wire.Value().Composed(side));
  moved.Orientation(TopAbs::Compose(side, face.Orientation()));
  return moved;
}

bool IsSeamOf(TopoDS_Edge const& edge, TopoDS_Face const& face)
{
  // A seam keeps its two traces after its face was split along it: only one that is used twice still is one.
  if (!BRep_Tool::IsClosed(edge, face))
    return false;
  int uses = 0;
  for (TopExp_Explorer edges(face, TopAbs_EDGE); edges.More(); edges.Next())
    uses += edges.Current().IsSame(edge) ? 1 : 0;
  return uses > 1;
}

TopoDS_Face MakePlaneFace(gp_Pln const& plane, Shapes const& loop)
{
  TopoDS_Face face;
  BRep_Builder().MakeFace(face, new Geom_Plane(plane), Precision::Confusion());
  BRep_Builder().Add(face, MakeLoop(loop));
  for (TopoDS_Shape const& edge : loop) {
    KyGe::OccCurve const piece = RunningCurve(edge);
    for (double const share : {0.0, 0.5, 1.0})
      AllowGap(TopoDS::Edge(edge), 2 * plane.Distance(PointAt(piece, share)));
  }
  return face;
}

TopoDS_Face MakeCurvedFace(Handle(Geom_Surface) const& surface, Shapes const& loop, Trace const& trace)
{
  BRep_Builder const builder;
  TopoDS_Face face;
  builder.MakeFace(face, surface, Precision::Confusion());
  // The builder turns the wire of a reversed face with it.
  bool const reversed = TurnsClockwise(loop, trace);
  if (reversed)
    face.Reverse();
  builder.Add(face, MakeLoop(loop));

  auto const traceOf = [&](std::size_t i) {
    KyGe::OccCurve const piece = CurveOf(TopoDS::Edge(loop[i]));
    return FitCurve2d([&](double at) { return trace(i, (at - piece.first) / (piece.last - piece.first)); },
                      {piece.first, piece.last});
  };
  for (std::size_t i = 0; i < loop.size(); ++i) {
    TopoDS_Edge const edge = TopoDS::Edge(loop[i].Oriented(TopAbs_FORWARD));
    auto const again = std::ranges::find(loop, loop[i].Reversed());
    if (again == loop.end())
      builder.UpdateEdge(edge, traceOf(i), face, 0.0);
    else if ((loop[i].Orientation() == TopAbs_REVERSED) == reversed)
      builder.UpdateEdge(edge, traceOf(i), traceOf(again - loop.begin()), face, 0.0);
  }
  for (TopoDS_Shape const& edge : loop)
    AdaptTolerances(TopoDS::Edge(edge), face);
  return face;
}

TopoDS_Face MakeBand(Band const& band)
{
  return BandMaker(band).Make();
}

TopoDS_Wire MakeLoop(Shapes const& edges)
{
  BRep_Builder const builder;
  TopoDS_Wire loop;
  builder.MakeWire(loop);
  for (TopoDS_Shape const& edge : edges)
    builder.Add(loop, edge);
  loop.Closed(true);
  return loop;
}

TopoDS_Shell MakeShell(Shapes const& faces)
{
  BRep_Builder const builder;
  TopoDS_Shell shell;
  builder.MakeShell(shell);
  for (TopoDS_Shape const& face : faces)
    builder.Add(shell, face);
  return shell;
}

TopoDS_Solid MakeSolid(Shapes const& faces)
{
  TopoDS_Shell shell = MakeShell(faces);
  shell.Closed(true);
  TopoDS_Solid solid;
  BRep_Builder().MakeSolid(solid);
  BRep_Builder().Add(solid, shell);
  return solid;
}

Shapes SolidsWithin(Shapes const& faces)
{
  TopTools_ListOfShape loose;
  for (TopoDS_Shape const& face : faces)
    loose.Append(face);
  BOPTools_ListOfConnexityBlock blocks;
  BOPTools_AlgoTools::MakeConnexityBlocks(loose, TopAbs_EDGE, TopAbs_FACE, blocks);
  Shapes solids;
  for (BOPTools_ConnexityBlock const& block : blocks) {
    if (!block.IsRegular())
      return {};
    TopoDS_Shape shell = MakeShell({block.Shapes().begin(), block.Shapes().end()});
    BOPTools_AlgoTools::OrientFacesOnShell(shell);
    solids.push_back(MakeSolid(SubShapes(shell, TopAbs_FACE)));
    if (VolumeOf(solids.back()) < 0)
      return {};
  }
  return solids;
}

}  // namespace tjx::occ
