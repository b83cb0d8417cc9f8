#include "host/gy/bodies/GYxKernelModeler.h"

#include "host/gy/features/GYxFeatureCodes.h"
#include "host/tjx/building/TJxBooleans.h"

BLxResult GYxKernelModeler::PerformBoolean(GYxOperationEnumValue operation, TJxBODY const& tool,
                                           TJxBODY const& blank, bool& changed)
{
  changed = false;
  switch (operation) {
    case kJoin:
      return tjx::unite(tool, blank, changed);
    case kCut:
      return tjx::subtract(tool, blank, changed);
    case kIntersect:
      return tjx::intersect(tool, blank, changed);
    case kNewBody:
      break;
  }
  return BLxError(kUnknownOperation, "gy/GYxKernelModeler");
}
