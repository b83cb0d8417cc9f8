#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxState.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxName.h"

class GYxBody;
class GYxComputeContext;

// A vertex by its name. A GYxVertexId gives it name and health.
class GYxMatchedVertex : public GYxState {
  OZE_PERSISTENT(GYxMatchedVertex)

public:
  using GYxState::GYxState;

  void SetName(OzeRef<GYxBody> const& body, WDxName const& name);
  // Appends the vertex as it is in the input body now; answers whether the list holds any.
  bool GetVertex(std::vector<TJxVERTEX>& vertices) const;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxBody> m_body;
  WDxName m_name;
};
