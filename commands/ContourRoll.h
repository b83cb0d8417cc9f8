#pragma once

#include <optional>
#include <variant>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "commands/SheetMetalPart.h"
#include "commands/Value.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxLine2.h"
#include "host/gy/sketches/GYxPath.h"

class PKxSheetMetalUnfoldStyle;

namespace commands {

// ---- Which arc of a roll keeps its length in the blank. The rolled sheet is the same for all.

// That through the centroid of the section, so that the blank has the volume of the roll.
struct AtCentroid {};
// That through a line which is parallel to the axis.
struct AtLine {
  OzeRef<GYxLine2> line;
};
struct OfLength {
  Value length;
};
struct OfRadius {
  Value radius;
};

using NeutralArc = std::variant<AtCentroid, AtLine, OfLength, OfRadius>;

struct ContourRollOptions {
  OzeRef<GYxPath> path;   // open, see Sketch::AddPath
  OzeRef<GYxLine2> axis;  // in the plane of the path, beside the sheet
  Value angle = 90;       // less than a full turn
  // The roll sets out along the normal of the path's sketch, against it, or half each way.
  PKxOffsetDirectionType::Value direction = PKxOffsetDirectionType::kAlong;
  // Where the sheet lies as the path is followed on its sketch: kAlong to its right, kReversed to its left.
  PKxOffsetDirectionType::Value side = PKxOffsetDirectionType::kAlong;
  std::optional<Value> radius;  // inside, at the path's corners
  NeutralArc neutral;           // not for a path of one line: that gives a plain bend
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
};

// A contour roll of the part, and the parameters that SheetMetalPart::Set changes. SketchOf gives its path.
class ContourRoll {
public:
  explicit ContourRoll(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> const& Feature() const { return m_feature; }
  OzeRef<GYxReal> Angle() const;
  OzeRef<GYxReal> Radius() const;
  // Of the neutral arc. The roll works out each that it was not given, whatever it is set to.
  OzeRef<GYxReal> NeutralLength() const;
  OzeRef<GYxReal> NeutralRadius() const;

private:
  OzeRef<GYxFeature> m_feature;
};

// Turns the section of a sheet about an axis, and joins it to the solid that the path touches. It may be the
// part's first feature:
//
//   Sketch sketch = AddSketch(part);
//   AddContourRoll(part, {.path = sketch.AddPolyline({{50, 0}, {80, 0}, {80, 20}}),
//                         .axis = sketch.AddLine({0, 0}, {0, 10})});
ContourRoll AddContourRoll(SheetMetalPart& part, ContourRollOptions const& options);

}  // namespace commands
