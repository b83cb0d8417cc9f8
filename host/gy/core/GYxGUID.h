#pragma once

#include "host/gy/core/GYxState.h"

class GYxGUID : public GYxState {
  OZE_PERSISTENT(GYxGUID)
public:
  explicit GYxGUID(OzeRef<GYxFragment> const& = {}, BLxGUID const& = {});
  explicit GYxGUID(OzeStream const* stream) : GYxState(stream) {}

  BLxGUID const& GetValue() const { return m_value; }
  void SetValue(BLxGUID const&);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;

private:
  void Fields(OzeFields&);

  BLxGUID m_value;
};
