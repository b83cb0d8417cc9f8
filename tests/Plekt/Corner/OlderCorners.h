// Corners for the seams of older documents. All in millimetres.
#pragma once

#include "commands/CornerRound.h"
#include "commands/Face.h"
#include "commands/Fold.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Seam/Corners.h"

namespace corners {

inline CornerSeamOptions OfVersion(std::int32_t version, CornerSeamOptions options)
{
  options.creationVersion = version;
  return options;
}

inline SheetMetalPart Closed(std::int32_t version, CornerSeamOptions const& options, double degrees = 90)
{
  SheetMetalPart part = OpenCorner(degrees);
  Close(part, OfVersion(version, options), degrees);
  return part;
}

inline CornerSeamOptions WithRelief(PKxReliefType::Value type, double size = 4)
{
  return {.gap = 0.5, .reliefType = type, .reliefSize = size};
}

// Folds the last 5 mm of both flanges of the open corner inwards. Their sides at the corner fall back by
// `slope` a millimetre, from `within` before the end of the bend on.
inline SheetMetalPart WithSlantedLips(double slope, double within)
{
  SheetMetalPart part = OpenCorner();
  double const top = 31, height = 5 + within, foldAt = top - 5 - kAllowance;
  for (bool const isFirst : {true, false}) {
    auto const at = [&](double back, double depth, double z) {
      return isFirst ? KyGePoint3d(101 + depth, 50 - back, z) : KyGePoint3d(100 - back, 51 + depth, z);
    };
    AddCornerChamfer(part, {.edges = {part.EdgeAt(at(0, 0.5, top))},
                            .distance = height,
                            .secondDistance = height * slope,
                            .face = part.FaceAt(at(0, 0.5, 10))});
  }
  for (auto const& [from, to] : {std::pair{KyGePoint3d(101, 0, foldAt), KyGePoint3d(101, 50, foldAt)},
                                 {{100, 51, foldAt}, {0, 51, foldAt}}}) {
    Sketch sketch = AddSketch(part, part.FaceAt(from.midPointTo(to)));
    auto const drawn = [&](KyGePoint3d const& point) {
      KyGePoint3d const place =
          sketch.Node()->GetTransform()->GetTransform().inverse() * part.InCentimetres(point);
      return KyGePoint2d(place.x / part.CentimetresPerUnit(), place.y / part.CentimetresPerUnit());
    };
    AddFold(part, {.lines = {sketch.AddLine(drawn(from), drawn(to))}, .position = FoldOptions::kStart});
  }
  return part;
}

}  // namespace corners
