// Sweeps and tool bodies. A sweep is a list of legs, each straight or about an axis; every leg begins with
// the cap that the one before it left, so their side faces share edges and close into one shell.
#include "host/tjx/building/TJxSweeps.h"

#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <GeomAdaptor_Curve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Line.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <numbers>

#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxSheets.h"
#include "host/tjx/building/TJxToolBodies.h"
#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/queries/TJxWireQueries.h"

namespace tjx {

using namespace occ;

namespace {

constexpr double kFullTurn = 2 * std::numbers::pi;

// Straight when the angle is 0.
struct Leg {
  gp_Vec way;
  gp_Ax1 axis;
  double angle = 0;

  gp_Vec MotionAt(gp_Pnt const& point) const
  {
    return angle == 0 ? way : gp_Vec(axis.Direction()).Crossed({axis.Location(), point});
  }
};

Leg StraightLeg(KyGeVector3d const& way, double draft)
{
  Require(way.length() > get_resabs(), code::kZeroVector);
  Require(draft == 0, code::kWrongOperand);
  return {KyGe::ToOcc(way)};
}

Leg TurningLeg(KyGePoint3d const& onAxis, KyGeVector3d const& axis, double angle)
{
  Require(axis.length() > get_resnor() && std::abs(angle) > get_resnor(), code::kZeroVector);
  Require(std::abs(angle) < kFullTurn + get_resnor(), code::kWrongOperand);
  gp_Ax1 const about(KyGe::ToOcc(onAxis), KyGe::ToOccDir(axis));
  return {{}, angle > 0 ? about : about.Reversed(), std::min(std::abs(angle), kFullTurn)};
}

std::vector<Leg> LegsAlong(TJxBODY const& path)
{
  RequireAlive(path);
  Topology const& topology = *BodyOf(path)->topology;
  Require(topology.wires.size() == 1 && !topology.wires[0].branched && !topology.wires[0].closed,
          code::kWrongOperand);
  std::vector<Leg> legs;
  for (TopoDS_Shape const& edge : EdgesOf(topology, topology.wires[0])) {
    KyGe::OccCurve const piece = RunningCurve(edge);
    Handle(Geom_Circle) const circle = Handle(Geom_Circle)::DownCast(piece.curve);
    Require(circle || piece.curve->IsKind(STANDARD_TYPE(Geom_Line)), code::kWrongOperand);
    legs.push_back(circle ? Leg{{}, circle->Axis(), piece.last - piece.first}
                          : Leg{{StartOf(piece), EndOf(piece)}});
  }
  return legs;
}

// A face gives a solid only when all of it moves to one of its sides.
void RequireMotionToOneSide(TopoDS_Shape const& face, Leg const& leg)
{
  Shapes const edges = SubShapes(face, TopAbs_EDGE);
  std::vector<gp_Pnt> points{StartOf(RunningCurve(edges.front()))};
  for (std::size_t i = 0; leg.angle != 0 && i < edges.size(); ++i)
    std::ranges::copy(PolygonOf({edges[i]}), std::back_inserter(points));

  bool along = false, against = false;
  for (gp_Pnt const& point : points) {
    double const rise = leg.MotionAt(point).Dot(KyGe::ToOcc(NormalAt(TopoDS::Face(face), point)));
    along |= rise > get_resabs();
    against |= rise < -get_resabs();
  }
  Require(along != against, code::kBadProfile);
}

// With the same parameters. Null unless the surface is that of an arc drawn out so far along its own axis:
// the cylinder must hold the edges within their tolerance.
Handle(Geom_Surface) AsCylinder(Handle(Geom_Surface) const& surface, double length)
{
  auto const drawnOut = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface);
  if (!drawnOut)
    return {};
  GeomAdaptor_Curve const basis(drawnOut->BasisCurve());
  if (basis.GetType() != GeomAbs_Circle)
    return {};
  gp_Ax2 const position = basis.Circle().Position();
  if (position.Direction().XYZ().CrossMagnitude(drawnOut->Direction().XYZ()) * length >
      Precision::Confusion())
    return {};
  gp_Ax3 frame(position.Location(), drawnOut->Direction(), position.XDirection());
  if (frame.YDirection().Dot(position.YDirection()) < 0)
    frame.YReverse();
  return new Geom_CylindricalSurface(frame, basis.Circle().Radius());
}

// The library gives an arc a cylinder only when its axis is true to 1e-12, which that of a small arc in a
// slanted plane is not. Any other surface is no bend to those who unfold it.
void MendCylinders(TopoDS_Shape const& prism, double length)
{
  BRep_Builder const builder;
  for (TopoDS_Shape const& side : SubShapes(prism, TopAbs_FACE)) {
    TopoDS_Face const face = TopoDS::Face(side.Oriented(TopAbs_FORWARD));
    TopLoc_Location place;
    Handle(Geom_Surface) const former = BRep_Tool::Surface(face, place),
                               cylinder = AsCylinder(former, length);
    if (!cylinder)
      continue;
    for (TopoDS_Shape const& bound : SubShapes(face, TopAbs_EDGE)) {
      TopoDS_Edge const edge = TopoDS::Edge(bound.Oriented(TopAbs_FORWARD));
      auto const traceOf = [&](TopoDS_Shape const& use) {
        double first = 0, last = 0;
        return BRep_Tool::CurveOnSurface(TopoDS::Edge(use), face, first, last);
      };
      if (BRep_Tool::IsClosed(edge, face))
        builder.UpdateEdge(edge, traceOf(edge), traceOf(edge.Reversed()), cylinder, place, 0);
      else
        builder.UpdateEdge(edge, traceOf(edge), cylinder, place, 0);
      builder.UpdateEdge(edge, Handle(Geom2d_Curve)(), former, place, 0);
    }
    builder.UpdateFace(face, cylinder, place, BRep_Tool::Tolerance(face));
  }
}

// The library's two sweeps behind one face.
class LegSweep {
public:
  LegSweep(TopoDS_Shape const& profile, Leg const& leg, bool copy)
  {
    if (leg.angle == 0)
      m_prism = std::make_unique<BRepPrimAPI_MakePrism>(profile, leg.way, copy);
    else
      m_revol = std::make_unique<BRepPrimAPI_MakeRevol>(profile, leg.axis, leg.angle, copy);
    if (m_prism)
      MendCylinders(m_prism->Shape(), leg.way.Magnitude());
  }
  TopoDS_Shape Shape() const { return m_prism ? m_prism->Shape() : m_revol->Shape(); }
  TopoDS_Shape First(TopoDS_Shape const& part) const
  {
    return m_prism ? m_prism->FirstShape(part) : m_revol->FirstShape(part);
  }
  TopoDS_Shape Last(TopoDS_Shape const& part) const
  {
    return m_prism ? m_prism->LastShape(part) : m_revol->LastShape(part);
  }
  TopTools_ListOfShape const& Sides(TopoDS_Shape const& part) const
  {
    return m_prism ? m_prism->Generated(part) : m_revol->Generated(part);
  }

private:
  std::unique_ptr<BRepPrimAPI_MakePrism> m_prism;
  std::unique_ptr<BRepPrimAPI_MakeRevol> m_revol;
};

class Sweep {
public:
  Sweep(TJxBODY const& profile, std::vector<Leg> legs) : m_profile(profile), m_legs(std::move(legs)) {}
  // Faces become solids and wires walls.
  void Run(TJxTagManager* tags);

private:
  struct Report {
    TopoDS_Shape made;
    TJxENTITY from;
    TJxTagManager::EMade how;
  };
  // An entity of the profile, and where the legs so far have taken it.
  struct Traveller {
    TJxENTITY entity;
    TopoDS_Shape at;
  };

  std::vector<Traveller> TravellersOf(TopoDS_Shape const& part) const;
  TopoDS_Shape Travel(TopoDS_Shape const& part);
  TopoDS_Shape Walls(Topology::Wire const& wire);

  TJxBODY m_profile;
  std::vector<Leg> m_legs;
  ShapeMap<TopoDS_Shape> m_startCap;
  std::vector<Report> m_reports;
};

std::vector<Sweep::Traveller> Sweep::TravellersOf(TopoDS_Shape const& part) const
{
  std::vector<Traveller> travellers;
  for (TopAbs_ShapeEnum const type : {TopAbs_FACE, TopAbs_EDGE, TopAbs_VERTEX}) {
    for (TopoDS_Shape const& shape : SubShapes(part, type))
      travellers.push_back({BodyOf(m_profile)->Find(shape), shape});
  }
  return travellers;
}

// The solids of the legs, without the caps between them.
TopoDS_Shape SolidOfLegs(Shapes const& solids, Shapes const& joints)
{
  Shapes faces = SubShapes(CompoundOf(solids), TopAbs_FACE);
  std::erase_if(faces, [&](TopoDS_Shape const& face) {
    return std::ranges::any_of(joints, [&](TopoDS_Shape const& joint) { return joint.IsSame(face); });
  });
  return MakeSolid(faces);
}

TopoDS_Shape Sweep::Travel(TopoDS_Shape const& part)
{
  bool const isFace = part.ShapeType() == TopAbs_FACE;
  std::vector<Traveller> travellers = TravellersOf(part);
  Shapes swept, caps{part};
  for (Leg const& leg : m_legs) {
    if (isFace)
      RequireMotionToOneSide(caps.back(), leg);
    LegSweep const sweep(caps.back(), leg, swept.empty());
    for (Traveller& traveller : travellers) {
      if (swept.empty())
        m_startCap.Bind(traveller.at, sweep.First(traveller.at));
      if (traveller.at.ShapeType() != TopAbs_FACE) {
        for (TopoDS_Shape const& side : sweep.Sides(traveller.at))
          m_reports.push_back({side, traveller.entity, TJxTagManager::Lateral});
      }
      traveller.at = sweep.Last(traveller.at);
    }
    swept.push_back(sweep.Shape());
    caps.push_back(sweep.Last(caps.back()));
  }

  if (m_legs.front().angle < kFullTurn) {
    if (isFace)
      m_reports.push_back({m_startCap(part), travellers.front().entity, TJxTagManager::StartCap});
    for (Traveller const& traveller : travellers)
      m_reports.push_back({traveller.at, traveller.entity, TJxTagManager::EndCap});
  }
  return swept.size() == 1 ? swept.front() : SolidOfLegs(swept, {caps.begin() + 1, caps.end() - 1});
}

TopoDS_Shape Sweep::Walls(Topology::Wire const& wire)
{
  Require(m_legs.size() == 1 && !wire.branched, code::kBadProfile);
  auto const normalFrom = [&](TopoDS_Shape const& edge, gp_Pnt& middle) {
    KyGe::OccCurve const piece = RunningCurve(edge);
    gp_Vec tangent;
    piece.curve->D1((piece.first + piece.last) / 2, middle, tangent);
    gp_Vec const normal = tangent.Normalized().Crossed(m_legs.front().MotionAt(middle));
    Require(normal.Magnitude() > get_resabs(), code::kBadProfile);
    return normal;
  };
  gp_Pnt middle;
  gp_Vec normal;
  Shapes const edges = EdgesOf(*BodyOf(m_profile)->topology, wire);
  for (auto edge = edges.rbegin(); edge != edges.rend(); ++edge)
    normal = normalFrom(*edge, middle);

  TopoDS_Shape const walls = Travel(wire.shape);
  TopoDS_Face const first = TopoDS::Face(SubShapes(walls, TopAbs_FACE).at(0));
  return normal.Dot(KyGe::ToOcc(NormalAt(first, middle))) > 0 ? walls : walls.Reversed();
}

void Sweep::Run(TJxTagManager* tags)
{
  Topology const& topology = *BodyOf(m_profile)->topology;
  Require(!topology.edges.empty(), code::kNothing);
  Shapes parts;
  for (Topology::Lump const& lump : topology.lumps) {
    Require(!lump.IsSolid() && lump.faces.size() == 1, code::kBadProfile);
    parts.push_back(Travel(topology.faces[lump.faces.front()].shape));
  }
  for (Topology::Wire const& wire : topology.wires)
    parts.push_back(Walls(wire));

  Change change{CompoundOf(parts)};
  change.history.Then(m_startCap);
  Settle(m_profile, change);
  BodyOf(m_profile)->twoSided = BodyOf(m_profile)->loose = false;

  for (std::size_t i = 0; tags && i < m_reports.size(); ++i) {
    // What lies on the axis has not moved.
    Report const& report = m_reports[i];
    TJxENTITY const made = BodyOf(m_profile)->Find(report.made);
    if (made && (made != report.from || report.how == TJxTagManager::StartCap))
      tags->OnMade(made, report.from, report.how);
  }
}

void RequireSoundWires(TJxBODY const& profile)
{
  RequireAlive(profile);
  for (TJxWIRE const& wire : BodyOf(profile)->All<TJxWIRE>())
    Require(!is_wire_self_intersecting(wire), code::kSelfIntersectingWire);
}

void RequireClosedWires(TJxBODY const& profile)
{
  RequireAlive(profile);
  Require(std::ranges::all_of(BodyOf(profile)->topology->wires, &Topology::Wire::closed), code::kBadProfile);
}

void SweepProfile(TJxBODY const& profile, std::vector<Leg> legs, TJxTagManager* tags)
{
  RequireSoundWires(profile);
  Require(cover_wires(profile));
  Sweep(profile, std::move(legs)).Run(tags);
}

BLxResult MakeToolBody(TJxBODY const& wire, TJxTagManager* tags,
                       std::function<std::vector<Leg>()> const& legs)
{
  return Operate({wire}, [&] {
    RequireClosedWires(wire);
    SweepProfile(wire, legs(), tags);
  });
}

void AddOutlines(std::vector<TJxBODY> const& bodies, Outline::Role role, TouchingOutlines touching,
                 std::vector<Outline>& outlines)
{
  for (TJxBODY const& body : bodies) {
    RequireClosedWires(body);
    if (touching == TouchingOutlines::kRefused)
      RequireSoundWires(body);
    Topology const& topology = *BodyOf(body)->topology;
    for (Topology::Wire const& wire : topology.wires)
      outlines.push_back({.edges = EdgesOf(topology, wire),
                          .role = role,
                          .crossesNothing = touching == TouchingOutlines::kSlits,
                          .isSimple = touching == TouchingOutlines::kRefused});
  }
}

}  // namespace

BLxResult sweep_profile_vec(TJxBODY const& profile, KyGeVector3d const& way, double draft)
{
  return Operate({profile}, [&] { SweepProfile(profile, {StraightLeg(way, draft)}, SweepListener()); });
}

BLxResult sweep_profile_axis(TJxBODY const& profile, KyGePoint3d const& onAxis, KyGeVector3d const& axis,
                             double angle)
{
  return Operate({profile},
                 [&] { SweepProfile(profile, {TurningLeg(onAxis, axis, angle)}, SweepListener()); });
}

BLxResult sweep_region_vec(std::vector<TJxBODY> const& outlines, std::vector<TJxBODY> const& holes,
                           KyGeVector3d const& way, double draft, TJxBODY& solid,
                           OzeRef<TJxPartition> const& partition, TJxTagManager* tags,
                           TouchingOutlines touching)
{
  return Produce(solid, [&] {
    std::vector<Outline> all;
    AddOutlines(outlines, Outline::Role::Material, touching, all);
    AddOutlines(holes, Outline::Role::Hole, touching, all);
    Change change = Cover(all);
    change.donors = outlines;
    change.donors.insert(change.donors.end(), holes.begin(), holes.end());
    TJxBODY region = NewBody(partition.Get());
    Settle(region, change);
    Sweep(region, {StraightLeg(way, draft)}).Run(tags ? tags : SweepListener());
    return region;
  });
}

BLxResult sweep_profile_vec_to_single_sided_sheet(TJxBODY const& wire, KyGeVector3d const& way)
{
  return Operate({wire}, [&] {
    Require(wire && BodyOf(wire)->topology->faces.empty(), code::kNothing);
    RequireSoundWires(wire);
    Sweep(wire, {StraightLeg(way, 0)}).Run(SweepListener());
  });
}

BLxResult sweep_profile_vec_to_single_sided_sheet(TJxEDGE const& edge, KyGeVector3d const& way,
                                                  TJxBODY& sheet)
{
  return Produce(sheet, [&] {
    TJxENTITY copy;
    Require(copy_entity(edge, copy, PartitionOf(edge)));
    TJxBODY wall = BodyOf(copy)->Self();
    Require(sweep_profile_vec_to_single_sided_sheet(wall, way));
    return wall;
  });
}

}  // namespace tjx

TJxExtrude::TJxExtrude(TJxBODY const& wire, KyGeVector3d const& way, double draft, TJxTagManager* tags)
    : m_wire(wire), m_way(way), m_draft(draft), m_tags(tags)
{
}

BLxResult TJxExtrude::compute()
{
  return tjx::MakeToolBody(m_wire, m_tags, [&] { return std::vector{tjx::StraightLeg(m_way, m_draft)}; });
}

TJxBendBody::TJxBendBody(TJxTagManager* tags, TJxBODY const& wire, KyGeVector3d const& axis,
                         KyGePoint3d const& onAxis, double angle)
    : m_tags(tags), m_wire(wire), m_axis(axis), m_onAxis(onAxis), m_angle(angle)
{
}

BLxResult TJxBendBody::CreateToolBody()
{
  return tjx::MakeToolBody(m_wire, m_tags,
                           [&] { return std::vector{tjx::TurningLeg(m_onAxis, m_axis, m_angle)}; });
}

TJxCFlangeBendBody::TJxCFlangeBendBody(TJxTagManager* tags, TJxBODY const& wire, TJxBODY const& path)
    : m_tags(tags), m_wire(wire), m_path(path)
{
}

BLxResult TJxCFlangeBendBody::CreateToolBody()
{
  return tjx::MakeToolBody(m_wire, m_tags, [&] { return tjx::LegsAlong(m_path); });
}

TJxBendRelief::TJxBendRelief(TJxTagManager* tags, TJxBODY const& wire, KyGeVector3d const& direction,
                             double length)
    : m_extrude(wire, direction.normal() * length, 0, tags)
{
}
