#pragma once

#include <functional>

#include "host/kyge/KyArray.h"
#include "host/kyge/KyGeEntity3d.h"
#include "host/kyge/KyGeInterval.h"

// A curve in space, running from the lower to the upper bound of its parameter. Curves come as
// std::unique_ptr, or as a plain pointer that the caller puts into one at once.
class KyGeCurve3d : public KyGeEntity3d {
public:
  KyGeCurve3d* copy() const override = 0;
  KyGeCurve3d& transformBy(KyGeMatrix3d const& matrix) override = 0;
  bool isEqualTo(KyGeEntity3d const& other, KyGeTol const& tol = KyGeContext::gTol) const override;

  virtual void getInterval(KyGeInterval& interval) const = 0;
  KyGeInterval interval() const;
  virtual KyGePoint3d evalPoint(double parameter, KyGeVector3d* firstDerivative = nullptr) const = 0;
  // At a share of the parameter range of a bounded curve: 0 is the start, 1 the end.
  KyGePoint3d evalShare(double share, KyGeVector3d* firstDerivative = nullptr) const;
  virtual KyGeCurve3d& reverseParam() = 0;

  // False only on an unbounded curve; the ends of a closed one are equal.
  bool hasStartPoint(KyGePoint3d& point) const;
  bool hasEndPoint(KyGePoint3d& point) const;

  // The parameter of the nearest point. Segments and arcs go on beyond their ends for it; an arc answers in
  // [start angle, start angle + 2 pi).
  virtual double paramOf(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const = 0;
  // On the curve between its ends.
  KyGePoint3d closestPointTo(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const;
  // The foot of the perpendicular; false when there is none between the ends.
  bool getNormalPoint(KyGePoint3d const& point, KyGePoint3d& foot,
                      KyGeTol const& tol = KyGeContext::gTol) const;
  double distanceTo(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const;
  double distanceTo(KyGeCurve3d const& other, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isOn(KyGePoint3d const& point, KyGeTol const& tol = KyGeContext::gTol) const;

  // The points of a bounded curve at which a cost has a local minimum, the ends among them, from the start
  // on.
  KyArray<KyGePoint3d> findDips(std::function<double(KyGePoint3d const&)> const& cost) const;

  virtual double length(KyGeInterval const& range, KyGeTol const& tol = KyGeContext::gTol) const;
  bool isClosed(KyGeTol const& tol = KyGeContext::gTol) const;
  bool isPlanar(KyGeTol const& tol = KyGeContext::gTol) const;
  // Shrunk to a point.
  bool isDegenerate(KyGeTol const& tol = KyGeContext::gTol) const;

  // A new curve of the caller's, in the same sense; null when it shrinks to a point. A circle seen obliquely
  // becomes an ellipse, one seen edge-on a segment.
  virtual KyGeCurve3d* orthoProject(KyGePlanarEnt const& plane,
                                    KyGeTol const& tol = KyGeContext::gTol) const = 0;

  // Both replace the list, run from the start and include both ends. By count the points are even in the
  // parameter.
  void getSamplePoints(int count, KyArray<KyGePoint3d>& points) const;
  void getSamplePoints(double from, double to, double chordTolerance, KyArray<KyGePoint3d>& points,
                       KyArray<double>* parameters = nullptr) const;
};
