// The host's chamfer and round: their arguments and their whole computes, for edges of any of a part's
// solids. A failure leaves the feature comatose, with a record that says why.
#pragma once

#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"

struct GYxChamfer {
  static constexpr BLxGUID g_guid{"{FDEC6054-E8AF-4B3A-9687-F2698889B97C}"};

  enum Argument : std::size_t {
    kEdges = 0,           // GYxEdgeSet
    kFace = 1,            // GYxFace that gives up the first distance; every edge must border it
    kDistance = 2,        // GYxReal
    kSecondDistance = 3,  // GYxReal
    kType = 4,            // GYxChamferTypeEnum
    kBody = 7,            // GYxBody, in older documents
    kDimensions = 8,      // GYxFeatureDimInfoState, output
    kFlag = 9,            // GYxBool, unread
    kAngle = 10,          // GYxReal, between the face and the bevel
    kBodies = 11,         // GYxBodyStateSet
  };
  static void AddTemplateArguments(GYxTemplate& chamfer);
};

struct GYxFillet {
  static constexpr BLxGUID g_guid{"{25FD332D-619E-45A2-8FE0-0BA8113ABDA7}"};

  enum Argument : std::size_t {
    kGroups = 0,      // GYxEdgeRadSet
    kEdgePoints = 1,  // GYxEdgePointSet
    kBody = 6,        // GYxBody, in older documents
    kDimensions = 7,  // GYxFeatureDimInfoState, output
    kFlag = 8,        // GYxBool, unread
    kType = 11,       // GYxFilletTypeEnum
    kBodies = 15,     // GYxBodyStateSet
  };
  static void AddTemplateArguments(GYxTemplate& fillet);
};

BLxResult ChamferComputer(GYxComputeContext* context, GYxStates const& states);
BLxResult FilletComputer(GYxComputeContext* context, GYxStates const& states);

class GYxChamferTypeEnum : public GYxEnum {
  OZE_PERSISTENT(GYxChamferTypeEnum)
public:
  enum Value : std::uint16_t { kEqualDistances = 0, kDistanceAndAngle = 1, kTwoDistances = 2 };

  GYxChamferTypeEnum(OzeRef<GYxFragment> const& fragment, std::uint16_t value)
      : GYxEnum(fragment, kEqualDistances, value)
  {
  }
  explicit GYxChamferTypeEnum(OzeStream const* stream) : GYxEnum(stream) {}
};

class GYxFilletTypeEnum : public GYxEnum {
  OZE_PERSISTENT(GYxFilletTypeEnum)
public:
  enum Value : std::uint16_t { kConstantRadius = 0 };

  GYxFilletTypeEnum(OzeRef<GYxFragment> const& fragment, std::uint16_t value)
      : GYxEnum(fragment, kConstantRadius, value)
  {
  }
  explicit GYxFilletTypeEnum(OzeStream const* stream) : GYxEnum(stream) {}
};

namespace GYxBlendCodes {
inline constexpr std::uint32_t kNoEdge = 0xE0041700;
inline constexpr std::uint32_t kSmoothEdge = 0xE0041701;
inline constexpr std::uint32_t kNoRadius = 0xE0041702;
inline constexpr std::uint32_t kRadiusTooLarge = 0xE0041703;
inline constexpr std::uint32_t kNoDistance = 0xE0041704;
inline constexpr std::uint32_t kBevelTooLarge = 0xE0041705;
inline constexpr std::uint32_t kBadAngle = 0xE0041706;
inline constexpr std::uint32_t kEdgeOffFace = 0xE0041707;
inline constexpr std::uint32_t kRadiusNotConstant = 0xE0041708;
}  // namespace GYxBlendCodes
