// What faces tell an application of the feature that made them, beside their names.
#pragma once

#include <memory>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

class KyGeCurve3d;

struct WDxFeatureMarks {
  // The way by which a tool was swept: a line, or a circle about the axis of a bend. It moves with the faces.
  static void SetFeatureOrientationCurve(std::vector<TJxFACE> const& faces, KyGeCurve3d const& curve);
  // Null for a face without one.
  static std::unique_ptr<KyGeCurve3d> GetFeatureOrientationCurve(TJxFACE const& face);

  // The face is the side of a bent plate.
  static void SetBendFlag(TJxFACE const& face);
  static bool HasBendFlag(TJxFACE const& face);
};
