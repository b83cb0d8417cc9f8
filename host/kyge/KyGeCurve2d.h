#pragma once

#include <map>
#include <memory>

#include "host/kyge/KyArray.h"
#include "host/kyge/KyGeInterval.h"
#include "host/kyge/KyGePoint2d.h"

// Curves in a plane, or in the parameters of a surface. All of them are bounded.
class KyGeCurve2d {
public:
  virtual ~KyGeCurve2d() = default;
  virtual KyGePoint2d evalPoint(double parameter) const = 0;
  virtual void getInterval(KyGeInterval& interval) const = 0;

  // False on an empty spline.
  bool hasStartPoint(KyGePoint2d& point) const;
  bool hasEndPoint(KyGePoint2d& point) const;
};

struct KyGeSplineData;

// Defined like KyGeNurbCurve3d.
class KyGeNurbCurve2d : public KyGeCurve2d {
public:
  // Empty: no control points, no ends.
  KyGeNurbCurve2d() = default;
  KyGeNurbCurve2d(int degree, KyGeKnotVector const& knots, KyArray<KyGePoint2d> const& controlPoints,
                  KyArray<double> const& weights = {});

  // The clamped form, so `periodic` comes out false.
  void getDefinitionData(int& degree, bool& rational, bool& periodic, KyGeKnotVector& knots,
                         KyArray<KyGePoint2d>& controlPoints, KyArray<double>& weights) const;
  // A curve through the points, over the parameters 0 to 1. Tangents go by the index of their point, and only
  // their direction counts. False when there is no such curve.
  static bool interpolate(KyArray<KyGePoint2d> const& through, std::map<int, KyGeVector2d> const& tangents,
                          KyGeNurbCurve2d& out);

  KyGePoint2d evalPoint(double parameter) const override;
  void getInterval(KyGeInterval& interval) const override;

  // The same curve in the plane z = 0; null when empty.
  KyGeSplineData const* data() const { return m_data.get(); }

private:
  std::shared_ptr<KyGeSplineData const> m_data;
};
