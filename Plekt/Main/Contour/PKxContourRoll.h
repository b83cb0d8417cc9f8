#pragma once

#include <cstdint>
#include <string>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureId.h"

class GYxComputeContext;
class GYxFeatureDimInfoState;
class GYxPrimitiveTemplate;
class GYxReal;
class OzeSegment;

// The primitive that rolls the section of a sheet about an axis and joins it to the part. Its faces carry the
// marks by which the flat pattern unrolls it; the roll of one straight line needs none, it is a plain bend.
struct PKxContourRoll {
  static constexpr BLxGUID g_guid = KindOf(PKxFeatureKind::kContourRoll).templateGuid;
  static constexpr std::uint32_t kDisplayName = KindOf(PKxFeatureKind::kContourRoll).displayName;

  // A real that is missing reads as 1.
  enum Argument : std::size_t {
    kBody,           // GYxBody: the target when kBodies names none
    kSection,        // GYxWire
    kAxis,           // GYxLine3
    kAngle,          // GYxReal
    kThickness,      // GYxReal
    kDirection,      // PKxOffsetDirectionType: along the profile normal, against it, or half each way
    kProfileNormal,  // GYxVector3
    kType,           // PKxContourRollType: what gives the radius
    kLength,         // GYxReal: of the neutral arc; the compute writes it when it has GYxFlag::kSheetMetal
    kRadius,         // GYxReal: of the neutral arc; likewise
    kRadiusLine,     // GYxLine3
    kUnfoldStyle,    // PKxUnfoldStyleState: for the bends of the section
    kDimensions,     // GYxFeatureDimInfoState, output
    kBodies,         // GYxBodyStateSet
    kOperation,      // GYxOperationEnum; the compute corrects it
  };

  static OzeRef<GYxPrimitiveTemplate> CreateTemplate(OzeSegment* segment);
  static BLxResult Compute(GYxComputeContext* context, GYxStates const& states);

  // The id of a roll in its marks: "3,1,7,0" for the entries (3, 1) and (7, 0).
  static std::string FeatureTagToString(WDxFeatureTag const& tag);
  // Across the first rim of the roll; nothing for a body without named rims.
  static void AddThicknessDimension(GYxFeatureDimInfoState& dimensions, TJxBODY const& roll,
                                    OzeRef<GYxReal> const& thickness);
};
