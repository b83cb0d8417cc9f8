#pragma once

#include "Plekt/Util/Seam/PKxCornerComputer.h"

// The corner where three bends meet:
//
//   dominant plate - first bend - second plate - middle bend - fourth plate - last bend - submissive plate
//
// All three bends end straight in the flat. Their relief is only drawn in the blank, from the marks set here.
class PKxOmbrelCornerComputer final : public PKxCornerComputer {
public:
  using PKxCornerComputer::PKxCornerComputer;

private:
  bool LinkPlates(std::vector<TJxFACE> const& path) override;
  BLxResult Compute() override;

  BLxResult FillMiddleCorner();
  BLxResult BuildMiddleBendDetail();
  BLxResult BuildOuterBendDetail(Node& mainPlate);
  BLxResult KeepClearOfMiddleBend() const;
  BLxResult DrainMiddleBend();

  Node *m_secondPlate = nullptr, *m_middleBend = nullptr, *m_fourthPlate = nullptr;
};
