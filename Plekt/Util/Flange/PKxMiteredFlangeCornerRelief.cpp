// The relief at a corner where the bends of two flanges meet, or these two and an existing third.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <cmath>
#include <numbers>

#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrSweep.h"

using Corner = PKxFlangeEnd::CornerRelation;

struct PKxMiteredFlange::Relief {
  PKxReliefType::PKxReliefTypeValue type;
  double size;

  PKxOutlineEdge::CornerMark Mark(std::int32_t version = 0) const { return {type, size, version}; }
};

// A corner with both flanges laid flat. The neighbour's bend is the mirror image of this one's.
//
//                        o wallStart
//       this bend        |
//     - - - middle - - - | - +         +: where a round or square relief has its centre
//                        |   :
//     ===== bendLine ====o-------o neighbourWallStart
//         base     point |   :
struct PKxMiteredFlange::FlatCorner {
  KyGePoint3d point;
  KyGePoint3d wallStart;
  KyGePoint3d neighbourWallStart;
  KyGeLine3d bendLine;
  KyGeLine3d neighbourBendLine;
  KyGeLine3d middle;
  KyGeLine3d neighbourMiddle;
};

namespace {

KyGeMatrix3d Mirror(PKxFlangeEnd const& at)
{
  return KyGeMatrix3d().setToMirroring(at.miterPlane);
}

KyGeLine3d Mirrored(KyGeLine3d line, PKxFlangeEnd const& at)
{
  line.transformBy(Mirror(at));
  return line;
}

void NumberEdges(PKxOutline& outline, WDxGenTag tag)
{
  for (std::size_t i = 0; i < outline.size(); ++i) {
    if (outline.size() > 1)
      tag.SetPathNumber(static_cast<std::uint32_t>(i + 1));
    outline[i].tag = tag;
  }
}

void MarkThreeBendEdge(TJxEDGE const& edge, PKxOutlineEdge::CornerMark const& mark)
{
  tjx::set_corner_attrib(edge, mark.reliefType, mark.size, mark.version);
  tjx::set_ombrelcorner_attrib(edge, mark.reliefType, mark.size, mark.version);
}

TJxEDGE FindCurvedEdge(TJxVERTEX const& vertex, TJxFACE const& face)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
    if (!tjx::is_LinearEdge(edge) && tjx::find_coedge(edge, face))
      return edge;
  }
  return {};
}

}  // namespace

BLxResult PKxMiteredFlange::BuildCornerRelief(End& at) const
{
  if (!NeedsCornerRelief(at))
    return {};

  CornerInfo const& corner = at.corner;
  if (corner.overlapFlag)
    return BuildThreeBendRelief(at, {corner.thirdMethodReliefType, corner.thirdMethodRadius});
  if (at.cornerRelation != Corner::kSameFace)
    return BuildThreeBendRelief(at, {PKxReliefType::kThreeBendIntersection, corner.cornerReliefSize});

  Relief relief{corner.cornerReliefType, corner.cornerReliefSize};
  if (at.HasOverlapSeam() && relief.type == PKxReliefType::kCornerTear)
    relief.type = PKxReliefType::kCornerTrimToBend;

  if (PKxCornerUtil::IsRoundRelief(relief.type) || PKxCornerUtil::IsSquareRelief(relief.type))
    return BuildShapedRelief(at, relief);
  switch (relief.type) {
    case PKxReliefType::kCornerTear:
      return BuildTriangleRelief(at);
    case PKxReliefType::kCornerLinearWeld:
    case PKxReliefType::kCornerStraight:
    case PKxReliefType::kCornerArcWeld:
      RestartFirstWorkEdge(at);
      break;
    case PKxReliefType::kCornerTrimToBend:
      CutSectionAtMiter(at);
      break;
    default:
      return {};
  }
  at.workEdges.front().corner = relief.Mark();
  return {};
}

bool PKxMiteredFlange::NeedsCornerRelief(End const& at) const
{
  if (!HasBendState() || at.cornerRelation == Corner::kNone || at.passMode != End::PassMode::kNeighbour)
    return false;
  if (at.vertexKind == PKxQueryUtil::kConcaveCorner && !IsNewerThanVorbek())
    return false;
  // Bends that stand off their edges meet only where the two extensions of the base do.
  if (m_profileSide == ProfileSide::kOutsideFace &&
      (at.cornerRelation != Corner::kSameFace || at.neighbourCoedge != at.loopCoedge))
    return false;
  return tjx::is_CircularEdge(tjx::get_edge(m_profileCoedges.front())) && UnfoldStyleInForce();
}

BLxResult PKxMiteredFlange::FindFlatCorner(End const& at, FlatCorner& corner) const
{
  PKxOutlineEdge const& first = at.workEdges.front();
  TJxFlange::Bend const& bend = at.bends.front();
  corner.point = OntoAlongEdge(first.start, at.miterPlane);
  corner.wallStart = first.end;
  corner.neighbourWallStart = Mirror(at) * first.end;
  corner.bendLine = KyGeLine3d(corner.point, edgeDirection);
  corner.neighbourBendLine = Mirrored(corner.bendLine, at);
  corner.middle =
      KyGeLine3d(first.start + bend.flatDirection * (bend.neutralRadius * bend.angle / 2), edgeDirection);
  corner.neighbourMiddle = Mirrored(corner.middle, at);
  if (!at.HasOverlapSeam())
    return {};

  // At an overlap the two flanges differ: lay out the neighbour's end as well.
  TJxBODY profile;
  if (BLxResult copied = tjx::copy_body(m_profile, profile, settings.partition); !copied.IsOk())
    return copied;
  PKxMiteredFlange neighbour(settings, profile, m_profileNormal, FrameAt(baseCoedge),
                             tjx::get_edge(at.neighbourCoedge), {},
                             {extentType, tjx::coedge_start_position(at.neighbourCoedge),
                              tjx::coedge_end_position(at.neighbourCoedge)});
  End& facing = at.isStart ? neighbour.end : neighbour.start;
  facing.neighbourCoedge = baseCoedge;
  facing.passMode = End::PassMode::kNeighbour;
  facing.corner = at.corner;
  if (BLxResult laid = neighbour.GetEndSectionEdges(facing); !laid.IsOk())
    return laid;
  corner.neighbourWallStart = facing.workEdges.front().end;
  return {};
}

BLxResult PKxMiteredFlange::GetEndSectionEdges(End& at)
{
  if (BLxResult completed = Complete(); !completed.IsOk())
    return completed;
  if (BLxResult planes = ComputePlanes(); !planes.IsOk())
    return planes;
  return BuildEndSection(at);
}

// Takes off the tip of the base that is left between the two bends.
BLxResult PKxMiteredFlange::BuildTriangleRelief(End& at) const
{
  KyGePoint3d const own = at.workEdges.front().start;
  KyGePoint3d const tip = OntoAlongEdge(own, at.miterPlane);
  if (own.isEqualTo(tip))
    return {};

  PKxOutline triangle = MakePolygon({own, Mirror(at) * own, tip});
  NumberEdges(triangle, MakeReliefEdgeTag(at));
  return BuildOutlineWire(triangle, settings, at.sideBody);
}

BLxResult PKxMiteredFlange::BuildShapedRelief(End& at, Relief const& relief) const
{
  FlatCorner corner;
  if (BLxResult found = FindFlatCorner(at, corner); !found.IsOk())
    return found;
  KyGePoint3d centre;
  if (!PKxCornerUtil::IsLineIntersectionNearPoints(relief.type, relief.size, centre, corner.point,
                                                   corner.wallStart, corner.neighbourWallStart, corner.middle,
                                                   corner.neighbourMiddle))
    return BLxResultCode{tjx::code::kNothing};

  // A relief too small to part the bends is left to the flat pattern, which reports it.
  if (!PKxCornerUtil::MakeEdgesFromCurvePoints(relief.type, relief.size, centre, corner.point,
                                               corner.wallStart, corner.neighbourWallStart, corner.bendLine,
                                               corner.neighbourBendLine)) {
    CutSectionAtMiter(at);
    at.workEdges.front().corner = relief.Mark();
    return {};
  }
  if (BLxResult built = BuildOutlineWire(DrawShapedRelief(at, relief, centre), settings, at.sideBody);
      !built.IsOk())
    return built;
  for (TJxEDGE const& side : tjx::get_all_edges(at.sideBody))
    tjx::set_attrib(side, tjx::get_ATTRIB_TJX_FoldedRelief_TYPE());
  return FitSectionToCornerRelief(at);
}

PKxOutline PKxMiteredFlange::DrawShapedRelief(End const& at, Relief const& relief,
                                              KyGePoint3d const& centre) const
{
  KyGeVector3d const toFlange = at.miterPlane.normal();
  KyGeVector3d const alongMiter = baseNormal.crossProduct(toFlange).normal();

  PKxOutline outline;
  if (PKxCornerUtil::IsRoundRelief(relief.type)) {
    // The circle begins in the open corner, so that its seam parts no face of the relief.
    KyGeVector3d const open = alongMiter.dotProduct(inwardDirection) < 0 ? alongMiter : -alongMiter;
    KyGePoint3d const seam = centre + open * (relief.size / 2);
    outline.push_back({.start = seam,
                       .end = seam,
                       .curve = std::make_shared<KyGeCircArc3d>(centre, baseNormal, open, relief.size / 2,
                                                                0.0, 2 * std::numbers::pi)});
  } else {
    double const half = relief.size / std::numbers::sqrt2;
    outline = MakePolygon({centre + alongMiter * half, centre + toFlange * half, centre - alongMiter * half,
                           centre - toFlange * half});
  }

  WDxGenTag tag = MakeReliefEdgeTag(at);
  tag.SetSMFBend();
  NumberEdges(outline, tag);
  for (PKxOutlineEdge& side : outline)
    side.corner = relief.Mark();
  return outline;
}

WDxGenTag PKxMiteredFlange::MakeReliefEdgeTag(End const& at) const
{
  WDxGenTag tag = at.TagLike(WDxTagMgrSweep::GetGenTag(at.vertex).value_or(WDxGenTag{1, 1}));
  tag.SetSMFCorner();
  tag.SetSMFCornerRelief();
  return tag;
}

// Two flanges meet across an existing bend. Folded, the corner is only opened; the flat pattern draws the
// relief between the edges that are marked here.
BLxResult PKxMiteredFlange::BuildThreeBendRelief(End& at, Relief const& relief) const
{
  TJxFACE const bendFace = tjx::get_face(tjx::get_partner_coedge(at.loopCoedge));
  if (IsPiecePass() || !PKxCornerUtil::IsThreeBendRelief(relief.type) || !tjx::is_CylindricalFace(bendFace))
    return {};
  TJxEDGE const bendEdge = FindCurvedEdge(at.vertex, bendFace);
  if (!bendEdge)
    return {};
  if (m_profileSide == ProfileSide::kInsideFace) {
    if (BLxResult built = BuildBendSliceTool(at, bendFace, bendEdge); !built.IsOk() || !at.sideBody)
      return built;
  }

  if (at.HasOverlapSeam()) {
    SquareSectionAtEdgeEnd(at);
  } else if (at.corner.seamType == PKxCornerTypeEnum::kAutoMiter &&
             at.cornerRelation == Corner::kAcrossBend) {
    RestartFirstWorkEdge(at);
    at.workEdges.front().corner = relief.Mark(settings.version);
    if (!at.sideBody)
      MarkThreeBendEdges(bendFace, bendEdge, relief);
  }
  if (at.corner.seamType == PKxCornerTypeEnum::kAutoMiter) {
    for (TJxEDGE const& edgeOfTool : tjx::get_all_edges(at.sideBody)) {
      if (!tjx::is_LinearEdge(edgeOfTool))
        MarkThreeBendEdge(edgeOfTool, relief.Mark(settings.version));
    }
  }
  return {};
}

// The end of the existing bend, from the line on which the new bends begin outwards.
BLxResult PKxMiteredFlange::BuildBendSliceTool(End& at, TJxFACE const& bendFace,
                                               TJxEDGE const& bendEdge) const
{
  KyGePoint3d onAxis;
  KyGeVector3d axis;
  KyGePoint3d crossing;
  if (!tjx::get_face_axis(bendFace, onAxis, axis) ||
      !at.TangentOf(at.loopCoedge).intersectWith(m_baseLine, crossing))
    return {};

  KyGePlane const plane(crossing, axis);
  KyGePoint3d const from = tjx::edge_start_position(bendEdge);
  KyGePoint3d const to = tjx::edge_end_position(bendEdge);
  KyGePoint3d const farthest = plane.distanceTo(from) > plane.distanceTo(to) ? from : to;
  if (plane.isOn(farthest))
    return {};

  PKxOutline const section =
      DrawBendCrossSection(bendFace, from.orthoProject(plane),
                           tjx::edge_mid_position(bendEdge).orthoProject(plane), to.orthoProject(plane));
  if (BLxResult built = BuildOutlineWire(section, settings, at.sideBody); !built.IsOk())
    return built;
  return TJxExtrude(at.sideBody, (farthest - farthest.orthoProject(plane)) * 2).compute();
}

// The existing bend's end on both skins.
void PKxMiteredFlange::MarkThreeBendEdges(TJxFACE const& bendFace, TJxEDGE const& bendEdge,
                                          Relief const& relief) const
{
  MarkThreeBendEdge(bendEdge, relief.Mark(settings.version));

  // Look down the bend's end face, from a little below this skin.
  constexpr double kHeadStart = 0.1;
  KyGePoint3d const middle = tjx::edge_mid_position(bendEdge);
  KyGeVector3d const down = -tjx::face_normal(bendFace, middle);
  TJxENTITY hit;
  double const distance =
      tjx::ray_test_entity(middle + down * (kHeadStart * settings.thickness), down, tjx::get_resabs(),
                           tjx::get_adjacent_face(bendEdge, bendFace), hit);
  if (std::abs(distance - (1 - kHeadStart) * settings.thickness) >= tjx::get_resabs())
    return;
  if (TJxEDGE const twin = FindReliefEdge(hit, middle); twin && !tjx::is_LinearEdge(twin))
    MarkThreeBendEdge(twin, relief.Mark(settings.version));
}
