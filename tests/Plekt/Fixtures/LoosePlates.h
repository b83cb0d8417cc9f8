// Plates that are to be joined by bends. In millimetres; places are those of their middle planes.
#pragma once

#include "commands/Bend.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace loose {

// Seen along y, from where its bend is to be to its free end.
struct Plate {
  KyGePoint2d near, far;  // x and z
  double fromY = 0, toY = 10;
};

// The first plate of every part.
inline constexpr Plate kFoot{{5, 0}, {0, 0}};
inline constexpr Plate kUpright{{6, 1}, {6, 5}};

// The sketch's x runs from the near end to the far one, its y along that of the part.
commands::Sketch SketchFor(commands::SheetMetalPart& part, Plate const& plate);
OzeRef<PKxFaceFeature> Add(commands::SheetMetalPart& part, Plate const& plate,
                           commands::FaceOptions const& options = {.newBody = true});
// On the skin that was sketched, or on the other.
TJxEDGE NearEdge(commands::SheetMetalPart const& part, Plate const& plate, bool otherSkin = false);

// Two bodies, and "Bend1" between their near edges.
commands::SheetMetalPart Joined(Plate const& first, Plate const& second, commands::BendOptions options = {},
                                commands::SheetMetalPart part = sheets::EmptyPart(0.2, 0.3));

// Gives its connection and its relief these birthdays, as if it came from an older document.
void Backdate(commands::SheetMetalPart& part, commands::Bend const& bend, std::int32_t connection,
              std::int32_t relief);

double BlankLength(commands::SheetMetalPart const& part);

}  // namespace loose
