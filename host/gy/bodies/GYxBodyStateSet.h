#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxStateSet.h"

class GYxBody;
class GYxState;

// The body nodes of a feature. The first is the one that later features work on.
class GYxBodyStateSet : public GYxStateSet {
  OZE_PERSISTENT(GYxBodyStateSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<GYxBody>> const& GetBodies() const { return m_bodies; }
  void SetBodies(std::vector<OzeRef<GYxBody>> const& bodies) { m_bodies = bodies; }
  // Appends a body, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  bool GetBodyNodes(GYxNodes& nodes) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxBody>> m_bodies;
};
