// The flange profile as a node: its links, and what others read of it.

#include "Plekt/Main/Flange/PKxFlangeProfile.h"

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxProfile.h"
#include "host/gy/sketches/GYxSketchTagAttribute.h"
#include "host/gy/sketches/GYxSketchUtil.h"

#include <cmath>

namespace {

// The legs of the angle dimension, as parts of the flange's distance.
constexpr double kLegAlongFlange = 0.5;
constexpr double kLegAlongBase = 0.2;

KyGePoint3d OriginOf(GYxPlanarSketch const& sketch)
{
  // Where the sketch's own origin lies in the model.
  return sketch.GetTransform()->GetTransform() * KyGePoint3d::kOrigin;
}

}  // namespace

PKxFlangeProfile::PKxFlangeProfile(OzeRef<GYxFragment> const& fragment, OzeRef<PKxFlangeExtent> extent,
                                   OzeRef<GYxReal> distance, OzeRef<GYxReal> angle, OzeRef<GYxReal> thickness,
                                   OzeRef<GYxReal> radius, OzeRef<GYxReal> reliefWidth,
                                   OzeRef<GYxBool> reverseDistance, OzeRef<GYxBool> bendTangentToSide,
                                   OzeRef<GYxVector3> offsetDir, bool heightDistanceAligned,
                                   PKxFlangeUtil::PKxBendLocationType bendLocation,
                                   PKxFlangeUtil::PKxHeightType heightType,
                                   OzeRef<PKxOffsetDirectionType> offsetDirectionType,
                                   std::int32_t creationVersion)
    : GYxDirectedConstraint(fragment),
      m_distance(std::move(distance)),
      m_angle(std::move(angle)),
      m_thickness(std::move(thickness)),
      m_radius(std::move(radius)),
      m_reliefWidth(std::move(reliefWidth)),
      m_reverseDistance(std::move(reverseDistance)),
      m_extent(std::move(extent)),
      m_bendTangentToSide(std::move(bendTangentToSide)),
      m_offsetDirectionType(std::move(offsetDirectionType)),
      m_bendLocation(bendLocation),
      m_heightType(heightType),
      m_heightDistanceAligned(heightDistanceAligned),
      m_offsetDir(std::move(offsetDir))
{
  // The birthday decides between older and newer behaviour later on, such as the sense of the axis
  // in GetFeatureDimensionInfo. The wire points, wire and sketch plane are not set here, so the
  // readers below have to allow for their absence.
  SetBirthday(creationVersion);
}

// ---- What others read

void PKxFlangeProfile::GetWirePoints(std::vector<OzeRef<GYxPoint2>>& points) const
{
  // Appends to what the caller already has in the list.
  points.insert(points.end(), m_wirePoints.begin(), m_wirePoints.end());
}

OzeRef<GYxPlanarSketch> PKxFlangeProfile::GetSketch() const
{
  // The profile keeps no link to its sketch but asks its first wire point. Until there are wire
  // points, there is no sketch.
  return !m_wirePoints.empty() && m_wirePoints.front() ? m_wirePoints.front()->GetPlanarSketch() : nullptr;
}

OzeRef<WDiSketchTagTable> PKxFlangeProfile::GetSketchTagTable() const
{
  auto const attribute = FindAttribute<GYxSketchTagAttribute>();
  return attribute ? attribute->GetSketchTagTable() : nullptr;
}

OzeRef<PKxBendConnectionState> PKxFlangeProfile::GetBendConnectionState() const
{
  // The way leads from the wire set to the extractor that reads it, and from the extractor's wire
  // to the feature that uses it.
  auto const extractor = GetFragment()->ImmediateSuccessor<GYxBoundaryExtractor>(m_wireSet);
  auto const plate =
      extractor ? GetFragment()->ImmediateSuccessor<GYxFeature>(extractor->GetWire()) : nullptr;
  // kConnection is a place among a plate's states, so other features are turned away before it is
  // used.
  if (!plate || plate->GetTemplateGUID() != PKxPlate::g_guid)
    return {};
  return plate->GetState<PKxBendConnectionState>(PKxPlate::kConnection);
}

bool PKxFlangeProfile::IsReversed() const
{
  return m_reverseDistance && m_reverseDistance->GetValue();
}

bool PKxFlangeProfile::OffsetsAgainstDirection() const
{
  return m_offsetDirectionType && m_offsetDirectionType->GetValue() == PKxOffsetDirectionType::kReversed;
}

// Nothing unless all four are there.
std::optional<std::array<KyGePoint3d, 4>> PKxFlangeProfile::Corners() const
{
  std::array<KyGePoint3d, 4> corners;
  // The sketch is required too, because the points get their model positions through it. Callers
  // may therefore use GetSketch without a test once they have the corners.
  if (m_wirePoints.size() != corners.size() || std::ranges::count(m_wirePoints, nullptr) > 0 || !GetSketch())
    return std::nullopt;
  std::ranges::transform(m_wirePoints, corners.begin(),
                         [](auto const& point) { return point->GetPosition3d(); });
  return corners;
}

void PKxFlangeProfile::GetPlaneDefinition(bool side, KyGeVector3d& normal, KyGePoint3d& point) const
{
  OzeRef<GYxPlanarSketch> const sketch = GetSketch();
  if (!sketch || !m_thickness) {
    // A zero normal tells the caller that there is no plane; the point is left untouched.
    normal = {};
    return;
  }

  // By default side and reversal decide together: not reversed, side true means the near skin and
  // side false the far one; reversed, it is the other way round.
  bool farSkin = side == IsReversed();
  // With the plane through the edge the default is turned over, and turned back if the offset runs
  // against its direction. With the bend tangent to the edge, side alone decides.
  if (m_bendLocation == PKxFlangeUtil::kPlaneThroughEdge)
    farSkin = (side != IsReversed()) != OffsetsAgainstDirection();
  else if (m_bendLocation == PKxFlangeUtil::kBendTangentToEdge)
    farSkin = side;

  KyGeVector3d const intoSheet = sketch->GetNormal()->GetVector();
  // The normal points out of the sheet on either skin. With thickness 2, the far plane lies 2 from
  // the sketch along its normal and faces onward, while the near one lies in the sketch and faces
  // back.
  normal = farSkin ? intoSheet : -intoSheet;
  point = OriginOf(*sketch) + intoSheet * (farSkin ? m_thickness->GetValue() : 0);
}

KyGeVector3d PKxFlangeProfile::GetMaterialDir() const
{
  auto const corners = Corners();
  if (!corners || !m_offsetDir)
    return {};
  // From the start of the base to the start of the top, crossed with the offset direction: (0, 0,
  // 3) and (1, 0, 0) give (0, 3, 0). The result is not normalized, so its length grows with the
  // flange. A zero vector means that corners or direction are missing.
  return (corners->back() - corners->front()).crossProduct(m_offsetDir->GetVector());
}

void PKxFlangeProfile::GetFeatureDimensionInfo(std::vector<OzeRef<GYxFeatureDimInfo>>& dimensions) const
{
  auto const corners = Corners();
  // Both dimensions or none: the angle's legs are drawn from the distance as well.
  if (!corners || !m_distance || !m_angle)
    return;
  // The wire points run around the flange: along the base, up at its end and back along the top.
  // The names hold for this order alone.
  auto const& [baseStart, baseEnd, topEnd, topStart] = *corners;
  double const angle = m_angle->GetValue();
  double const distance = m_distance->GetValue();

  // The axis about which the flange turns into the plane of its base.
  bool const mirrored = m_bendLocation != PKxFlangeUtil::kPlaneThroughEdge && IsReversed();
  // Three things turn the axis over: an older birthday, a negative angle and a reversal that
  // counts. Any two cancel out. A newer profile with a positive angle and no reversal keeps the
  // axis from the base's start to its end.
  bool const turned = ((GetBirthday() < kFirstWithSideLine) != (angle < 0)) != mirrored;
  KyGeVector3d const axis = (turned ? baseStart - baseEnd : baseEnd - baseStart).normal();
  KyGeVector3d const alongFlange = (topEnd - baseEnd).normal();
  // The angle goes in without its sign, which has already been used to choose the axis. With the
  // axis along x and the flange along z, a quarter turn gives a base direction of -y.
  KyGeVector3d const alongBase = KyGeVector3d(alongFlange).rotateBy(std::abs(angle), axis);

  // Without dimension points there is nothing to place the plane on, so the sketch's frame stands
  // in.
  KyGeMatrix3d const heightFrame = m_dimensionPoints.empty()
                                       ? GetSketch()->GetTransform()->GetTransform()
                                       : GYxFrameOf(KyGePlane(m_dimensionPoints.front(), axis));
  dimensions.push_back(OzeNew<GYxFeatureDimInfo>(m_distance, m_dimensionPoints, heightFrame,
                                                 GYxFeatureDimInfo::kLinear, m_distance));

  KyGePoint3d const apex = OriginOf(*GetSketch());
  // The path returns to the apex after each leg. With a distance of 10, the leg along the flange
  // is 5 long and the one along the base 2.
  std::vector<KyGePoint3d> const legs = {apex, apex + alongFlange * (distance * kLegAlongFlange), apex,
                                         apex + alongBase * (distance * kLegAlongBase), apex};
  // The plane of the angle goes through the middle of the base line, at right angles to the axis.
  KyGeMatrix3d const angleFrame = GYxFrameOf(KyGePlane(baseStart + (baseEnd - baseStart) / 2, axis));
  dimensions.push_back(
      OzeNew<GYxFeatureDimInfo>(m_angle, legs, angleFrame, GYxFeatureDimInfo::kAngle, m_angle));
}

// ---- Links

// With a wire, the sketch is an input that the compute moves itself; without, its plane is an output.
void PKxFlangeProfile::GetDependencies(GYxDependencies* dependencies) const
{
  // The condition on m_wire must stay the opposite of the one in GetDependents; otherwise sketch
  // and plane could be input and output at once. The wire itself is an output and does not belong
  // in this list.
  dependencies->insert({m_distance, m_angle, m_thickness, m_reliefWidth, m_reverseDistance, m_edge, m_extent,
                        m_radius, m_bendTangentToSide, m_edgeSet, m_wire ? GetSketch() : nullptr, m_toOffset,
                        m_toPoint, m_offsetDirectionType});
}

void PKxFlangeProfile::GetDependents(GYxDependencies* dependents) const
{
  if (!m_wire)
    dependents->insert(m_sketchPlane);
  // It is not the wire set that is named but the profile just before it in the set's own fragment.
  if (m_wireSet)
    dependents->insert(m_wireSet->GetFragment()->ImmediatePredecessor<GYxProfile>(m_wireSet));
  dependents->insert({m_offsetDir, m_wire});
}

GYxNodeSet PKxFlangeProfile::GetDeleteNominees() const
{
  GYxNodeSet nominees = GYxDirectedConstraint::GetDeleteNominees();
  for (OzeRef<GYxPoint2> const& point : m_wirePoints)
    nominees.insert(point);
  nominees.insert(GetSketch());
  // The extent's width and direction are nominated here, but not the extent itself.
  if (m_extent)
    nominees.insert({m_extent->GetExtentWidth(), m_extent->GetExtentDir()});
  nominees.insert({m_wireSet, m_sketchPlane, m_wire, m_offsetDir});
  return nominees;
}

// Direction and plane serve nobody without the profile: they are no reason for it to stay.
bool PKxFlangeProfile::IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing) const
{
  // Works on a copy, so the caller's set does not grow. A null set counts as empty.
  GYxNodeSet going = alsoGoing ? *alsoGoing : GYxNodeSet();
  if (m_offsetDir)
    going.insert({m_offsetDir, m_sketchPlane});
  return GYxDirectedConstraint::IsPurgeable(deleted, &going);
}

void PKxFlangeProfile::PreDeleteNotify(GYxNodeSet const& deleted)
{
  // The target point is the one link that is let go here. It is cleared before the point is gone,
  // and the profile is marked as edited because its input has changed.
  if (!m_toPoint || !deleted.contains(m_toPoint))
    return;
  m_toPoint = nullptr;
  MarkEdited();
}
