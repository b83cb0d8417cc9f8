// Sketches on the blank: marks for the laser, a part number, the lines of creases.
//
//   Sketch label = AddSketch(part, part.FaceAt({50, 25, 1}));
//   label.AddText({10, 10}, L"4711", 5);
//   ShowOnBlank(part, label);
#pragma once

#include "commands/FlatPattern.h"
#include "commands/Sketch.h"

namespace commands {

// Answers the copy, which lies where the sketch's face lands and follows every change of sketch and part. It
// has the coordinates of its source. Refused without a blank, and for a sketch that is not on a broad face of
// the sheet that is unfolded.
Sketch ShowOnBlank(SheetMetalPart& part, Sketch const& sketch);
// Deletes the copy, with all that was drawn on it. Takes the source or the copy.
void HideOnBlank(SheetMetalPart& part, Sketch const& sketch);

// An empty sketch on the blank, with the coordinates of one in the folded part on the face that lies up now:
// of a flipped blank that is the stationary face's twin. What is drawn on it keeps its place on the sheet,
// however the blank is turned.
Sketch AddSketch(FlatPattern const& pattern);

namespace code {
inline constexpr std::uint32_t kSketchOffTheSheet = 0xE026190A;
inline constexpr std::uint32_t kSketchNotShown = 0xE026190B;
inline constexpr std::uint32_t kNoBlank = 0xE026190C;
}  // namespace code

}  // namespace commands
