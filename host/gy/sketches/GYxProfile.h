#pragma once

#include "host/gy/sketches/GYxSketch2dGeomTraverser.h"
#include "host/gy/sketches/GYxWireSet.h"

// The closed loops that bound a region of a sketch. It feeds a wire set.
class GYxProfile : public GYxSketch2dGeomTraverser {
  OZE_PERSISTENT(GYxProfile)

public:
  GYxProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> wireSet);
  explicit GYxProfile(OzeStream const* stream) : GYxSketch2dGeomTraverser(stream) {}

  OzeRef<GYxWireSet> GetWireSet() const { return m_wireSet; }

  // Fills the wire set with one wire a loop: the outermost and largest first, each before what lies in it.
  // Those at an even depth add material, unless they were drawn across an earlier one. A loop whose curves
  // are all deleted is passed over. Fails, and leaves the set as it was, when only holes are left, one is
  // open or broken, or none is left of a region that a feature has taken.
  BLxResult BuildWire2dSet();
  // For when a feature takes the region: from now on a hole stays a hole wherever it is moved, and material
  // stays material. A loop that is added later keeps the role that it gets first.
  void KeepRoles();
  // For the region of a cut, before that: a loop across an earlier one adds to it, as a slot does to the
  // round of a keyhole. Otherwise it is a notch.
  void JoinCrossingLoops() { SetFlag(kJoinsCrossingLoops); }

  void GetDependents(GYxDependencies* dependents) const override;

private:
  static constexpr std::uint32_t kKeepsRoles = 0x80000000;  // object flags
  static constexpr std::uint32_t kJoinsCrossingLoops = 0x40000000;

  BLxResult BuildWires() override { return BuildWire2dSet(); }
  void Fields(OzeFields& f);

  OzeRef<GYxWireSet> m_wireSet;
};
