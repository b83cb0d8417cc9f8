// A neighbour leads from where its main plate is to end to where its far plate does. The transition says how:
//
//   none, smooth, arc    along the other side of the corner
//   straight line        straight in the flat
//   trim to bend         square to the axis, at the end that lies further back
#include <algorithm>

#include "Plekt/Util/Seam/PKxCornerComputer.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Type = PKxBendTransitionType;

// What lies behind the wall; nothing when the two don't cut each other.
TJxBODY Behind(TJxBODY const& wall, TJxBODY const& sheet)
{
  BLxResultMessageParent attempt;
  TJxBODY tool, rest;
  bool const isCut = tjx::copy_body(wall, tool).IsOk() && tjx::copy_body(sheet, rest).IsOk() &&
                     tjx::intersect(tool, rest).IsOk();
  attempt.AbortMessages();
  return isCut ? rest : TJxBODY();
}

bool Clash(TJxFACE const& first, TJxFACE const& second)
{
  TJxBODY wire;
  return tjx::intersect_Face_Face(first, second, wire, true).IsOk() && !tjx::get_all_edges(wire).empty();
}

}  // namespace

BLxResult PKxCornerComputer::BuildNeighbourDetails()
{
  BLxResult result;
  for (Node* plate : {&m_dominant, &m_submissive}) {
    for (std::size_t end = 0; end < NeighbourEnds(); ++end) {
      if (Neighbour(*plate, end))
        result.KeepFirst(BuildCornerDetail(*plate, end, m_settings.transition, m_settings.transition));
    }
  }
  return result;
}

BLxResult PKxCornerComputer::BuildCornerDetail(Node& mainPlate, std::size_t end, Transition const& transition,
                                               Transition const& marked)
{
  Node& bend = *Neighbour(mainPlate, end);
  TJxFACE const facing = Opposite(mainPlate).GetFrontFace();
  bool const isPlain = transition.type == Type::kNone;
  bool const isCurved = transition.type == Type::kSmooth || transition.type == Type::kArc;
  bool const follows = isPlain ? !ArePlatesParallel() || Neighbour(Opposite(mainPlate), end)
                               : isCurved && m_settings.birthday >= kFirstWithCurvedTransitions;
  if (transition.type < Type::kNone || transition.type > Type::kTrimToBend)
    return NotClosed();

  TJxFACE skin;
  Rail const rail = follows ? FollowOtherSide(mainPlate, end, skin) : Rail();
  bool const isTrimmed = isPlain || transition.type == Type::kTrimToBend;
  BLxResult const result =
      !rail.empty()
          ? EndBend(bend, rail, skin, CornerPointsOf(bend), facing)
          : EndBendStraight(bend, isTrimmed ? AlignedCornerPointsOf(bend) : CornerPointsOf(bend), facing);

  if ((!isPlain || rail.empty()) && !m_settings.IsOverlapCorner()) {
    for (TJxEDGE const& edge : EdgesOnSkins(bend.extension, bend.GetFrontFace()))
      tjx::set_smoothbendedge_attrib(edge, marked.type, marked.radius);
  }
  return result;
}

// The curve in which the two sides would meet, on the skins that look at each other, moved so that it joins
// the neighbour's two corner points. Empty when there is no such curve.
PKxCornerComputer::Rail PKxCornerComputer::FollowOtherSide(Node const& mainPlate, std::size_t end,
                                                           TJxFACE& skin) const
{
  Node const& other = Opposite(mainPlate);
  Node const &bend = *Neighbour(mainPlate, end), *facing = Neighbour(other, end);
  auto const worksOnFront = [&](Node const& plate) {
    if (!ArePlatesParallel())
      return WorksOnFront(plate);
    bool const isOutside =
        plate.junctions[end]->across.dotProduct(Opposite(plate).junctions[0]->direction) > tjx::get_resabs();
    return (Neighbour(plate, end) && tjx::IsInnerCylinder(Neighbour(plate, end)->GetFrontFace())) ==
           isOutside;
  };
  skin = bend.GetExtendedFace(worksOnFront(mainPlate));

  Rail cut;
  for (Node const* node : {static_cast<Node const*>(Beyond(facing)), facing, &other}) {
    Rail pieces =
        node ? PKxIntCornerUtil::Intersect(skin, node->GetExtendedFace(worksOnFront(other))) : Rail();
    if (pieces.size() > 1 && node == facing)
      return {};
    std::erase_if(pieces, tjx::is_LinearEdge);
    cut.insert(cut.end(), pieces.begin(), pieces.end());
  }
  auto const [start, finish] = CornerPointsOf(bend);
  return PKxIntCornerUtil::build_interpolated_rail(cut.empty() ? BuildFallbackCutWire(skin) : cut, skin,
                                                   start, finish);
}

// Along the plane that halves the corner.
PKxCornerComputer::Rail PKxCornerComputer::BuildFallbackCutWire(TJxFACE const& skin) const
{
  PKxJunction const &first = *m_dominant.junctions[1], &second = *m_submissive.junctions[1];
  KyGeVector3d normal = (first.direction + second.direction).crossProduct(first.normal);
  if (!ArePlatesParallel()) {
    auto const inward = [&](Node const& plate) {
      return plate.junctions[1]->normal * (WorksOnFront(plate) ? 1 : -1);
    };
    normal = inward(m_dominant) - inward(m_submissive);
  }
  TJxFACE plane;
  TJxBODY sheet;
  if (normal.isZeroLength() ||
      !tjx::make_unbounded_planar_face(KyGePlane(first.vertexPoint, normal), false, plane, sheet).IsOk())
    return {};
  return PKxIntCornerUtil::Intersect(skin, plane);
}

// ---- Clearing the other side

BLxResult PKxCornerComputer::ApplyBendTransition()
{
  for (Node* plate : {&m_submissive, &m_dominant}) {
    Node const& other = Opposite(*plate);
    std::vector<Node const*> obstacles{&other};
    for (std::size_t end = 0; end < NeighbourEnds(); ++end)
      obstacles.insert(obstacles.end(), {Neighbour(other, end), Beyond(Neighbour(other, end))});
    std::erase(obstacles, nullptr);

    for (std::size_t end = 0; end < NeighbourEnds(); ++end) {
      Node const* const bend = Neighbour(*plate, end);
      Transition transition = m_settings.transition;
      while (bend && transition.type != Type::kTrimToBend && DetailsInterfere(*bend, obstacles)) {
        transition = {transition.type == Type::kNone ? Type::kStraightLine : Type::kTrimToBend};
        BLxResult rebuilt = BuildCornerDetail(*plate, end, transition,
                                              RestampsTransitionEdges() ? m_settings.transition : transition);
        if (!rebuilt.IsOk())
          return rebuilt;
      }
    }
  }
  return {};
}

bool PKxCornerComputer::DetailsInterfere(Node const& node, std::vector<Node const*> const& obstacles) const
{
  std::vector<TJxFACE> const own = BuildPlateTestBody(node);
  return std::ranges::any_of(obstacles, [&](Node const* obstacle) {
    return std::ranges::any_of(BuildPlateTestBody(*obstacle), [&](TJxFACE const& face) {
      return std::ranges::any_of(own, [&](TJxFACE const& ownFace) { return Clash(ownFace, face); });
    });
  });
}

// The node's wall and its skins as they are going to be. A far plate stays as it is, and so did all skins in
// the test of older features.
std::vector<TJxFACE> PKxCornerComputer::BuildPlateTestBody(Node const& node) const
{
  std::vector<TJxFACE> faces = tjx::get_all_faces(node.extension);
  if (!node.extension || m_settings.birthday < kFirstWithTestBodies) {
    faces.insert(faces.end(), {node.GetFrontFace(), node.GetBackFace()});
    return faces;
  }
  for (TJxBODY const& skin : {node.extendedFront, node.extendedBack})
    std::ranges::copy(tjx::get_all_faces(Behind(node.extension, skin)), std::back_inserter(faces));
  return faces;
}
