#pragma once

#include <cstdint>
#include <vector>

#include "Plekt/FlatPattern/PKxBrepId.h"
#include "host/gy/core/GYxState.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/wd/WDxName.h"

class GYxFeature;

// The features that are not unfolded but made anew on the blank (punches, holes), each with its place there.
class PKxTransformedFeatureListState : public GYxState {
  OZE_PERSISTENT(PKxTransformedFeatureListState)

public:
  explicit PKxTransformedFeatureListState(OzeRef<GYxFragment> const& fragment);
  explicit PKxTransformedFeatureListState(OzeStream const*);

  // The blank has moved.
  void TransformAll(KyGeMatrix3d const& motion);
  // The identities of the blank's front and back stay.
  void Clear() override;

private:
  void Fields(OzeFields&);

  // One element an entry.
  std::vector<OzeRef<GYxFeature>> m_features;
  std::vector<KyGeMatrix3d> m_transforms;
  std::vector<std::uint32_t> m_tags;
  std::vector<std::vector<std::uint32_t>> m_idLists;  // through its patterns, the outermost first

  std::vector<KyGePlane> m_planes;
  OzeRef<PKxBrepId> m_frontFaceId, m_backFaceId;
  std::vector<WDxName> m_frontFaceNames, m_backFaceNames;  // of the faces that the features sit on
};
