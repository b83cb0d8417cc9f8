#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxState.h"

class GYxBody;

// The bodies that a feature was told to work on.
class GYxMatchedBody : public GYxState {
  OZE_PERSISTENT(GYxMatchedBody)

public:
  using GYxState::GYxState;

  std::vector<OzeRef<GYxBody>> const& GetBodies() const { return m_bodies; }
  OzeRef<GYxBody> GetBody() const;  // the first
  // An empty list changes nothing: the feature could never compute again.
  void SetBodies(std::vector<OzeRef<GYxBody>> const& bodies);
  void SetBody(OzeRef<GYxBody> const& body);
  bool GetBodyNodes(GYxNodes& nodes) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxBody>> m_bodies;
};
