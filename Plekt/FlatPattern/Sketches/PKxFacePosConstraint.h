#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxPlanarSketch;

// Stands, in the folded part, for a sketch that is shown on the blank: the flat pattern's node reads it, and
// so notices every change of the sketch. It has the kernel track the motions of the sketch's face, under the
// node id of the sketch. It is sick while the sketch does not lie on a broad face of the sheet.
//
// The tracking is a mark on the body, and only lasts as part of the history. So this is a step of that, right
// behind its sketch: what later features do to the face counts, and then what the unfolding does.
class PKxFacePosConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxFacePosConstraint)

public:
  PKxFacePosConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> const& sketch);
  explicit PKxFacePosConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
  ~PKxFacePosConstraint() override;

  OzeRef<GYxPlanarSketch> GetSketch() const { return m_sketch; }

  static std::wstring GetFacePosAttributeSetName();
  static std::wstring GetFacePosAttributeName(std::int32_t index);

  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* = nullptr) const override;
  // The constraint that keeps the copy.
  GYxNodeSet GetDeleteNominees() const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void GetDependencies(GYxDependencies*) const override;
  bool ModifiesBRep() const override { return true; }
  BLxResult Compute(GYxComputeContext*) override;

private:
  void StopTracking() const;
  void Fields(OzeFields&);

  OzeRef<GYxPlanarSketch> m_sketch;
};
