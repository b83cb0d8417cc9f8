// The side of a bent plate is one face. Two lines across it part the piece at the end of each bend from the
// rest:
//
//     ------------+--.
//                 |    `.
//     ------------+-.    :      <- the face at the bend's end
//                   +----+
//                   |    |
#include <algorithm>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureMarks.h"
#include "host/wd/WDxNameUtil.h"

namespace {

using Lines = std::vector<std::unique_ptr<KyGeCurve3d>>;

bool AreOneThicknessApart(KyGePoint3d const& a, KyGePoint3d const& b, double thickness)
{
  return IsSameLength(a.distanceTo(b), thickness);
}

// A line between each two vertices, one of either entity, that lie across the sheet from each other.
void AddLinesAcross(TJxENTITY const& one, TJxENTITY const& other, double thickness, TJxEDGE const& link,
                    Lines& lines)
{
  for (TJxVERTEX const& from : tjx::get_all_vertices(one)) {
    for (TJxVERTEX const& to : tjx::get_all_vertices(other)) {
      KyGePoint3d const a = tjx::get_position(from), b = tjx::get_position(to);
      // Distance alone decides that two vertices lie opposite each other. A pair that the link or
      // an earlier line already joins, in either direction, is left out, so that no line is handed
      // to the splitting twice.
      if (AreOneThicknessApart(a, b, thickness) && !PKxUtil::IsExistingSegment(link, a, b, lines))
        lines.push_back(std::make_unique<KyGeLineSeg3d>(a, b));
    }
  }
}

// The one edge between two arcs of a cap, where the profile ends in a bend.
TJxEDGE LinkBetween(TJxCOEDGE const& a, TJxCOEDGE const& b)
{
  // In a loop that runs b, link, a, the link is both the next of b and the previous of a. The
  // second test is for the order a, link, b. Arcs with more or less than one edge between them
  // give an empty edge.
  if (tjx::get_previous_coedge(a) == tjx::get_next_coedge(b))
    return tjx::get_edge(tjx::get_previous_coedge(a));
  return tjx::get_next_coedge(a) == tjx::get_previous_coedge(b) ? tjx::get_edge(tjx::get_next_coedge(a))
                                                                : TJxEDGE();
}

std::vector<TJxCOEDGE> ArcsOf(TJxFACE const& face)
{
  std::vector<TJxCOEDGE> arcs = tjx::get_all_coedges(face);
  std::erase_if(arcs, [](TJxCOEDGE const& coedge) { return !tjx::is_CircularEdge(tjx::get_edge(coedge)); });
  return arcs;
}

std::vector<TJxFACE> CapsOf(TJxBODY const& plate, KyGeVector3d const& direction)
{
  std::vector<TJxFACE> caps = tjx::get_all_faces(plate);
  // Parallel holds for both senses, so the caps at both ends of the plate are kept, the one facing
  // along the direction and the one facing against it.
  std::erase_if(caps, [&](TJxFACE const& face) { return !tjx::plane_normal(face).isParallelTo(direction); });
  return caps;
}

void AddLinesBetweenArcs(TJxCOEDGE const& a, TJxCOEDGE const& b, double thickness, Lines& lines)
{
  TJxEDGE const first = tjx::get_edge(a), second = tjx::get_edge(b);
  // The inner and the outer arc of one bend share their centre. Arcs about different centres
  // belong to different bends and must not be joined.
  if (a == b ||
      tjx::make_cirarc(first)->center().distanceTo(tjx::make_cirarc(second)->center()) >= tjx::get_resabs())
    return;
  TJxEDGE const link = LinkBetween(a, b);
  // Where the profile ends in a bend, the link is already the line across the sheet. It only needs
  // the mark, and AddLinesAcross then draws nothing over it.
  if (link && AreOneThicknessApart(tjx::edge_start_position(link), tjx::edge_end_position(link), thickness))
    tjx::set_detailedgeinfo_attrib(link);
  AddLinesAcross(first, second, thickness, link, lines);
}

BLxResult SplitCap(TJxFACE const& cap, double thickness)
{
  Lines lines;
  std::vector<TJxCOEDGE> const arcs = ArcsOf(cap);
  // Each pair comes up twice, as (a, b) and as (b, a). The second time its lines are found to
  // exist and are not added again.
  for (TJxCOEDGE const& a : arcs) {
    for (TJxCOEDGE const& b : arcs)
      AddLinesBetweenArcs(a, b, thickness, lines);
  }
  return tjx::SplitFacesWithDetailEdges(lines, tjx::get_body(cap));
}

// Two curved skins that lie one thickness apart.
struct Bend {
  TJxFACE face, twin;
};

// Both skins of each bend are listed. The handles outlast the splitting: the largest piece keeps them.
std::vector<Bend> BendsOf(TJxBODY const& plate, double thickness)
{
  std::vector<Bend> bends;
  for (TJxFACE const& face : tjx::get_all_faces(plate)) {
    if (TJxFACE twin; PKxUtil::TestCurvedFace(face, thickness, twin))
      bends.push_back({face, twin});
  }
  return bends;
}

std::vector<TJxFACE> EndFacesOf(Bend const& bend)
{
  std::vector<TJxFACE> ends = tjx::get_all_adjacent_faces(bend.face);
  // The end faces touch both skins, while a broad face of a plate that runs on from the bend
  // touches only one of them.
  std::erase_if(ends, [&](TJxFACE const& face) { return !tjx::adjacent(face, bend.twin); });
  return ends;
}

void NumberLikeItsEdge(TJxFACE const& end, Bend const& bend)
{
  auto const ofEdge = WDxNameUtil::FindLeafGenTagAttrib(tjx::adjacent(end, bend.face));
  auto const ofFace = WDxNameUtil::FindLeafGenTagAttrib(end);
  if (!ofEdge || !ofFace)
    return;
  // The end takes over the tag of its edge with the bend's skin but keeps its own flags, with
  // kBendEnd added. As a bend is listed once for each skin, the edge of the skin listed last
  // decides. Without both tags nothing changes.
  WDxGenTag tag = WDxNameUtil::GetGenTag(ofEdge);
  tag.flags = WDxNameUtil::GetGenTag(ofFace).flags | WDxGenTag::kBendEnd;
  WDxNameUtil::SetGenTag(ofFace, tag);
}

void ImprintAcross(TJxEDGE const& bendLine, KyGePlane const& plane, KyGeVector3d const& direction)
{
  // Only faces that touch an end of the bend line are offered, so the plane leaves the rest of the
  // plate uncut.
  std::vector<TJxFACE> faces = tjx::get_all_faces(tjx::get_start_vertex(bendLine));
  std::ranges::copy(tjx::get_all_faces(tjx::get_end_vertex(bendLine)), std::back_inserter(faces));
  std::vector<TJxEDGE> made;
  (void)tjx::imprint_faces(tjx::get_body(bendLine), plane, faces, made);  // the side then stays whole
  for (TJxEDGE const& edge : made) {
    if (!tjx::edge_start_direction(edge).isParallelTo(direction))
      tjx::set_detailedgeinfo_attrib(edge);
  }
}

}  // namespace

bool PKxUtil::IsExistingSegment(TJxEDGE const& link, KyGePoint3d const& a, KyGePoint3d const& b,
                                Lines const& lines)
{
  // A segment counts as the same whichever way it runs. An empty link matches nothing, and the
  // parameters 0 and 1 are the two ends of a line.
  auto const joinsThem = [&](KyGePoint3d const& start, KyGePoint3d const& end) {
    return (start.isEqualTo(a) && end.isEqualTo(b)) || (start.isEqualTo(b) && end.isEqualTo(a));
  };
  return (link && joinsThem(tjx::edge_start_position(link), tjx::edge_end_position(link))) ||
         std::ranges::any_of(
             lines, [&](auto const& line) { return joinsThem(line->evalPoint(0), line->evalPoint(1)); });
}

BLxResult PKxUtil::SplitCapFacesAtBends(TJxBODY const& plate, double thickness, KyGeVector3d const* direction,
                                        bool axisMarks)
{
  if (!plate || !direction)
    return {};
  BLxResult result;
  // One cap that can't be split doesn't keep the others from being tried.
  for (TJxFACE const& cap : CapsOf(plate, *direction))
    result.KeepFirst(SplitCap(cap, thickness));
  if (axisMarks)
    SetNoCombineOnBendEdges(plate, *direction);
  else
    SetNoCombineOnCommonEdges(plate, thickness);
  // The caps are collected anew because the splitting has made more faces. Only pieces with an arc
  // in their outline belong to a bend.
  for (TJxFACE const& cap : CapsOf(plate, *direction))
    if (!ArcsOf(cap).empty())
      WDxFeatureMarks::SetBendFlag(cap);
  return result;
}

BLxResult PKxUtil::SplitBendEndFaces(TJxBODY const& plate, double thickness, bool keepTags)
{
  if (!plate)
    return {};
  std::vector<Bend> const bends = BendsOf(plate, thickness);
  Lines lines;
  // The lines of all bends are gathered first, so that the body is split once. The second listing
  // of a bend finds its lines already there.
  for (Bend const& bend : bends)
    AddLinesAcross(bend.face, bend.twin, thickness, {}, lines);
  BLxResult result = tjx::SplitFacesWithDetailEdges(lines, plate);

  for (Bend const& bend : bends) {
    // Looked up only after the splitting: before it, the face that touches both skins may be the
    // whole side of the plate.
    for (TJxFACE const& end : EndFacesOf(bend)) {
      tjx::set_no_combine_attrib(end);
      if (!keepTags)
        NumberLikeItsEdge(end, bend);
    }
  }
  return result;
}

BLxResult PKxUtil::TrackFacesWithDetailEdges(TJxBODY const& plate, double thickness)
{
  std::vector<Bend> const bends = BendsOf(plate, thickness);
  for (Bend const& bend : bends) {
    std::array<TJxEDGE, 2> bendLines;
    std::vector<KyGePlane> planes;
    std::vector<KyGeVector3d> directions;
    GetBendLinePlanes(bend.face, bendLines[0], bendLines[1], planes, directions, thickness);
    // There may be fewer than two planes, and no more than the two bend lines can be used.
    for (std::size_t i = 0; i < std::min(planes.size(), bendLines.size()); ++i)
      ImprintAcross(bendLines[i], planes[i], directions[i]);
  }

  // A pass of its own, since the imprint for one bend can still divide a face beside another.
  // Faces without a detail edge may be combined as before.
  for (Bend const& bend : bends) {
    for (TJxFACE const& face : tjx::get_all_adjacent_faces(bend.face)) {
      if (std::ranges::any_of(tjx::get_all_edges(face), tjx::is_detail_edge_entity))
        tjx::set_no_combine_attrib(face);
    }
  }
  return {};
}
