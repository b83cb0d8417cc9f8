#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that joins two plates by a bend, and the second child of every flange. There it carries the
// radius and the unfold style, and finds the bend already built by the plate before it. Behind a face, or a
// flange of an old document, it finds both plates trimmed and builds only the bend.
struct PKxBend {
  static constexpr BLxGUID g_guid{"{4CF758F2-244F-11D3-A947-0060B0EFCC9D}"};
  static constexpr std::uint32_t kDisplayName = 0x60040092;

  enum Argument : std::size_t {
    kEdges,        // GYxEdgeSet
    kRadius,       // GYxReal
    kThickness,    // GYxReal
    kConnection,   // PKxBendConnectionState: in a flange the plate's own
    kRelief,       // PKxBendReliefState
    kBody,         // GYxBody
    kDimensions,   // GYxFeatureDimInfoState, output
    kTransition,   // PKxTransitionState
    kUnfoldStyle,  // PKxUnfoldStyleState
    kBodies,       // GYxBodyStateSet
    kCombine,      // GYxBool
  };
};

OzeRef<GYxPrimitiveTemplate> CreateBendPrimitiveTemplate(OzeSegment* segment);
BLxResult ComputeBendPrimitive(GYxComputeContext* context, GYxStates const& states);
