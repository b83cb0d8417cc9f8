// Works on the flat sheet in the middle of the history: what is cut into it is bent along afterwards.
//
//   AddUnfold(part, {.stationary = part.FaceAt({50, 25, 1})});
//   Sketch holes = AddSketch(part, part.FaceAt({50, 25, 1}));
//   holes.AddCircle({101, 25}, 5);
//   AddCut(part, holes);
//   AddRefold(part, {.stationary = part.FaceAt({50, 25, 1})});
#pragma once

#include <vector>

#include "commands/SheetMetalPart.h"
#include "commands/Sketch.h"

class GYxFeature;
class PKxURBaseFeature;

namespace commands {

struct UnfoldOptions {
  // It stays where it is; of a leg of a contour roll its start does. None beside an alignment edge at an end
  // of a roll.
  TJxFACE stationary;
  std::vector<TJxFACE> bends;  // a face of each bend or roll; none: all there are now
  // Optional, on the stationary face. A bend that is itself the stationary face turns about it.
  TJxEDGE alignment;
  // Each on a face of its own, which has not moved since. They stay where they were drawn; their copies move
  // with the faces.
  std::vector<Sketch> copySketches;
};

// An unfold or a refold of the part. A handle: copies stand for the same one.
class Unfold {
public:
  // Of an entry of the browser:  Unfold(part.Entry(L"Unfold1"))
  explicit Unfold(OzeRef<GYxNode> const& entry);

  OzeRef<PKxURBaseFeature> const& Node() const { return Alive(m_node); }
  OzeRef<GYxFeature> Feature() const;
  // Of one of its `copySketches`. It follows that one, and can be the sketch of a cut.
  Sketch CopyOf(Sketch const& source) const;

private:
  OzeRef<PKxURBaseFeature> m_node;
};
using Refold = Unfold;

Unfold AddUnfold(SheetMetalPart& part, UnfoldOptions const& options);
Refold AddRefold(SheetMetalPart& part, UnfoldOptions const& options);

namespace code {
inline constexpr std::uint32_t kSketchOnNoFace = 0xE0261820;
inline constexpr std::uint32_t kSketchesShareFace = 0xE0261821;
inline constexpr std::uint32_t kSketchNotCopied = 0xE0261822;
inline constexpr std::uint32_t kAlignmentOffFace = 0xE0261823;
inline constexpr std::uint32_t kSketchLeftBehind = 0xE0261824;
}  // namespace code

}  // namespace commands
