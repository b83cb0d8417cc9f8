// What the commands of both kinds of flat pattern share.
#pragma once

#include "commands/FlatPattern.h"

namespace commands {

// The chosen face, or else the largest plate. Refused when there is none, or the part has its flat pattern.
TJxFACE StationaryFaceOfNewPattern(SheetMetalPart const& part, TJxFACE const& chosen);
// Without a feature yet.
OzeRef<GYxPart> NewFlatPatternPart(SheetMetalPart const& part);
// With those bends that the kernel has left its lines for.
Blank MeasureBlank(OzeRef<GYxPart> const& flatPart, double centimetresPerUnit);

}  // namespace commands
