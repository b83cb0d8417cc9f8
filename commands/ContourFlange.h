#pragma once

#include <optional>
#include <vector>

#include "commands/Flange.h"
#include "host/gy/sketches/GYxPath.h"

namespace commands {

struct ContourFlangeOptions {
  OzeRef<GYxPath> path;  // open, see Sketch::AddPath
  // The path is drawn square to one of them and ends on it. Without any, it is joined to an edge that it
  // happens to end on, or else stands free. An edit that parts it from its edge is warned of: the sheet is
  // still cut back or drawn out to the path if that edge was picked; else the flange now stands free.
  std::vector<FlangeEdge> edges;
  // From the path along the normal of its sketch, in place of the extent of an edge. Needed without edges.
  std::optional<Value> distance;
  PKxOffsetDirectionType::Value direction = PKxOffsetDirectionType::kAlong;  // of that distance
  // Where the sheet lies as the path is followed on its sketch: kAlong to its right, kReversed to its left.
  PKxOffsetDirectionType::Value side = PKxOffsetDirectionType::kAlong;
  std::optional<Value> radius;  // inside, at the path's corners
  ReliefOptions relief;
  TransitionOptions transition;
  CornerOptions corner;
  std::vector<CornerOverride> corners;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
};

// A contour flange of the part, and the parameters that SheetMetalPart::Set changes. SketchOf gives its path.
class ContourFlange {
public:
  explicit ContourFlange(OzeRef<GYxNode> const& entry);

  OzeRef<PKxContourFlangeFeature> const& Feature() const { return m_feature; }
  // Empty when it runs along its edges.
  OzeRef<GYxReal> Distance() const;
  OzeRef<GYxReal> Radius() const;

private:
  OzeRef<PKxContourFlangeFeature> m_feature;
};

// Draws the path out into sheet, with a bend at each of its corners. It may be the part's first feature:
//
//   OzeRef<GYxPath> const path = AddSketch(part).AddPolyline({{0, 20}, {0, 0}, {30, 0}});
//   AddContourFlange(part, {.path = path, .distance = 100});
ContourFlange AddContourFlange(SheetMetalPart& part, ContourFlangeOptions const& options);

}  // namespace commands
