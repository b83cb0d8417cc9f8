#pragma once

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/gy/features/GYxExtrusionUtil.h"

class OzeSegment;

// The cut: the host's extrusion, with two flags that choose how its outline meets the sheet. Without either
// it goes straight along the sketch's normal. Across bends it follows the sheet (PKxCutXBendUtil); normal to
// the sheet its walls are made square (PKxNormalCut).
struct PKxCut {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kCut).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kCut).displayName;

  // They follow those of GYxExtrusionUtil.
  enum Argument : std::size_t {
    kAcrossBends = GYxExtrusionUtil::kArgumentCount,  // GYxBool
    kUnread,                                          // GYxReal
    kNormal,                                          // GYxBool; it wins over the other flag
  };

  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);

private:
  static BLxResult ComputeCutAcrossBends(GYxComputeContext* context, GYxStates const& states);
  static BLxResult ComputeCutNormal(GYxComputeContext* context, GYxStates const& states);
  static void MarkDetailEdgesAcrossUnfoldedBends(GYxComputeContext* context, GYxStates const& states);
};

OzeRef<GYxPrimitiveTemplate> CreateCutTemplate(OzeSegment* segment);
