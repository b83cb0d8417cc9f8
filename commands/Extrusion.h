// The host's extrusion. It makes closed shapes, such as a duct or a pan, which a rip then opens. Their walls
// must be as thick as the part's sheet.
//
//   Sketch section = AddSketch(part);
//   section.AddCircle({0, 0}, 21);
//   section.AddCircle({0, 0}, 20);
//   AddExtrusion(part, section, {.distance = 100});
#pragma once

#include "commands/SheetMetalPart.h"
#include "commands/Sketch.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {

struct ExtrusionOptions {
  Value distance = 0;                       // above 0
  GYxOperationEnumValue operation = kJoin;  // or kCut, kIntersect
  bool reversed = false;                    // against the sketch's normal
};

class Extrusion {
public:
  // Of the entry in the browser, as after loading.
  explicit Extrusion(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> Feature() const { return m_feature; }
  OzeRef<GYxReal> Distance() const;

private:
  OzeRef<GYxFeature> m_feature;
};

// Works on the part's first solid, or makes it.
Extrusion AddExtrusion(SheetMetalPart& part, Sketch const& sketch, ExtrusionOptions const& options);

}  // namespace commands
