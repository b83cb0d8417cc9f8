#pragma once

#include "host/gy/sketches/GYxSketch2dGeomTraverser.h"
#include "host/gy/sketches/GYxWire.h"

// One chain of sketch curves, mostly open, that a feature follows. It feeds its own wire node, if it has one.
class GYxPath : public GYxSketch2dGeomTraverser {
  OZE_PERSISTENT(GYxPath)

public:
  explicit GYxPath(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWire> own = {});
  explicit GYxPath(OzeStream const* stream) : GYxSketch2dGeomTraverser(stream) {}

  OzeRef<GYxWire> GetWire() const { return m_wire; }
  // A new tagged wire of its first loop.
  BLxResult BuildWireBody(OzeRef<TJxPartition> const& partition, TJxBODY& wire) const;

  void GetDependents(GYxDependencies* dependents) const override;

private:
  BLxResult BuildWires() override;
  void Fields(OzeFields& f);

  OzeRef<GYxWire> m_wire;
};
