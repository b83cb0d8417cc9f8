// Walls and caps, and what they do to the bodies.
#include <algorithm>
#include <set>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Seam/PKxCornerComputer.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxEnum.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxFillDrain.h"
#include "host/wd/WDxTagMgrCorner.h"

namespace {

// The ends of a wire that lie closer count as one.
constexpr double kSamePoint = 10 * tjx::get_resabs();

void AddLimits(TJxFillDrain& operation, std::vector<TJxBODY> const& sheets,
               TJxFillDrain::EDirection direction, bool flag)
{
  for (TJxBODY const& sheet : sheets)
    operation.set_limiting_entity(sheet, direction, flag);
}

// The edge of the plate that leaves the junction at its vertex.
TJxCOEDGE NextTo(PKxJunction const& junction, TJxFACE const& face)
{
  return tjx::get_adjacent_coedge(tjx::find_coedge(junction.GetEdge(), face), junction.vertex);
}

// Where that edge leads if it is straight, else the vertex itself.
KyGePoint3d StraightOn(PKxJunction const& junction, TJxFACE const& face)
{
  TJxCOEDGE const next = NextTo(junction, face);
  return tjx::is_LinearEdge(tjx::get_edge(next))
             ? tjx::get_position(tjx::get_other_vertex(next, junction.vertex))
             : junction.vertexPoint;
}

bool HasReliefOnNextEdge(PKxJunction const& junction, TJxFACE const& face)
{
  std::int32_t type = 0, version = 0;
  double size = 0;
  return tjx::get_corner_attrib_data(tjx::get_edge(NextTo(junction, face)), type, size, version) &&
         (PKxCornerUtil::IsRoundRelief(type) || PKxCornerUtil::IsSquareRelief(type) ||
          type == PKxReliefType::kCornerArcWeld);
}

// A tear between two flanges has left a straight cut from one bend to the other. It has no mark, but a name.
bool IsTorn(PKxPlateGraphNode const& plate)
{
  if (!plate.junctions[0] || !plate.junctions[1])
    return false;
  TJxFACE const face = plate.GetFrontFace();
  TJxEDGE const cut = tjx::get_edge(NextTo(*plate.junctions[0], face));
  return cut == tjx::get_edge(NextTo(*plate.junctions[1], face)) && tjx::is_LinearEdge(cut) &&
         WDxTagMgrCorner::IsCornerFace(tjx::get_adjacent_face(cut, face));
}

// The last vertex of the face on the junction's line, up to its corner point. What lies between is a pocket,
// such as the notch of a bend relief. A rounded corner that begins in the notch only seems to touch the line.
KyGePoint3d EndOfPockets(PKxJunction const& junction, TJxFACE const& face)
{
  double const limit = junction.Advance(junction.vertexPoint, junction.cornerPoint) + tjx::get_resabs();
  auto const runsAlong = [&](TJxEDGE const& edge) {
    return tjx::is_LinearEdge(edge) &&
           std::abs(tjx::edge_start_direction(edge).dotProduct(junction.direction)) > 0.5;
  };
  double reached = 0;
  for (TJxRayHit const& hit :
       tjx::ray_test_entity(junction.vertexPoint, junction.direction, tjx::get_resabs(), 0, face)) {
    if (tjx::is_VERTEX(hit.entity) && hit.distance < limit &&
        std::ranges::any_of(tjx::get_all_edges(hit.entity), runsAlong))
      reached = hit.distance;
  }
  return junction.vertexPoint + junction.direction * reached;
}

void CopyReplacementMarks(TJxEDGE const& from, TJxEDGE const& to)
{
  for (TJxAttribType const type :
       {tjx::get_ATTRIB_TJX_CornerEdge_TYPE(), tjx::get_ATTRIB_TJX_FoldedRelief_TYPE(),
        tjx::get_ATTRIB_TJX_OmbrelCornerEdge_TYPE(), tjx::get_ATTRIB_TJX_SmoothBendEdge_TYPE()}) {
    if (TJxATTRIB_TJX const mark = tjx::get_attrib(from, type))
      tjx::set_attrib(to, type, mark.Data());
    else
      tjx::lose_entity(tjx::get_attrib(to, type));
  }
}

// What a face is, with all pieces that it may come to be in.
enum Role : std::uint32_t { kSkin = 1, kWallOfHole };

// The outline of a sheet's skin runs on over its bends.
TJxCOEDGE NextOnOutline(TJxCOEDGE const& coedge)
{
  TJxCOEDGE next = tjx::get_next_coedge(coedge);
  while (tjx::is_blend_smooth(tjx::get_edge(next)))
    next = tjx::get_next_coedge(tjx::get_partner_coedge(next));
  return next;
}

// Whatever bounds these plates and bends apart from the outline on which the main plate was picked.
void MarkWallsOfHoles(PKxPlateGraphNode const& mainPlate, std::vector<PKxPlateGraphNode*> const& nodes)
{
  TJxCOEDGE const picked = tjx::find_coedge(mainPlate.frontEdge, mainPlate.GetFrontFace());
  if (!picked)
    return;
  std::set<TJxFACE> outline;
  for (TJxCOEDGE next = picked; outline.empty() || next != picked; next = NextOnOutline(next))
    outline.insert(tjx::get_face(tjx::get_partner_coedge(next)));

  for (PKxPlateGraphNode const* node : nodes) {
    for (TJxEDGE const& edge : tjx::get_all_edges(node->GetFrontFace())) {
      TJxFACE const side = tjx::get_adjacent_face(edge, node->GetFrontFace());
      if (!tjx::is_blend_smooth(edge) && !outline.contains(side))
        PKxCornerUtil::SetTrackingValue(side, kWallOfHole);
    }
  }
}

// Of the holes that end on the wall.
std::vector<TJxFACE> WallsOfHolesAt(TJxBODY const& wall, TJxBODY const& body)
{
  std::vector<TJxFACE> faces = tjx::find_faces_near(body, tjx::get_entity_box(wall), tjx::get_resabs());
  std::erase_if(faces, [&](TJxFACE const& face) {
    return !PKxCornerUtil::HasEdgeTrackValue(face, kWallOfHole) ||
           tjx::find_distance_between(face, wall) > tjx::get_resabs();
  });
  return faces;
}

// What the body has of an edge or face of a wall, once a hole has parted it.
std::vector<TJxEDGE> PiecesOf(TJxEDGE const& edge, TJxBODY const& body)
{
  std::vector<TJxEDGE> pieces = tjx::find_edges_near(body, tjx::get_entity_box(edge), tjx::get_resabs());
  std::erase_if(pieces, [&](TJxEDGE const& piece) {
    return tjx::find_edge_at_point(tjx::get_body(edge), tjx::edge_mid_position(piece), kSamePoint) != edge;
  });
  return pieces;
}

std::vector<TJxFACE> PiecesOf(TJxFACE const& wall, TJxBODY const& body)
{
  std::vector<TJxFACE> pieces = tjx::find_faces_near(body, tjx::get_entity_box(wall), tjx::get_resabs());
  std::erase_if(pieces, [&](TJxFACE const& piece) {
    return tjx::find_face_at_point(tjx::get_body(wall), tjx::average_point(piece), kSamePoint) != wall;
  });
  return pieces;
}

std::vector<TJxFACE> SkinsOf(std::set<TJxBODY> const& bodies)
{
  std::vector<TJxFACE> skins;
  for (TJxBODY const& body : bodies)
    std::ranges::copy_if(tjx::get_all_faces(body), std::back_inserter(skins),
                         [](TJxFACE const& face) { return PKxCornerUtil::HasEdgeTrackValue(face, kSkin); });
  return skins;
}

std::vector<TJxFACE> BendsAt(TJxFACE const& plate)
{
  std::vector<TJxFACE> bends;
  for (TJxEDGE const& edge : tjx::get_all_edges(plate)) {
    if (tjx::is_blend_smooth(edge))
      bends.push_back(tjx::get_adjacent_face(edge, plate));
  }
  return bends;
}

// The skins of a sheet have none, until other material grows into them: whatever stood in the way, while
// `DetailsInterfere` only knows the plates and bends of the corner.
std::ptrdiff_t CountConcaveEdges(std::vector<TJxFACE> const& skins)
{
  std::ptrdiff_t count = 0;
  for (TJxFACE const& skin : skins)
    count += std::ranges::count_if(tjx::get_all_edges(skin), tjx::is_edge_concave);
  return count;
}

}  // namespace

// ---- Walls and caps

void PKxCornerComputer::Name(TJxBODY const& sheet, TJxENTITY const& first, TJxENTITY const& second) const
{
  for (TJxFACE const& face : m_tags ? tjx::get_all_faces(sheet) : std::vector<TJxFACE>())
    m_tags->TagCornerDetailFace(face, first, second);
}

// Empty when the points are one.
TJxBODY PKxCornerComputer::BuildQuadSheet(KyGePoint3d const& p1, KyGePoint3d const& p2,
                                          KyGeVector3d const& frontNormal, KyGeVector3d const& outward) const
{
  TJxBODY sheet;
  if (p1.distanceTo(p2) <= kSamePoint)
    return sheet;
  bool const looksOutward = frontNormal.crossProduct(p2 - p1).dotProduct(outward) > 0;
  if (tjx::build_wire(false, {looksOutward ? p1 : p2, looksOutward ? p2 : p1}, {}, sheet).IsOk())
    tjx::sweep_profile_vec_to_single_sided_sheet(sheet, frontNormal * -m_settings.thickness);
  return sheet;
}

void PKxCornerComputer::AddCap(Node& plate, PKxJunction const& junction, KyGePoint3d const& ownEnd,
                               KyGePoint3d const& otherEnd) const
{
  TJxBODY const cap = BuildQuadSheet(otherEnd, ownEnd, junction.normal,
                                     junction.AwayFrom(plate) * junction.Advance(otherEnd, ownEnd));
  if (!cap)
    return;
  Name(cap, junction.GetEdge(), TJxENTITY());
  plate.caps.push_back(cap);
}

BLxResult PKxCornerComputer::EndBend(Node& bend, Rail const& rail, TJxFACE const& skin,
                                     std::array<KyGePoint3d, 2> const& ends, TJxFACE const& facing) const
{
  bend.extension = m_toolkit.BuildDetailBody(rail, skin, bend.junctions[0]->direction);
  if (!bend.extension)
    return NotClosed();
  Name(bend.extension, bend.GetFrontFace(), facing);
  // A curved wall is marked once it stands: its filled and its drained piece must grow together first.
  for (TJxFACE const& wall : tjx::get_all_faces(bend.extension)) {
    if (m_settings.birthday >= kFirstWithSeparateWalls && tjx::is_PlanarFace(wall))
      tjx::set_no_combine_attrib(wall);
  }
  bend.caps.clear();
  for (std::size_t end : {0, 1})
    AddCap(bend, *bend.junctions[end], ends[end], bend.junctions[end]->cornerPoint);
  return {};
}

BLxResult PKxCornerComputer::EndBendStraight(Node& bend, std::array<KyGePoint3d, 2> const& ends,
                                             TJxFACE const& facing) const
{
  TJxFACE const skin = bend.GetExtendedFace(true);
  return EndBend(bend, PKxIntCornerUtil::build_linear_rail(skin, ends[0], ends[1]), skin, ends, facing);
}

std::array<KyGePoint3d, 2> PKxCornerComputer::CornerPointsOf(Node const& bend)
{
  return {bend.junctions[0]->cornerPoint, bend.junctions[1]->cornerPoint};
}

std::array<KyGePoint3d, 2> PKxCornerComputer::AlignedCornerPointsOf(Node const& bend)
{
  std::array<KyGePoint3d, 2> ends = CornerPointsOf(bend);
  double const lead = bend.junctions[0]->Advance(ends[0], ends[1]);
  ends[lead > 0 ? 1 : 0] -= bend.junctions[0]->direction * std::abs(lead);
  return ends;
}

std::vector<TJxEDGE> PKxCornerComputer::EdgesOnSkins(TJxBODY const& wall, TJxFACE const& host) const
{
  std::vector<TJxEDGE> edges = tjx::get_all_edges(wall);
  std::erase_if(edges, [&](TJxEDGE const& edge) {
    return std::abs(tjx::edge_mid_direction(edge).dotProduct(
               tjx::face_normal(host, tjx::edge_mid_position(edge)))) > 0.5;
  });
  return edges;
}

// ---- Fill and drain

BLxResult PKxCornerComputer::FillDrainBody(TJxFillDrain& operation, TJxBODY const& body,
                                           std::uint32_t cached) const
{
  operation.set_blank_body(body);
  if (BLxResult result = operation.compute(); !result.IsOk())
    return result == tjx::code::kFillDrainChangedNothing ? BLxResult() : result;
  if (tjx::get_all_faces(body).empty())
    return Failure(tjx::code::kNoBodyLeft);

  BLxResult result;
  for (TJxBODY const& volume :
       m_driver.GetPatternCacheAttribute() ? operation.get_pattern_bodies() : Bodies())
    result.KeepFirst(m_driver.GetPatternCacheAttribute()->PushData(volume, cached));
  return result;
}

BLxResult PKxCornerComputer::Fill(TJxBODY const& body, Bodies const& walls, Bodies const& caps,
                                  Bodies const& staying) const
{
  if (std::ranges::count(walls, TJxBODY()) == std::ssize(walls))
    return {};
  TJxFillDrain operation;
  AddLimits(operation, walls, TJxFillDrain::Remove, false);
  AddLimits(operation, staying, TJxFillDrain::Remove, true);
  AddLimits(operation, caps, TJxFillDrain::Bound, false);
  return FillDrainBody(operation, body, kCut);
}

BLxResult PKxCornerComputer::Drain(TJxBODY const& body, std::vector<Node*> const& nodes) const
{
  TJxFillDrain operation;
  for (Node const* node : nodes) {
    AddLimits(operation, {node->extension}, TJxFillDrain::Add, true);
    AddLimits(operation, {node->extendedFront, node->extendedBack}, TJxFillDrain::Add, false);
    AddLimits(operation, node->caps, TJxFillDrain::Bound, false);
    // A hole that the new end has opened keeps its walls.
    for (TJxFACE const& face :
         node->extension ? WallsOfHolesAt(node->extension, body) : std::vector<TJxFACE>()) {
      TJxBODY sheet;
      tjx::make_sheet_from_face(face, sheet);
      AddLimits(operation, {sheet}, TJxFillDrain::Add, true);
    }
  }
  return FillDrainBody(operation, body, kJoin);
}

// ---- Plates that keep their place, and only get a straight side along their junctions

// From the vertex to the corner point. Where that leads back, it is the bend that gets a side.
TJxBODY PKxCornerComputer::BuildJunctionSheet(Node const& plate, PKxJunction const& junction) const
{
  TJxBODY sheet =
      BuildQuadSheet(junction.vertexPoint, junction.cornerPoint, junction.normal,
                     junction.AwayFrom(plate) * junction.Advance(junction.vertexPoint, junction.cornerPoint));
  Name(sheet, junction.GetEdge(), plate.GetFrontFace());
  return sheet;
}

// Takes away what sticks out over the junction lines on the way to the target, and closes the pockets there.
// A flange that stands on what would go is in the way.
BLxResult PKxCornerComputer::SquareUp(Node& plate, KyGePoint3d const& target, Bodies caps) const
{
  TJxBODY const body = tjx::get_body(plate.GetFrontFace());
  std::vector<PKxJunction*> junctions;
  auto const isStraightUpTo = [&](PKxJunction const* junction) {
    return KyGeLineSeg3d(junction->vertexPoint, StraightOn(*junction, plate.GetFrontFace()))
               .distanceTo(junction->cornerPoint) <= kSamePoint;
  };
  Bodies walls, bends;
  for (PKxJunction* junction : plate.junctions) {
    if (!junction)
      continue;
    junction->cornerPoint = target;
    junctions.push_back(junction);
    walls.push_back(BuildJunctionSheet(plate, *junction));
    // A bend that overhangs a notch of the plate lies before that wall.
    tjx::make_sheet_from_face(junction->Across(plate)->GetFrontFace(), bends.emplace_back());
    // A plate that is only torn beside the bend holds on to it along the tear.
    KyGePoint3d const tear = StraightOn(*junction, plate.GetFrontFace());
    if ((tear - junction->vertexPoint).isCodirectionalTo(junction->AwayFrom(plate), kResolution))
      caps.push_back(BuildQuadSheet(junction->vertexPoint, tear, junction->normal, junction->direction));
  }
  if (std::ranges::all_of(junctions, isStraightUpTo))
    return {};
  std::vector<TJxFACE> const bendsOfPlate = BendsAt(plate.GetFrontFace());
  if (BLxResult filled = Fill(body, walls, caps, bends); !filled.IsOk())
    return filled;
  if (!std::ranges::all_of(bendsOfPlate, &TJxFACE::operator bool))
    return Failure(PKxCode::kSeamRunsIntoSheet);

  TJxFillDrain pockets;
  bool const isTorn = IsTorn(plate);
  bool hasPocket = false;
  for (PKxJunction* junction : junctions) {
    if (junction->Advance(junction->vertexPoint, target) <= kSamePoint)
      continue;
    KyGePoint3d const reached = EndOfPockets(*junction, plate.GetFrontFace());
    if (reached.distanceTo(target) > kSamePoint && !isTorn &&
        !HasReliefOnNextEdge(*junction, plate.GetFrontFace()))
      junction->cornerPoint = reached;
    AddLimits(pockets, {BuildJunctionSheet(plate, *junction)}, TJxFillDrain::Add, true);
    hasPocket |= !isStraightUpTo(junction);
  }
  AddLimits(pockets, {plate.extendedFront, plate.extendedBack}, TJxFillDrain::Add, false);
  return hasPocket ? KeepSkinsClear({&plate}, [&] { return FillDrainBody(pockets, body, kJoin); })
                   : BLxResult();
}

BLxResult PKxCornerComputer::SquareCorner(Node& plate) const
{
  KyGePoint3d corner;
  if (!plate.junctions[0]->Line().intersectWith(plate.junctions[1]->Line(), corner, kResolution))
    return NotClosed();
  for (PKxJunction const* junction : plate.junctions) {
    if (junction->Advance(junction->behindVertex, corner) < -tjx::edge_length(junction->GetEdge()) / 2)
      return Failure(PKxCode::kSeamEdgesDoNotFace);
  }
  return SquareUp(plate, corner, {});
}

// The neighbour may go on as far as the far plate reaches along their junction.
BLxResult PKxCornerComputer::CloseJunctionGap(Node& farPlate) const
{
  PKxJunction const& junction = *farPlate.junctions[0];
  std::vector<TJxRayHit> const hits = tjx::ray_test_entity(junction.vertexPoint, junction.direction,
                                                           tjx::get_resabs(), 0, farPlate.GetFrontFace());
  if (hits.empty())
    return NotClosed();

  Bodies caps;
  if (TJxEDGE const bend{hits.back().entity}; tjx::is_blend_smooth(bend)) {
    caps = {BuildQuadSheet(tjx::edge_start_position(bend), tjx::edge_end_position(bend), junction.normal,
                           -junction.direction)};
    Name(caps.front(), bend, junction.GetEdge());
  }
  return SquareUp(farPlate, junction.vertexPoint + junction.direction * hits.back().distance, caps);
}

BLxResult PKxCornerComputer::CloseFarJunctionGaps() const
{
  for (Node const* plate : {&m_submissive, &m_dominant}) {
    for (std::size_t end = 0; end < NeighbourEnds(); ++end) {
      Node* const farPlate = Beyond(Neighbour(*plate, end));
      if (BLxResult closed = farPlate && farPlate->extendedFront ? CloseJunctionGap(*farPlate) : BLxResult();
          !closed.IsOk())
        return closed;
    }
  }
  return {};
}

// ---- The two sides

// A curved wall that crosses the present end would leave its edges parted there, and the blank draws a
// transition along one edge. So the bend is first cut back square, to behind the wall.
BLxResult PKxCornerComputer::ClearWayOfWall(Node const& bend) const
{
  auto const [first, second] = bend.junctions;
  auto const level = [&](KyGePoint3d const& point) { return first->Advance(first->vertexPoint, point); };
  double const back = level(tjx::get_entity_extrema(bend.extension, -first->direction));
  double const front = level(tjx::get_entity_extrema(bend.extension, first->direction));
  auto const [least, most] = std::minmax({0.0, level(second->vertexPoint)});
  if (front - back < tjx::get_resfit() || back > most - tjx::get_resabs() ||
      front < least + tjx::get_resfit())
    return {};

  double const cut = std::min(back, least) - m_settings.thickness / 10;
  std::array<KyGePoint3d, 2> ends;
  Bodies caps;
  for (std::size_t end : {0, 1}) {
    PKxJunction const& junction = *bend.junctions[end];
    if (level(junction.behindVertex) > cut)
      return {};
    ends[end] = junction.vertexPoint + junction.direction * (cut - level(junction.vertexPoint));
    caps.push_back(
        BuildQuadSheet(ends[end], junction.vertexPoint, junction.normal, -junction.AwayFrom(bend)));
    Name(caps.back(), junction.GetEdge(), TJxENTITY());
  }
  TJxFACE const skin = bend.GetExtendedFace(true);
  return Fill(tjx::get_body(bend.GetFrontFace()),
              {m_toolkit.BuildDetailBody(PKxIntCornerUtil::build_linear_rail(skin, ends[0], ends[1]), skin,
                                         first->direction)},
              caps);
}

BLxResult PKxCornerComputer::FillCorner(Node& mainPlate) const
{
  std::vector<Node*> const nodes = PlateAndBends(mainPlate);
  TJxBODY const body = tjx::get_body(mainPlate.GetFrontFace());
  for (std::size_t end = 0; end < NeighbourEnds(); ++end) {
    Node const* const bend = Neighbour(mainPlate, end);
    if (BLxResult cleared = bend ? ClearWayOfWall(*bend) : BLxResult(); !cleared.IsOk())
      return cleared;
  }
  Bodies walls, caps, staying;
  for (Node const* node : nodes) {
    walls.push_back(node->extension);
    caps.insert(caps.end(), node->caps.begin(), node->caps.end());
  }
  for (Node const* node : PlateAndBends(Opposite(mainPlate))) {
    if (tjx::get_body(node->GetFrontFace()) == body)
      tjx::make_sheet_from_face(node->GetFrontFace(), staying.emplace_back());
  }
  BLxResult const result = Fill(body, walls, caps, staying);
  bool const isWhole =
      std::ranges::all_of(nodes, [](Node const* node) { return static_cast<bool>(node->GetFrontFace()); });
  return isWhole ? result : Failure(PKxCode::kCornerNotRecognised);
}

// That nothing changed is no fault where a wall lies on the present end, but is one where a cell failed to
// close.
BLxResult PKxCornerComputer::SettleEnd(Node const& node) const
{
  TJxBODY const body = tjx::get_body(node.GetFrontFace());
  bool const isOpened = !WallsOfHolesAt(node.extension, body).empty();
  for (TJxEDGE const& edge : EdgesOnSkins(node.extension, node.GetExtendedFace(true))) {
    TJxEDGE const middle = tjx::find_edge_at_point(body, tjx::edge_mid_position(edge), kSamePoint);
    bool const isWhole = middle &&
                         tjx::find_edge_at_point(body, tjx::edge_start_position(edge), kSamePoint) &&
                         tjx::find_edge_at_point(body, tjx::edge_end_position(edge), kSamePoint);
    if (!isWhole && !isOpened)
      return NotClosed();
    for (TJxEDGE const& piece : isOpened ? PiecesOf(edge, body) : std::vector{middle})
      CopyReplacementMarks(edge, piece);
  }
  for (TJxFACE const& wall : tjx::get_all_faces(node.extension)) {
    TJxFACE const middle = tjx::find_face_at_point(body, tjx::average_point(wall), kSamePoint);
    for (TJxFACE const& end : isOpened ? PiecesOf(wall, body) : std::vector{middle}) {
      KyGePoint3d const point = tjx::average_point(isOpened ? end : wall);
      if (tjx::face_normal(end, point).dotProduct(tjx::face_normal(wall, point)) <= 0)
        return NotClosed();
      if (node.kind != Node::kBend)
        WDxTagMgrCorner::TakeOver(end, wall);
      else if (m_settings.birthday >= kFirstWithSeparateWalls && !tjx::is_PlanarFace(wall))
        tjx::set_no_combine_attrib(end);
    }
  }
  return {};
}

BLxResult PKxCornerComputer::KeepSkinsClear(std::vector<Node*> const& nodes,
                                            std::function<BLxResult()> const& step)
{
  std::set<TJxBODY> bodies;
  for (Node const* node : nodes) {
    bodies.insert(tjx::get_body(node->GetFrontFace()));
    // What is added takes its marks from the extended skins.
    for (bool const front : {true, false}) {
      PKxCornerUtil::SetTrackingValue(node->GetFace(front), kSkin);
      PKxCornerUtil::SetTrackingValue(node->GetExtendedFace(front), kSkin);
    }
  }
  std::ptrdiff_t const concaveEdges = CountConcaveEdges(SkinsOf(bodies));
  BLxResult const result = step();
  // A boolean may leave a skin in several faces.
  std::vector<TJxFACE> const skins = SkinsOf(bodies);
  for (TJxFACE const& skin : skins)
    tjx::lose_entity(tjx::get_attrib(skin, tjx::get_ATTRIB_TJX_EdgeTrack_TYPE()));
  return result.IsOk() && CountConcaveEdges(skins) > concaveEdges ? Failure(PKxCode::kSeamRunsIntoSheet)
                                                                  : result;
}

BLxResult PKxCornerComputer::FillAndDrainCorner()
{
  std::vector<Node*> nodes = PlateAndBends(m_dominant);
  std::ranges::copy(PlateAndBends(m_submissive), std::back_inserter(nodes));
  auto const drain = [&](Node& plate) {
    return Drain(tjx::get_body(plate.GetFrontFace()), PlateAndBends(plate));
  };

  for (Node* plate : {&m_dominant, &m_submissive})
    MarkWallsOfHoles(*plate, PlateAndBends(*plate));
  BLxResult result = KeepSkinsClear(nodes, [&] {
    return InTurn({
        [&] { return FillCorner(m_submissive); },
        [&] { return FillCorner(m_dominant); },
        [&] { return drain(m_submissive); },
        [&] { return drain(m_dominant); },
    });
  });
  if (!result.IsOk())
    return result;
  for (Node const* node : nodes)
    result.KeepFirst(SettleEnd(*node));
  return result;
}
