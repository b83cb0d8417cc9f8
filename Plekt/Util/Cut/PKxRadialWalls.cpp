#include "Plekt/Util/Cut/PKxRadialWalls.h"

#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxSimplify.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace PKxRadialWalls {
namespace {

BLxResult RaiseWalls(TJxFACE const& face, Pieces::WallMaker const& makeWall, TJxBODY& walls)
{
  for (TJxCOEDGE const& coedge : tjx::get_all_coedges(face)) {
    TJxFACE wall;
    if (!makeWall(coedge, wall).IsOk())
      return PKxCode::kNotFound;
    if (!walls)
      walls = tjx::get_body(wall);
    else if (BLxResult united = tjx::unite(tjx::get_body(wall), walls); !united.IsOk())
      return united;
  }
  return {};
}

void NumberWalls(TJxBODY const& walls, WDxFeatureIdentifier const& feature, std::uint32_t tagIndex)
{
  std::uint32_t number = 0;
  for (TJxFACE const& wall : tjx::get_all_faces(walls)) {
    WDxGenTag tag;
    tag.SetLateralFaceTag(tagIndex, number++);
    WDxNameUtil::MakeGenTagAttrib(wall, feature, tag);
  }
}

}  // namespace

// The rows are spaced evenly: through uneven ones the fit would swing back, across the axis of a tight bend.
BLxResult Fit(KyArray<KyGePoint3d> const& points, KyGeCurve3d const& axis, double from, double to,
              TJxFACE& wall)
{
  wall = {};
  std::vector<KyGePoint3d> grid;
  for (KyGePoint3d const& point : points) {
    KyGePoint3d foot;
    if (!axis.getNormalPoint(point, foot, kResolution) || point.isEqualTo(foot, kResolution))
      return PKxCode::kNotFound;
    for (double const distance : {from, (from + to) / 2, to})
      grid.push_back(foot + (point - foot).normal() * distance);
  }
  TJxBODY sheet;
  BLxResult const fitted =
      tjx::fit_face_grid(grid, static_cast<std::int32_t>(points.size()), 3, {}, wall, sheet);
  return fitted.IsOk() ? tjx::simplify_body(sheet) : fitted;
}

BLxResult Turn(TJxFACE const& wall, KyGePoint3d const& point, KyGeVector3d const& wanted)
{
  bool const looksAway = tjx::point_in_face(point, wall) != tjx::kPointOutside &&
                         tjx::face_normal(wall, point).dotProduct(wanted) < tjx::get_resabs();
  return looksAway ? tjx::reverse_body(tjx::get_body(wall)) : BLxResult();
}

BLxResult MoveToNeutralRadius(TJxBODY const& strip, KyGeLine3d const& axis, KyGeLine3d& tangent,
                              double neutralRadius)
{
  KyGeVector3d const radial = tangent.closestPointTo(axis.pointOnLine()) - axis.pointOnLine();
  KyGeVector3d const shift = radial.normal() * neutralRadius - radial;
  if (shift.isZeroLength(kResolution))
    return {};
  tangent.transformBy(KyGeMatrix3d::translation(shift));
  return tjx::translate_body(strip, shift);
}

BLxResult Wrap(TJxCOEDGE const& coedge, KyArray<KyGePoint3d> const& samples, KyGeLine3d const& tangent,
               KyGeLine3d const& axis, Rim& rim)
{
  KyGeVector3d radial;
  KyGeMatrix3d rotation;
  BLxResult result;
  for (KyGePoint3d const& sample : samples)
    result.KeepFirst(
        PKxCutXBendUtil::WrapPointOnBend(tangent, axis, sample, rim.points.emplace_back(), radial, rotation));

  result.KeepFirst(PKxCutXBendUtil::WrapPointOnBend(tangent, axis, tjx::coedge_mid_position(coedge),
                                                    rim.middle, radial, rotation));
  rim.outward = rotation * tjx::coedge_mid_direction(coedge).crossProduct(tjx::coedge_mid_normal(coedge));
  return result;
}

BLxResult Pieces::AddUnder(TJxBODY const& region, KyGeVector3d const& through)
{
  for (TJxFACE const& face : tjx::get_all_faces(region)) {
    TJxBODY piece;
    if (!PKxUtil::MakeOuterLoopWire(face, piece, false).IsOk() ||
        !tjx::sweep_profile_vec(piece, through).IsOk())
      return PKxCode::kNotFound;
    if (feature)
      PKxNameUtil::TagExtrudedBody(*feature, piece, through, -through, tagIndex);
    bodies.push_back(piece);
  }
  return {};
}

BLxResult Pieces::AddWithinWalls(TJxBODY const& strip, TJxBODY const& bend, WallMaker const& makeWall)
{
  for (TJxFACE const& face : tjx::get_all_faces(strip)) {
    TJxBODY walls, material;
    BLxResult result = RaiseWalls(face, makeWall, walls);
    if (result.IsOk() && feature)
      NumberWalls(walls, *feature, tagIndex++);
    if (result.IsOk())
      result = tjx::copy_body(bend, material);
    if (result.IsOk())
      result = tjx::intersect(walls, material);
    if (!result.IsOk())
      return result;
    if (tjx::get_lump(material))
      bodies.push_back(material);
  }
  return {};
}

}  // namespace PKxRadialWalls
