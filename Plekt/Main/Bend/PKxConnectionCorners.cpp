// A contour flange that is extruded with sharp corners: each is cut away, and a bend put in its place.

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Util/Bend/PKxJointTrim.h"
#include "Plekt/Util/Bend/PKxSharpCorner.h"
#include "Plekt/Util/Sheet/PKxLumps.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxBendCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGe.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using PKxLumps::Gather;

constexpr char kSource[] = "Main/PKxConnectionState";

KyGeVector3d AwayFrom(TJxVERTEX const& vertex, TJxEDGE const& edge)
{
  return tjx::get_start_vertex(edge) == vertex ? tjx::edge_start_direction(edge)
                                               : -tjx::edge_end_direction(edge);
}

KyGeVector3d IntoFace(TJxEDGE const& edge, TJxFACE const& face)
{
  return tjx::plane_normal(face).crossProduct(tjx::coedge_start_direction(tjx::find_coedge(edge, face)));
}

// The face at the start of the corner's edge, on which the profile shows; empty unless it is planar.
TJxFACE CapAt(TJxVERTEX const& vertex, PKxSharpCorner const& corner)
{
  TJxFACE cap;
  for (TJxFACE const& face : tjx::get_all_faces(vertex)) {
    if (std::ranges::count(corner.faces, face) == 0)
      cap = face;
  }
  return tjx::is_PlanarFace(cap) ? cap : TJxFACE();
}

// The edge of the cap at the vertex, other than the one given.
TJxEDGE NextInCap(TJxVERTEX const& vertex, TJxEDGE const& edge, TJxFACE const& cap)
{
  for (TJxEDGE const& next : tjx::get_all_edges(vertex)) {
    if (next != edge && tjx::find_coedge(next, cap))
      return next;
  }
  return {};
}

TJxEDGE EdgeBetween(TJxVERTEX const& vertex, TJxFACE const& cap, TJxFACE const& skin)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(vertex)) {
    if (tjx::find_coedge(edge, cap) && tjx::find_coedge(edge, skin))
      return edge;
  }
  return {};
}

// Of the two points at which tangents from the point touch the circle, the one that lies more towards `goal`.
KyGePoint3d TangentPointTowards(KyGePoint3d const& goal, KyGePoint3d const& from, KyGeCircArc3d const& circle)
{
  KyGeVector3d const toCentre = circle.center() - from;
  double const angle = std::asin(std::min(circle.radius() / toCentre.length(), 1.0));
  auto const tangent = [&](double turn) { return KyGeVector3d(toCentre).rotateBy(turn, circle.normal()); };
  bool const turnsLeft = tangent(angle).angleTo(goal - from) <= tangent(-angle).angleTo(goal - from);
  return from + tangent(turnsLeft ? angle : -angle) * std::cos(angle);
}

BLxResult BuildPath(std::optional<KyGeLineSeg3d> const& before, KyGeCircArc3d const& arc,
                    std::optional<KyGeLineSeg3d> const& after, OzeRef<TJxPartition> const& partition,
                    TJxBODY& path)
{
  std::vector<KyGePoint3d> points{arc.startPoint(), arc.endPoint()};
  std::vector<KyGeCurve3d const*> curves{&arc};
  if (before) {
    points.insert(points.begin(), before->startPoint());
    curves.insert(curves.begin(), &*before);
  }
  if (after) {
    points.push_back(after->endPoint());
    curves.push_back(&*after);
  }
  return tjx::build_wire(false, points, curves, path, partition).IsOk() ? BLxResult() : PKxCode::kNotFound;
}

}  // namespace

//              .----       A web that is too short for two whole bends becomes a joggle: each bend
//           M /            stops short, and a straight piece leads from it to the middle M of the web.
//       ---'
bool PKxBendConnectionState::TrimBendArcToNeighbourEdge(TJxFACE const& cap, TJxEDGE const& corner,
                                                        TJxVERTEX const& vertex, TJxEDGE const& web,
                                                        TJxEDGE const& leg, double angle, KyGeCircArc3d& arc,
                                                        std::optional<KyGeLineSeg3d>& straight) const
{
  straight.reset();
  TJxVERTEX const far =
      tjx::get_start_vertex(web) == vertex ? tjx::get_end_vertex(web) : tjx::get_start_vertex(web);
  TJxEDGE const otherLeg = NextInCap(far, web, cap);
  double const thickness = m_thickness->GetValue(), radius = PKxUtil::GetClampedRealValue(m_radius);
  if (!tjx::is_LinearEdge(corner) || !tjx::find_coedge(leg, cap) || !tjx::is_LinearEdge(otherLeg) ||
      !AwayFrom(far, otherLeg).isCodirectionalTo(-AwayFrom(vertex, leg), kResolution) ||
      IsSameLength(tjx::edge_length(otherLeg), thickness) || angle < tjx::get_resnor())
    return false;
  double setBack = radius / std::tan(angle / 2), otherSetBack = (radius + thickness) / std::tan(angle / 2);
  if (tjx::get_position(vertex).distanceTo(tjx::get_position(far)) >= setBack + otherSetBack)
    return false;
  if (tjx::is_edge_convex(corner))
    std::swap(setBack, otherSetBack);

  auto const bendStart = [&](TJxVERTEX const& at, TJxEDGE const& edge, double back) {
    return tjx::get_position(at) + AwayFrom(at, edge) * back + IntoFace(edge, cap) * (thickness / 2);
  };
  KyGePoint3d const onLeg = bendStart(vertex, leg, setBack);
  KyGePoint3d const middle = onLeg.midPointTo(bendStart(far, otherLeg, otherSetBack));
  KyGeCircArc3d const middleArc = KyGeCircArc3d(arc).setRadius(radius + thickness / 2);
  if (middleArc.radius() > middle.distanceTo(arc.center()) + tjx::get_resabs())
    return false;

  KyGePoint3d const touch = TangentPointTowards(onLeg, middle, middleArc);
  double const cut = middleArc.paramOf(touch);
  if (cut < arc.startAng() + tjx::get_resabs() || cut > arc.endAng() - tjx::get_resabs())
    return false;
  KyGePoint3d const onArc = arc.evalPoint(cut), onWeb = middle + (onArc - touch);
  bool const startsOnLeg = middleArc.startPoint().distanceTo(onLeg) < middleArc.endPoint().distanceTo(onLeg);
  arc.setAngles(startsOnLeg ? arc.startAng() : cut, startsOnLeg ? cut : arc.endAng());
  if (!onArc.isEqualTo(onWeb, kResolution))
    straight = startsOnLeg ? KyGeLineSeg3d(onArc, onWeb) : KyGeLineSeg3d(onWeb, onArc);
  return true;
}

std::vector<TJxEDGE> PKxCFlangeConnectionState::FindCurrentEdges() const
{
  std::vector<TJxEDGE> current;
  for (TJxEDGE const& edge : m_profileEdges) {
    if (TJxEDGE const now = tjx::find_common_edge(tjx::get_start_vertex(edge), tjx::get_end_vertex(edge)))
      current.push_back(now);
  }
  return current;
}

void PKxCFlangeConnectionState::CollectConcaveBendEdges(TJxBODY const& plate, EdgeSets const& references)
{
  auto const isInnerCorner = [&](TJxEDGE const& edge) {
    if (!tjx::is_LinearEdge(edge) || !tjx::is_edge_concave(edge) ||
        !tjx::edge_start_direction(edge).isParallelTo(m_plateSpan, kResolution) ||
        !std::ranges::all_of(tjx::get_all_faces(edge), tjx::is_PlanarFace))
      return false;
    std::vector<PKxSheetMetalFace> broadFaces, sideFaces;
    PKxUtil::GetAllFaces(edge, m_thickness->GetValue(), broadFaces, sideFaces);
    KyGePlane side;
    return sideFaces.empty() || (sideFaces.back().GetPlane(side).IsOk() && !side.isCoplanarTo(m_startPlane) &&
                                 !side.isCoplanarTo(m_endPlane));
  };

  m_profileEdges.clear();
  for (TJxEDGE const& edge : tjx::get_all_edges(plate)) {
    if (!isInnerCorner(edge))
      continue;
    auto const runsAlong = [&](TJxEDGE const& reference) {
      return tjx::edge_start_direction(reference).isParallelTo(m_plateSpan, kResolution);
    };
    m_profileEdges.insert(
        m_profileEdges.end(),
        references.empty() ? 1 : std::ranges::count_if(StraightEdgesOf(references), runsAlong), edge);
  }
}

BLxResult PKxCFlangeConnectionState::BuildCornerBend(TJxEDGE const& edge,
                                                     OzeRef<TJxPartition> const& partition,
                                                     PKxBendTagRecord const& record, TagData const* tagData,
                                                     TJxBODY& bend)
{
  double const thickness = m_thickness->GetValue(), radius = PKxUtil::GetClampedRealValue(GetRadius());
  PKxSharpCorner corner;
  if (!corner.Read(edge, thickness, radius).IsOk())
    return BLxError(PKxCode::kNoBendBetweenFaces, kSource);
  TJxVERTEX const vertex = tjx::get_start_vertex(tjx::find_coedge(edge, corner.faces[0]));
  TJxFACE const cap = CapAt(vertex, corner);
  if (!cap)
    return {};
  TJxEDGE const first = EdgeBetween(vertex, cap, corner.faces[0]),
                second = EdgeBetween(vertex, cap, corner.faces[1]);
  if (!first || !second)
    return BLxError(PKxCode::kNoBendBetweenFaces, kSource);

  KyGeVector3d const inward = (corner.intoPlate[0] + corner.intoPlate[1]).normal();
  KyGePoint3d const centre = corner.start + inward * (corner.setBack / std::cos(corner.angle / 2));
  KyGeVector3d const axis = corner.intoPlate[1].crossProduct(corner.intoPlate[0]).normal();
  KyGeCircArc3d arc(centre, axis, (corner.TangentPoint(0) - centre).normal(), radius, 0,
                    std::numbers::pi - corner.angle);
  std::optional<KyGeLineSeg3d> before, after;
  TrimBendArcToNeighbourEdge(cap, edge, vertex, first, second, corner.angle, arc, before);
  TrimBendArcToNeighbourEdge(cap, edge, vertex, second, first, corner.angle, arc, after);

  KyGeMatrix3d toPathStart = KyGeMatrix3d::rotation(arc.startAng(), axis, centre);
  if (before)
    toPathStart.preMultBy(KyGeMatrix3d::translation(before->startPoint() - before->endPoint()));
  TJxBODY path;
  BLxResult result = corner.BuildSection(partition, bend);
  result.KeepFirst(BuildPath(before, arc, after, partition, path));
  result.KeepFirst(tjx::transform_body(bend, toPathStart));
  if (result.IsOk())
    result = PKxNameUtil::CreateTaggedCFlangeBendBody(bend, path, tagData ? *tagData : TagData(), record);
  ShowRadius(centre + corner.span / 2, centre + corner.span / 2 - inward * (radius + thickness), axis);
  return result;
}

BLxResult PKxCFlangeConnectionState::BuildCFlangeBendBodies(std::vector<TJxEDGE> const& edges, TJxBODY& bends,
                                                            OzeSegment* segment,
                                                            WDxFeatureIdentifier const& feature,
                                                            TagData const* tagData)
{
  bends = {};
  m_fillPieces.clear();
  for (TJxEDGE const& edge : edges) {
    TJxBODY bend;
    if (BLxResult built = BuildCornerBend(edge, tjx::PartitionOfOzeSegmented(segment),
                                          TagRecord(feature, tagData), tagData, bend);
        !built.IsOk())
      return built;
    if (bend)
      m_fillPieces.push_back(bend);
  }
  return m_legacy ? Gather(m_fillPieces, tjx::unite, bends) : BLxResult();
}

BLxResult PKxCFlangeConnectionState::ComputeConnectionBody(TJxBODY const& /*part*/, EdgeSets const& edges,
                                                           TJxBODY& connection, OzeSegment* segment,
                                                           WDxFeatureIdentifier& feature,
                                                           TagData const* tagData)
{
  m_cutPieces.clear();
  m_workingBody = m_connectionBody = {};
  m_reliefs.clear();
  m_frame = {};
  ClearPreviewData();

  std::vector<TJxEDGE> const corners = FindCurrentEdges();
  for (TJxEDGE const& edge : corners) {
    std::array<KyGeLineSeg3d, 2> tangentLines;
    if (BLxResult built = BuildEdgeSweepBody(
            tjx::PartitionOfOzeSegmented(segment), edge, m_thickness->GetValue(),
            PKxUtil::GetClampedRealValue(GetRadius()), m_cutPieces.emplace_back(), tangentLines);
        !built.IsOk())
      return built;
  }
  BLxResult result = m_legacy ? Gather(m_cutPieces, tjx::unite, m_workingBody) : BLxResult();
  TJxBODY bends;
  if (result.IsOk())
    result = BuildCFlangeBendBodies(corners, bends, segment, feature, tagData);
  if (result.IsOk() && m_type->GetValue() == PKxConnectionType::kSingleBend)
    result = ComputeSingleBendBody(edges, connection, segment, feature, tagData);
  if (std::vector pieces{bends}; result.IsOk() && bends)
    result = Gather(pieces, tjx::unite, connection);
  if (result.IsOk())
    m_connectionBody = connection;
  return result;
}
