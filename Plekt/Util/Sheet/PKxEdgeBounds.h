#pragma once

#include <memory>

#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// One side of a contour: the coedge that it came from, if any, and a curve of its own that runs like the
// coedge. A value. Without a curve it answers the origin, the zero vector and false.
//
// Both end vectors are derivatives that point out of the bound:
//
//     start vector <---o===========o---> end vector
class PKxEdgeBounds {
public:
  // An unbounded curve leaves it without one.
  explicit PKxEdgeBounds(KyGeCurve3d const& curve);
  // Without a curve it takes that of the coedge.
  explicit PKxEdgeBounds(TJxCOEDGE const& coedge, std::unique_ptr<KyGeCurve3d> curve = nullptr);

  TJxCOEDGE GetCoedge() const { return m_coedge; }
  // Null when there is none.
  KyGeCurve3d const* GetCurve() const { return m_curve.get(); }

  KyGePoint3d GetStartPoint() const { return PointAt(0); }
  KyGePoint3d GetMidPoint() const { return PointAt(0.5); }
  KyGePoint3d GetEndPoint() const { return PointAt(1); }
  KyGeVector3d GetStartVector() const { return -DerivativeAt(0); }
  KyGeVector3d GetEndVector() const { return DerivativeAt(1); }

  bool IsLinearBounds() const;
  bool IsCircularBounds() const;
  bool GetLineSegment(KyGeLineSeg3d& segment) const;
  bool GetCircularArc(KyGeCircArc3d& arc) const;

  // Moves one end of a segment to the point. Circular and elliptical arcs are only ever lengthened; splines
  // stay as they are.
  void ExtendTo(bool atStart, KyGePoint3d const& point);
  // A moved copy of the curve, reversed for a negative distance. Arcs move along their own normal, all else
  // by distance x direction, which must not be zero.
  std::unique_ptr<KyGeCurve3d> OffsetCurveAlong(double distance, KyGeVector3d const& direction) const;
  // The arc about the same centre whose start lies `offset` further in the sense of `direction`. False when
  // the offset exceeds the radius.
  bool OffsetCylinderArc(double offset, KyGeVector3d const& direction, KyGeCircArc3d& arc) const;

private:
  // At a share of the parameter range.
  KyGePoint3d PointAt(double share) const;
  KyGeVector3d DerivativeAt(double share) const;

  TJxCOEDGE m_coedge;
  std::shared_ptr<KyGeCurve3d const> m_curve;  // replaced, never changed, so copies can share it
};

using PKxContour = std::vector<PKxEdgeBounds>;

// Each bound starts where the one before ends; in a closed contour the first one too.
bool IsChained(PKxContour const& contour, KyGeTol const& tol);
bool IsClosed(PKxContour const& contour, KyGeTol const& tol);
// The unit normal about which the contour turns left at its first corner, and that of its first circular arc.
// Zero when there is none.
KyGeVector3d NormalAtFirstCorner(PKxContour const& contour);
KyGeVector3d NormalOfFirstArc(PKxContour const& contour);
