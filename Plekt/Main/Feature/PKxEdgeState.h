#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"

class GYxBody;
class GYxComputeContext;
class GYxState;

// Carries kernel edges that a plate made to the features after it. It has no name: it answers these very
// edges, whatever body it is asked about, and none after a load.
class PKxEdgeState : public GYxEdge {
  OZE_PERSISTENT(PKxEdgeState)

public:
  using GYxEdge::GetEdge;
  using GYxEdge::GYxEdge;

  // Appends the edge.
  void SetEdge(TJxEDGE const& edge, WDxFeatureIdentifier const& maker) override;
  WDxFeatureIdentifier const& GetFeatureIdentifier() const { return m_maker; }
  bool IsNull() const override { return m_maker.IsNull(); }

  OzeRef<GYxBody> GetInputBody() const override { return {}; }
  bool GetEdge(TJxBODY const&, GYxComputeContext*, std::vector<TJxEDGE>& edges) override;
  bool GetEdgeForPreview(TJxBODY const&, std::vector<TJxEDGE>& edges) const override;

  // Both concern the edges alone, not their maker.
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<TJxEDGE> m_edges;
  WDxFeatureIdentifier m_maker;
};
