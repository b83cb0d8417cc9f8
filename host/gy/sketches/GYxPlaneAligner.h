#pragma once

#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransformer.h"

// Places a sketch on a plane node. The frame is exactly the plane's own, so that KyGePoint3d::convert2d with
// the plane gives sketch coordinates.
class GYxPlaneAligner : public GYxTransformer {
  OZE_PERSISTENT(GYxPlaneAligner)

public:
  GYxPlaneAligner(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlane> plane, OzeRef<GYxTransform> out,
                  OzeRef<GYxTransform> in = {});
  explicit GYxPlaneAligner(OzeStream const* stream) : GYxTransformer(stream) {}

  OzeRef<GYxPlane> PlaneInput() const { return m_plane; }
  void EditPlaneInput(OzeRef<GYxPlane> plane);

  // Writes the transform at once, outside the graph's cycle. The constructor does so too.
  BLxResult InitialCompute();

  void GetDependencies(GYxDependencies* dependencies) const override;
  bool IsPassive() const override { return true; }
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlane> m_plane;
};
