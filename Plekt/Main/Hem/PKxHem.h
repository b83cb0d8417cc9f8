#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxPrimitiveTemplate;
class GYxVector3;
class GYxWire;
class OzeSegment;
class PKxFlangeExtent;
class PKxHemProfile;

// The primitive that turns an edge back on itself. It extrudes the section that a PKxHemProfile has drawn,
// cuts the sheet back to where that begins, cuts the reliefs beside it, and unites the two.
struct PKxHem {
  static constexpr BLxGUID g_guid{"{B06B2F85-6FDB-11D4-AA4D-0060B0EFCC9D}"};
  static constexpr std::uint32_t kDisplayName = 0x60040095;

  enum Argument : std::size_t {
    kProfile,      // GYxWire
    kDirection,    // GYxVector3, of the extent
    kThickness,    // GYxReal
    kConnection,   // PKxHemConnectionState; its radius must be the section's inner one
    kEdges,        // GYxEdgeSet
    kRelief,       // PKxBendReliefState
    kBody,         // GYxMatchedBody
    kDimensions,   // GYxFeatureDimInfoState, output
    kTransition,   // PKxTransitionState; not read
    kUnfoldStyle,  // PKxUnfoldStyleState
  };

  static OzeRef<GYxPrimitiveTemplate> CreateTemplate(OzeSegment* segment);
  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);

  // What makes these two arguments; empty when there is none.
  static OzeRef<PKxHemProfile> FindHemProfile(OzeRef<GYxWire> const& wire);
  static OzeRef<PKxFlangeExtent> FindFlangeExtent(OzeRef<GYxVector3> const& direction);
};
