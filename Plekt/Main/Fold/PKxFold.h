#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxFeature;
class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that folds a flat sheet along lines of a sketch. PKxFoldUtil does the work.
struct PKxFold {
  static constexpr BLxGUID g_guid{"{4C37FFE8-87B7-11D4-8802-000021479C14}"};
  static constexpr std::uint32_t kDisplayName = 0x60040096;

  // Those without a name here are stored, and not read.
  enum Argument : std::size_t {
    kType = 0,          // PKxFoldType: where the bend lies to the line
    kBendSide = 1,      // GYxBool: towards the side of the sketch
    kFoldSide = 2,      // GYxBool: what lies to the right of the line moves
    kAngle = 3,         // GYxReal
    kRadius = 4,        // GYxReal
    kLines = 5,         // GYxGeometry3Set
    kRelief = 6,        // PKxBendReliefState
    kBody = 7,          // GYxMatchedBody
    kThickness = 10,    // GYxReal
    kWithRelief = 12,   // GYxBool
    kTransition = 13,   // PKxTransitionState; not read
    kUnfoldStyle = 14,  // PKxUnfoldStyleState
  };

  static OzeRef<GYxPrimitiveTemplate> CreateTemplate(OzeSegment* segment);
  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);

  // It is a fold and has turned the sheet: not suppressed, rolled back or failed.
  static bool IsInEffect(OzeRef<GYxFeature> const& feature);
};
