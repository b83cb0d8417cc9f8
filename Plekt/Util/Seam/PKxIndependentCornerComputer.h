#pragma once

#include "Plekt/Util/Seam/PKxCornerComputer.h"

// The corner between any two plates: no bends lead from one to the other, or none that meet in the corner.
class PKxIndependentCornerComputer final : public PKxCornerComputer {
public:
  using PKxCornerComputer::PKxCornerComputer;

private:
  bool LinkPlates(std::vector<TJxFACE> const& path) override;
  BLxResult Compute() override;
  std::size_t NeighbourEnds() const override { return 2; }
  bool RestampsTransitionEdges() const override { return true; }
};
