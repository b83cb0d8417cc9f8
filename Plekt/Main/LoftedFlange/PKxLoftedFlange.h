#pragma once

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that spans a sheet between two sketched sections, die formed or in facets for a press brake,
// thickens it and joins it to the part. The sections lie on one of its skins, or in its middle.
struct PKxLoftedFlange {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kLoftedFlange).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kLoftedFlange).displayName;

  enum Argument : std::size_t {
    kBody,             // GYxBody; not read
    kFirstSection,     // GYxWire
    kSecondSection,    // GYxWire
    kThickness,        // GYxReal
    kRadius,           // GYxReal: inside
    kOffsetDirection,  // PKxOffsetDirectionType: along the normals of the kernel's sheet, against them, or
                       // both
    kDieFormed,        // GYxBool
    kPressBrakeType,   // PKxLoftedFlangeType
    kFacetLength,      // GYxReal: the chord tolerance or the width of a facet
    kFacetAngle,       // GYxReal
    kConverge,         // GYxBool: only chooses the words of one failure
    kRegions,          // PKxLoftedFlangeRegionSet; may be missing
    kDimensions,       // GYxFeatureDimInfoState, output
    kConnection,       // PKxBendConnectionState, which learns that the bends are built
    kUnfoldStyle,      // PKxUnfoldStyleState; may be missing
    kEdges,            // GYxEdgeSet, output; not written
    kBodies,           // GYxBodyStateSet
    kOperation,        // GYxOperationEnum; the compute corrects it
  };

  static OzeRef<GYxPrimitiveTemplate> CreateTemplate(OzeSegment* segment);
  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);
};
