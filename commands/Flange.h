#pragma once

#include <optional>
#include <vector>

#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "commands/FeatureOptions.h"
#include "commands/SheetMetalPart.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxNode;
class GYxReal;
class PKxSheetMetalUnfoldStyle;

namespace commands {

// An edge between a broad face and a side face of the sheet. The flange rises on the side of that broad face.
struct FlangeEdge {
  FlangeEdge(TJxEDGE picked, Extent along = {}) : edge(std::move(picked)), extent(std::move(along)) {}

  TJxEDGE edge;
  Extent extent;
};

// The corner between two of a flange's edges, given by their places in its list.
struct CornerOverride {
  std::size_t first;
  std::size_t second;
  CornerOptions options;
};

// For the height type kToPoint: the flange ends level with the vertex, less the offset.
struct UpTo {
  TJxVERTEX vertex;
  Value offset = 0;
};

struct FlangeOptions {
  std::vector<FlangeEdge> edges;
  Value distance = L"25 mm";
  Value angle = 90;             // by which the sheet turns
  std::optional<Value> radius;  // inside
  PKxFlangeUtil::PKxBendLocationType bendLocation = PKxFlangeUtil::kBendStartsAtEdge;
  PKxFlangeUtil::PKxHeightType heightType = PKxFlangeUtil::kFromInnerFaces;
  bool distanceAlongFlange = true;  // else square to the sheet
  // To the other side of the sheet, as a mirror image. With kPlaneThroughEdge and kBendTangentToEdge the wall
  // keeps its slope instead, so the sheet turns by the rest to 180 degrees.
  bool reversed = false;
  bool materialReversed = false;  // with kPlaneThroughEdge: on the other side of that plane
  std::optional<UpTo> upTo;       // in place of distance and height type
  ReliefOptions relief;
  TransitionOptions transition;
  CornerOptions corner;
  std::vector<CornerOverride> corners;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // of its own, see SheetMetalPart::AddUnfoldStyle
};

// A flange of the part, and the parameters that SheetMetalPart::Set changes.
class Flange {
public:
  // Of an entry of the browser:  Flange(part.Entry(L"Flange2"))
  explicit Flange(OzeRef<GYxNode> const& entry);

  OzeRef<PKxFlangeFeature> const& Feature() const { return m_feature; }
  OzeRef<GYxReal> Distance() const;
  OzeRef<GYxReal> Angle() const;
  OzeRef<GYxReal> Radius() const;

private:
  OzeRef<PKxFlangeFeature> m_feature;
};

// One feature with a flange on each of the straight edges, mitred where two meet:
//
//   AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1}), {part.EdgeAt({50, 0, 1}), Centred{40}}},
//                    .distance = 30});
Flange AddFlange(SheetMetalPart& part, FlangeOptions const& options);

}  // namespace commands
