// Ways to reshape the start of an end's section, where its bend meets the base. All of it lies in the flat.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <algorithm>

#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

std::optional<WDxGenTag> AsCornerRelief(std::optional<WDxGenTag> tag)
{
  if (tag)
    tag->SetSMFCornerRelief();
  return tag;
}

// The tag of a step that follows an edge, out to the wall.
std::optional<WDxGenTag> AsStep(std::optional<WDxGenTag> tag)
{
  if (tag)
    tag->SetPathNumber(1);
  return tag;
}

// The first bend is one work edge, or two where it was split.
std::size_t EdgesOfFirstBend(PKxOutline const& section)
{
  return section.size() > 1 && !section[1].IsStraight() ? 2 : 1;
}

}  // namespace

// The point of the base face that is nearest to `from`, on the way along the edge to its other end; none when
// that way doesn't cross the face in one piece.
std::optional<KyGePoint3d> PKxMiteredFlange::LastPointOnBase(End const& at, KyGePoint3d const& from) const
{
  std::vector<TJxEDGE> inside;
  TJxEDGE const way = tjx::make_edge(from, LevelWith(from, Opposite(at).edgePoint), settings.partition);
  if (!tjx::intersect_Edge_Face(way, baseFace, inside).IsOk() || inside.size() != 1)
    return std::nullopt;

  KyGePoint3d const first = tjx::edge_start_position(inside.front());
  KyGePoint3d const last = tjx::edge_end_position(inside.front());
  return first.distanceTo(from) <= last.distanceTo(from) ? first : last;
}

// Where the line on which the bend begins meets the mitre, or leaves the base before it does.
KyGePoint3d PKxMiteredFlange::MiterPointOnBase(End const& at) const
{
  KyGePoint3d const point = OntoAlongEdge(at.workEdges.front().start, at.miterPlane);
  if (!m_basePlane.isOn(point) || tjx::point_in_face(point, baseFace) != tjx::kPointOutside)
    return point;
  return LastPointOnBase(at, point).value_or(point);
}

// The bend's end becomes one straight line, from the corner of the base to the wall.
void PKxMiteredFlange::RestartFirstWorkEdge(End& at) const
{
  PKxOutlineEdge& first = at.workEdges.front();
  PKxOutlineEdge straight{first.start, first.end, AsCornerRelief(first.tag)};

  if (at.cornerRelation == End::CornerRelation::kSameFace) {
    straight.start = MiterPointOnBase(at);
  } else if (at.cornerRelation == End::CornerRelation::kAcrossBend) {
    KyGeLine3d const bendLine(tjx::coedge_start_position(at.loopCoedge),
                              tjx::coedge_start_direction(at.loopCoedge));
    if (!KyGeLine3d(first.start, edgeDirection).intersectWith(bendLine, straight.start))
      return;
  } else {
    straight.start = at.reliefPoint.orthoProject(KyGePlane(first.start, baseNormal));
    straight.tag = first.tag;
  }
  first = straight;
}

// The bend ends square: where the wall ends, but not beyond the corner of the base.
void PKxMiteredFlange::CutSectionAtMiter(End& at) const
{
  PKxOutlineEdge const first = at.workEdges.front();
  std::optional<WDxGenTag> const tag = AsCornerRelief(first.tag);
  KyGePoint3d const underWall = LevelWith(first.start, first.end);
  KyGeLineSeg3d const bendLine(LevelWith(first.start, Opposite(at).edgePoint),
                               OntoAlongEdge(first.start, at.miterPlane));

  bool const offBase = m_profileSide == ProfileSide::kInsideFace &&
                       tjx::point_in_face(underWall, baseFace) == tjx::kPointOutside;
  if (bendLine.isOn(underWall) && !offBase) {
    at.workEdges.front() = {underWall, first.end, tag};
    return;
  }
  KyGePoint3d const foot = MiterPointOnBase(at);
  KyGePoint3d const head = LevelWith(first.end, foot);
  PKxOutline square{{foot, head, tag}};
  if (at.workEdges.size() > 1)
    square.push_back({head, first.end, AsStep(tag)});
  at.ReplaceWorkEdges(1, square);
}

// The blank must reach into the relief, or a sliver of the gap would be left between relief and bend.
BLxResult PKxMiteredFlange::FitSectionToCornerRelief(End& at) const
{
  TJxBODY area;
  BLxResult covered = tjx::copy_body(at.sideBody, area, settings.partition);
  if (!covered.KeepFirst(tjx::cover_wires(area)).IsOk())
    return covered;

  PKxOutlineEdge const first = at.workEdges.front();
  std::vector<TJxFACE> const faces = tjx::get_all_faces(area);
  if (faces.empty() || tjx::point_in_face(first.start, faces.front()) != tjx::kPointOutside)
    return {};
  if (tjx::point_in_face(first.end, faces.front()) == tjx::kPointInside) {
    RestartFirstWorkEdge(at);
    return {};
  }

  TJxEDGE const section = first.IsStraight() ? tjx::make_edge(first.start, first.end, settings.partition)
                                             : tjx::make_edge(*first.curve, settings.partition);
  std::vector<KyGePoint3d> crossings;
  for (TJxEDGE const& side : tjx::get_all_edges(area)) {
    if (BLxResult crossed = tjx::intersect_Edge_Edge(section, side, crossings); !crossed.IsOk())
      return crossed;
  }
  if (crossings.empty())
    return {};

  KyGePoint3d const exit =
      std::ranges::min(crossings, {}, [&](KyGePoint3d const& p) { return p.distanceTo(first.end); });
  std::vector<TJxEDGE> parts;
  if (BLxResult split = tjx::split_edge_at_point(section, exit, parts); !split.IsOk() || parts.size() != 2)
    return split;

  PKxOutlineEdge rest = first;
  rest.start = exit;
  if (!rest.IsStraight())
    rest.curve = tjx::make_curve3d(parts.back());
  at.ReplaceWorkEdges(1, {{OntoAlongEdge(first.start, at.miterPlane), exit}, rest});
  return {};
}

// The first bend ends square at `foot`, and a step leads from there to the wall.
void PKxMiteredFlange::SquareBendAt(End& at, KyGePoint3d const& foot) const
{
  std::size_t const count = EdgesOfFirstBend(at.workEdges);
  std::optional<WDxGenTag> const tag = AsCornerRelief(at.workEdges.front().tag);
  KyGePoint3d const wallStart = at.workEdges[count - 1].end;
  KyGePoint3d const head = LevelWith(wallStart, foot);

  PKxOutline square{{foot, head, tag}};
  if (at.workEdges.size() > count && !head.isEqualTo(wallStart))
    square.push_back({head, wallStart, AsStep(tag)});
  at.ReplaceWorkEdges(count, square);
}

// A bend that would overhang the edge's end, and grow together with the bend beside it, ends square: there,
// or where the wall ends if that is sooner.
void PKxMiteredFlange::SquareSectionAtEdgeEnd(End& at) const
{
  KyGePoint3d const bendStart = at.workEdges.front().start;
  KyGePoint3d const wallStart = at.workEdges[EdgesOfFirstBend(at.workEdges) - 1].end;
  if (at.LiesBeyond(bendStart, at.edgePoint))
    SquareBendAt(at, LevelWith(bendStart, at.LiesBeyond(at.edgePoint, wallStart) ? wallStart : at.edgePoint));
}

// The bend ends square where the wall ends, or where the base does.
void PKxMiteredFlange::SquareSectionAtRelief(End& at) const
{
  KyGePoint3d const wallStart = at.workEdges[EdgesOfFirstBend(at.workEdges) - 1].end;
  KyGePoint3d const underWall = LevelWith(at.workEdges.front().start, wallStart);
  std::optional<KyGePoint3d> const foot = tjx::point_in_face(underWall, baseFace) == tjx::kPointInside
                                              ? underWall
                                              : LastPointOnBase(at, underWall);
  if (foot)
    SquareBendAt(at, *foot);
}

// The base is narrower than the flange: the bend ends with the base, and the wall steps out.
void PKxMiteredFlange::NotchSectionAtRelief(End& at) const
{
  if (!at.OverhangsReliefPoint())
    return;
  KyGePoint3d const wallStart = at.workEdges[*at.firstStraightWorkEdge].start;
  KyGePoint3d const head = at.reliefPoint.orthoProject(KyGePlane(wallStart, inwardDirection));
  if (!at.LiesBeyond(wallStart, head))
    return;

  std::optional<WDxGenTag> const tag = at.workEdges.front().tag;
  at.ReplaceWorkEdges(*at.firstStraightWorkEdge,
                      {{at.reliefPoint, head, tag}, {head, wallStart, AsStep(tag)}});
}
