// Bends that are only drawn on the blank, such as the creases that stiffen a panel.
//
//   FlatPattern pattern = AddFlatPattern(part, {.stationary = part.FaceAt({50, 25, 1})});
//   Sketch sketch = AddSketch(pattern);  // on that face, as AddSketch(part, face) puts it there
//   AddCentreLines(pattern, {.lines = {sketch.AddLine({40, 0}, {40, 50})}, .angle = 5});
#pragma once

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticCenterlineState.h"
#include "commands/FlatPattern.h"
#include "commands/Sketch.h"

namespace commands {

struct CentreLineOptions {
  std::optional<Sketch> sketch;          // on the blank; else that of the lines
  std::vector<OzeRef<GYxCurve2>> lines;  // straight; else all lines of the sketch
  PKxCosmeticHitLinesType::Value type = PKxCosmeticHitLinesType::kWithExtents;
  // With extents the angle must be given, and the radius is the part's unless it is. With values, each is
  // told only if it is given.
  std::optional<Value> angle;
  std::optional<Value> radius;                   // inside
  bool up = true;                                // towards the side that lies up now
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // else the part's
};

// A handle: copies stand for the same feature, which belongs to the flat-pattern part.
class CentreLines {
public:
  // Refused for an entry of another kind.
  explicit CentreLines(OzeRef<GYxNode> const& entry);

  // Parameters of the folded part, for SheetMetalPart::Set. Empty when not given.
  OzeRef<GYxReal> Angle() const;
  OzeRef<GYxReal> Radius() const;
  OzeRef<GYxFeature> const& Feature() const { return Alive(m_feature); }

private:
  OzeRef<GYxFeature> m_feature;
};

// A line that has no sheet under it anywhere makes them sick, and they say so.
CentreLines AddCentreLines(FlatPattern const& pattern, CentreLineOptions const& options);

namespace code {
inline constexpr std::uint32_t kLinesNotOfOneSketch = 0xE0261903;
inline constexpr std::uint32_t kExtentsNeedAnAngle = 0xE0261907;
}  // namespace code

}  // namespace commands
