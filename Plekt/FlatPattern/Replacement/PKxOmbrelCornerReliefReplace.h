#pragma once

#include <optional>

#include "Plekt/FlatPattern/Replacement/PKxFlatStateReplacement.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/sheet/TJxOmbrelCornerReliefReplace.h"

// Draws the relief of a corner where three bends meet: the two legs up to their crossing, or up to a circle
// that touches both. This mostly adds material. The centre lines of the three bends follow to the new
// outline.
class PKxOmbrelCornerReliefReplace : public TJxOmbrelCornerReliefReplace {
public:
  PKxOmbrelCornerReliefReplace(EOmbrelCornerReliefType kind, PKxFlatState const& flat)
      : TJxOmbrelCornerReliefReplace(kind, flat.unfolder), m_flat(flat)
  {
  }

  // The radius counts only for the kind `Circle`. After a failure the corner is as it was unfolded, and a
  // problem says why.
  BLxResult ComputeRelief(TJxEDGE const& edge, double radius);

private:
  // The end of a centre line at the corner.
  struct LineEnd {
    TJxVERTEX vertex;
    KyGeLine3d line;  // on the front skin, from that end
  };

  BLxResult Report(std::uint32_t warning, std::vector<double> lengths = {}, std::uint32_t name = 0) const;
  void LayOut(double radius);
  BLxResult Draw() const;
  std::optional<LineEnd> CentreLineAt(Side const& side) const;
  std::optional<KyGePoint3d> WhereOutlineMeets(KyGeLine3d const& line) const;
  BLxResult MoveCentreLines(std::array<std::optional<LineEnd>, 3> const& ends) const;

  PKxFlatState const& m_flat;
  // The new outline: from the middle of one flange's end to that of the other's, by two or three pieces.
  std::vector<KyGePoint3d> m_points;
  std::optional<KyGeCircArc3d> m_arc;
};

// For an edge of TJxUnfold::getOmbrelEdges, which it takes off that list.
BLxResult ReplaceOmbrelCornerRelief(TJxEDGE const& edge, PKxFlatState const& flat);
