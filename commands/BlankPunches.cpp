#include "commands/BlankPunches.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>
#include <set>

#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/kyge/KyGe.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeInterval.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxProjection.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace commands {
namespace {

// How far a sampled outline may be from its arcs, in centimetres.
constexpr double kSag = 1e-3;

bool IsPunched(TJxFACE const& face)
{
  return WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face);
}

bool Looks(TJxFACE const& face, KyGeVector3d const& direction)
{
  return tjx::plane_normal(face).isCodirectionalTo(direction);
}

KyGePoint3d InUnits(KyGePoint3d const& point, double scale)
{
  return {point.x / scale, point.y / scale, point.z / scale};
}

// Of the edges that show, by the punch that owns them.
std::map<WDxFeatureTag, std::vector<BlankPunch::Polyline>> ShownLines(std::vector<TJxEDGE> const& edges,
                                                                      double scale)
{
  std::map<WDxFeatureTag, std::vector<BlankPunch::Polyline>> lines;
  for (TJxEDGE const& edge : edges) {
    std::int32_t kind = 0;
    if (bool visible = false; !tjx::Get_FlatPatternVis(edge, kind, visible) || !visible)
      continue;
    std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(edge);
    KyGeInterval range;
    curve->getInterval(range);
    BlankPunch::Polyline& line =
        lines[WDxNameUtil::GetFeatureTag(WDxNameUtil::FindTagAttrib(edge))].emplace_back();
    curve->getSamplePoints(range.lowerBound(), range.upperBound(), kSag, line);
    for (KyGePoint3d& point : line)
      point = InUnits(point, scale);
  }
  return lines;
}

// With the axes of its tool.
bool FindFrame(IFxPunchFactory::Description const& punch, OzeRef<GYxPart> const& flatPart,
               KyGeMatrix3d& frame)
{
  KyGeMatrix3d motion;
  frame = KyGeMatrix3d::translation(punch.madeAt - KyGePoint3d::kOrigin);
  if (PKxFlatPatternUtils::GetDeselCoordinatesFromFlatBody(punch.name, flatPart, frame, motion))
    return true;
  bool const isListed = PKxFlatPatternUtils::GetDeselCoordinatesInFlatPattern(
      IFxPunchFactory::Get().ToFeatureTag(punch.name), flatPart, frame, motion);
  frame = frame * KyGeMatrix3d::rotation(punch.angle, KyGeVector3d::kZAxis);
  return isListed;
}

}  // namespace

BlankSheet::BlankSheet(TJxBODY const& blank)
    : top(-std::numeric_limits<double>::max()), bottom(std::numeric_limits<double>::max())
{
  for (TJxFACE const& face : tjx::get_all_faces(blank)) {
    if (!IsPunched(face) && Looks(face, KyGeVector3d::kZAxis))
      top = std::max(top, tjx::plane_point(face).z);
    if (!IsPunched(face) && Looks(face, -KyGeVector3d::kZAxis))
      bottom = std::min(bottom, tjx::plane_point(face).z);
    area += std::max(0.0, tjx::get_projected_area(face, KyGeVector3d::kZAxis));
  }
}

std::vector<TJxFACE> FormedFaces(TJxBODY const& blank)
{
  BlankSheet const sheet(blank);
  auto const standsOut = [&](TJxFACE const& face) {
    KyGeExtents3d const box = tjx::get_entity_box(face);
    return box.maxPoint.z > sheet.top + tjx::get_resfit() ||
           box.minPoint.z < sheet.bottom - tjx::get_resfit();
  };
  std::vector<TJxFACE> formed;
  for (std::vector<TJxFACE> const& patch : WDxTagMgrPunchToolHole::GetPunchedPatches(blank))
    if (std::ranges::any_of(patch, standsOut))
      formed.insert(formed.end(), patch.begin(), patch.end());
  return formed;
}

std::vector<BlankPunch> ReadPunches(OzeRef<GYxPart> const& flatPart, double centimetresPerUnit)
{
  std::vector<TJxEDGE> wires, centres;
  PKxFlatPatternUtils::GetPunchAltrepWires(flatPart, wires);
  PKxFlatPatternUtils::GetPunchAltrepCenters(flatPart, centres);
  auto outlines = ShownLines(wires, centimetresPerUnit), marks = ShownLines(centres, centimetresPerUnit);

  std::vector<BlankPunch> punches;
  for (IFxPunchFactory::Description const& punch : IFxPunchFactory::Get().GetDescriptions(flatPart)) {
    KyGeMatrix3d frame;
    if (!FindFrame(punch, flatPart, frame))
      continue;
    KyGeVector3d const x = frame * KyGeVector3d::kXAxis, y = frame * KyGeVector3d::kYAxis;
    WDxFeatureTag const tag = IFxPunchFactory::Get().ToFeatureTag(punch.name);
    double const across = std::abs(x.y) < tjx::get_resnor() ? 0 : x.y;  // so that noise gives no -180
    punches.push_back({.id = punch.punchId,
                       .centre = InUnits(frame * KyGePoint3d::kOrigin, centimetresPerUnit),
                       .angle = std::atan2(across, x.x) * 180 / std::numbers::pi,
                       .mirrored = x.crossProduct(y).z < 0,
                       .outline = outlines[tag],
                       .mark = marks[tag]});
  }
  return punches;
}

}  // namespace commands
