// Opening a closed shape, so that it has a blank.
//
//   AddRip(part, {.face = side});                                      takes the wall out
//   AddRip(part, {.face = side, .from = {{rim, 0.5}}, .gap = 0.5});    a slot, square to the rim
//   AddRip(part, {.face = side, .from = corner, .to = {{rim, 0.25}}});
//   AddCornerRip(part, {.edges = {upright, mitre}});
//
// The walls must be as thick as the part's sheet. A rip that can't be made leaves the part as it was, and
// says why. One that parts the sheet is legal. In a bend a slot from one point runs along that, however its
// rim slants.
#pragma once

#include <optional>
#include <vector>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {

// A point that follows the part: a vertex, or a share of an edge's length from its start.
struct PointOnBorder {
  PointOnBorder(TJxVERTEX const& vertex) : entity(vertex) {}
  PointOnBorder(TJxEDGE const& edge, double shareOfLength) : entity(edge), share(shareOfLength) {}

  TJxENTITY entity;
  double share = 0;
};

// A gap that is not given follows the part's gap size.
struct RipOptions {
  TJxFACE face;
  std::optional<PointOnBorder> from, to;  // on free edges of the face's outer border
  std::optional<Value> gap;               // above 0; on a bend the chord on its inner face
  // kAlong: to the right of the way from the first point, seen from outside the face, or of a bend from
  // outside its inner face. kSymmetric: centred.
  PKxOffsetDirectionType::Value side = PKxOffsetDirectionType::kAlong;
};

class Rip {
public:
  // Of the entry in the browser, as after loading.
  explicit Rip(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> Feature() const { return m_feature; }
  OzeRef<GYxReal> Gap() const;

private:
  OzeRef<GYxFeature> m_feature;
};

Rip AddRip(SheetMetalPart& part, RipOptions const& options);

struct CornerRipOptions {
  std::vector<TJxEDGE> edges;  // sharp ones, on either skin
  // As for a seam: kGap, kOverlap, or for straight edges kAutoMiter. Two bends that meet in the corner of a
  // plate end there, whatever the type and the gap.
  PKxCornerTypeEnum::Value type = PKxCornerTypeEnum::kGap;
  std::optional<Value> gap;  // 0 or more
  bool reversed = false;     // the other wall overlaps
};

Rip AddCornerRip(SheetMetalPart& part, CornerRipOptions const& options);

}  // namespace commands
