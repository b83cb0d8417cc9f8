// Closing the corner between two flanges. Each is picked by the straight edge at its end, on either skin.
//
//   CornerSeam seam = AddCornerSeam(part, {.first = part.EdgeAt({101, 50, 15}),
//                                          .second = part.EdgeAt({100, 51, 15}),
//                                          .seam = PKxCornerTypeEnum::kOverlap,
//                                          .gap = 0.2});
//   part.Set(seam.Gap(), 0.5);
//
// Both flanges are lengthened or shortened as it takes. Edges that make no corner, a gap that leaves nothing
// of a flange and a relief that severs one leave the feature comatose and the corner as it was.
#pragma once

#include <array>
#include <optional>

#include "commands/FeatureOptions.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/features/GYxFeature.h"

namespace commands {

// What is not given follows the part's settings, also when those change later.
struct CornerSeamOptions {
  TJxEDGE first, second;
  // kGap: each ends one gap before the other's inner face. kOverlap: the first covers the second, which ends
  // so. kAutoMiter: their inner edges lie one gap apart.
  PKxCornerTypeEnum::Value seam = PKxCornerTypeEnum::kGap;
  std::optional<Value> gap;  // above 0
  std::optional<std::array<TJxEDGE, 2>>
      gapBetween;             // for kGap, in its place: the distance of two parallel edges
  Value overlap = 1;          // the share of the other's thickness; counts from 0 to 1
  bool secondLeads = false;   // the second covers the first
  bool extendAligned = true;  // the free side of a flange goes on as it runs, else square to the picked edge
  // Where two bends meet; where three do, one of the three-bend kinds, and its radius. One that doesn't fit
  // trims to the bend, and the flat pattern warns. Torn bends stand further apart than a narrow gap where
  // their outer edges would meet.
  std::optional<PKxReliefType::Value> reliefType;
  std::optional<Value> reliefSize;
  TransitionOptions transition;  // of the other bends of the two flanges, such as those of their lips

  // What an older document holds. A seam keeps the shape and the names of its version for ever; those below
  // 36 read the other two.
  std::optional<std::int32_t> creationVersion;  // from 0 to today's, which is the default
  std::optional<Value> secondGap;  // of the first flange under kReverseOverlap, then two gaps; else the gap
  bool cornerTool = true;          // bend reliefs that lie in the way are filled
};

class CornerSeam {
public:
  // Of the entry in the browser, as after loading.
  explicit CornerSeam(OzeRef<GYxNode> const& entry);

  OzeRef<GYxFeature> Feature() const { return m_feature; }
  OzeRef<GYxReal> Gap() const;
  OzeRef<GYxReal> Overlap() const;
  OzeRef<GYxReal> ReliefSize() const;

private:
  OzeRef<GYxFeature> m_feature;
};

CornerSeam AddCornerSeam(SheetMetalPart& part, CornerSeamOptions const& options);

}  // namespace commands
