// The two ways to make the sheet over the regions of a loft. Its faces run smoothly into each other.
#pragma once

#include "host/tjx/occ/loft/LoftRegions.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"

namespace tjx::occ {

/// A face or a free edge of the sheet.
struct LoftPart {
  TopoDS_Shape shape;
  std::size_t region = 0;
  TJxLoftOrigin::ERole role = TJxLoftOrigin::Facet;
  std::uint32_t number = 0;
  int bend = kNone;  ///< the index of a bend's face among the bends of its region
};

/// Each corner is rounded in its section's plane, and the regions are ruled.
std::vector<LoftPart> DieForm(LoftSections const& sections, std::vector<LoftRegion> const& regions,
                              std::vector<double> const& radiusOfRegion);

/// Plane facets with their corners on the sections, joined by strips of cylinders.
///
/// A strip ends in the plane of a section. But where folds meet in a point their strips would cross, so there
/// they all stop short of it, and the gap is a notch:
///
///           \  \   |  |   /  /
///            \  \  |  |  /  /
///            _\__\_|__|_/__/_
///           /                \      the rims end clear of each other too
///      ----+        +         +----
class PressBrake {
public:
  /// Where the sheet passes from one facet to the next, from the first section to the second.
  struct Fold {
    std::array<gp_XYZ, 2> ends;
    std::size_t region = 0;  ///< whose bend it is
    double angle = 0;        ///< positive where the normals lie on its outside; 0 at a free end
  };

  /// With so many facets in each curved region.
  PressBrake(LoftSections const& sections, std::vector<LoftRegion> const& regions,
             std::vector<int> const& counts);

  /// In running order, without the free ends.
  std::vector<Fold> Bends() const;
  /// With a radius for each of the bends. Fails with `kFacetsTooNarrow`.
  std::vector<LoftPart> Build(std::vector<double> const& radii) const;

private:
  class Builder;
  struct Facet {
    std::size_t region = 0;
    std::uint32_t number = 0;
  };

  void AddRegion(LoftRegion const& region, std::size_t index, int count, double rise);
  void AddFacet(std::array<gp_XYZ, 2> const& ends, Facet const& facet);
  void MeasureFolds();
  Fold const& FoldAfter(std::size_t facet) const { return m_folds[(facet + 1) % m_folds.size()]; }
  gp_XYZ NormalOf(std::size_t facet) const;

  bool m_closed;
  std::array<gp_XYZ, 2> m_sectionNormals;
  std::vector<Fold> m_folds;  ///< one before each facet, and in an open sheet one after the last
  std::vector<Facet> m_facets;
};

}  // namespace tjx::occ
