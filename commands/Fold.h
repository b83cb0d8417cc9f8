#pragma once

#include <optional>
#include <vector>

#include "commands/FeatureOptions.h"
#include "commands/Sketch.h"
#include "host/gy/features/GYxFeature.h"

class PKxSheetMetalUnfoldStyle;

namespace commands {

struct FoldOptions {
  // What the line is to the bend, seen from the side that stays.
  enum Position { kCentre, kStart, kEnd };

  // Of a sketch on a broad face: pieces of one straight line, each from boundary to boundary of that face.
  // They don't follow the outline: who moves that moves them too, with Sketch::Move.
  std::vector<OzeRef<GYxCurve2>> lines;
  Value angle = 90;             // by which the sheet turns: above 0, below 360
  std::optional<Value> radius;  // inside; else the part's
  Position position = kCentre;
  bool reversed = false;   // away from the side of the sketch
  bool otherSide = false;  // seen from the sketch's side, what lies to the left of the first line moves
  ReliefOptions relief;    // where the sheet goes on beside the end of a line, as at a notch or a tab's root
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // of its own, see SheetMetalPart::AddUnfoldStyle
};

// A fold of the part, and the parameters that SheetMetalPart::Set changes.
class Fold {
public:
  // Of an entry of the browser:  Fold(part.Entry(L"Fold1"))
  explicit Fold(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> const& Feature() const { return Alive(m_feature); }
  OzeRef<GYxReal> Angle() const;
  OzeRef<GYxReal> Radius() const;

private:
  OzeRef<GYxFeature> m_feature;
};

// Folds the sheet along the lines. Its blank stays the outline that was drawn, less the reliefs.
//
//   Sketch lines = AddSketch(part, part.FaceAt({10, 10, 1}));
//   AddFold(part, {.lines = {lines.AddLine({50, 0}, {50, 50})}, .angle = 90});
Fold AddFold(SheetMetalPart& part, FoldOptions const& options);

}  // namespace commands
