/*
 * Tells whether a profile reaches beyond an axis on both sides, by measuring its extreme points
 * along the in-plane perpendicular and its opposite, each by more than the resolution.
 */
#include "host/tjx/queries/TJxAxisQueries.h"

#include "host/tjx/queries/TJxMeasure.h"

bool tjx::AxisCrossesWire(KyGeVector3d const& planeNormal, KyGePoint3d const& axisPoint,
                          KyGeVector3d const& axisDirection, TJxBODY const& profile)
{
  auto const reaches = [&](KyGeVector3d const& side) {
    return (get_entity_extrema(profile, side) - axisPoint).dotProduct(side) > get_resabs();
  };
  KyGeVector3d const left = planeNormal.crossProduct(axisDirection).normal();
  return profile && reaches(left) && reaches(-left);
}
