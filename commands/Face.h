#pragma once

#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "commands/Sketch.h"
#include "host/oze/OzeRef.h"

namespace commands {

struct FaceOptions {
  bool reversed = false;  // the sheet lies behind the sketch's plane, not on the side of its normal
  bool newBody = false;   // a solid of its own, else it joins the part's first
};

// A flat piece of sheet: the region of the sketch, as thick as the part's sheet.
OzeRef<PKxFaceFeature> AddFace(SheetMetalPart& part, Sketch const& sketch, FaceOptions const& options = {});

}  // namespace commands
