#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxCurve2;
class GYxPoint2;
class GYxReal;

// What the author of a sketch meant. Sketches have no solver: these are kept, and move nothing.

// The point lies on the curve.
class GYxCoincident2 : public GYxConstraint {
  OZE_PERSISTENT(GYxCoincident2)

public:
  GYxCoincident2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxCurve2> curve, OzeRef<GYxPoint2> point);
  explicit GYxCoincident2(OzeStream const* stream) : GYxConstraint(stream) {}

  OzeRef<GYxCurve2> GetCurve() const { return m_curve; }
  OzeRef<GYxPoint2> GetPoint() const { return m_point; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxCurve2> m_curve;
  OzeRef<GYxPoint2> m_point;
};

// The parameter is the distance between the points.
class GYxDistance2 : public GYxConstraint {
  OZE_PERSISTENT(GYxDistance2)

public:
  GYxDistance2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPoint2> from, OzeRef<GYxPoint2> to,
               OzeRef<GYxReal> distance);
  explicit GYxDistance2(OzeStream const* stream) : GYxConstraint(stream) {}

  OzeRef<GYxReal> GetDistance() const { return m_distance; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_from;
  OzeRef<GYxPoint2> m_to;
  OzeRef<GYxReal> m_distance;
};
