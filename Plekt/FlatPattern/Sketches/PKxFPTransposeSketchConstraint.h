#pragma once

#include "Plekt/FlatPattern/Sketches/PKxTransposedContent.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/kyge/KyGeMatrix3d.h"

class GYxFeature;

// Keeps, in the flat-pattern part, the copy of a sketch of the folded part: where the sketch's face has
// landed on the blank, and with what the sketch holds. What the user draws on the copy stays.
//
//   folded part:  sketch -> PKxFacePosConstraint -> flat pattern's node
//   flat part:    feature -> this -> transform, copied geometry -> copy
//
// The feature tells it the place at each unfolding, and the aligner turns that with the blank. Without a
// place it is sick, and the copy lies where it was. When the copy is deleted the source is no longer marked;
// when the source is, the copy becomes a sketch like any other.
class PKxFPTransposeSketchConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxFPTransposeSketchConstraint)

public:
  PKxFPTransposeSketchConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<GYxFeature> const& feature);
  explicit PKxFPTransposeSketchConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
  ~PKxFPTransposeSketchConstraint() override;

  // That of a source sketch; empty until it has been copied.
  static OzeRef<PKxFPTransposeSketchConstraint> Of(GYxPlanarSketch const& source);

  // False, and nothing made, when it has a source already. The new nodes are added to `made`.
  bool CreateCopiedSketch(OzeRef<GYxPlanarSketch> const& source, GYxNodeSet& made);
  // Takes the marks off both sketches, and forgets them. Always true.
  bool RemoveCopiedSketch();
  OzeRef<GYxPlanarSketch> GetSourceSketch() const { return m_source; }
  OzeRef<GYxPlanarSketch> GetCopiedSketch() const { return m_copy; }

  // The placement that the next compute gives the copy.
  KyGeMatrix3d GetTransform() const { return m_target; }
  void SetTransform(KyGeMatrix3d const& target);
  // Whether the last unfolding has found a place for it.
  bool IsPlaced() const { return m_placed; }
  void SetPlaced(bool placed) { m_placed = placed; }

  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  bool IsPassive() const override { return true; }
  void PropagateSuppressionToSelf() override;
  // Of the feature and the source; sick while the source is rolled back.
  std::uint32_t GetInputHealthStatus() override;
  void PropagateHealthToSelf() override;
  BLxResult Compute(GYxComputeContext*) override;

private:
  bool SourceHasChanged() const;
  BLxResult WarnOfLostPlace(GYxComputeContext*);
  void UnmarkSource(GYxNodeSet const& goingAnyway);
  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);

  OzeRef<GYxFeature> m_feature;
  OzeRef<GYxPlanarSketch> m_source, m_copy;
  PKxTransposedContent m_content;
  KyGeMatrix3d m_target;
  bool m_placed = true;  // not stored, but told by a health that the inputs don't explain
};
