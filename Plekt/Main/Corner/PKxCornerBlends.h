// Corner chamfer and corner round: the host's chamfer and round, with their arguments (GYxBlends.h), for
// solids that follow the same rules.
#pragma once

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/oze/OzeRef.h"

class GYxPrimitiveTemplate;
class OzeSegment;

struct PKxCornerChamfer {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kCornerChamfer).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kCornerChamfer).displayName;
};

struct PKxCornerRound {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kCornerRound).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kCornerRound).displayName;
};

OzeRef<GYxPrimitiveTemplate> CornerChamferPrimitiveCreator(OzeSegment* segment);
OzeRef<GYxPrimitiveTemplate> CornerRoundPrimitiveCreator(OzeSegment* segment);
