// What the host learns about an entry of the browser when it asks the entry's feature kinds.
//
//   Description const flange = part.Describe(part.Entry(L"Flange1"));
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/gy/core/GYxReal.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"

namespace commands {

// A flange answers for its children together. The lists hold everything once.
struct Description {
  struct Kind {
    std::uint16_t id = 0;  // as in PKxFeatureKind; 0 for the host's own kinds, which tell nothing else
    std::wstring name;
  };

  std::vector<Kind> kinds;  // of each child, or the one of the feature
  IFxFeatExtLibUtil::OperationEnum operation = IFxFeatExtLibUtil::kNoOperation;
  GYxFeatExtLib::Bodies inputBodies;     // that it reads
  GYxFeatExtLib::Bodies targetBodies;    // that it changes
  GYxFeatExtLib::Bodies consumedBodies;  // that it has merged into those
  GYxReals parameters;                   // that drive it
};

}  // namespace commands
