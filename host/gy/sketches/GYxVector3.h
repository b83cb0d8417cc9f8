#pragma once

#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxValueStack.h"
#include "host/kyge/KyGeVector3d.h"

// A direction as a node. As with all placements, writing the value that it has changes nothing in the graph.
class GYxVector3 : public GYxState {
  OZE_PERSISTENT(GYxVector3)

public:
  explicit GYxVector3(OzeRef<GYxFragment> const& fragment, KyGeVector3d const& vector = {});
  explicit GYxVector3(OzeStream const* stream) : GYxState(stream) {}

  KyGeVector3d GetVector() const { return m_vector; }
  void SetVector(KyGeVector3d const& vector);
  void TransformBy(KyGeMatrix3d const& motion);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  void CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const override;
  void CacheValue() override { m_cached.Push(m_vector); }
  void RestoreValue() override { m_cached.PopInto(m_vector); }

private:
  void Fields(OzeFields& f);

  KyGeVector3d m_vector;
  GYxValueStack<KyGeVector3d> m_cached;
};
