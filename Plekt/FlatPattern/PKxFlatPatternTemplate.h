// The feature that unfolds: the one entry in the history of a flat-pattern part.
#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"

struct PKxFlatPatternTemplate {
  static constexpr BLxGUID g_guid{"{9310F2AA-9A20-44D3-9679-CC04097ECD56}"};
  static constexpr std::uint32_t kDisplayName = 0x602605B3;

  // The sets hold one wire body each, which is without kernel body when there is nothing to show.
  enum Argument : std::uint32_t {
    kThickness,
    kCentreLines,
    kExtents,
    kBlank,
    kTransferredFeatures,
    kPunchCentres,
    kPunchWires,
    kPunchRepresentation,
    kAngleRepresentation,
    kRollCentreLines,
    kRollExtents,
    kFoldedBody,
    kReplaceGeometry,  // documents label these two the other way round
    kMergeFaces,
    kIgnorePunchOverrides,
  };
  static constexpr Argument kWireSets[] = {kCentreLines, kExtents,         kPunchCentres,
                                           kPunchWires,  kRollCentreLines, kRollExtents};
};

OzeRef<GYxPrimitiveTemplate> CreateFlatPatternTemplate(OzeSegment* segment);
GYxBrowserRep GetFlatPatternTemplateBrowserRep(OzeRef<GYxInstance> instance);

// Unfolds the folded body. The blank lies in -thickness <= z <= 0, its stationary face up and the longest
// straight edge of that face along x. Outputs are only written when all are finished; the folded part is only
// read.
BLxResult ComputeFlatPatternTemplate(GYxComputeContext* context, GYxStates const& states);
