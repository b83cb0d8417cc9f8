#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxTransformer.h"

// Shifts its input so that the centroid of a tool lands on a point.
class GYxPunchToolAligner : public GYxTransformer {
  OZE_PERSISTENT(GYxPunchToolAligner)
public:
  GYxPunchToolAligner(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTransform> const& out,
                      OzeRef<GYxTransform> const& in, OzeRef<GYxPoint2> const& centroid,
                      OzeRef<GYxPoint2> const& locator)
      : GYxTransformer(fragment, out, in), m_centroid(centroid), m_locator(locator)
  {
  }
  explicit GYxPunchToolAligner(OzeStream const* stream) : GYxTransformer(stream) {}

  OzeRef<GYxPoint2> GetToolCentroid() const { return m_centroid; }
  OzeRef<GYxPoint2> GetLocatorPoint() const { return m_locator; }

  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing = nullptr) const override;
  GYxNodeSet GetDeleteNominees() const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void GetDependencies(GYxDependencies* dependencies) const override;
  // Without a locator it writes nothing; without a centroid it passes its input on.
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& fields);

  OzeRef<GYxPoint2> m_centroid, m_locator;
};
