#pragma once

#include "host/gy/bodies/GYxBody.h"

class TJxPartition;
class WDxFeatureIdentifier;

// A kernel wire as a node, always in model space.
class GYxWire : public GYxBody {
  OZE_PERSISTENT(GYxWire)

public:
  static constexpr std::uint32_t kAddsMaterial =
      0x80000000;  // object flag; without it a later loop is a hole

  GYxWire(OzeRef<GYxFragment> const& fragment, TJxBODY const& wire = {});
  explicit GYxWire(OzeStream const* stream) : GYxBody(stream) {}

  // A fresh copy whose edges and vertices keep their tags, as entities of `feature`. Empty without a body.
  TJxBODY CopyWireBody(WDxFeatureIdentifier const& feature, OzeRef<TJxPartition> const& partition) const;

  // That of its GYxLoopIdAttribute, else of the sketch loop it was made from; 0 for other wires.
  std::uint32_t GetLoopId() const;
  void SetLoopId(std::uint32_t id) { m_loopId = id; }
  bool AddsMaterial() const { return (Flags() & kAddsMaterial) != 0; }
  void SetAddsMaterial(bool adds);

private:
  void Fields(OzeFields& f);

  std::uint32_t m_loopId = 0;
};

// A loop of a profile, within a wire set.
class GYxWire2d : public GYxWire {
  OZE_PERSISTENT(GYxWire2d)

public:
  using GYxWire::GYxWire;
};

// The wire that a feature is given.
class GYxWire3d : public GYxWire {
  OZE_PERSISTENT(GYxWire3d)

public:
  using GYxWire::GYxWire;
};
