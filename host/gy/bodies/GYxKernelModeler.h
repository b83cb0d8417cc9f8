#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxEnum.h"
#include "host/tjx/entities/TJxENTITY.h"

class WDxFeatureIdentifier;

struct GYxKernelModeler {
  // A new solid on the face, with names: for a cut into the face's body, else out of it.
  static BLxResult ThickenBody(WDxFeatureIdentifier const& feature, GYxOperationEnumValue operation,
                               TJxFACE const& face, double distance, TJxBODY& tool);

  // Joins, cuts or intersects with the merge operator in force. Success uses the tool up; after a failure
  // both bodies are as they were. `changed` is false when the blank kept its shape.
  static BLxResult PerformBoolean(GYxOperationEnumValue operation, TJxBODY const& tool, TJxBODY const& blank,
                                  bool& changed);

  // The same for a tool that must meet the blank. A cut that removes nothing, and a join that adds nothing or
  // only a loose piece, give a warning; it is an error when nothing is left. The blank is not put back.
  static BLxResult ApplyTool(GYxOperationEnumValue operation, TJxBODY const& tool, TJxBODY const& blank);
};
