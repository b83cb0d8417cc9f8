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
  bool isLinear(KyGeTol const& tol = KyGeContext::gTol) const;
};

class KyGeLine2d {
public:
  KyGeLine2d(KyGePoint2d const& first, KyGePoint2d const& second) : m_point(first), m_way(second - first) {}
  KyGeLine2d(KyGePoint2d const& point, KyGeVector2d const& direction) : m_point(point), m_way(direction) {}

  // False when parallel.
  bool intersectWith(KyGeLine2d const& other, KyGePoint2d& point,
                     KyGeTol const& tol = KyGeContext::gTol) const;

private:
  KyGePoint2d m_point;
  KyGeVector2d m_way;
};

// Parameters 0 to 1.
class KyGeLineSeg2d : public KyGeCurve2d {
public:
  KyGeLineSeg2d(KyGePoint2d const& start, KyGePoint2d const& end) : m_start(start), m_end(end) {}

  KyGePoint2d startPoint() const { return m_start; }
  KyGePoint2d endPoint() const { return m_end; }
  KyGePoint2d evalPoint(double parameter) const override { return m_start + (m_end - m_start) * parameter; }
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(0.0, 1.0); }

private:
  KyGePoint2d m_start, m_end;
};

// Angles count from the reference vector in the arc's own sense.
class KyGeCircArc2d : public KyGeCurve2d {
public:
  // Points in a line leave it degenerate, with the radius 0.
  KyGeCircArc2d(KyGePoint2d const& start, KyGePoint2d const& through, KyGePoint2d const& end);
  KyGeCircArc2d(KyGePoint2d const& centre, double radius, double startAngle, double endAngle,
                KyGeVector2d const& reference, bool clockwise);

  KyGePoint2d center() const { return m_centre; }
  double radius() const { return m_radius; }
  double startAng() const { return m_start; }
  double endAng() const { return m_end; }
  KyGeVector2d refVec() const { return m_reference; }
  bool isClockWise() const { return m_clockwise; }
  // Of unit length, in the arc's sense.
  KyGeVector2d tangentAt(KyGePoint2d const& point) const;

  KyGePoint2d evalPoint(double parameter) const override;
  void getInterval(KyGeInterval& interval) const override { interval = KyGeInterval(m_start, m_end); }

private:
  KyGePoint2d m_centre;
  double m_radius = 0, m_start = 0, m_end = 0;
  KyGeVector2d m_reference;
  bool m_clockwise = false;
};

struct KyGeSplineData;

// Defined like KyGeNurbCurve3d.
class KyGeNurbCurve2d : public KyGeCurve2d {
public:
  // Empty: no control points, no ends.
  KyGeNurbCurve2d() = default;
  KyGeNurbCurve2d(int degree, KyGeKnotVector const& knots, KyArray<KyGePoint2d> const& controlPoints,
                  KyArray<double> const& weights = {}, bool periodic = false);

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
