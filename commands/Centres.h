// What the commands share that work on the solid beside a sketch, or at its points.
#pragma once

#include <cstdint>
#include <vector>

#include "commands/Sketch.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPoint2.h"

namespace commands {

// The solid that the sketch lies on, else the part's first, which may be empty yet.
OzeRef<GYxBody> SolidFor(SheetMetalPart const& part, Sketch const& sketch);
// The same, refused while it is empty.
OzeRef<GYxBody> SolidUnder(SheetMetalPart const& part, Sketch const& sketch);
// The first solid that a curve of these paths touches with an end or its middle, else the part's first.
OzeRef<GYxBody> SolidAt(SheetMetalPart const& part, std::vector<OzeRef<GYxPath>> const& paths);

// Each once. Refuses none at all, and a point of another sketch.
std::vector<OzeRef<GYxPoint2>> CentresIn(SheetMetalPart const& part, Sketch const& sketch,
                                         std::vector<OzeRef<GYxPoint2>> const& points);

namespace code {
inline constexpr std::uint32_t kPointOfAnotherSketch = 0xE0261C10;
}  // namespace code

}  // namespace commands
