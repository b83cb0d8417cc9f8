#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxGeometry3.h"

// Keeps the image of a sketch curve in model space, through edits of the sketch and of its placement:
//
//   sketch, curve -> model image -> GYxLine3 -> the line of a fold, the axis of a roll
//
// When the curve is gone or has no length it is comatose, and the image stays where it was.
class GYxModelImage : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxModelImage)

public:
  // A new image that follows the curve: a GYxLine3 when that is a GYxLine2.
  static OzeRef<GYxGeometry3> Of(OzeRef<GYxCurve2> const& curve);

  GYxModelImage(OzeRef<GYxFragment> const& fragment, OzeRef<GYxCurve2> const& curve,
                OzeRef<GYxGeometry3> const& image);
  explicit GYxModelImage(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  bool IsPassive() const override { return true; }
  BLxResult Compute(GYxComputeContext* context) override;

private:
  bool Follow();
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
  OzeRef<GYxCurve2> m_curve;
  OzeRef<GYxGeometry3> m_image;
};
