/*
 * Sorts the edges picked for a joint into its two plates, and builds or changes the wires, reliefs
 * and face marks that go with bends. Both sorters first turn the caller's edge sets into one flat
 * list of straight edges, each with a side face section along it. GetSeparateEdgeSets splits that
 * list by the way the sections face, while GetMatchingConnectionEdges pairs edges that overlap;
 * both append to lists in which a face and its edge share an index. The wire functions cover a
 * wire with a face, to read areas, normals and outer loops from it.
 */
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

#include <cmath>
#include <numbers>
#include <span>

namespace {

// The roles of a rectangular relief's sides, by which its faces are named.
enum ReliefSide : std::int32_t { kBackToStart = 1, kFarSide = 2, kAlongRelief = 3 };

// An edge of a joint with the piece of side face along it.
struct JointEdge {
  TJxEDGE edge;
  PKxSheetMetalFace section;
};

// One plate of a joint: the caller's two lists, kept in step.
struct JointSide {
  std::vector<PKxSheetMetalFace>& sections;
  std::vector<TJxEDGE>& edges;

  // The members are references, so even a const side writes to the caller's vectors. Both grow by
  // one here, which keeps index i of the one matched to index i of the other.
  void Add(JointEdge const& joint) const
  {
    sections.push_back(joint.section);
    edges.push_back(joint.edge);
  }
};

// A plate as long as it is thick has two that could be its end.
std::vector<PKxSheetMetalFace> SideSectionsAt(TJxEDGE const& edge, double thickness)
{
  std::vector<PKxSheetMetalFace> broadFaces, sideFaces, sections;
  PKxUtil::GetAllFaces(edge, thickness, broadFaces, sideFaces);
  // Side faces that yield no valid section along the edge drop out, so the result can be empty;
  // both callers allow for that.
  for (PKxSheetMetalFace const& side : sideFaces)
    if (PKxSheetMetalFace section; side.GetSideFaceSection(edge, section).IsOk() && section.IsValidFace())
      sections.push_back(section);
  return sections;
}

// The end that makes an angle with the other plate's, if there is one.
PKxSheetMetalFace EndTowards(JointEdge const& other, JointEdge const& own, double thickness)
{
  auto const runsAlong = [&](PKxSheetMetalFace const& section) {
    return section.GetNormal().isParallelTo(other.section.GetNormal(), kResolution);
  };
  if (!runsAlong(own.section))
    return own.section;
  // CollectJointEdges kept the first section it met, which on a square end may be the wrong one of
  // two. All are read again here, and the first that isn't parallel to the other plate's wins; if
  // there is none, the section stays as it was.
  std::vector<PKxSheetMetalFace> const sections = SideSectionsAt(own.edge, thickness);
  auto const angled = std::ranges::find_if_not(sections, runsAlong);
  return angled == sections.end() ? own.section : *angled;
}

std::vector<JointEdge> CollectJointEdges(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness)
{
  std::vector<JointEdge> joints;
  // One set spans all the lists, so an edge that comes in twice, even in different lists, makes
  // one joint. The order of first appearance is kept, and GetSeparateEdgeSets relies on it: the
  // first joint decides which way plate A faces.
  std::set<TJxEDGE> seen;
  for (std::vector<TJxEDGE> const& edges : edgeSets) {
    for (TJxEDGE const& edge : edges) {
      if (!tjx::is_LinearEdge(edge) || !seen.insert(edge).second)
        continue;
      if (std::vector<PKxSheetMetalFace> const sections = SideSectionsAt(edge, thickness); !sections.empty())
        joints.push_back({edge, sections.front()});
    }
  }
  return joints;
}

bool AreCoplanar(PKxSheetMetalFace const& a, PKxSheetMetalFace const& b)
{
  KyGePlane first, second;
  return a.GetPlane(first).IsOk() && b.GetPlane(second).IsOk() && first.isCoplanarTo(second, kResolution);
}

// Of the later edges that overlap this one, the one that starts nearest to it; null when there is none. Once
// the plates are trimmed each end bears the number of its bend, and those of other bends come last.
JointEdge const* NearestLaterPartner(std::vector<JointEdge> const& joints, std::size_t index)
{
  TJxEDGE const& edge = joints[index].edge;
  KyGeLineSeg3d const line(tjx::edge_start_position(edge), tjx::edge_end_position(edge));
  // Pairs compare by their first member, and false sorts before true: an edge with the same bend
  // data at distance 9 beats one with other data at distance 1. Distance decides among those that
  // are alike in the first.
  auto const remoteness = [&](JointEdge const& other) {
    return std::pair(tjx::get_bend_attrib_data(other.edge) != tjx::get_bend_attrib_data(edge),
                     line.distanceTo(tjx::edge_start_position(other.edge)));
  };

  JointEdge const* nearest = nullptr;
  for (JointEdge const& later : std::span(joints).subspan(index + 1))
    if (PKxUtil::EdgeOverlap(edge, later.edge, false) &&
        (!nearest || remoteness(later) < remoteness(*nearest)))
      nearest = &later;
  return nearest;
}

std::vector<TJxEDGE> StraightEdgesOfBroadFaces(TJxBODY const& plate, double thickness)
{
  std::vector<TJxEDGE> edges;
  for (TJxFACE const& face : tjx::get_all_faces(plate)) {
    if (!tjx::is_PlanarFace(face))
      continue;
    // A long edge borders a broad face and a side face; skipping the side faces keeps it from
    // being listed from both.
    if (PKxSheetMetalFace const read(face, thickness, true); read.IsValidFace() && !read.IsSideFace())
      std::ranges::copy_if(tjx::get_all_edges(face), std::back_inserter(edges), tjx::is_LinearEdge);
  }
  return edges;
}

// Takes the edges that lie on this side of a covered outline out of `candidates`, ordered along the side.
std::vector<TJxEDGE> TakeEdgesOn(TJxEDGE const& side, KyGePlanarEnt const& plane,
                                 std::vector<TJxEDGE>& candidates)
{
  auto const liesOnSide = [&](TJxEDGE const& edge) { return PKxUtil::EdgeOverlap(edge, side, true); };
  std::vector<TJxEDGE> taken;
  std::ranges::copy_if(candidates, std::back_inserter(taken), liesOnSide);
  // What one side takes is gone for the next, so an edge that overlaps two sides goes to the one
  // that is handled first.
  std::erase_if(candidates, liesOnSide);

  TJxCOEDGE const coedge = tjx::get_coedge(side);
  // The run of a coedge crossed with the face normal points out of the face: a run along +x with a
  // normal along +z gives -y, and the face lies towards +y.
  KyGeVector3d const outward =
      tjx::coedge_start_direction(coedge).crossProduct(tjx::coedge_start_normal(coedge));
  PKxNameUtil::OrderEdgesAlongEdge(side, plane, outward, taken);
  return taken;
}

// The first face that covers the wire in place.
BLxResult Cover(TJxBODY const& wire, TJxFACE& face)
{
  std::vector<TJxFACE> faces;
  BLxResult result = tjx::cover_wires(wire, &faces);
  face = faces.empty() ? TJxFACE() : faces.front();
  // A covering that reports success but yields no face still comes back as kNotFound.
  return result.KeepFirst(face ? BLxResult() : PKxCode::kNotFound);
}

double AreaOf(TJxFACE const& face)
{
  double area = 0;
  KyGePoint3d centroid;
  tjx::planar_face_pr(face, area, centroid);
  return area;
}

BLxResult BuildRoundRelief(KyGeVector3d const& u, KyGeVector3d const& w, KyGePoint3d const& origin,
                           double width, double depth, double length, TJxBODY& wire,
                           OzeRef<TJxPartition> const& partition)
{
  if (width <= depth)
    return PKxCode::kNotFound;
  // The arc starts at the origin, with its centre width / 2 along u. With width 10 and depth 4, a
  // length of 8 gives the half ellipse that ends at origin + 10u; a length of 12 gives the quarter
  // that stops at origin + 5u - 4w. The chord closes either shape.
  double const sweep = length <= width ? std::numbers::pi : std::numbers::pi / 2;
  KyGeEllipArc3d const arc(origin + u * (width / 2), -u, -w, width / 2, depth, 0, sweep);
  KyGeLineSeg3d const chord(arc.evalPoint(sweep), arc.evalPoint(0));
  return tjx::build_wire(true, {chord.endPoint(), chord.startPoint()}, {&arc, &chord}, wire, partition);
}

}  // namespace

void PKxUtil::GetSeparateEdgeSets(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness,
                                  std::vector<PKxSheetMetalFace>& facesA,
                                  std::vector<PKxSheetMetalFace>& facesB, std::vector<TJxEDGE>& edgesA,
                                  std::vector<TJxEDGE>& edgesB)
{
  std::vector<JointEdge> const joints = CollectJointEdges(edgeSets, thickness);
  if (joints.size() < 2)
    return;
  JointSide const sideA{facesA, edgesA}, sideB{facesB, edgesB};

  KyGeVector3d const normalA = joints.front().section.GetNormal();
  auto const looksElsewhere = [&](JointEdge const& joint) {
    return !joint.section.GetNormal().isCodirectionalTo(normalA, kResolution);
  };
  // The search stops short of the last joint, so the iterator can be dereferenced below even if no
  // joint looks elsewhere: it then stands on the last one.
  auto const firstOfB = std::find_if(joints.begin(), joints.end() - 1, looksElsewhere);
  // Two ends that look the same way, or lie in one plane, can't be told apart by direction, so the
  // order of input decides.
  if (joints.size() == 2 &&
      (!looksElsewhere(joints[1]) || AreCoplanar(joints[0].section, joints[1].section))) {
    sideA.Add(joints[0]);
    sideB.Add(joints[1]);
    return;
  }

  // A joint that faces neither like the first nor like firstOfB ends the sorting, and what was
  // sorted before it stays in the lists. If no joint looks elsewhere, all go to A and B gets
  // nothing, which PairEnds turns into kNotFound.
  for (JointEdge const& joint : joints) {
    if (!looksElsewhere(joint))
      sideA.Add(joint);
    else if (joint.section.GetNormal().isCodirectionalTo(firstOfB->section.GetNormal()))
      sideB.Add(joint);
    else
      return;
  }
}

void PKxUtil::GetMatchingConnectionEdges(std::vector<std::vector<TJxEDGE>> const& edgeSets, double thickness,
                                         std::vector<PKxSheetMetalFace>& facesA,
                                         std::vector<PKxSheetMetalFace>& facesB, std::vector<TJxEDGE>& edgesA,
                                         std::vector<TJxEDGE>& edgesB)
{
  std::vector<JointEdge> const joints = CollectJointEdges(edgeSets, thickness);
  // The ends are chosen anew for each pair, because which of two possible ends is right depends on
  // the partner.
  auto const pair = [&, sideA = JointSide{facesA, edgesA}, sideB = JointSide{facesB, edgesB}](
                        JointEdge const& a, JointEdge const& b) {
    sideA.Add({a.edge, EndTowards(b, a, thickness)});
    sideB.Add({b.edge, EndTowards(a, b, thickness)});
  };

  std::vector<JointEdge> leftOver;
  for (std::size_t i = 0; i < joints.size(); ++i) {
    if (std::ranges::count(edgesB, joints[i].edge) > 0)
      continue;
    if (JointEdge const* partner = NearestLaterPartner(joints, i))
      pair(joints[i], *partner);
    else
      leftOver.push_back(joints[i]);
  }

  // A left-over edge has no later partner, so what it finds here stands before it in the list. Say
  // edge 0 overlaps 1 and 2, which don't overlap each other, and lies nearer to 1: 0 pairs with 1,
  // 1 is skipped because it is in B, and 2 pairs with 0, which then stands in both A and B.
  for (JointEdge const& single : leftOver)
    for (JointEdge const& other : joints)
      if (other.edge != single.edge && EdgeOverlap(single.edge, other.edge, false))
        pair(single, other);
}

BLxResult PKxUtil::CollectPlateEdgesAlongWire(TJxBODY const& plate, TJxBODY const& wire,
                                              KyGePlanarEnt const& plane, double thickness,
                                              std::vector<std::vector<TJxEDGE>>& edgeSets)
{
  if (tjx::get_all_faces(plate).empty())
    return {};

  // A copy is covered, so that the caller's wire stays one on every path.
  TJxBODY region;
  TJxFACE covered;
  BLxResult result = tjx::copy_body(wire, region);
  if (!result.IsOk() || !result.KeepFirst(Cover(region, covered)).IsOk())
    return result;

  std::vector<TJxENTITY> sides;
  for (TJxFACE const& face : tjx::get_all_faces(region))
    for (TJxEDGE const& side : tjx::get_all_edges(tjx::get_outer_loop(face)))
      sides.push_back(side);
  // Earlier sides take their edges first, so the result depends on this order; the tags make it
  // independent of how the modeller lists faces and edges.
  PKxNameUtil::OrderEntitiesByGenTag(sides);

  std::vector<TJxEDGE> candidates = StraightEdgesOfBroadFaces(plate, thickness);
  std::vector<TJxEDGE> found;
  for (TJxENTITY const& side : sides)
    if (tjx::is_LinearEdge(side))
      std::ranges::copy(TakeEdgesOn(TJxEDGE(side), plane, candidates), std::back_inserter(found));
  if (!found.empty())
    edgeSets.push_back(std::move(found));
  return {};
}

BLxResult PKxUtil::BooleanWireWire(TJxBODY const& tool, TJxBODY& blank, tjx::Bool_type kind, bool uncover)
{
  TJxFACE toolFace, blankFace;
  if (BLxResult covered = Cover(tool, toolFace); !covered.IsOk())
    return covered;
  if (BLxResult covered = Cover(blank, blankFace); !covered.IsOk())
    return covered;
  // Measured before the boolean, which replaces the blank with the outcome.
  double const largerArea = std::max(AreaOf(toolFace), AreaOf(blankFace));

  // The two covers may face opposite ways; the tool is turned so that they agree before they are
  // combined as flat bodies.
  if (tjx::plane_normal(toolFace).dotProduct(tjx::plane_normal(blankFace)) < tjx::get_resabs())
    tjx::reverse_body(tool);
  tjx::make_body_2d(tool);
  tjx::make_body_2d(blank);
  BLxResult result = tjx::boolean(tool, blank, kind);
  if (!result.IsOk())
    return result;

  std::vector<TJxFACE> const faces = tjx::get_all_faces(blank);
  double const area = faces.empty() ? 0 : AreaOf(faces.front());
  // An operation that leaves next to nothing, or the larger area as it was, counts as having no
  // outcome: success with an empty blank. A tool of area 5 that misses a blank of 20 leaves 20, so
  // the blank goes; a cut that leaves 15 stays. A union may rightly equal the larger face, so it
  // is exempt.
  if (kind != tjx::Bool_unite &&
      (area < tjx::get_resnor() || std::abs(largerArea - area) < tjx::get_resabs())) {
    tjx::delete_entity(std::exchange(blank, {}));
    return result;
  }
  if (uncover)
    for (TJxFACE const& face : faces)
      result.KeepFirst(tjx::uncover_face(face));
  return result;
}

BLxResult PKxUtil::BuildBendReliefEdgeWire(KyGeVector3d const& u, KyGeVector3d const& w,
                                           KyGePoint3d const& origin, double width, double depth,
                                           double length, bool rectangular, TJxBODY& wire,
                                           OzeRef<TJxPartition> const& partition, bool markEdges)
{
  // Emptied first, so that a refused round relief doesn't leave an old wire behind. A rectangle
  // takes its size from length and depth and ignores width; a round relief uses width and depth,
  // and length just picks how far its arc runs.
  wire = {};
  if (!rectangular)
    return BuildRoundRelief(u, w, origin, width, depth, length, wire, partition);

  BLxResult result = tjx::build_wire(
      true, {origin, origin + u * length, origin + u * length + w * depth, origin + w * depth}, {}, wire,
      partition);
  std::vector<TJxCOEDGE> const sides = tjx::get_all_coedges(wire);
  // The marks go by position and so depend on the order of the corners above: side 0 leaves the
  // origin along u, side 1 is the far end, side 3 returns to the origin. Side 2 gets no mark.
  if (markEdges && sides.size() == 4) {
    tjx::set_bendreliefedge_attrib(tjx::get_edge(sides[0]), kAlongRelief);
    tjx::set_bendreliefedge_attrib(tjx::get_edge(sides[1]), kFarSide);
    tjx::set_bendreliefedge_attrib(tjx::get_edge(sides[3]), kBackToStart);
  }
  return result;
}

BLxResult PKxUtil::MakeOuterLoopWire(TJxFACE const& face, TJxBODY& wire, bool allLoops)
{
  wire = {};
  TJxLOOP const outer = tjx::get_outer_loop(face);
  if (!outer)
    return PKxCode::kNotFound;

  return tjx::make_ewire(allLoops ? tjx::get_all_coedges(face) : tjx::get_all_coedges(outer), wire);
}

void PKxUtil::SetNoCombineOnSidesOf(TJxFACE const& bend)
{
  // The shared edge tells the neighbours apart: flats meet a bend along straight lines, while its
  // sides meet it along curves. The mark goes on the side face, not on the edge.
  for (TJxFACE const& side : tjx::get_all_adjacent_faces(bend))
    if (!tjx::is_LinearEdge(tjx::adjacent(side, bend)))
      tjx::set_no_combine_attrib(side);
}

void PKxUtil::SetNoCombineOnCommonEdges(TJxBODY const& body, double thickness)
{
  for (TJxFACE const& face : tjx::get_all_faces(body))
    if (TJxFACE twin; TestCurvedFace(face, thickness, twin))
      SetNoCombineOnSidesOf(face);
}

void PKxUtil::SetNoCombineOnBendEdges(TJxBODY const& body, KyGeVector3d const& axis)
{
  for (TJxFACE const& face : tjx::get_all_faces(body)) {
    KyGePoint3d onAxis;
    KyGeVector3d direction;
    if (tjx::is_CylindricalFace(face) && tjx::get_face_axis(face, onAxis, direction) &&
        direction.isParallelTo(axis))
      SetNoCombineOnSidesOf(face);
  }
}
