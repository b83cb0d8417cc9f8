#pragma once

#include "host/kyge/KyGe.h"

// What an affine map of the plane makes of a curve. It needs only the control points.
template <class Map>
KyGeNurbCurve2d PKxMappedCurve(KyGeNurbCurve2d const& curve, Map const& map)
{
  int degree = 0;
  bool rational = false, periodic = false;
  KyGeKnotVector knots;
  KyArray<KyGePoint2d> points;
  KyArray<double> weights;
  curve.getDefinitionData(degree, rational, periodic, knots, points, weights);
  for (KyGePoint2d& point : points)
    point = map(point);
  return {degree, knots, points, rational ? weights : KyArray<double>()};
}
