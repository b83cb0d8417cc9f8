// A sketch stays where it was drawn when an unfold or refold moves its face. Its copy lies on that face
// again, and follows the source.
//
//   face -> source's transform -> unfold or refold --+
//                 +-> source sketch -----------------+-> this -> the copy's transform and geometry
//
// The feature has the kernel track the face. The motion can be read only from the body as the feature leaves
// it; that is when this computes, for the copy is the feature's next sibling in the history.
#pragma once

#include "Plekt/Main/Unfold/PKxURBaseFeature.h"
#include "Plekt/Util/Unfold/PKxSketchCopy.h"
#include "host/gy/sketches/GYxPlanarSketch.h"

class TJxFACE;

class PKxURCopySketchConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxURCopySketchConstraint)

public:
  PKxURCopySketchConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<PKxURBaseFeature> const& feature)
      : GYxDirectedConstraint(fragment), m_feature(feature)
  {
  }
  explicit PKxURCopySketchConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // Makes the copy, a child of the feature, where the source lies. False when it has a source already.
  bool CreateCopiedSketch(OzeRef<GYxPlanarSketch> const& source, GYxNodeSet& created);
  // The copy becomes an ordinary sketch; without `keepCopy` this forgets it too. Always true.
  bool RemoveCopiedSketch(bool keepCopy);

  OzeRef<GYxPlanarSketch> GetSourceSketch() const { return m_source; }
  OzeRef<GYxPlanarSketch> GetCopiedSketch() const { return m_copy; }
  SketchGeomMap::Map const& GetGeomGeomMap() const { return m_geometries; }

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void PropagateSuppressionToSelf() override {}
  void PropagateHealthToSelf() override;
  void PropagateHealthAndSuppressionToDependents() override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);
  std::vector<OzeRef<GYxGeometry2>> CopiedGeometries() const;
  void Place(TJxFACE const& face);
  void Synchronize(GYxNodeSet& created);

  OzeRef<PKxURBaseFeature> m_feature;
  OzeRef<GYxPlanarSketch> m_source, m_copy;
  SketchGeomMap::Map m_geometries;
};
