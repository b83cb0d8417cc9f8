#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

class GYxMatchedFace;

// The A side of a body is the side of the sheet that lies up in the flat pattern. The part's settings list
// one face of it for each body.

// Holds one A-side face, and goes when that face is deleted.
class PKxASideConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxASideConstraint)
public:
  PKxASideConstraint(OzeRef<GYxFragment> const&, OzeRef<GYxMatchedFace> const& aSideFace);
  explicit PKxASideConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  static BLxGUID const& GetBrowserGuid();

  void MakeDefaultBrowserLabel() override;
  std::wstring const& GetBrowserTooltip() const override;
  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* = nullptr) const override;
  // Takes a face that is being deleted off the list of the settings.
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void GetDependencies(GYxDependencies*) const override;
  bool TransferHealthToDependents() const override;
  // Comatose, with a warning, when the face is not found any more.
  BLxResult Compute(GYxComputeContext*) override;

private:
  void Fields(OzeFields&);

  OzeRef<GYxMatchedFace> m_face;
};

// One for a part: reads all its A-side faces, and marks every face on their side of the sheet.
class PKxASideSinkerConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxASideSinkerConstraint)
public:
  using GYxDirectedConstraint::GYxDirectedConstraint;

  void GetDependencies(GYxDependencies*) const override;
  BLxResult Compute(GYxComputeContext*) override;
};
