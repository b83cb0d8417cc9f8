#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeRef.h"

class GYxPrimitiveTemplate;
class OzeSegment;

// The third child of a flange. The plate builds the corners; this one holds their settings and mirrors their
// health.
struct PKxFlangeCorner {
  static constexpr BLxGUID g_guid{"{6880587F-A078-43B7-9415-9555121C7A6F}"};
  static constexpr std::uint32_t kDisplayName = 0x600400D5;

  enum Argument : std::size_t {
    kCorner,       // PKxCornerState
    kBody,         // GYxBody
    kDimensions,   // GYxFeatureDimInfoState, output
    kFlangeEdges,  // PKxEdgeSetFlangeSet
    kProfile,      // GYxWire
    kExtents,      // PKxExtentsSet
    kBodies,       // GYxBodyStateSet
  };
};

OzeRef<GYxPrimitiveTemplate> CreateFlangeCornerTemplate(OzeSegment* segment);
