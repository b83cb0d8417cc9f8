// Seen along the edge, for a right angle:
//
//                        ^ up
//          n ^           |
//            |           |--> f       n: out of the broad face       s: out of the side face
//      ------+-----------B            d: along the edge, as the side face runs
//         base           |--> s       f: the wall's plane normal, into the wall's material
//      ------------------'
//
// The wall's face starts as the broad face, turned by the angle about the edge. The bend location then moves
// it, and the height type finds its top.

#include "Plekt/Util/Flange/PKxFlangeUtil.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

constexpr char kFile[] = "Util/PKxFlangeUtil";
constexpr double kHalfTurn = std::numbers::pi;
constexpr double kRightAngle = std::numbers::pi / 2;

class FlangeWall {
public:
  FlangeWall(TJxEDGE const& edge, double thickness, double radius, KyGePoint3d const& start,
             KyGePoint3d const& end, PKxFlangeOptions const& options)
      : base{start, end}, m_edge(edge), m_thickness(thickness), m_radius(radius), m_options(options)
  {
  }

  KyGePlane plane;
  std::array<KyGePoint3d, 2> base, top;
  std::vector<KyGePoint3d> dimension;

  BLxResult Build()
  {
    for (auto const step : {&FlangeWall::CheckAngle, &FlangeWall::ReadEdge, &FlangeWall::AimAtPoint})
      if (BLxResult done = (this->*step)(); !done.IsOk())
        return done;
    if (m_options.relief)
      KeepClearOfSheet();
    Locate();
    return FindTop();
  }

  // Where the bend takes more than the height, the top lies behind the base.
  bool IsTurnedBack() const { return m_up.dotProduct(top[0] - base[0]) < -tjx::get_resabs(); }

private:
  BLxResult CheckAngle()
  {
    double& angle = m_options.angle;
    // The wall would be placed for the long way round, and then be joined to the sheet by the short one.
    if (std::abs(angle) > kHalfTurn + tjx::get_resabs() &&
        m_options.bendLocation != PKxFlangeUtil::kPlaneThroughEdge)
      return BLxError(PKxCode::kMoreThanHalfTurn, kFile);
    if (angle < 0 && m_options.heightType != PKxFlangeUtil::kFromBaseLine &&
        m_options.bendLocation != PKxFlangeUtil::kPlaneThroughEdge) {
      m_options.reverse = !m_options.reverse;
      angle = -angle;
    }
    if (m_options.heightType == PKxFlangeUtil::kFromBendTangent) {
      if (!m_options.heightDistanceAligned)
        return PKxCode::kNotFound;
      if (angle < kRightAngle || angle >= kHalfTurn)
        return BLxError(PKxCode::kAngleHasNoBendTangent, kFile);
    }
    if (!m_options.heightDistanceAligned) {
      double const rise = std::abs(std::sin(angle));
      if (rise < tjx::get_resabs())
        return BLxError(PKxCode::kWallDoesNotRise, kFile);
      m_options.distance /= rise;
    }
    return {};
  }

  BLxResult ReadEdge()
  {
    PKxSheetMetalFace broad, side;
    if (BLxResult found = PKxUtil::GetSheetMetalFaces(m_edge, m_thickness, true, broad, side); !found.IsOk())
      return found;
    m_coedge = tjx::find_coedge(m_edge, side.GetFace());
    m_n = broad.GetNormal();
    m_s = side.GetNormal();
    m_d = tjx::coedge_start_direction(m_coedge);
    m_b = tjx::coedge_start_position(m_coedge);
    return {};
  }

  // The plane parallel to the broad face, so deep in the sheet.
  KyGePlane BaseAt(double depth) const { return {m_b - m_n * depth, m_n}; }
  KyGePlane WallAt(double depth) const
  {
    return {plane.pointOnPlane() + plane.normal() * depth, plane.normal()};
  }
  // The located plane is the wall's outer face, else its inner one.
  bool IsOuterFace() const { return m_options.bendLocation == PKxFlangeUtil::kBendTangentToEdge; }

  // The others keep their slope, and are only followed the other way.
  bool IsMirroredWhenReversed() const
  {
    return m_options.bendLocation != PKxFlangeUtil::kPlaneThroughEdge &&
           m_options.bendLocation != PKxFlangeUtil::kBendTangentToEdge;
  }

  // The side on which the point lies decides where the wall goes: reversed, it would miss its angle.
  BLxResult AimAtPoint()
  {
    if (m_options.heightType != PKxFlangeUtil::kToPoint)
      return {};
    KyGeVector3d const away = (m_n * BaseAt(0).signedDistanceTo(m_options.toPoint)).normal();
    m_target = KyGePlane(m_options.toPoint - away * m_options.toOffset, away);
    if (BaseAt(0).signedDistanceTo(m_target.pointOnPlane()) < -tjx::get_resabs())
      m_options.reverse = true;
    else if (IsMirroredWhenReversed())
      m_options.reverse = false;
    if (m_options.reverse && m_options.bendLocation == PKxFlangeUtil::kBendTangentToEdge)
      return BLxError(PKxCode::kWrongSideForTangentBend, kFile);
    return {};
  }

  void KeepClearOfSheet()
  {
    std::array const vertices{tjx::get_start_vertex(m_coedge), tjx::get_end_vertex(m_coedge)};
    std::array const ends{tjx::get_position(vertices[0]), tjx::get_position(vertices[1])};
    auto const isEqual = [](KyGePoint3d const& a, KyGePoint3d const& b) {
      return a.isEqualTo(b, kResolution);
    };
    if (!std::ranges::is_permutation(base, ends, isEqual))
      return;
    base = ends;
    for (int end : {0, 1}) {
      KyGeVector3d const outward = end == 0 ? -m_d : m_d;
      if (PKxQueryUtil::NeedsClearanceAt(vertices[end], m_edge, outward, m_thickness))
        base[end] -= outward * m_options.reliefWidth;
    }
  }

  void Move(KyGeMatrix3d const& motion)
  {
    plane = KyGePlane(motion * plane.pointOnPlane(), plane.normal());
    for (KyGePoint3d& point : base)
      point.transformBy(motion);
  }

  void Locate()
  {
    KyGeVector3d const turned = KyGeVector3d(m_n).rotateBy(m_options.angle, m_d);
    m_up = turned.crossProduct(m_d) * (m_options.reverse ? -1 : 1);
    switch (m_options.bendLocation) {
      case PKxFlangeUtil::kPlaneThroughEdge:
        plane = KyGePlane(m_b, m_options.offsetDirection && !m_options.relief ? -turned : turned);
        break;
      case PKxFlangeUtil::kInnerFaceAtEdge:
        LocateInnerFace(turned, {});
        break;
      case PKxFlangeUtil::kOuterFaceAtEdge:
        LocateInnerFace(turned, KyGeMatrix3d::translation((turned - m_n) * m_thickness));
        break;
      case PKxFlangeUtil::kBendStartsAtEdge:
        LocateInnerFace(turned, KyGeMatrix3d::rotation(
                                    m_options.angle, m_d,
                                    m_b + m_n * (m_options.angle > 0 ? m_radius : m_radius + m_thickness)));
        break;
      case PKxFlangeUtil::kBendTangentToEdge:
        LocateTangentBend(turned);
        break;
    }
  }

  // A reversed wall is the mirror image in the middle of the sheet.
  void LocateInnerFace(KyGeVector3d const& turned, KyGeMatrix3d const& fromEdge)
  {
    plane = KyGePlane(m_b, -turned);
    Move(fromEdge);
    if (!m_options.reverse)
      return;
    KyGeMatrix3d const mirror = KyGeMatrix3d::mirroring(BaseAt(m_thickness / 2));
    Move(mirror);
    plane = KyGePlane(plane.pointOnPlane(), mirror * plane.normal());
    m_up = plane.normal().crossProduct(m_d);
  }

  // The outside of the bend touches the plane of the old side face.
  void LocateTangentBend(KyGeVector3d const& turned)
  {
    double const sense = m_options.angle < 0 ? -1 : 1;
    double const outerRadius = m_radius + m_thickness;
    KyGePoint3d const touching = m_b + m_n * (sense * (m_options.reverse ? -outerRadius : m_radius));
    KyGePoint3d onWall =
        KyGeMatrix3d::rotation(m_options.angle - sense * kRightAngle, m_d, touching - m_s * outerRadius) *
        touching;
    if (sense < 0)
      onWall -= turned * (m_thickness / 2);
    plane = KyGePlane(onWall, turned);
    for (KyGePoint3d& point : base)
      point = point.orthoProject(plane);
  }

  BLxResult FindTop()
  {
    double const innerBase = m_options.reverse ? m_thickness : 0;
    double const innerWall = IsOuterFace() ? m_thickness : 0;
    switch (m_options.heightType) {
      case PKxFlangeUtil::kFromInnerFaces:
        MeasureFromCrossing(WallAt(innerWall), BaseAt(innerBase), 0);
        return {};
      case PKxFlangeUtil::kFromOuterFaces:
        MeasureFromCrossing(WallAt(m_thickness - innerWall), BaseAt(m_thickness - innerBase), m_thickness);
        return {};
      case PKxFlangeUtil::kFromBendTangent:
        return MeasureFromBendTangent();
      case PKxFlangeUtil::kToPoint:
        ReachTarget();
        return {};
      default:
        top = {base[0] + m_up * m_options.distance, base[1] + m_up * m_options.distance};
        DrawDimension(0);
        return {};
    }
  }

  void MeasureFrom(KyGePoint3d const& datum)
  {
    for (int end : {0, 1})
      top[end] = base[end] + m_up * (m_up.dotProduct(datum - base[end]) + m_options.distance);
  }

  // Along the wall, so deep in it.
  void DrawDimension(double depth)
  {
    KyGePoint3d const head = top[0].midPointTo(top[1]) + plane.normal() * depth;
    dimension = {head - m_up * m_options.distance, head};
  }

  // A wall that is parallel to the base is measured from where it starts.
  void MeasureFromCrossing(KyGePlane const& wallFace, KyGePlane const& baseFace, double dimensionDepth)
  {
    KyGeLine3d crossing;
    MeasureFrom(wallFace.intersectWith(baseFace, crossing, kResolution) ? crossing.pointOnLine() : base[0]);
    DrawDimension(dimensionDepth);
    if (!m_options.heightDistanceAligned)
      dimension[0] = dimension[1].orthoProject(baseFace);
  }

  // The bend's axis lies on the bisector of the two middle planes.
  BLxResult MeasureFromBendTangent()
  {
    KyGeLine3d crossing;
    KyGeVector3d const bisector = (m_up - m_s).normal();
    double const halfAngleSine = bisector.crossProduct(m_s).length();
    if (!WallAt(m_thickness / 2).intersectWith(BaseAt(m_thickness / 2), crossing, kResolution) ||
        halfAngleSine <= tjx::get_resabs())
      return PKxCode::kNotFound;
    KyGePoint3d const axis =
        crossing.pointOnLine() + bisector * ((m_radius + m_thickness / 2) / halfAngleSine);
    MeasureFrom(axis - m_up * (m_radius + m_thickness));
    DrawDimension(0);
    return {};
  }

  // Of the wall's two faces, the one that gets there first.
  void ReachTarget()
  {
    bool const planeLeads = plane.normal().dotProduct(m_target.normal()) <= 0;
    KyGeVector3d const toLeadingFace = plane.normal() * (planeLeads ? 0 : m_thickness);
    for (int end : {0, 1})
      top[end] = (base[end] + toLeadingFace).project(m_target, m_up) - toLeadingFace;
  }

  TJxEDGE m_edge;
  double m_thickness, m_radius;
  PKxFlangeOptions m_options;  // with the angle's sign settled, and the distance along the wall
  TJxCOEDGE m_coedge;
  KyGePoint3d m_b;
  KyGeVector3d m_n, m_s, m_d, m_up;
  KyGePlane m_target;
};

}  // namespace

BLxResult PKxFlangeUtil::BuildFlangeWire(TJxEDGE const& edge, double thickness, double radius,
                                         KyGePoint3d start, KyGePoint3d end, PKxFlangeOptions const& options,
                                         KyGePlane& plane, std::vector<KyGePoint3d>& points,
                                         std::vector<KyGePoint3d>& dimensionPoints)
{
  FlangeWall wall(edge, thickness, radius, start, end, options);
  wall.plane = plane;
  if (BLxResult built = wall.Build(); !built.IsOk())
    return built;
  plane = wall.plane;
  points.insert(points.end(), {wall.base[0], wall.base[1], wall.top[1], wall.top[0]});
  dimensionPoints.insert(dimensionPoints.end(), wall.dimension.begin(), wall.dimension.end());
  return {};
}

// A reversed wall whose bend touches the edge keeps its slope, and so turns by the rest to half a turn.
PKxFlangeOptions PKxFlangeUtil::ByPositiveAngle(PKxFlangeOptions options)
{
  if (options.bendLocation == kPlaneThroughEdge || options.angle >= 0 || options.angle < -kHalfTurn)
    return options;
  options.angle = options.bendLocation == kBendTangentToEdge ? kHalfTurn + options.angle : -options.angle;
  options.reverse = !options.reverse;
  return options;
}

BLxResult PKxFlangeUtil::BuildFlangeLineWire(OzeRef<TJxPartition> const& partition,
                                             std::vector<TJxEDGE> const& edges, double thickness,
                                             double radius, KyGePoint3d start, KyGePoint3d end,
                                             PKxFlangeOptions const& options, KyGePlane& plane,
                                             std::vector<KyGePoint3d>& points, KyGeVector3d& direction,
                                             TJxBODY& wire, std::vector<KyGePoint3d>& dimensionPoints)
{
  std::vector<KyGePoint3d> corners;
  if (edges.empty() ||
      !BuildFlangeWire(edges.front(), thickness, radius, start, end, options, plane, corners, dimensionPoints)
           .IsOk())
    return PKxCode::kNotFound;
  PKxSheetMetalFace broad, side;
  if (BLxResult found = PKxUtil::GetSheetMetalFaces(edges.front(), thickness, true, broad, side);
      !found.IsOk())
    return found;

  KyGeLineSeg3d const line(corners.front(), corners.back());
  KyGeVector3d const wallNormal = plane.normal();
  plane = KyGePlane(line.startPoint(),
                    tjx::coedge_start_direction(tjx::find_coedge(edges.front(), broad.GetFace())));
  points = {corners.front(), corners.back()};
  if (line.length() <= tjx::get_resabs())
    return BLxError(PKxCode::kWallWithoutHeight, kFile);
  direction = wallNormal.crossProduct(line.direction());
  return tjx::build_wire(false, points, {&line}, wire, partition);
}

bool PKxFlangeUtil::EndsWithinBend(TJxEDGE const& edge, double thickness, double radius,
                                   PKxFlangeOptions const& options)
{
  bool const runsTheOtherWay = options.heightType == kToPoint
                                   ? options.reverse && options.bendLocation == kPlaneThroughEdge
                                   : options.distance < 0;
  KyGePoint3d const start = tjx::edge_start_position(edge);
  FlangeWall wall(edge, thickness, radius, start, start, options);
  return !runsTheOtherWay && wall.Build().IsOk() && wall.IsTurnedBack();
}
