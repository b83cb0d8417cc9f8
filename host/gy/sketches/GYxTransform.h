#pragma once

#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxValueStack.h"
#include "host/kyge/KyGeMatrix3d.h"

// A coordinate system as a node: from local coordinates to model space.
class GYxTransform : public GYxState {
  OZE_PERSISTENT(GYxTransform)

public:
  explicit GYxTransform(OzeRef<GYxFragment> const& fragment, KyGeMatrix3d const& matrix = {});
  explicit GYxTransform(OzeStream const* stream) : GYxState(stream) {}

  KyGeMatrix3d GetTransform() const { return m_matrix; }
  void SetTransform(KyGeMatrix3d const& matrix);
  void PreMultiplyBy(KyGeMatrix3d const& motion);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  void CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const override;
  void CacheValue() override { m_cached.Push(m_matrix); }
  void RestoreValue() override { m_cached.PopInto(m_matrix); }

private:
  void Fields(OzeFields& f);

  KyGeMatrix3d m_matrix;
  GYxValueStack<KyGeMatrix3d> m_cached;
};
