// Corner seams of older documents: those born before version 36.
//
// Today's seams draw walls and fill up to them. These make a solid for each piece that is to come or go, all
// from the part as it is, and then cut and join them:
//
//                 flange 1                  1  profile: between a flange's end and its corner line
//        ---------------------+.....:       2  bend tool: between a bend's end and its outline
//                             |  1  :       3  extension: fills the notch of a bend relief, and takes away
//        ---------------------+..,..'          what of the plate sticks out beside it
//                 bend 1      | 2/          4  relief: the circle or square, within base and flanges
//        ---------------+  +--+-'  (4)
//                 base  +--+  |             The same happens at the other bends of the two flanges, such as
//                        3    |  bend 2     those of their lips.
//
// Stored shapes and names rest on every number here, the odd ones too. PKxOlderCorner.h has the geometry,
// PKxOlderTools.h the solids.
#pragma once

#include <array>

#include "Plekt/Util/Seam/PKxCornerComputeUtil.h"

class GYxComputeContext;
class GYxFeature;
class WDxFeatureIdentifier;

namespace PKxOlderCorner {

// The first version with each behaviour.
namespace Since {
inline constexpr std::int32_t kBothBendTools = 11;  // before, an end of a bend only grows or only shrinks
inline constexpr std::int32_t kFixedReliefTags = 14;
inline constexpr std::int32_t kFlangeNames = 19;  // what goes on with a face takes its name; net surfaces
inline constexpr std::int32_t kSmoothOutline = 33;
}  // namespace Since

// Here kReverseOverlap means two gaps: the first flange keeps `secondGap`, the second `gap`.
struct Settings : PKxSeamSettings {
  double secondGap = 0;
  bool usesCornerTool = true;
};

// Closes the corner, in the bodies of the two edges; the flange of the first leads. Where the ends of two
// bends cross it is built all the same, and the seam is sick with a warning. After a failure the bodies are
// left half done, for the graph to put back. The cache, which may be empty, gets each tool.
BLxResult ComputeCornerSeam(GYxComputeContext& context, OzeRef<GYxFeature> const& seam,
                            WDxFeatureIdentifier const& feature, std::array<TJxEDGE, 2> const& edges,
                            Settings const& settings, OzeRef<GYxToolBodyCacheAttribute> const& cache);

}  // namespace PKxOlderCorner
