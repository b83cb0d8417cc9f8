#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxNode.h"

class GYxComputeContext;
class GYxEdge;
class GYxFragment;
class GYxLine3;
class GYxPlane;
class GYxPoint3;
class GYxReal;
class GYxState;

// Planes and points that are constructed from others.

// The plane through a line, turned about it by an angle from a reference plane that is parallel to the line.
class GYxLinePlaneAnglePlane : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxLinePlaneAnglePlane)

public:
  GYxLinePlaneAnglePlane(OzeRef<GYxFragment> const& fragment, OzeRef<GYxLine3> const& line,
                         OzeRef<GYxPlane> const& reference, OzeRef<GYxReal> const& angle,
                         OzeRef<GYxPlane> const& output);
  explicit GYxLinePlaneAnglePlane(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxLine3> GetRefLine() const { return m_line; }
  OzeRef<GYxPlane> GetRefPlane() const { return m_reference; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxLine3> m_line;
  OzeRef<GYxPlane> m_reference;
  OzeRef<GYxReal> m_angle;
  OzeRef<GYxPlane> m_output;
};

// The point in which the line of a straight edge meets a plane; comatose when they are parallel.
class GYxCurveSurfaceIntersectionPoint : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxCurveSurfaceIntersectionPoint)

public:
  GYxCurveSurfaceIntersectionPoint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxEdge> const& edge,
                                   OzeRef<GYxPlane> const& plane, OzeRef<GYxPoint3> const& output);
  explicit GYxCurveSurfaceIntersectionPoint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxState> GetRefSurface() const;

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxEdge> m_edge;
  OzeRef<GYxPlane> m_plane;
  OzeRef<GYxPoint3> m_output;
};
