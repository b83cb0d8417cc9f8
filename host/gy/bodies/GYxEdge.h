#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxState.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "host/wd/WDxName.h"

class GYxBody;
class GYxComputeContext;

// A state that stands for edges of a body. The queries append what they find, several edges after a split,
// and answer whether the list holds any.
class GYxEdge : public GYxState {
  OZE_PERSISTENT(GYxEdge)

public:
  using GYxState::GYxState;

  virtual void SetEdge(TJxEDGE const& edge, WDxFeatureIdentifier const& maker) = 0;
  virtual OzeRef<GYxBody> GetInputBody() const = 0;
  // The kernel body of the input body.
  TJxBODY GetModelerBody() const;

  // In the given body, or in the input body as it is now. Finding nothing makes a matched edge comatose. The
  // context may be null.
  virtual bool GetEdge(TJxBODY const& body, GYxComputeContext* context, std::vector<TJxEDGE>& edges) = 0;
  bool GetEdge(GYxComputeContext* context, std::vector<TJxEDGE>& edges);
  // The same without a change of health. The body may be a copy, a lump or a flat body.
  virtual bool GetEdgeForPreview(TJxBODY const& body, std::vector<TJxEDGE>& edges) const = 0;
  bool GetEdgeWithoutHealthChange(std::vector<TJxEDGE>& edges) const;
};
