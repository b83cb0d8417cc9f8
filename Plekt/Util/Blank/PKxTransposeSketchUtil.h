#pragma once

#include "host/oze/OzeRef.h"

class GYxPlanarSketch;
class TJxFACE;

// Which sketches of the folded part could be shown on the blank.
struct PKxTransposeSketchUtil {
  // True when the sketch lies on a broad face of the sheet. The face is written whenever the sketch stands on
  // one, also on a side face.
  static bool GetSketchAlignerFace(OzeRef<GYxPlanarSketch> const& sketch, TJxFACE& face);
};
