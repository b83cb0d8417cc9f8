#include "Plekt/Util/Bend/PKxNetSurface.h"

#include <numbers>
#include <optional>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/vel/VelConstrainedCurve.h"

namespace {

constexpr double kResabs = tjx::get_resabs();

// One end of the bend: the line on which it meets its plate, and the seam in that plate.
struct BendEnd {
  KyGeLine3d edge, seam;

  static std::optional<BendEnd> Of(TJxFACE const& plate, TJxEDGE const& edge, KyGeLineSeg3d const& seam)
  {
    KyGePlane const plane(tjx::edge_start_position(edge), tjx::plane_normal(plate));
    KyGePoint3d const start = seam.startPoint().orthoProject(plane),
                      end = seam.endPoint().orthoProject(plane);
    if (!tjx::is_PlanarFace(plate) || start.isEqualTo(end, kResolution))
      return std::nullopt;
    return BendEnd{{plane.pointOnPlane(), tjx::edge_start_direction(edge)}, {start, end}};
  }
  BendEnd Moved(KyGeMatrix3d const& motion) const
  {
    BendEnd moved = *this;
    moved.edge.transformBy(motion);
    moved.seam.transformBy(motion);
    return moved;
  }
  std::optional<KyGePoint3d> Crossing() const
  {
    KyGePoint3d point;
    return edge.intersectWith(seam, point, kResolution) ? std::optional(point) : std::nullopt;
  }
};

// Its first axis runs along the edge, its second into the bend.
KyGePlane FlatFrameAt(TJxCOEDGE const& entry)
{
  KyGeVector3d const along = tjx::coedge_start_direction(entry);
  KyGePoint3d const origin = tjx::coedge_start_position(entry);
  return {origin, along, tjx::face_normal(tjx::get_face(entry), origin).crossProduct(along)};
}

// Both ends lie flat. Empty when there is no such curve.
KyGeNurbCurve2d FlatOutline(KyGePlane const& frame, std::array<BendEnd, 2> const& ends)
{
  VelConstrainedCurve fit;
  for (std::uint32_t i = 0; i < ends.size(); ++i) {
    KyGePoint3d const crossing = ends[i].Crossing().value_or(frame.pointOnPlane());
    KyGePoint2d const at = frame.paramOf(crossing),
                      ahead = frame.paramOf(crossing + ends[i].seam.direction());
    KyGeVector3d const tangent{ahead.x - at.x, ahead.y - at.y, 0};
    fit.Add(VelCurveThroughConstraint(i, {at.x, at.y, 0}));
    fit.Add(VelCurveTangentConstraint(i, tangent.y < 0 ? -tangent : tangent));
  }
  KyGeNurbCurve2d outline;
  if (fit.Solve() == VelConstrainedCurve::kSolved)
    fit.GetCurve().discardZ(outline);
  return outline;
}

BLxResult BuildNet(TJxFACE const& bend, TJxEDGE const& entry, double thickness, double neutralRadius,
                   std::array<BendEnd, 2> const& flatEnds, TJxBODY& sheet)
{
  KyGePlane const frame = FlatFrameAt(tjx::find_coedge(entry, bend));
  TJxFACE const twin = tjx::find_partner_face(bend, entry, thickness);
  KyGeNurbCurve2d onBend, onTwin;
  TJxBODY near, far;
  BLxResult result = PKxCornerUtil::BuildParamSpaceCurves(
      bend, twin, entry, thickness, neutralRadius, FlatOutline(frame, flatEnds), frame, onBend, onTwin);
  if (result.IsOk())
    result = tjx::make_wire_on_surface(onBend, tjx::get_geometry(bend), near, tjx::PartitionOf(bend));
  if (result.IsOk())
    result = tjx::make_wire_on_surface(onTwin, tjx::get_geometry(twin), far, tjx::PartitionOf(bend));
  return result.IsOk() ? PKxCornerUtil::CreateRuledNetSurface(near, far, sheet) : result;
}

// Old features: straight between two radial lines that run from the axis to well beyond the sheet.
BLxResult BuildGridPatch(TJxFACE const& bend, KyGePoint3d const& first, KyGePoint3d const& second,
                         double thickness, OzeRefBase const& owner, TJxBODY& sheet)
{
  KyGePoint3d origin;
  KyGeVector3d direction;
  tjx::get_face_axis(bend, origin, direction);
  KyGeLine3d const axis(origin, direction);
  double const overshoot = 5 * thickness + 2;
  bool const wouldMeet = axis.closestPointTo(first).distanceTo(axis.closestPointTo(second)) < 2 * kResabs;

  std::vector<KyGePoint3d> grid;
  for (KyGePoint3d const& crossing : {second, first}) {
    KyGePoint3d const foot = axis.closestPointTo(crossing);
    KyGeVector3d const radial = crossing - foot;
    KyGeLineSeg3d const row(wouldMeet ? foot + radial.normal() * 10 * kResabs : foot,
                            crossing + radial * overshoot);
    grid.insert(grid.end(), {row.startPoint(), row.midPoint(), row.endPoint()});
  }
  TJxFACE face;
  return tjx::fit_face_grid(grid, 2, 3, tjx::PartitionOfOzeSegmented(owner), face, sheet);
}

}  // namespace

bool IsNetSurfaceCreationEnabled()
{
  static bool const enabled = BLxUtil::EnvVarExistsAndEquals("OST_PLEKT_CREATE_NETSURFACE", "1");
  return enabled;
}

BLxResult PKxUtil::ComputeBendRotation(TJxEDGE const& first, TJxEDGE const& second, TJxFACE const& bend,
                                       double& angle, double& radius, bool& isInnerFace,
                                       KyGeMatrix3d& rotation, KyGeMatrix3d& translation)
{
  rotation = translation = KyGeMatrix3d::kIdentity;
  TJxCOEDGE const entry = tjx::find_coedge(first, bend);
  KyGePoint3d centre;
  KyGeVector3d axis;
  if (!entry || !tjx::find_coedge(second, bend) || !tjx::get_face_axis(bend, centre, axis))
    return PKxCode::kNotFound;

  KyGeVector3d const toStart = (tjx::edge_start_position(first) - centre).orthoProject(axis);
  KyGeVector3d const toEnd = (tjx::edge_start_position(second) - centre).orthoProject(axis);
  KyGeVector3d const normal = tjx::face_normal(bend, centre + toStart);
  KyGeVector3d const back =
      tjx::coedge_start_direction(entry).crossProduct(normal).normal();  // out of the bend
  isInnerFace = normal.dotProduct(toStart) < 0;
  radius = toStart.length();
  angle = toStart.angleTo(toEnd);
  if (back.dotProduct(toEnd) > kResabs)
    angle = 2 * std::numbers::pi - angle;
  rotation.setToRotation(angle, toStart.crossProduct(back).normal(), centre);
  translation.setToTranslation(-back * radius * angle);
  return {};
}

bool PKxUtil::IsSeamCrossingInsideBend(KyGeLine3d const& edge1, KyGeLine3d const& seam1,
                                       KyGeLine3d const& edge2, KyGeLine3d const& seam2)
{
  KyGePoint3d crossing;
  if (!BendEnd{edge1, seam1}.Crossing() || !BendEnd{edge2, seam1}.Crossing() ||
      !seam1.intersectWith(seam2, crossing, kResolution))
    return false;
  KyGeVector3d const from1 = crossing - edge1.closestPointTo(crossing),
                     from2 = crossing - edge2.closestPointTo(crossing);
  return std::min(from1.length(), from2.length()) >= kResabs && from1.dotProduct(from2) < 0;
}

BLxResult BuildNetSurface(TJxFACE const& plate1, TJxFACE const& plate2, TJxFACE const& bend,
                          TJxEDGE const& edge1, KyGeLineSeg3d const& seam1, TJxEDGE const& edge2,
                          KyGeLineSeg3d const& seam2, double thickness, OzeRefBase const& owner,
                          TJxBODY& sheet, SheetMetalVariableData const* ruleData, int version,
                          bool requireCrossing, bool refuseParallel)
{
  sheet = {};
  double angle = 0, radius = 0;
  bool isInnerFace = false;
  KyGeMatrix3d rotation, translation;
  if (!PKxUtil::ComputeBendRotation(edge1, edge2, bend, angle, radius, isInnerFace, rotation, translation)
           .IsOk() ||
      angle < tjx::get_resnor())
    return PKxCode::kNotFound;

  bool const isNet = version > kLastVersionWithGridPatch || IsNetSurfaceCreationEnabled();
  double flatLength = angle * radius;
  if (isNet && !PKxCornerUtil::GetBendFlatLength(ruleData, bend, isInnerFace ? radius : radius - thickness,
                                                 angle, flatLength)
                    .IsOk())
    return PKxCode::kNotFound;
  KyGeVector3d const across = (translation * KyGePoint3d::kOrigin - KyGePoint3d::kOrigin).normal();
  translation.setToTranslation(across * flatLength);

  std::optional<BendEnd> const near = BendEnd::Of(plate1, edge1, seam1),
                               far = BendEnd::Of(plate2, edge2, seam2);
  if (!near || !far)
    return PKxCode::kNotFound;
  BendEnd const farFlat = far->Moved(translation * rotation);
  if (refuseParallel && farFlat.seam.isParallelTo(near->edge, kResolution))
    return PKxCode::kNotFound;
  if (requireCrossing &&
      !PKxUtil::IsSeamCrossingInsideBend(near->edge, near->seam, farFlat.edge, farFlat.seam))
    return {};
  std::optional<KyGePoint3d> const start = near->Crossing(), end = far->Crossing();
  if (!start || !end)
    return {};
  return isNet ? BuildNet(bend, edge1, thickness, flatLength / angle, {*near, farFlat}, sheet)
               : BuildGridPatch(bend, *start, *end, thickness, owner, sheet);
}
