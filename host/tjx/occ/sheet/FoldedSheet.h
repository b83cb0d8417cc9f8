// A folded sheet read as plates and bends, and the layout that lays it flat.
#pragma once

#include <functional>
#include <map>
#include <vector>

#include "host/tjx/occ/sheet/SheetMap.h"
#include "host/tjx/occ/sheet/SheetSkins.h"
#include "host/tjx/occ/sheet/Spiral.h"

namespace tjx::occ {

class FoldedSheet {
public:
  struct Bend {
    std::vector<SheetSkins::Face const*> faces;  ///< of all its strips, on both skins
    gp_Ax1 axis;
    Arc arc;
    double innerRadius = 0;
    std::optional<Spiral> spiral{};  ///< if the arc is more than a full turn, and no ring
    /// These come with the layout. The wrap begins on the side of the stationary face.
    double kFactor = 0;
    std::optional<Wrap> wrap;
    gp_XYZ entry{};  ///< a point on that side

    RuledSurface const* Ruled() const { return faces.front()->surface.ruled.get(); }
    /// Whether the point lies in the half of the bend where the wrap begins.
    bool IsInFirstHalf(gp_XYZ const& point) const;
  };

  /// The topology must outlive it.
  FoldedSheet(Topology const& topology, int stationary, double thickness, std::vector<int> const& excluded,
              std::set<int> const& apart = {}, std::set<int> const& bentAlong = {});
  FoldedSheet(FoldedSheet const&) = delete;

  SheetSkins const& Skins() const { return m_skins; }
  SheetParting const& Parting() const { return m_parting; }
  /// Faces of bends that can't open, because their side has grown onto a plate or onto another bend.
  Shapes const& StuckFaces() const { return m_stuck; }

  /// In no particular order.
  std::vector<Bend> const& AllBends() const { return m_bends; }

  /// Asks once for each bend; one that gets no K-factor stays folded. `held`: as for `LayOut`.
  SheetLayout LayFlat(std::function<std::optional<double>(Bend const&)> const& kFactorOf,
                      std::optional<gp_XYZ> const& held);
  /// After `LayFlat`: those that open, from the stationary face outwards.
  std::vector<Bend const*> const& Bends() const { return m_reached; }
  /// Null for a plate.
  Bend const* BendIn(int zone) const;

private:
  struct Strip;
  void DropCutWalls();
  std::vector<Strip> FindStrips();
  void GatherBends(std::vector<Strip> const& strips);
  void JoinPartedStrips(std::vector<Strip> const& strips, std::vector<int> const& family,
                        Groups& bends) const;

  double m_thickness;
  SheetSkins m_skins;
  SheetParting m_parting;
  Shapes m_stuck;
  std::vector<Bend> m_bends;
  std::map<int, std::size_t> m_bendOfZone;
  std::vector<Bend const*> m_reached;
};

}  // namespace tjx::occ
