// Finding the plates and bends around the corner.
#include <algorithm>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Seam/PKxCornerComputer.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

bool IsSmoothCoedge(TJxCOEDGE const& coedge)
{
  return tjx::is_blend_smooth(tjx::get_edge(coedge));
}

// The result never points against the reference: direction (1,0,0) with reference (-1,0,0) comes
// back as (-1,0,0). A direction square to the reference gives a product of 0 and stays as it is.
KyGeVector3d Towards(KyGeVector3d const& direction, KyGeVector3d const& reference)
{
  return direction.dotProduct(reference) < 0 ? -direction : direction;
}

KyGeLine3d LineOf(TJxCOEDGE const& coedge)
{
  return {tjx::coedge_start_position(coedge), tjx::coedge_start_direction(coedge)};
}

// Far enough for any corner that the two edges can make, and for the notches that the plates may have.
double ComputeExtensionLength(PKxPlateGraphNode const& dominant, PKxPlateGraphNode const& submissive)
{
  BBox const box = tjx::get_entity_box(tjx::get_body(dominant.frontEdge));
  KyGePoint3d const first = tjx::edge_mid_position(dominant.frontEdge);
  KyGePoint3d const second = tjx::edge_mid_position(submissive.frontEdge);
  double reach = std::max(box.minPoint.distanceTo(box.maxPoint), first.distanceTo(second));
  KyGeLine3d corner;
  // The corner is the line in which the two front planes meet. Parallel plates have none, so the
  // planes square to the front edges at their middles are tried next. If these don't meet either,
  // the reach stays at the box diagonal or the distance between the middles, whichever is larger.
  if (KyGePlane(first, tjx::plane_normal(dominant.GetFrontFace()))
          .intersectWith(KyGePlane(second, tjx::plane_normal(submissive.GetFrontFace())), corner,
                         kResolution) ||
      KyGePlane(first, tjx::edge_mid_direction(dominant.frontEdge))
          .intersectWith(KyGePlane(second, tjx::edge_mid_direction(submissive.frontEdge)), corner,
                         kResolution))
    reach = std::max({reach, corner.distanceTo(first), corner.distanceTo(second)});
  return 2 * reach;
}

}  // namespace

// Members are initialised in the order in which the class declares them, so m_settings and
// m_extensionLength must be declared before m_toolkit, which is built from both.
PKxCornerComputer::PKxCornerComputer(PKxCornerComputeUtil& driver, Node& dominant, Node& submissive)
    : m_driver(driver),
      m_settings(driver.Settings()),
      m_dominant(dominant),
      m_submissive(submissive),
      m_extensionLength(ComputeExtensionLength(dominant, submissive)),
      m_toolkit(m_settings.thickness, m_extensionLength)
{
}

bool PKxCornerComputer::BuildPlateGraph(std::vector<TJxFACE> const& path)
{
  // BuildExtendedSheets reads the junctions of its node, so the links must be in place first. The
  // first failure skips the rest.
  return LinkPlates(path) && BuildExtendedSheets(m_dominant) && BuildExtendedSheets(m_submissive) &&
         std::ranges::all_of(m_nodes, [&](Node* node) { return BuildExtendedSheets(*node); });
}

BLxResult PKxCornerComputer::Run(WDxTagMgrCorner const* tags)
{
  m_tags = tags;
  return Compute();
}

// The steps are callables, so that the arguments inside a step are only worked out when its turn
// comes. After a failure no later step runs; an empty list gives a default result.
BLxResult PKxCornerComputer::InTurn(std::initializer_list<std::function<BLxResult()>> steps)
{
  for (auto const& step : steps) {
    if (BLxResult result = step(); !result.IsOk())
      return result;
  }
  return {};
}

BLxResult PKxCornerComputer::Failure(std::uint32_t reason)
{
  return BLxError(reason, "Util/PKxPlateGraph");
}

BLxResult PKxCornerComputer::NotClosed()
{
  return Failure(PKxCode::kCornerNotClosed);
}

std::vector<PKxPlateGraphNode*> PKxCornerComputer::PlateAndBends(Node& mainPlate)
{
  std::vector<Node*> nodes{&mainPlate, Neighbour(mainPlate, 0), Neighbour(mainPlate, 1)};
  std::erase(nodes, nullptr);
  return nodes;
}

// ---- Nodes and junctions

// The back face is the one behind the edge.
PKxPlateGraphNode& PKxCornerComputer::NewNode(Node::Kind kind, TJxFACE const& front, TJxEDGE const& edge)
{
  // The list holds only a pointer to the node that the driver has registered, so FindNeighbour can
  // take a node out again without touching the registration.
  return *m_nodes.emplace_back(
      &m_driver.RegisterPlate(kind, front, tjx::find_partner_face(front, edge, m_settings.thickness)));
}

// Of several edges between the two, the one furthest along the reference.
PKxJunction* PKxCornerComputer::CreateJunction(Node& nearPlate, Node& farPlate, KyGeVector3d const& reference)
{
  std::vector<TJxEDGE> const edges =
      PKxCornerUtil::GetEdgesSharedWithFace(nearPlate.GetFrontFace(), farPlate.GetFrontFace());
  if (edges.empty())
    return nullptr;
  TJxEDGE const edge = std::ranges::max(edges, {}, [&](TJxEDGE const& one) {
    return tjx::edge_mid_position(one).asVector().dotProduct(reference);
  });
  TJxCOEDGE const coedge = tjx::find_coedge(edge, nearPlate.GetFrontFace());
  KyGeVector3d const along = tjx::coedge_mid_direction(coedge);

  // The vertex is the end of the edge that lies along the reference. If the coedge runs along
  // (-1,0,0) and the reference is (1,0,0), its start vertex is taken and the direction becomes
  // (1,0,0), so that the junction points out past its vertex.
  PKxJunction* const junction = CreateEndJunction(
      nearPlate, coedge,
      along.dotProduct(reference) < 0 ? tjx::get_start_vertex(coedge) : tjx::get_end_vertex(coedge),
      Towards(along, reference));
  junction->farPlate = &farPlate;
  junction->behindVertex = tjx::edge_mid_position(edge);
  return junction;
}

// The coedge, of the plate's front face, ends at the vertex.
PKxJunction* PKxCornerComputer::CreateEndJunction(Node& plate, TJxCOEDGE const& coedge,
                                                  TJxVERTEX const& vertex, KyGeVector3d const& direction)
{
  PKxJunction& junction = m_driver.RegisterJunction();
  junction.nearPlate = &plate;
  junction.SetEdge(tjx::get_edge(coedge));
  junction.SetVertex(vertex);
  junction.direction = direction;
  junction.behindVertex = junction.vertexPoint - direction * (10 * tjx::get_resfit());
  junction.normal = tjx::face_normal(plate.GetFrontFace(), junction.vertexPoint);
  // Where the direction points out past the vertex, both ends of a coedge give the same side. A
  // coedge along (1,0,0) with normal (0,0,1) gives (0,-1,0) at its end, and also at its start,
  // where the direction (-1,0,0) is turned round first.
  junction.across =
      (vertex == tjx::get_end_vertex(coedge) ? direction : -direction).crossProduct(junction.normal);
  return &junction;
}

// ---- The bends between the main plates

// A slot may have parted the bend into strips: it is the one at the corner.
PKxPlateGraphNode* PKxCornerComputer::LinkBend(Node& plate, Node& beyond, KyGeVector3d const& reference)
{
  std::vector<TJxFACE> strips;
  for (TJxFACE const& face : tjx::get_all_adjacent_faces(plate.GetFrontFace())) {
    if (tjx::is_ConicalFace(face) && tjx::is_blend_smooth(tjx::adjacent(face, beyond.GetFrontFace())))
      strips.push_back(face);
  }
  if (strips.empty())
    return nullptr;
  TJxFACE const strip = std::ranges::max(strips, {}, [&](TJxFACE const& face) {
    return tjx::get_entity_extrema(face, reference).asVector().dotProduct(reference);
  });

  Node& bend = NewNode(Node::kBend, strip, tjx::adjacent(strip, plate.GetFrontFace()));
  bend.junctions[0] = CreateJunction(plate, bend, reference);
  bend.junctions[1] = CreateJunction(bend, beyond, bend.junctions[0]->direction);
  plate.junctions[1] = bend.junctions[0];
  // The plate beyond takes the junction in slot 0 if that is free, else in slot 1. Bend and plate
  // hold the same junction object, so a point written through one is seen through the other.
  beyond.junctions[beyond.junctions[0] ? 1 : 0] = bend.junctions[1];
  return &bend;
}

PKxPlateGraphNode* PKxCornerComputer::LinkOverBend(Node& mainPlate, TJxFACE const& plateFace, Node* beyond)
{
  if (!beyond)
    beyond = &NewNode(Node::kPlate, plateFace, tjx::get_all_edges(tjx::get_outer_loop(plateFace)).front());
  return LinkBend(mainPlate, *beyond, mainPlate.sideNormal) ? beyond : nullptr;
}

// ---- Neighbours

void PKxCornerComputer::FindNeighbour(Node& mainPlate)
{
  // The bend's junction must be in slot 1 already, because its across direction tells the two ends
  // of the front edge apart. With across (0,-1,0) and ends at y = 0 and y = 50 the products are 0
  // and -50, so the end at y = 50, further from the bend, is taken.
  PKxJunction const& bend = *mainPlate.junctions[1];
  TJxVERTEX const vertex = std::ranges::min(
      tjx::get_all_vertices(mainPlate.frontEdge), {},
      [&](TJxVERTEX const& end) { return tjx::get_position(end).asVector().dotProduct(bend.across); });
  TJxCOEDGE const next =
      tjx::get_adjacent_coedge(tjx::find_coedge(mainPlate.frontEdge, mainPlate.GetFrontFace()), vertex);
  mainPlate.junctions[0] = IsSmoothCoedge(next) ? LinkNeighbour(mainPlate, next) : EndAt(mainPlate, vertex);

  // A bend that leads to no plate is left as it is.
  if (Node* const neighbour = Neighbour(mainPlate, 0); neighbour && !Beyond(neighbour)) {
    // Once out of m_nodes, the bend gets no extended sheets in BuildPlateGraph. Its junction stays
    // as the end of the main plate, only without a far plate.
    std::erase(m_nodes, neighbour);
    mainPlate.junctions[0]->farPlate = nullptr;
  }
}

// A bend that stops a little short of the end, on the same line, counts too.
PKxJunction* PKxCornerComputer::FindNeighbourAtVertex(Node& mainPlate, TJxVERTEX const& vertex)
{
  TJxCOEDGE const next =
      tjx::get_adjacent_coedge(tjx::find_coedge(mainPlate.frontEdge, mainPlate.GetFrontFace()), vertex);
  if (IsSmoothCoedge(next))
    return LinkNeighbour(mainPlate, next);
  // Looks one edge further, past the far end of the edge that follows the vertex.
  TJxCOEDGE const after = tjx::get_adjacent_coedge(next, tjx::get_other_vertex(next, vertex));
  if (tjx::is_LinearEdge(tjx::get_edge(next)) && IsSmoothCoedge(after) &&
      LineOf(next).isColinearTo(LineOf(after), kResolution))
    return LinkNeighbour(mainPlate, after);
  return EndAt(mainPlate, vertex);
}

PKxJunction* PKxCornerComputer::EndAt(Node& mainPlate, TJxVERTEX const& vertex)
{
  TJxCOEDGE const next =
      tjx::get_adjacent_coedge(tjx::find_coedge(mainPlate.frontEdge, mainPlate.GetFrontFace()), vertex);
  KyGeVector3d const along = tjx::coedge_position_direction(next, tjx::get_position(vertex));
  // An edge parallel to the front edge would not lead away from it, so the side normal is used
  // then, as it is when extendAligned is off.
  bool const follows = m_settings.extendAligned &&
                       !along.isParallelTo(tjx::edge_mid_direction(mainPlate.frontEdge), kResolution);
  return CreateEndJunction(mainPlate, next, vertex,
                           follows ? Towards(along, mainPlate.sideNormal) : mainPlate.sideNormal);
}

PKxJunction* PKxCornerComputer::LinkNeighbour(Node& mainPlate, TJxCOEDGE const& smooth)
{
  Node& bend = NewNode(Node::kBend, tjx::get_face(tjx::get_partner_coedge(smooth)), tjx::get_edge(smooth));
  // FindFarPlate starts its walk from this junction, so it has to be set first.
  bend.junctions[0] = CreateJunction(mainPlate, bend, mainPlate.sideNormal);
  FindFarPlate(bend);
  return bend.junctions[0];
}

// Along the end of the bend up to its other long side: the first edge that runs along the axis and is smooth,
// or lies on the bend's last generator.
void PKxCornerComputer::FindFarPlate(Node& bend)
{
  PKxJunction const& first = *bend.junctions[0];
  TJxFACE const face = bend.GetFrontFace();
  KyGePoint3d const middle = tjx::eval_surface(tjx::get_geometry(face), tjx::param_middle(face));
  // The middle of the face lies half the bend away from the first vertex, so twice its angle is
  // the whole bend. In a 90 degree bend the middle is at 45, and a straight edge is on the far
  // side only if it lies at 90, less the tolerance.
  double const wholeAngle = 2 * tjx::get_cylinder_angle(face, first.vertexPoint, middle);
  auto const isFarSide = [&](TJxCOEDGE const& coedge) {
    return tjx::is_LinearEdge(tjx::get_edge(coedge)) &&
           tjx::get_cylinder_angle(face, first.vertexPoint, tjx::coedge_mid_position(coedge)) >
               wholeAngle - tjx::get_resfit();
  };

  TJxCOEDGE const start = tjx::find_coedge(first.GetEdge(), face);
  TJxVERTEX vertex = first.vertex;
  TJxCOEDGE coedge = tjx::get_adjacent_coedge(start, vertex);
  // Each step goes to the other end of the coedge and on to the next one there. Vertex and coedge
  // must move together, or the walk would turn back on itself.
  while (coedge && coedge != start && !isFarSide(coedge)) {
    vertex = tjx::get_other_vertex(coedge, vertex);
    coedge = tjx::get_adjacent_coedge(coedge, vertex);
  }

  // Smoothness is tested only now, after the search for the far side. Without a smooth edge there,
  // the bend just ends at the vertex that the walk has reached.
  if (coedge == start || !IsSmoothCoedge(coedge)) {
    bend.junctions[1] = CreateEndJunction(bend, coedge, vertex, first.direction);
    return;
  }
  Node& plate =
      NewNode(Node::kFarPlate, tjx::get_face(tjx::get_partner_coedge(coedge)), tjx::get_edge(coedge));
  // Only the plate's first slot is filled here. While the second is empty, BuildExtendedSheets
  // extends the plate from this one edge.
  bend.junctions[1] = plate.junctions[0] = CreateJunction(bend, plate, first.direction);
}

// ---- Extended sheets

bool PKxCornerComputer::BuildExtendedSheets(Node& node) const
{
  auto const [first, second] = node.junctions;
  TJxFACE const front = node.GetFrontFace();
  if (node.kind == Node::kBend) {
    node.extendedFront =
        m_toolkit.build_extended_cylinder_surface(front, first->vertexPoint, second->vertexPoint);
    node.extendedBack = m_toolkit.build_extended_cylinder_surface(node.GetBackFace(), first->vertexPoint,
                                                                  second->vertexPoint);
    return node.extendedFront && node.extendedBack;
  }
  if (!tjx::is_PlanarFace(front))
    return true;  // another bend follows the neighbour, and stays as it is

  // With two junctions, the points behind the vertices are compared. Junctions that end in the
  // same vertex would otherwise give a difference of zero, which tells nothing about the side on
  // which the second one lies.
  if (!second)
    node.extendedFront = m_toolkit.build_extended_planar_surface(front, first->GetEdge());
  else if ((second->behindVertex - first->behindVertex).dotProduct(first->AwayFrom(node)) > 0)
    node.extendedFront = m_toolkit.PlaneAroundInnerCorner(front, first->Line(), second->Line());
  else
    node.extendedFront = m_toolkit.build_extended_planar_surface(front, first->Line(), second->Line());
  // With a thickness of 2 and a normal of (0,0,1) the back sheet lies (0,0,-2) from the front one.
  // The copy comes first so that the front sheet stays in place, and the reversal makes the copy
  // look the other way.
  return node.extendedFront && tjx::copy_body(node.extendedFront, node.extendedBack).IsOk() &&
         tjx::translate_body(node.extendedBack, first->normal * -m_settings.thickness).IsOk() &&
         tjx::reverse_body(node.extendedBack).IsOk();
}
