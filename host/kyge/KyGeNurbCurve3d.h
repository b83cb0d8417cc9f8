#pragma once

#include <memory>

#include "host/kyge/KyGeCurve3d.h"

struct KyGeSplineData;

// A B-spline curve with clamped ends. One that could not be made from what it was given is degenerate,
// without control points.
class KyGeSplineEnt3d : public KyGeCurve3d {
public:
  int degree() const;
  KyGeKnotVector knots() const;
  int numControlPoints() const;
  KyGePoint3d controlPointAt(int index) const;
  KyArray<KyGePoint3d> controlPoints() const;
  // None when the curve is not rational.
  KyArray<double> weights() const;

  KyGeSplineEnt3d& transformBy(KyGeMatrix3d const& matrix) override;
  void getInterval(KyGeInterval& interval) const override;
  KyGePoint3d evalPoint(double parameter, KyGeVector3d* firstDerivative = nullptr) const override;
  KyGeSplineEnt3d& reverseParam() override;
  double paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const override;
  KyGeCurve3d* orthoProject(KyGePlanarEnt const& plane,
                            KyGeTol const& tol = KyGeContext::gTol) const override;

  // For the conversions to the geometry library; null when degenerate.
  KyGeSplineData const* data() const { return m_data.get(); }

protected:
  explicit KyGeSplineEnt3d(std::shared_ptr<KyGeSplineData const> data) : m_data(std::move(data)) {}

private:
  std::shared_ptr<KyGeSplineData const> m_data;
};

class KyGeNurbCurve3d : public KyGeSplineEnt3d {
public:
  // Interpolates, over the parameters 0 to 1. Equal neighbours count once; equal ends close the curve
  // smoothly.
  explicit KyGeNurbCurve3d(KyArray<KyGePoint3d> const& through, KyGeTol const& tol = KyGeContext::gTol);
  // There are degree + 1 more knots than control points. A periodic curve is given unwrapped, its first
  // control points repeated.
  KyGeNurbCurve3d(int degree, KyGeKnotVector const& knots, KyArray<KyGePoint3d> const& controlPoints,
                  KyArray<double> const& weights = {});
  explicit KyGeNurbCurve3d(std::shared_ptr<KyGeSplineData const> data) : KyGeSplineEnt3d(std::move(data)) {}

  KyGe::EntityId type() const override { return KyGe::kNurbCurve3d; }
  KyGeNurbCurve3d* copy() const override;
};

// Straight pieces from point to point, each with an equal share of the parameters 0 to 1.
class KyGePolyline3d : public KyGeSplineEnt3d {
public:
  explicit KyGePolyline3d(KyArray<KyGePoint3d> const& points);

  KyGe::EntityId type() const override { return KyGe::kPolyline3d; }
  KyGePolyline3d* copy() const override;
};
