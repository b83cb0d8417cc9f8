#pragma once

#include "host/gy/sketches/GYxCurve2Traversal.h"

class GYxComputeContext;
class TJxBODY;
class TJxPartition;
class WDxFeatureIdentifier;

// A chain of sketch curves, open or closed. It owns its traversals.
class GYxLoop : public GYxObject {
  OZE_PERSISTENT(GYxLoop)

public:
  explicit GYxLoop(std::vector<OzeRef<GYxCurve2Traversal>> traversals);
  explicit GYxLoop(OzeStream const* stream) : GYxObject(stream) {}
  ~GYxLoop() override;

  std::vector<OzeRef<GYxCurve2Traversal>> const& GetTraversals() const { return m_traversals; }
  // It ends where it starts.
  bool IsClosed() const;
  // It has curves, all of them alive and of some length, and each starts where the one before ends.
  bool IsValid() const;
  // All its curves have been deleted.
  bool IsGone() const;
  // The smallest tag number of its curves: deleting one hole of a plate renames no other.
  std::uint32_t GetLoopId() const;

  // In model space and in running order; none when the loop is not valid.
  std::vector<std::unique_ptr<KyGeCurve3d>> MakeKyGeCurve3ds() const;
  // A new wire in model space, in running order, its edges and vertices tagged like the sketch's curves and
  // points. Empty when the loop is not valid.
  TJxBODY GetWire(WDxFeatureIdentifier const& feature, OzeRef<TJxPartition> const& partition) const;

  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxCurve2Traversal>> m_traversals;
};
