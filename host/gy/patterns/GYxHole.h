// Plain round holes with a flat bottom, drilled at points of one sketch against its normal.
//
//   sketch -> GYxHolePlacement -> GYxHolePlacementState -> feature
#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/tjx/entities/TJxENTITY.h"

struct GYxHole {
  static constexpr BLxGUID g_guid{"{5C0E7A10-3B41-4D6E-9A27-D20000000144}"};
  static constexpr std::uint32_t kDisplayName = 0x6004002C;

  // The positions between these are free.
  enum Argument : std::size_t {
    kDiameter,        // GYxReal
    kDepth,           // GYxReal
    kBody,            // GYxMatchedBody
    kPlacement = 21,  // GYxHolePlacementState
  };
};

class GYxHolePlacementState : public GYxState {
  OZE_PERSISTENT(GYxHolePlacementState)
public:
  GYxHolePlacementState(OzeRef<GYxFragment> const& fragment, std::vector<OzeRef<GYxPoint2>> centres);
  explicit GYxHolePlacementState(OzeStream const* stream) : GYxState(stream) {}

  OzeRef<GYxPlanarSketch> GetPlanarSketch() const { return m_sketch; }
  // Without those that were deleted.
  std::vector<OzeRef<GYxPoint2>> GetCentres() const;
  // The face that the sketch lies on, or what is left of it, in the body as it is now.
  std::vector<TJxFACE> GetPlacementFaces() const;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxPoint2>> m_centres;
  OzeRef<GYxPlanarSketch> m_sketch;
};

// Makes the holes follow their sketch.
class GYxHolePlacement : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxHolePlacement)
public:
  GYxHolePlacement(OzeRef<GYxFragment> const& fragment, OzeRef<GYxHolePlacementState> const& state)
      : GYxDirectedConstraint(fragment), m_state(state)
  {
  }
  explicit GYxHolePlacement(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override { dependents->insert(m_state); }
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxHolePlacementState> m_state;
};
