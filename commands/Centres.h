// What the commands share that work on the solid under a sketch, or at its points.
#pragma once

#include <cstdint>
#include <vector>

#include "commands/Sketch.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/sketches/GYxPoint2.h"

namespace commands {

// The solid that the sketch lies on, else the part's first. Refused while that is empty.
OzeRef<GYxBody> SolidUnder(SheetMetalPart const& part, Sketch const& sketch);

// Each once. Refuses none at all, and a point of another sketch.
std::vector<OzeRef<GYxPoint2>> CentresIn(SheetMetalPart const& part, Sketch const& sketch,
                                         std::vector<OzeRef<GYxPoint2>> const& points);

namespace code {
inline constexpr std::uint32_t kPointOfAnotherSketch = 0xE0261C10;
}  // namespace code

}  // namespace commands
