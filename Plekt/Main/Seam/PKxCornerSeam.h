#pragma once

#include <cstdint>

#include "host/blx/BLxGUID.h"
#include "host/oze/OzeRef.h"

class GYxFeature;
class GYxPrimitiveTemplate;
class OzeSegment;

// The primitive that closes the corner between the ends of two flanges, or rips a closed one.
struct PKxCornerSeam {
  static constexpr BLxGUID g_guid{"{9F98DF82-5B00-11D3-8F92-0800690F1F8B}"};
  static constexpr std::uint32_t kDisplayName = 0x60040094;
  // Seams born earlier are cut with tool bodies.
  static constexpr std::int32_t kFirstVersionWithPlateGraph = 36;

  enum Argument : std::size_t {
    kType,             // PKxCornerTypeEnum
    kSecondLeads,      // GYxBool: the plate of the second edge is the one that overlaps
    kThickness,        // GYxReal
    kGap,              // GYxReal
    kSecondGap,        // GYxReal, of rips and older seams
    kEdges,            // GYxEdgeSet
    kBody,             // GYxBody: the target when kBodies names none
    kUsesCornerTool,   // GYxBool, of older seams
    kMeasuresGap,      // GYxBool: the gap is the distance between kGapEdges
    kGapEdges,         // GYxEdgeSet
    kRips,             // GYxBool
    kUnread,           // GYxReal
    kReliefSize,       // GYxReal
    kReliefType,       // PKxReliefType, for two bends or for three
    kExtendAligned,    // GYxBool
    kFollowsSettings,  // GYxBool: the relief does; only migration reads it
    kTransition,       // PKxTransitionState
    kRipFaces,         // GYxFaceSet
    kOverlap,          // GYxReal, from 0 to 1
    kBodies,           // GYxBodyStateSet
  };
};

bool IsCornerRip(OzeRef<GYxFeature> const& feature);

OzeRef<GYxPrimitiveTemplate> CornerPrimitiveCreator(OzeSegment* segment);
