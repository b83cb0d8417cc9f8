// Plain round holes at points of a sketch.
//
//   Sketch top = AddSketch(part, part.FaceAt({50, 25, 1}));
//   AddHoles(part, {.sketch = top, .points = {top.AddPoint({20, 20})}, .diameter = 6});
#pragma once

#include <optional>
#include <vector>

#include "commands/Sketch.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPoint2.h"

namespace commands {

struct HoleOptions {
  Sketch sketch;
  std::vector<OzeRef<GYxPoint2>> points;  // of that sketch; at least one
  Value diameter;                         // above 0
  std::optional<Value> depth;             // against the sketch's normal; else the thickness, which it follows
};

// A handle: copies stand for the same holes.
class Holes {
public:
  // An entry of the browser, such as part.Entry(L"Hole1").
  explicit Holes(OzeRef<GYxNode> const& entry);

  OzeRef<GYxReal> Diameter() const;
  OzeRef<GYxReal> Depth() const;
  OzeRef<GYxFeature> const& Node() const { return Alive(m_feature); }

private:
  OzeRef<GYxFeature> m_feature;
};

Holes AddHoles(SheetMetalPart& part, HoleOptions const& options);

}  // namespace commands
