#pragma once

#include <vector>

#include "commands/Face.h"
#include "host/blx/BLxPlatform.h"

namespace commands {

// Once, before the first part: a benchmark has no start-up of its own.
inline void AttachModule()
{
  [[maybe_unused]] static bool const attached = DllMain(nullptr, kProcessAttach, nullptr);
}

inline SheetMetalPart NewPart(PartOptions const& options = {})
{
  AttachModule();
  return SheetMetalPart(options);
}

// With its lower left corner in the origin, and holes of 4 mm in rows of 20, 30 mm off the edges.
inline SheetMetalPart Plate(double length, double width, int holes = 0)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {length, width});
  for (int hole = 0; hole < holes; ++hole)
    outline.AddCircle({30.0 + 10 * (hole % 20), 30.0 + 10 * (hole / 20)}, 2);
  AddFace(part, outline);
  return part;
}

inline SheetMetalPart Plate(std::vector<KyGePoint2d> const& corners)
{
  SheetMetalPart part = NewPart();
  Sketch outline = AddSketch(part);
  outline.AddPolygon(corners);
  AddFace(part, outline);
  return part;
}

}  // namespace commands
