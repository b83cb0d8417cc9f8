// The primitives that lay chosen bends or contour rolls flat in the middle of the history, and fold them
// again. What is cut in between is bent along.
#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class OzeSegment;

// Both take the same.
struct PKxURArguments {
  enum Argument : std::size_t {
    kBody = 0,            // GYxMatchedBody
    kStationaryFace = 1,  // GYxFace; for a roll the alignment edge may stand in
    kBends = 2,           // GYxFaceSet: a face of each bend or roll
    kUnread = 3,          // GYxBool
    kSketches = 4,        // PKxUnconsumedSketchXformStateSet
    kAlignmentEdge = 5,   // GYxMatchedEdge, optional: it counts the bends that lie flat against it
    kSecondEdge = 6,      // GYxMatchedEdge, optional: an earlier alignment edge, which is switched off
    kType = 7,            // PKxUnBendType or PKxRefoldType
  };
};

struct PKxUnBend : PKxURArguments {
  static constexpr BLxGUID g_guid{"{1166401A-B344-475A-B02A-A615A788A903}"};
  static constexpr std::uint32_t kDisplayName = 0x600400D6;

  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);
};

struct PKxRefold : PKxURArguments {
  static constexpr BLxGUID g_guid{"{35CCA3E9-5BD1-4FA8-99A4-9F17A59F57AB}"};
  static constexpr std::uint32_t kDisplayName = 0x600400D7;

  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);
};

OzeRef<GYxPrimitiveTemplate> CreateUnBendTemplate(OzeSegment* segment);
OzeRef<GYxPrimitiveTemplate> CreateRefoldTemplate(OzeSegment* segment);
