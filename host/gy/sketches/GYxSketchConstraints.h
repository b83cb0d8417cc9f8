#pragma once

#include <vector>

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxCurve2;
class GYxPoint2;
class GYxReal;

// What the author of a sketch meant. Only GYxDimension2 moves anything; the others are kept.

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

  OzeRef<GYxPoint2> GetFrom() const { return m_from; }
  OzeRef<GYxPoint2> GetTo() const { return m_to; }
  OzeRef<GYxReal> GetDistance() const { return m_distance; }

  // As the points lie now; 0 without one of them.
  virtual double Measure() const;
  // The second point is projected from the model, so nothing else may place it: whoever projects it brings
  // the parameter up to date.
  bool OnlyTells() const;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_from;
  OzeRef<GYxPoint2> m_to;
  OzeRef<GYxReal> m_distance;
};

// The distance holds, along x or y of the sketch: the second point moves, and others keep their places beside
// it. It stays on the side of the first one where it was drawn.
//
//     from               to
//      *<---- Length ---->*-------* with
class GYxDimension2 : public GYxDistance2 {
  OZE_PERSISTENT(GYxDimension2)

public:
  enum Axis : std::int32_t { kX, kY };

  GYxDimension2(OzeRef<GYxFragment> const& fragment, Axis axis, OzeRef<GYxPoint2> from, OzeRef<GYxPoint2> to,
                std::vector<OzeRef<GYxPoint2>> const& with, OzeRef<GYxReal> distance);
  explicit GYxDimension2(OzeStream const* stream) : GYxDistance2(stream) {}

  Axis GetAxis() const { return m_axis; }
  double Measure() const override;
  // The points that it places, the second one first; none when it has lost one of its own two.
  std::vector<OzeRef<GYxPoint2>> GetMoved() const;
  // False when all were in place but for rounding, and when it only tells.
  bool MovePoints() const;

private:
  void Fields(OzeFields& f);

  std::vector<std::pair<OzeRef<GYxPoint2>, double>> m_moved;  // each with its way from the second point
  Axis m_axis = kX;
  bool m_backwards = false;
};
