#pragma once

#include <cstdint>
#include <map>
#include <utility>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Flange/PKxExtentTypes.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"

class GYxComputeContext;
class PKxBendConnectionState;
class PKxSheetMetalUnfoldStyle;
class TJxPartition;

// From this birthday on a bend counts as a neighbour at the end of an edge, and stays a face of its own.
inline constexpr std::int32_t kBendsAtCornersVersion = 41;

// How two flanges meet at one corner.
struct CornerInfo {
  double cornerReliefSize = 0.0;
  PKxReliefType::PKxReliefTypeValue cornerReliefType = PKxReliefType::kCornerStraight;
  double gap = 0.0;
  PKxCornerTypeEnum::PKxCornerTypeEnumValue seamType = PKxCornerTypeEnum::kAutoMiter;
  bool isDefault = false;    // made from the feature's values, because the corner had none of its own
  double overlap = 1.0;      // how much of the other flange's thickness an overlapping flange covers
  bool overlapFlag = false;  // mitred across an existing bend: the three-bend relief applies
  double thirdMethodRadius = 0.0;
  PKxReliefType::PKxReliefTypeValue thirdMethodReliefType = PKxReliefType::kThreeBendIntersection;
};

// Corners by the two model edges that meet there, in either order.
using PKxCornerTable = std::map<std::pair<TJxEDGE, TJxEDGE>, CornerInfo>;

// Where a flange starts and ends along its edge.
struct FlangeExtentOverride {
  PKxExtentTypes::PKxExtentType extentType = PKxExtentTypes::kEdgeExtent;
  KyGePoint3d startPoint;
  KyGePoint3d endPoint;
};

// What all flanges of one feature have in common.
struct PKxFlangeSettings {
  std::int32_t version = 0;  // the feature's birthday
  OzeRef<TJxPartition> partition;
  GYxComputeContext* computeContext = nullptr;

  double thickness = 0.0;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // empty: the part's

  // Without a connection state the bare flanges are built: no names, no trims, no reliefs.
  OzeRef<PKxBendConnectionState> bendConnectionState;
  double clearance = 0.0;  // of whole edges, from the sheet at an inner corner
  double reliefWidth = 0.0;
  double reliefDepth = 0.0;
  double minimumRemnant = 0.0;
  PKxReliefType::PKxReliefTypeValue bendReliefType = PKxReliefType::kStraight;

  // For corners that the table doesn't list. The seam is a mitre with `autoMiter`, else there is none.
  CornerInfo defaultCorner;
  bool autoMiter = true;

  WDxFeatureIdentifier featureId;         // the plate
  WDxFeatureIdentifier bendFeatureId;     // its bend
  WDxFeatureIdentifier extrudeFeatureId;  // its corner
  PKxNameUtil::PKxTagBuilderData bendNaming;
  std::int32_t reliefTagId = 0;  // birthday of the bend relief's constraint
};
