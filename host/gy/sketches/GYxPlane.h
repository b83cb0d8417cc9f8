#pragma once

#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxValueStack.h"
#include "host/kyge/KyGePlane.h"

// A plane, with its own two axes, as a node.
class GYxPlane : public GYxState {
  OZE_PERSISTENT(GYxPlane)

public:
  GYxPlane(OzeRef<GYxFragment> const& fragment, KyGePlane const& plane);
  explicit GYxPlane(OzeStream const* stream) : GYxState(stream) {}

  KyGePlane GetPlane() const { return m_plane; }
  void SetPlane(KyGePlane const& plane);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  void CopyValue(OzeRef<GYxState> target, KyGeMatrix3d const& motion) const override;
  void CacheValue() override { m_cached.Push(m_plane); }
  void RestoreValue() override { m_cached.PopInto(m_plane); }

private:
  void Fields(OzeFields& f);

  KyGePlane m_plane;
  GYxValueStack<KyGePlane> m_cached;
};

// The plane's own coordinate system, with its normal as z: from plane coordinates to model space.
KyGeMatrix3d GYxFrameOf(KyGePlane const& plane);
