#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxTransform.h"

// Computes a transform: out = frame × in, where the derived class finds the frame and `in` may be empty.
class GYxTransformer : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxTransformer)

public:
  GYxTransformer(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTransform> out, OzeRef<GYxTransform> in = {});
  explicit GYxTransformer(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxTransform> GetTransformIn() const { return m_in; }
  OzeRef<GYxTransform> GetTransformOut() const { return m_out; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;

protected:
  void PlaceAt(KyGeMatrix3d const& frame);

private:
  void Fields(OzeFields& f);

  OzeRef<GYxTransform> m_out;
  OzeRef<GYxTransform> m_in;
};
