// A sheet between two sections.
//
//   auto const square = AddSketch(part).AddPolyline({{100, 0}, {100, 100}, {-100, 100}, {-100, 0}});
//   auto const round = AddSketch(part, above).AddPath({{{80, 0}, KyGePoint2d(0, 0)}, {{-80, 0}}});
//   AddLoftedFlange(part, {.first = square, .second = round, .facets = FacetAngle{15}});
//
// In the blank a corner that stands upright goes by the K-factor, as any bend, and so do facets. A die-formed
// corner that slopes has no one radius: it goes by the spline factor of the unfold style, see
// SheetMetalPart::SetSplineFactor and AddUnfoldStyle. The blank lists the bends between facets, and none of a
// die-formed flange.
#pragma once

#include <optional>
#include <variant>
#include <vector>

#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/sketches/GYxPath.h"

namespace commands {

// A press brake gets equal facets in each curved region, as few as keep to one of these limits.
struct ChordTolerance {
  Value size;  // between a facet and its arc
};
struct FacetWidth {
  Value size;
};
struct FacetAngle {
  Value size;  // of the arc that a facet spans
};
// For a single region only.
struct FacetCount {
  Value size;
};

struct LoftedBend {
  std::uint32_t index =
      0;  // along the first section. A die-formed region is one bend, rounded at its corner.
  std::optional<Value> radius;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;
};

// It stays with the sketch geometry that its region lies on.
struct LoftedRegion {
  std::size_t index = 0;  // among the regions that are not flat, along the first section
  std::optional<std::variant<ChordTolerance, FacetWidth, FacetAngle, FacetCount>> facets;
  std::vector<LoftedBend> bends;
};

struct LoftedFlangeOptions {
  // Both open or both closed, in different planes, and turning the same ways.
  OzeRef<GYxPath> first, second;
  // `kAlong` puts the sheet outside closed sections, and to the right of an open first one as seen from the
  // second.
  PKxOffsetDirectionType::Value side = PKxOffsetDirectionType::kAlong;
  std::optional<Value> radius;                                                 // inside; else the part's
  std::optional<std::variant<ChordTolerance, FacetWidth, FacetAngle>> facets;  // none: die formed
  std::vector<LoftedRegion> regions;
  OzeRef<PKxSheetMetalUnfoldStyle> unfoldStyle;  // else the part's
};

// A handle: copies stand for the same feature.
class LoftedFlange {
public:
  // Refused unless the entry is a lofted flange.
  explicit LoftedFlange(OzeRef<GYxNode> const& entry);

  OzeRef<PKxLoftedFlangeFeature> const& Feature() const { return Alive(m_feature); }
  OzeRef<GYxReal> Radius() const;
  // Refused for one that is die formed.
  OzeRef<GYxReal> FacetSize() const;

private:
  OzeRef<PKxLoftedFlangeFeature> m_feature;
};

// It joins the solid that a section touches, and may be the part's first feature. Refuses an override for a
// region that is not there, and facets for a region of a die-formed flange.
LoftedFlange AddLoftedFlange(SheetMetalPart& part, LoftedFlangeOptions const& options);

namespace code {
inline constexpr std::uint32_t kNoSuchRegion = 0xE0261620;
inline constexpr std::uint32_t kDieFormedHasNoFacets = 0xE0261621;
}  // namespace code

}  // namespace commands
