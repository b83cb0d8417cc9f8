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

// An edge by its name, looked up anew in whatever body it is asked about. A GYxEdgeId gives it name and
// health.
class GYxMatchedEdge : public GYxEdge {
  OZE_PERSISTENT(GYxMatchedEdge)

public:
  using GYxEdge::GetEdge;
  using GYxEdge::GYxEdge;

  // From now on it stands for this edge of one of the part's bodies.
  void SetEdge(TJxEDGE const& edge, WDxFeatureIdentifier const&) override;
  void SetName(OzeRef<GYxBody> const& body, WDxName const& name);
  WDxName const& GetName() const { return m_name; }
  // False when the notches of its edge were changed so that it may stand for other pieces than at first.
  bool IsSure() const;

  OzeRef<GYxBody> GetInputBody() const override { return m_body; }
  bool GetEdge(TJxBODY const& body, GYxComputeContext* context, std::vector<TJxEDGE>& edges) override;
  bool GetEdgeForPreview(TJxBODY const& body, std::vector<TJxEDGE>& edges) const override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxBody> m_body;
  WDxName m_name;
};
