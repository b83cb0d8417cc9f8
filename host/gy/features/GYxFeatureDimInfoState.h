#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxState.h"

class GYxFeatureDimInfo;

// The dimensions of a feature. It owns the records that it is given.
class GYxFeatureDimInfoState : public GYxState {
  OZE_PERSISTENT(GYxFeatureDimInfoState)

public:
  using GYxState::GYxState;
  ~GYxFeatureDimInfoState() override;

  void ClearFeatureDimInfo();
  void AddFeatureDimInfo(OzeRef<GYxFeatureDimInfo> const& dimension);
  std::vector<OzeRef<GYxFeatureDimInfo>> const& GetFeatureDimInfos() const { return m_dimensions; }

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxFeatureDimInfo>> m_dimensions;
};
