// Covering outlines with planar faces. Outlines that do not meet become the wires of the faces as they are.
// Where they cross, a large face is cut up by them and each piece is asked in which outlines it lies.
#include <BOPTools_AlgoTools3D.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepTools.hxx>
#include <BRep_Builder.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Plane.hxx>
#include <IntTools_Context.hxx>
#include <ProjLib.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <map>
#include <utility>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/building/Fusion.h"
#include "host/tjx/occ/building/Wires.h"
#include "host/tjx/occ/entities/Guard.h"

namespace tjx::occ {
namespace {

using Role = Outline::Role;

// An outline in the coordinates of its plane.
struct Ring {
  Outline const* outline;
  std::vector<gp_Pnt2d> polygon;
  Bnd_Box2d box;
  double area = 0;  // negative when it turns clockwise

  bool Contains(gp_Pnt2d const& point) const
  {
    if (box.IsOut(point))
      return false;
    bool inside = false;
    gp_Pnt2d from = polygon.back();
    for (gp_Pnt2d const& to : polygon) {
      if ((from.Y() > point.Y()) != (to.Y() > point.Y()))
        inside ^= point.X() < from.X() + (point.Y() - from.Y()) / (to.Y() - from.Y()) * (to.X() - from.X());
      from = to;
    }
    return inside;
  }
  // A polygon cuts its arcs short, so a point that close to them may be judged wrongly: the majority of a few
  // points decides about a ring that does not cross this one.
  bool Surrounds(Ring const& other) const
  {
    std::size_t const third = (other.polygon.size() - 1) / 3;
    return Contains(other.polygon[0]) + Contains(other.polygon[third]) + Contains(other.polygon[2 * third]) >
           1;
  }
  bool Contains(Ring const& other) const
  {
    return std::ranges::all_of(other.polygon, [&](gp_Pnt2d const& point) { return Contains(point); });
  }
};
using Rings = std::vector<Ring const*>;

// Material in other material can only be meant for one of its holes, even where it reaches that hole's rim.
bool IsIslandOf(Ring const& ring, Ring const& hole, Rings const& around)
{
  auto const holdsIt = [&](Ring const* other) {
    return other != &ring && other->outline->role == Role::Material && other->Contains(ring);
  };
  return std::abs(ring.area) < std::abs(hole.area) &&
         (hole.Contains(ring) || std::ranges::any_of(around, holdsIt));
}

bool IsMaterial(Rings const& around)
{
  if (!around.empty() && around.front()->outline->role == Role::ByNesting)
    return around.size() % 2 == 1;
  return std::ranges::any_of(around, [&](Ring const* ring) {
    auto const cuts = [&](Ring const* hole) {
      return hole->outline->role == Role::Hole && !IsIslandOf(*ring, *hole, around);
    };
    return ring->outline->role == Role::Material && std::ranges::none_of(around, cuts);
  });
}

class PlaneCover {
public:
  explicit PlaneCover(gp_Pln const& plane) : m_plane(plane) {}

  // False when the outline lies in another plane.
  bool Take(Outline const& outline, std::vector<gp_Pnt> const& polygon);
  void AddFacesTo(Shapes& faces, History& history) const;

private:
  Rings RingsAround(gp_Pnt2d const& point) const;
  Rings RingsAround(Ring const& inner) const;
  bool IsPieceOfMaterial(TopoDS_Face const& piece) const;
  Shapes NestedFaces() const;
  bool StandsApart(Ring const& ring) const;
  void AddCutFacesTo(Shapes& faces, History& history, Shapes edges) const;

  gp_Pln m_plane;
  std::vector<Ring> m_rings;
};

bool PlaneCover::Take(Outline const& outline, std::vector<gp_Pnt> const& polygon)
{
  double off = 0;
  for (gp_Pnt const& point : polygon)
    off = std::max(off, m_plane.Distance(point));
  if (off > kGap)
    return false;

  // An edge's tolerance must say how far it lies off its face.
  BRep_Builder const builder;
  for (TopoDS_Shape const& edge : outline.edges) {
    builder.UpdateEdge(TopoDS::Edge(edge), 2 * off);
    for (TopoDS_Shape const& vertex : SubShapes(edge, TopAbs_VERTEX))
      builder.UpdateVertex(TopoDS::Vertex(vertex), 2 * off);
  }

  Ring& ring = m_rings.emplace_back(Ring{&outline});
  for (gp_Pnt const& point : polygon) {
    gp_Pnt2d const next = ProjLib::Project(m_plane, point);
    ring.area += ring.polygon.empty() ? 0 : ring.polygon.back().XY().Crossed(next.XY()) / 2;
    ring.polygon.push_back(next);
    ring.box.Add(next);
  }
  return true;
}

Rings PlaneCover::RingsAround(gp_Pnt2d const& point) const
{
  Rings around;
  for (Ring const& ring : m_rings) {
    if (ring.Contains(point))
      around.push_back(&ring);
  }
  return around;
}

Rings PlaneCover::RingsAround(Ring const& inner) const
{
  Rings around;
  for (Ring const& ring : m_rings) {
    if (std::abs(ring.area) > std::abs(inner.area) && ring.Surrounds(inner))
      around.push_back(&ring);
  }
  return around;
}

TopoDS_Shape WireOf(Ring const& ring, bool counterClockwise)
{
  TopoDS_Shape const wire = MakeLoop(ring.outline->edges);
  return (ring.area > 0) == counterClockwise ? wire : wire.Reversed();
}

Shapes PlaneCover::NestedFaces() const
{
  BRep_Builder const builder;
  Handle(Geom_Plane) const surface = new Geom_Plane(m_plane);
  std::map<Ring const*, TopoDS_Face> faces;  // in the order of the rings
  std::vector<std::pair<Ring const*, Rings>> holes;
  for (Ring const& ring : m_rings) {
    Rings const outside = RingsAround(ring);
    Rings inside = outside;
    inside.push_back(&ring);
    if (IsMaterial(inside) && !IsMaterial(outside)) {
      builder.MakeFace(faces[&ring], surface, Precision::Confusion());
      builder.Add(faces[&ring], WireOf(ring, true));
    } else if (!IsMaterial(inside) && IsMaterial(outside)) {
      holes.emplace_back(&ring, outside);
    }
  }
  for (auto& [hole, around] : holes) {
    std::erase_if(around, [&](Ring const* ring) { return !faces.contains(ring); });
    Require(!around.empty(), code::kBadProfile);
    Ring const* const nearest =
        std::ranges::min(around, {}, [](Ring const* ring) { return std::abs(ring->area); });
    builder.Add(faces[nearest], WireOf(*hole, false));
  }

  Shapes made;
  for (auto const& [ring, face] : faces)
    made.push_back(face);
  return made;
}

// One point is not enough: between outlines that touch it may lie in the cusp, which is thinner than the
// polygons are exact.
bool PlaneCover::IsPieceOfMaterial(TopoDS_Face const& piece) const
{
  double u0 = 0, u1 = 0, v0 = 0, v1 = 0;
  BRepTools::UVBounds(piece, u0, u1, v0, v1);
  Handle(IntTools_Context) const context = new IntTools_Context;
  int votes = 0;
  for (double const share : {0.137, 0.319, 0.487, 0.661, 0.853}) {
    Handle(Geom2d_Curve) const line = new Geom2d_Line(gp_Pnt2d(std::lerp(u0, u1, share), 0), gp::DY2d());
    gp_Pnt point;
    gp_Pnt2d parameters;
    if (BOPTools_AlgoTools3D::PointInFace(piece, line, point, parameters, context) == 0)
      votes += IsMaterial(RingsAround(ProjLib::Project(m_plane, point))) ? 1 : -1;
  }
  return votes == 0 ? IsMaterial(RingsAround(ProjLib::Project(m_plane, PointOn(piece)))) : votes > 0;
}

void PlaneCover::AddCutFacesTo(Shapes& faces, History& history, Shapes edges) const
{
  Bnd_Box2d box;
  for (Ring const& ring : m_rings)
    box.Add(ring.box);
  box.Enlarge(1);
  double u0 = 0, v0 = 0, u1 = 0, v1 = 0;
  box.Get(u0, v0, u1, v1);
  TopoDS_Face const sheet = BRepBuilderAPI_MakeFace(m_plane, u0, u1, v0, v1);

  edges.push_back(sheet);
  Fusion const fusion(edges);
  Shapes pieces = fusion.PiecesOf(sheet);
  std::erase_if(pieces, [&](TopoDS_Shape const& piece) { return !IsPieceOfMaterial(TopoDS::Face(piece)); });
  Change change{CompoundOf(pieces), fusion.GetHistory()};
  MergeNeighbours(NewBody(), change);
  std::ranges::copy(SubShapes(change.shape, TopAbs_FACE), std::back_inserter(faces));
  history.Then(change.history);
}

// No side of another ring comes into its box.
bool PlaneCover::StandsApart(Ring const& ring) const
{
  Bnd_Box2d box = ring.box;
  box.Enlarge(3 * get_resfit());  // both polygons are that exact, and touching is not apart
  return std::ranges::none_of(m_rings, [&](Ring const& other) {
    if (&other == &ring || box.IsOut(other.box))
      return false;
    gp_Pnt2d from = other.polygon.back();
    return std::ranges::any_of(other.polygon, [&](gp_Pnt2d const& to) {
      Bnd_Box2d side;
      side.Add(std::exchange(from, to));
      side.Add(to);
      return !box.IsOut(side);
    });
  });
}

void PlaneCover::AddFacesTo(Shapes& faces, History& history) const
{
  Shapes edges, doubtful;
  for (Ring const& ring : m_rings) {
    Outline const& outline = *ring.outline;
    if (outline.crossesNothing)
      continue;
    std::ranges::copy(outline.edges, std::back_inserter(edges));
    if (!outline.isSimple || !StandsApart(ring))
      std::ranges::copy(outline.edges, std::back_inserter(doubtful));
  }
  if (!doubtful.empty()) {
    Fusion const crossings(doubtful);
    if (std::ranges::any_of(doubtful, [&](TopoDS_Shape const& edge) { return crossings.Touches(edge); }))
      return AddCutFacesTo(faces, history, edges);
  }
  std::ranges::copy(NestedFaces(), std::back_inserter(faces));
}

}  // namespace

Change Cover(std::vector<Outline> const& outlines)
{
  // The faces get edges of their own: tolerances are written into them.
  std::vector<Outline> own = outlines;
  bool const mayTouch = std::ranges::any_of(own, &Outline::crossesNothing);
  WireMaker maker(mayTouch ? WireMaker::kNeighbours : WireMaker::kAll);
  for (Outline& outline : own) {
    for (TopoDS_Shape& edge : outline.edges)
      edge = maker.Keep(edge);
    maker.Break();
  }
  History history = maker.Finish().history;

  std::vector<PlaneCover> planes;
  for (Outline const& outline : own) {
    std::vector<gp_Pnt> const polygon = PolygonOf(outline.edges);
    if (std::ranges::any_of(planes, [&](PlaneCover& plane) { return plane.Take(outline, polygon); }))
      continue;
    std::optional<gp_Pln> const plane = PlaneOf(polygon);
    Require(plane && planes.emplace_back(*plane).Take(outline, polygon), code::kBadProfile);
  }

  Shapes faces;
  for (PlaneCover const& plane : planes)
    plane.AddFacesTo(faces, history);
  return {CompoundOf(faces), history};
}

}  // namespace tjx::occ
