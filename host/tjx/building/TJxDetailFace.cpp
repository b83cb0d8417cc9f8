/*
 * Makes sheets and wires that follow a given surface: a patch of a cylinder, a lengthened strip, a
 * traced wire, and a wall that stands under an edge of a host face. Curves are described as
 * functions of a share from 0 to 1, and CurveAlong turns such a function into a line, an arc or,
 * failing both, a fitted spline. The wall likewise tries exact shapes before a ruled spline
 * surface. New faces get their side from the face or rail they were made from.
 */
#include "host/tjx/building/TJxDetailFace.h"

#include <BRepAdaptor_Curve2d.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <BSplCLib.hxx>
#include <Bnd_Box2d.hxx>
#include <GC_MakeArcOfCircle.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <GeomFill_Generator.hxx>
#include <Geom_Line.hxx>
#include <Geom_TrimmedCurve.hxx>
#include <TopoDS.hxx>
#include <algorithm>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/SplineFit.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxQueries.h"

namespace tjx {

using namespace occ;
using KyGe::OccCurve;
using KyGe::ToOcc;

namespace {

// A tenth of the library's tolerance. What is traced may itself be a spline, which no fit follows closer.
constexpr double kRailAccuracy = 1e-8;
// It takes half the poles of the usual degree, and the time of each boolean with the wall grows with them.
constexpr int kRailDegree = 9;

// Six uneven samples stand for the whole range. Share 0 is left out; lines and arcs built from the
// start point, and differences from the value at 0, hold there by construction.
template <class Predicate>
bool HoldsAllAlong(Predicate const& holdsAt)
{
  return std::ranges::all_of(std::array{0.13, 0.29, 0.5, 0.71, 0.87, 1.0}, holdsAt);
}

OccCurve ArcThrough(gp_Pnt const& start, gp_Pnt const& middle, gp_Pnt const& end)
{
  Handle(Geom_TrimmedCurve) const arc = GC_MakeArcOfCircle(start, middle, end).Value();
  return {arc->BasisCurve(), arc->FirstParameter(), arc->LastParameter()};
}

// Start and end must differ, since their chord gives the line its direction.
OccCurve CurveAlong(std::function<gp_Pnt(double)> const& at)
{
  gp_Pnt const start = at(0), middle = at(0.5), end = at(1);
  gp_Lin const line(start, gp_Vec(start, end));
  if (HoldsAllAlong([&](double share) { return line.Distance(at(share)) < kRailAccuracy; }))
    return Segment(start, end);
  // A slight helix is within the accuracy of an arc, but the kernel finds no section with so large a torus.
  constexpr double kFlattest = 1e-5;
  // Over a chord of 10 the middle must stand off by more than 1e-4, or by get_resabs() if that is
  // larger. This also keeps three points in line away from the arc construction, which has no
  // circle for them.
  if (line.Distance(middle) > std::max(get_resabs(), kFlattest * start.Distance(end))) {
    OccCurve arc = ArcThrough(start, middle, end);
    gp_Circ const circle = GeomAdaptor_Curve(arc.curve).Circle();
    // The distance is measured in space, so a curve that leaves the circle's plane, such as a
    // steeper helix, goes on to the fit.
    if (HoldsAllAlong([&](double share) { return circle.Distance(at(share)) < kRailAccuracy; }))
      return arc;
  }
  return {Handle(Geom_Curve)(
              FitCurve([&](double share) { return at(share).XYZ(); }, {}, kRailAccuracy, kRailDegree)),
          0, 1};
}

// The wall under a rail, by the share of the rail's range.
class Wall {
public:
  Wall(OccCurve rail, TJxFACE const& host, double thickness)
      : m_rail(std::move(rail)), m_host(host), m_thickness(thickness)
  {
  }

  // Its normal is tangent x way down.
  TopoDS_Face Face() const
  {
    // Where the way down is constant, as under a plane host, sweeping the rail itself needs no
    // fit.
    if (HoldsAllAlong([&](double share) { return (Down(share) - Down(0)).Magnitude() < kRailAccuracy; }))
      return Oriented(BRepPrimAPI_MakePrism(WireMaker().Add(m_rail), Down(0)).Shape());
    return Oriented(IsFlatRing() ? Ring() : Ruled());
  }

private:
  double Parameter(double share) const { return std::lerp(m_rail.first, m_rail.last, share); }
  gp_Pnt Top(double share) const { return m_rail.curve->Value(Parameter(share)); }
  // The way down runs against the host's normal, which is taken afresh at each point of the rail,
  // so on a curved host it turns along the way.
  gp_Vec Down(double share) const
  {
    return ToOcc(face_normal(m_host, KyGe::FromOcc(Top(share))) * -m_thickness);
  }
  gp_Pnt Bottom(double share) const { return Top(share).Translated(Down(share)); }

  // True when the way down stays parallel to the circle's radius, so that the wall lies in the
  // circle's plane. A rail of radius 10 round a cylinder with its normal outward, at thickness 3,
  // gives a flat ring between radii 10 and 7.
  bool IsFlatRing() const
  {
    GeomAdaptor_Curve const rail(m_rail.curve);
    return rail.GetType() == GeomAbs_Circle && HoldsAllAlong([&](double share) {
             gp_Vec const radius(rail.Circle().Location(), Top(share));
             return Down(share).CrossMagnitude(radius.Normalized()) < kRailAccuracy;
           });
  }

  TopoDS_Shape Ring() const
  {
    WireMaker maker;
    // The edges must follow one another head to tail: along the rail, down at its end, back along
    // the bottom, up at its start. When the bottom shrinks to a point, three edges close the loop.
    Outline outline{{maker.Add(m_rail), maker.Add(Segment(Top(1), Bottom(1)))}};
    if (Bottom(0).Distance(Bottom(0.5)) > kGap)  // a sharp bend has no inner arc
      outline.edges.push_back(maker.Add(ArcThrough(Bottom(1), Bottom(0.5), Bottom(0))));
    outline.edges.push_back(maker.Add(Segment(Bottom(0), Top(0))));
    return Cover({outline}).shape;
  }

  // Both rails follow one parameter: fitted apart, they would twist the wall.
  TopoDS_Shape Ruled() const
  {
    Breaks breaks = BreaksOf(m_rail.curve, m_rail.first, m_rail.last);
    // The fit runs over shares, so the rail's breaks are rescaled to them: on a rail from 2 to 6,
    // a break at 3 moves to 0.25.
    for (Breaks::Break& inner : breaks.inner)
      inner.at = (inner.at - m_rail.first) / (m_rail.last - m_rail.first);
    GeomFill_Generator generator;
    for (auto const rail : {&Wall::Top, &Wall::Bottom}) {
      generator.AddCurve(FitCurve([&](double share) { return (this->*rail)(share).XYZ(); },
                                  {0, 1, breaks.inner}, kRailAccuracy, kRailDegree));
    }
    generator.Perform(Precision::PConfusion());
    auto const surface = Handle(Geom_BSplineSurface)::DownCast(generator.Surface());
    // Makes v the depth below the rail as a length, from 0 to the thickness. Straighten relies on
    // this, because a line's parameter is a length too.
    TColStd_Array1OfReal depths = surface->VKnots();
    BSplCLib::Reparametrize(0, m_thickness, depths);
    surface->SetVKnots(depths);

    TopoDS_Face const face = BRepBuilderAPI_MakeFace(surface, Precision::Confusion());
    for (double const end : {0.0, 1.0})
      Straighten(face, end);
    return face;
  }

  // Gives the wall's end edge a true line in place of the spline's own curve. The edge is found by
  // its midpoint, half way down. At thickness 3 both edge and line run from 0 at the top to 3 at
  // the bottom, so the edge's range still fits.
  void Straighten(TopoDS_Face const& face, double end) const
  {
    gp_Pnt const middle = Top(end).Translated(Down(end) / 2);
    for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE)) {
      OccCurve const piece = CurveOf(TopoDS::Edge(edge));
      // An edge that has shrunk to a point has no curve in space and is passed over.
      if (!piece.curve.IsNull() &&
          piece.curve->Value((piece.first + piece.last) / 2).Distance(middle) < get_resabs())
        BRep_Builder().UpdateEdge(TopoDS::Edge(edge), new Geom_Line(Top(end), Down(end)),
                                  Precision::Confusion());
    }
  }

  // The constructions above may yield either side, so the normal is compared with tangent x way
  // down at the middle of the wall, and the face is turned if they disagree.
  TopoDS_Face Oriented(TopoDS_Shape const& shape) const
  {
    TopoDS_Face face = TopoDS::Face(SubShapes(shape, TopAbs_FACE).at(0));
    gp_Vec const left = m_rail.curve->DN(Parameter(0.5), 1).Crossed(Down(0.5));
    if (ToOcc(NormalAt(face, Top(0.5).Translated(Down(0.5) / 2))).Dot(left) < 0)
      face.Reverse();
    return face;
  }

  OccCurve m_rail;
  TJxFACE m_host;
  double m_thickness;
};

}  // namespace

// The points hold the height in radii as x and the angle as y, and may be any two opposite
// corners. With radius 5, x from 0 to 2 covers heights 0 to 10.
BLxResult make_sheet_on_cylinder(TJxFACE const& face, KyGePoint2d const& corner, KyGePoint2d const& opposite,
                                 TJxBODY& sheet)
{
  return Produce(sheet, [&] {
    RequireAlive(face);
    Require(is_CylindricalFace(face) && std::abs(corner.y - opposite.y) > get_resnor(), code::kWrongOperand);
    double const radius = get_cylinder_radius(face);
    auto const [firstAngle, lastAngle] = std::minmax(corner.y, opposite.y);
    auto const [start, end] = std::minmax(corner.x, opposite.x);
    TopoDS_Face piece = BRepBuilderAPI_MakeFace(get_geometry(face).GetData()->surface, firstAngle, lastAngle,
                                                start * radius, end * radius, Precision::Confusion());
    KyGePoint3d const point = eval_surface(get_geometry(face), corner);
    // The new face starts with the surface's own side, which need not be that of the given face.
    if (NormalAt(piece, ToOcc(point)).dotProduct(face_normal(face, point)) < 0)
      piece.Reverse();
    return MakeBody(piece, BodyOf(face)->partition);
  });
}

// `from` and `to` give only the direction. The lengths are added to the strip's own extent: one
// from 0 to 10, with 1 before and 2 beyond, then runs from -1 to 12.
BLxResult make_longer_strip(TJxFACE const& strip, KyGePoint3d const& from, KyGePoint3d const& to,
                            double before, double beyond, TJxBODY& longer)
{
  return Produce(longer, [&] {
    TopoDS_Face const face = TopoDS::Face(ShapeOf(strip));
    Handle(Geom_Surface) const surface = BRep_Tool::Surface(face);
    gp_Pnt2d const start = FootOn(surface, ToOcc(from));
    gp_XY way = FootOn(surface, ToOcc(to)).XY() - start.XY();
    // Takes the short way across the seam. From angle 6.2 to 0.1 the plain difference is -6.1,
    // which becomes about 0.18.
    if (surface->IsUPeriodic())
      way.SetX(std::remainder(way.X(), surface->UPeriod()));
    gp_Pnt point;
    gp_Vec du, dv;
    surface->D1(start.X(), start.Y(), point, du, dv);
    // In the flat the parameters are lengths.
    gp_XY const scale(du.Magnitude(), dv.Magnitude());
    way = way.Multiplied(scale).Normalized();
    gp_XY const aside(-way.Y(), way.X());

    Bnd_Box2d box;  // along the way and aside
    // Only the ends of edges are measured, which is enough for edges that are straight in the
    // flat.
    for (TopoDS_Shape const& edge : SubShapes(face, TopAbs_EDGE)) {
      BRepAdaptor_Curve2d const trace(TopoDS::Edge(edge), face);
      for (double const end : {trace.FirstParameter(), trace.LastParameter()}) {
        gp_XY const flat = trace.Value(end).XY().Multiplied(scale);
        box.Add(gp_Pnt2d(flat.Dot(way), flat.Dot(aside)));
      }
    }
    double first = 0, last = 0, right = 0, left = 0;
    box.Get(first, right, last, left);
    first -= before;
    last += beyond;
    std::vector<gp_XY> corners{{first, right}, {last, right}, {last, left}, {first, left}};
    // The corners run counterclockwise in the parameters. Seen from the outside of a reversed face
    // that is clockwise, so the order is turned round.
    if (face.Orientation() == TopAbs_REVERSED)
      std::ranges::reverse(corners);

    // Goes back from flat lengths to surface parameters. The edges in space and the face's traces
    // both use it, so they follow the same path.
    auto const placeOn = [&](std::size_t side, double share) {
      gp_XY const at = corners[side] * (1 - share) + corners[(side + 1) % corners.size()] * share;
      gp_XY const flat = way * at.X() + aside * at.Y();
      return gp_XY(flat.X() / scale.X(), flat.Y() / scale.Y());
    };
    WireMaker maker;
    Shapes loop;
    for (std::size_t side = 0; side < corners.size(); ++side)
      loop.push_back(maker.Add(CurveAlong([&](double share) {
        gp_XY const at = placeOn(side, share);
        return surface->Value(at.X(), at.Y());
      })));
    return MakeBody(MakeCurvedFace(surface, loop, placeOn), BodyOf(strip)->partition);
  });
}

// `trace` is asked for shares from 0 to 1, repeatedly and in no steady order, so it must give the
// same point for the same share.
BLxResult make_wire_on_surface(std::function<KyGePoint2d(double)> const& trace, TJxsurface const& surface,
                               TJxBODY& wire)
{
  return Produce(wire, [&] {
    Require(static_cast<bool>(surface), code::kNothing);
    return MakeBody(WireMaker().Add(
        CurveAlong([&](double share) { return ToOcc(eval_surface(surface, trace(share))); })));
  });
}

BLxResult construct_detail_face(TJxCOEDGE const& onHost, TJxFACE const& host, double thickness, TJxBODY& wall)
{
  return Produce(wall, [&] {
    RequireAlive(onHost);
    RequireAlive(host);
    // Without depth the wall would have no area, and its way down no direction.
    Require(thickness > get_resabs(), code::kZeroVector);
    return MakeBody(Wall(RunningCurve(ShapeOf(onHost)), host, thickness).Face(), BodyOf(host)->partition);
  });
}

}  // namespace tjx
