#include "commands/BlankHoles.h"

#include <algorithm>

#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace commands {
namespace {

bool IsWholeHole(TJxFACE const& face)
{
  KyGePoint3d origin;
  KyGeVector3d axis;
  return GYxExtrusionUtil::IsHoleWall(face) && !WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face) &&
         tjx::is_CylindricalFace(face) && tjx::IsInnerCylinder(face) &&
         tjx::get_face_axis(face, origin, axis) && axis.isParallelTo(KyGeVector3d::kZAxis) &&
         std::ranges::any_of(tjx::get_all_edges(face), tjx::is_ClosedCurveEdge);
}

}  // namespace

std::vector<BlankHole> ReadHoles(Blank const& blank, double centimetresPerUnit)
{
  BlankSheet const sheet(blank.body);
  std::vector<BlankHole> holes;
  for (TJxFACE const& face : tjx::get_all_faces(blank.body)) {
    if (!IsWholeHole(face))
      continue;
    KyGePoint3d centre;
    KyGeVector3d axis;
    tjx::get_face_axis(face, centre, axis);
    KyGeExtents3d const wall = tjx::get_entity_box(face);
    bool const isOpenAbove = wall.maxPoint.z > sheet.top - tjx::get_resfit();
    holes.push_back({{centre.x / centimetresPerUnit, centre.y / centimetresPerUnit,
                      (isOpenAbove ? wall.maxPoint.z : wall.minPoint.z) / centimetresPerUnit},
                     2 * tjx::get_cylinder_radius(face) / centimetresPerUnit,
                     (wall.maxPoint.z - wall.minPoint.z) / centimetresPerUnit});
  }
  return holes;
}

}  // namespace commands
