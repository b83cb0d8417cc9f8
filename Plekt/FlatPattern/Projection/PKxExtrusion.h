#pragma once

#include "host/gy/features/GYxPrimitiveTemplate.h"

// The one feature of a projection flat pattern's part: it gives the outline its thickness, makes holes,
// punches and cuts across bends anew on it, and lays the bend lines on both its faces.
struct PKxExtrusion {
  static constexpr BLxGUID g_guid{"{CF4E5D12-6619-11D3-B71C-0060B0FBA64A}"};
  static constexpr std::uint32_t kDisplayName = 0x60260593;

  enum Argument : std::uint32_t {
    kProfile,              // GYxWireSet
    kDirection,            // GYxVector3
    kFlip,                 // GYxBool: against the direction
    kDistance,             // GYxReal
    kBlank,                // GYxBody
    kTransferredFeatures,  // PKxTransformedFeatureListState
    kBendWires,            // GYxBodySet
    kNonProfileWires,      // GYxBodySet; they are laid on the far face
  };
};

OzeRef<GYxPrimitiveTemplate> CreateFlatPatternExtrusionTemplate(OzeSegment* segment);

// An outline that can't be extruded is a warning, and the blank is its wires.
BLxResult ComputeFlatPatternExtrusion(GYxComputeContext* context, GYxStates const& states);
