#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class OzeSegment;

// The feature of a flat-pattern part that makes centre lines of sketched lines: bends that the press brake is
// to make though the folded part does not model them. Seen along a line:
//
//      -     centre     +       near: the plane of the sketch
//   ===x=======o========x===
//   ===x=======o========x===    far: one thickness against its normal
//      |<- flat length ->|
//
// The extents (x) are only made for PKxCosmeticHitLinesType::kWithExtents. The blank is not changed.
struct PKxCosmeticHitLines {
  static constexpr BLxGUID g_guid{"{B5389171-B428-42EC-BFF0-32E47EFAC71B}"};
  static constexpr std::uint32_t kDisplayName = 0x600400E4;

  enum Argument : std::size_t {
    kBlank,                // GYxBody
    kThickness,            // GYxReal
    kParameters,           // PKxCosmeticCenterlineState
    kUnfoldStyle,          // PKxUnfoldStyleState
    kLines,                // GYxCurve2Set, all of one sketch
    kCentreLines,          // GYxBody, made
    kExtents,              // GYxBody, made
    kFlipped,              // GYxBool: how the blank lay when "up" was said
    kAngleRepresentation,  // PKxBendAngleRepType
  };
};

OzeRef<GYxPrimitiveTemplate> CosmeticHitLinesPrimitiveCreator(OzeSegment* segment);
BLxResult CosmeticHitLinesPrimitiveCompute(GYxComputeContext* context, GYxStates const& states);
