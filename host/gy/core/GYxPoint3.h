#pragma once

#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxValueStack.h"
#include "host/kyge/KyGePoint3d.h"

class GYxPoint3 : public GYxState {
  OZE_PERSISTENT(GYxPoint3)
public:
  explicit GYxPoint3(OzeRef<GYxFragment> const& = {}, KyGePoint3d const& = {});
  explicit GYxPoint3(OzeStream const* stream) : GYxState(stream) {}

  KyGePoint3d GetPoint() const { return m_point; }
  void SetPoint(KyGePoint3d const&);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  void CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const&) const override;
  void CacheValue() override;
  void RestoreValue() override;

private:
  void Fields(OzeFields&);

  KyGePoint3d m_point;
  GYxValueStack<KyGePoint3d> m_cached;
};
