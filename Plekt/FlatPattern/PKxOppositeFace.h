#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxBool;
class GYxFace;
class TJxFACE;

// Hands a face on: as it is or, when flipped, its twin on the other side of the sheet. So the user chooses
// which side lies up in the flat pattern.
class PKxOppositeFace : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxOppositeFace)

public:
  PKxOppositeFace(OzeRef<GYxFragment> const& fragment, OzeRef<GYxFace> const& input,
                  OzeRef<GYxFace> const& output, OzeRef<GYxBool> const& flip);
  explicit PKxOppositeFace(OzeStream const*);

  void SetInputFace(OzeRef<GYxFace> const& input) { m_inputFace = input; }
  OzeRef<GYxBool> GetFlip() const { return m_flip; }
  bool Flipped() const;

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  // The flip and both faces, but not an input that is the part's A-side face.
  GYxNodeSet GetDeleteNominees() const override;
  // Without a twin it turns comatose, and the output keeps its face.
  BLxResult Compute(GYxComputeContext*) override;

private:
  OzeRef<GYxFace> ASideFace() const;
  TJxFACE KernelInputFace() const;
  void Fields(OzeFields&);

  OzeRef<GYxFace> m_inputFace;
  OzeRef<GYxFace> m_oppositeFace;
  OzeRef<GYxBool> m_flip;
};
