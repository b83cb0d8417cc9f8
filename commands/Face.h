#pragma once

#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "commands/Bend.h"
#include "commands/Sketch.h"
#include "host/oze/OzeRef.h"

namespace commands {

struct FaceOptions {
  bool reversed = false;  // the sheet lies behind the sketch's plane, not on the side of its normal
  bool newBody = false;   // a solid of its own; else it joins the one under the sketch, or the part's first
  // Joins it to the sheet by a bend, from these edges of the sheet; without any, from those along its
  // outline. Where these lie on several lines, as beside a wall that stands, it is joined without a bend:
  // pick the edge. Bend(face) is the handle of that bend.
  std::optional<BendOptions> bend;
};

// A flat piece of sheet: the region of the sketch, as thick as the part's sheet.
OzeRef<PKxFaceFeature> AddFace(SheetMetalPart& part, Sketch const& sketch, FaceOptions const& options = {});

}  // namespace commands
