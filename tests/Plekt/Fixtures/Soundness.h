// The two questions that are put to every feature.
#pragma once

#include "tests/Plekt/Fixtures/Sheets.h"

namespace sheets {

enum class BlankIs {
  kAsUnfolded,  // so at a K-factor of 0.5 it has the volume of the folded part
  kRedrawn,     // reliefs or transitions are drawn in the flat
  kEmbossed,    // the same, and punches stand out of it, so its volume is not that of a prism
};

// The part is healthy and one valid solid. So is its blank, whose volume is its area times its thickness. All
// is the same after saving and loading. The part stays as it is, and needs no flat pattern.
testing::AssertionResult IsSound(commands::SheetMetalPart const& part, BlankIs blank = BlankIs::kAsUnfolded);

// Both have the same problems, the same solids by volume, area and box, and the same blank if both have a
// flat pattern.
testing::AssertionResult EqualsBuiltAnew(commands::SheetMetalPart const& edited,
                                         commands::SheetMetalPart const& anew);

}  // namespace sheets
