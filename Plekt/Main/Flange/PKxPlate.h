#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that builds the sheet of a face or flange feature. A face is its profile swept by the
// thickness; a flange is folded, with its bends, reliefs and corners, by the flange core.
struct PKxPlate {
  static constexpr BLxGUID g_guid{"{55585FC6-0C73-11D3-A93A-0060B0EFCC9D}"};
  static constexpr std::uint32_t kDisplayName = 0x60040093;
  // Plates born earlier build a flange from its outline, on one edge.
  static constexpr std::int32_t kFirstVersionWithFlangeCore = 30;

  enum Argument : std::size_t {
    kProfile,          // GYxWire
    kDirection,        // GYxVector3
    kOffsetDirection,  // PKxOffsetDirectionType
    kThickness,        // GYxReal
    kConnection,       // PKxBendConnectionState; null for a face without a bend
    kEdges,            // GYxEdgeSet: where the plate meets the sheet
    kBody,             // GYxBody: the target when nothing else names one
    kTrimmedEdges,     // GYxEdgeSet, output
    kDimensions,       // GYxFeatureDimInfoState, output
    kCorner,           // PKxCornerState
    kRelief,           // PKxBendReliefState
    kTransition,       // PKxTransitionState
    kFlangeEdges,      // PKxEdgeSetFlangeSet: in place of kEdges
    kCornerOverrides,  // PKxCornerOverrideState
    kExtents,          // PKxExtentsSet
    kBodies,           // GYxBodyStateSet
    kOperation,        // GYxOperationEnum; the compute corrects it
  };
};

OzeRef<GYxPrimitiveTemplate> CreatePlateTemplate(OzeSegment* segment);
BLxResult ComputePlateTemplate(GYxComputeContext* context, GYxStates const& states);
