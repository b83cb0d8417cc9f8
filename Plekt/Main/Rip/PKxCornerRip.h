#pragma once

#include <vector>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxComputeContext;
class GYxToolBodyCacheAttribute;
class SheetMetalVariableData;

// What the corner primitive does when it is told to rip.
struct PKxCornerRip {
  // Rips the bodies of the edges in place. An error or a warning has been told to the user, with the edge
  // that it is about; after a warning the feature is sick, and the other edges are ripped.
  BLxResult Compute(GYxComputeContext& context, OzeRef<GYxToolBodyCacheAttribute> const& cache) const;

  std::vector<std::vector<TJxEDGE>> picks;  // each with its pieces
  PKxCornerTypeEnum::Value type = PKxCornerTypeEnum::kGap;
  bool reverse = false;
  double thickness = 0, gap = 0;
  SheetMetalVariableData const* ruleData = nullptr;
};
