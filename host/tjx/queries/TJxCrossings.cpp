// Where a body runs through itself.

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <Bnd_Box.hxx>
#include <IntCurvesFace_Intersector.hxx>
#include <algorithm>
#include <map>
#include <set>

#include "host/kyge/occ/KyGeOcc.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/entities/Record.h"
#include "host/tjx/occ/queries/BoxTree.h"
#include "host/tjx/queries/TJxIntersect.h"

namespace tjx {
namespace {

using namespace occ;

// Taken from the geometry and not from a mesh, and it includes the tolerances, so it may be larger
// than the shape but serves to preselect. A shape without extent gives a default box.
BBox LooseBoxOf(TopoDS_Shape const& shape)
{
  Bnd_Box box;
  BRepBndLib::Add(shape, box, false);
  return box.IsVoid() ? BBox() : BBox{KyGe::FromOcc(box.CornerMin()), KyGe::FromOcc(box.CornerMax())};
}

// Each item carries the index of its face in the topology, so what a search in the tree returns
// can index topology.faces directly.
BoxTree PlanesAndCylindersOf(Topology const& topology)
{
  std::vector<BoxTree::Item> items;
  for (int face = 0; face < std::ssize(topology.faces); ++face) {
    GeomAbs_SurfaceType const type = BRepAdaptor_Surface(topology.faces[face].shape, false).GetType();
    if (type == GeomAbs_Plane || type == GeomAbs_Cylinder)
      items.push_back({face, LooseBoxOf(topology.faces[face].shape)});
  }
  return BoxTree(std::move(items));
}

// Faces that meet the edge at an end vertex touch it by construction, so the caller must not count
// them as crossed.
std::set<int> FacesAtEndsOf(Topology const& topology, Topology::Edge const& edge)
{
  std::set<int> faces;
  for (int const end : {edge.start, edge.end})
    for (int const neighbour : topology.vertices[end].edges)
      for (int const coedge : topology.edges[neighbour].coedges)
        faces.insert(topology.coedges[coedge].face);
  return faces;
}

// The face's rim counts: two flanges of one width cross with their sides flush.
bool Pierces(TopoDS_Edge const& edge, IntCurvesFace_Intersector& face)
{
  // A hit counts only if the curve passes through, not if it grazes, and only farther than the
  // fitting resolution from both ends: an edge that merely ends on the face does not pierce it.
  Handle(BRepAdaptor_Curve) const curve = new BRepAdaptor_Curve(edge);
  double const first = curve->FirstParameter(), last = curve->LastParameter();
  if (curve->GetType() == GeomAbs_Line)
    face.Perform(curve->Line(), first, last);
  else
    face.Perform(curve, first, last);
  // The library numbers its hits from 1.
  for (int hit = 1; face.IsDone() && hit <= face.NbPnt(); ++hit)
    if (face.Transition(hit) != IntCurveSurface_Tangent &&
        face.Pnt(hit).Distance(curve->Value(first)) > get_resfit() &&
        face.Pnt(hit).Distance(curve->Value(last)) > get_resfit())
      return true;
  return false;
}

}  // namespace

std::vector<std::pair<TJxFACE, TJxFACE>> find_crossing_faces(TJxBODY const& body)
{
  // The first of a pair owns the piercing edge, the second is the pierced face. The set drops
  // repeats from several edges, but two faces that pierce each other can appear in both orders.
  std::set<std::pair<TJxFACE, TJxFACE>> pairs;
  (void)Attempt([&] {
    RequireAlive(body);
    Topology const& topology = *BodyOf(body)->topology;
    auto const recordOf = [&](int face) { return TJxFACE(BodyOf(body)->Find(topology.faces[face].shape)); };
    BoxTree const targets = PlanesAndCylindersOf(topology);
    // Made when a face is first tested and then kept by face index, because many edges may be
    // tested against the same face.
    std::map<int, IntCurvesFace_Intersector> intersectors;
    for (Topology::Edge const& edge : topology.edges) {
      std::set<int> const neighbours = FacesAtEndsOf(topology, edge);
      for (int const face : targets.Near(LooseBoxOf(edge.shape), 0)) {
        // The costly intersection comes last. An edge with kNone among its neighbours is passed
        // over entirely, since recordOf needs a real face index.
        if (neighbours.contains(face) || neighbours.contains(kNone) ||
            !Pierces(edge.shape,
                     intersectors.try_emplace(face, topology.faces[face].shape, get_resabs()).first->second))
          continue;
        for (int const coedge : edge.coedges)
          pairs.emplace(recordOf(topology.coedges[coedge].face), recordOf(face));
      }
    }
  });
  return {pairs.begin(), pairs.end()};
}

}  // namespace tjx
