#pragma once

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/oze/OzeRef.h"

class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that opens a closed sheet: it takes out the material under a whole face, or under a strip of
// it.
struct PKxRip {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kRip).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kRip).displayName;

  // The rip of a whole face reads only the body, the face and the type.
  enum Argument : std::size_t {
    kBody,         // GYxMatchedBody
    kGap,          // GYxReal
    kFirstPoint,   // GYxPoint3
    kSecondPoint,  // GYxPoint3
    kFace,         // GYxFace
    kType,         // PKxRipType
    kSide,         // PKxOffsetDirectionType
  };
};

OzeRef<GYxPrimitiveTemplate> CreateRipTemplate(OzeSegment* segment);
