#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchOccGeom.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/kyge/KyGeMatrix3d.h"

class GYxPlanarSketch;

// Gives each centre point of a punch the placement of the tool there: the tool's plan lies in the points'
// sketch, with its locator on the point, and is turned about that by the angle.
//
//   points, their sketch, angle -> map -> a transform each, and the original transform, which follows the
//   first
class GYxPunchToolTransformMap : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxPunchToolTransformMap)
public:
  // Without a locator, ComputeMap looks for one in the sketch that stands on the original transform.
  GYxPunchToolTransformMap(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPoint2> const& locator,
                           OzeRef<GYxReal> const& angle, OzeRef<GYxTransform> const& original);
  explicit GYxPunchToolTransformMap(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // A point that it has already is passed over; one of another sketch than the others is refused by a status.
  BLxResult AddPoint(GYxSketchOccGeom const& point);
  BLxResult Remove(GYxSketchOccGeom const& point);
  BLxResult RemoveAll();

  // The two lists are in step.
  std::vector<GYxSketchOccGeom> const& GetCenterpoints() const { return m_centres; }
  std::vector<OzeRef<GYxTransform>> GetTransforms() const { return m_transforms; }
  OzeRef<GYxTransform> GetTransform(GYxSketchOccGeom const& point) const;
  // Without one the angle counts as 0.
  OzeRef<GYxReal> GetAngle() const { return m_angle; }
  double GetAngleValue() const;
  OzeRef<GYxTransform> GetOriginalTransform() const { return m_original; }
  // Empty without points.
  OzeRef<GYxPlanarSketch> GetPlanarSketch() const;

  BLxResult ComputeMap(double angle);
  static KyGeMatrix3d ComputeTransform(GYxSketchOccGeom const& centre, OzeRef<GYxPoint2> const& locator,
                                       double angle);

  GYxNodeSet GetDeleteNominees() const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void CacheValue() override;
  void RestoreValue() override;
  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& fields);
  void PointsChanged();
  OzeRef<GYxPoint2> FindLocator() const;
  OzeRef<GYxNode> PlacementSketch() const;

  std::vector<GYxSketchOccGeom> m_centres;
  std::vector<OzeRef<GYxTransform>> m_transforms;
  OzeRef<GYxPoint2> m_locator;
  OzeRef<GYxReal> m_angle;
  OzeRef<GYxTransform> m_original;
};
