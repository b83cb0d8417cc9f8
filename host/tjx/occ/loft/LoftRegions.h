// Pairs two sections by their bearings. Each pair of pieces spans a region that can be rolled out:
//
//   line  to line             a plane          arc    to arc      a cylinder or cone, mostly an oblique one
//   line  to point            a triangle       corner to arc      a fan
//   corner to corner          a fold
#pragma once

#include "host/tjx/occ/loft/LoftSection.h"

namespace tjx::occ {

using LoftSections = std::array<LoftSection, 2>;
using LoftRegion = std::array<SectionPiece, 2>;

inline bool IsFlat(LoftRegion const& region)
{
  return region[0].turn == 0;
}

/// Turns the sections so that they run alike: open ones as the first does, closed ones so that the normals of
/// the loft point outwards.
void AlignSections(LoftSections& sections);

/// In running order. Where open sections begin or end in different bearings, the end of one serves as a
/// corner. Fails with `kSectionsTurnApart`.
std::vector<LoftRegion> PairSections(LoftSections const& sections);

}  // namespace tjx::occ
