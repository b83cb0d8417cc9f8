// What a blend takes off or fills, seen along its edge:
//
//    corner +--------+ end of a leg    Along the two legs run the faces of the edge. Between their ends lies
//           |     .'                   the arc or the bevel.
//           |  .'
//           + end of the other leg
#pragma once

#include <functional>

#include "host/tjx/occ/building/EdgeChain.h"

namespace tjx::occ {

/// From the corner.
using Legs = std::array<KyGe::OccCurve, 2>;
/// Shortens the legs, and answers what lies between their ends.
using DrawBlend = std::function<KyGe::OccCurve(Legs&)>;

KyGe::OccCurve DrawRound(Legs& legs, double radius);
/// With an angle, that between the first leg and the bevel, in place of the second length.
KyGe::OccCurve DrawBevel(Legs& legs, double first, double second, double angle);

/// Square to the start of a link.
struct BlendSection {
  Legs legs;
  KyGe::OccCurve blend;

  BlendSection(ChainLink const& link, DrawBlend const& draw);
  std::array<double, 2> Lengths() const;
};

}  // namespace tjx::occ
