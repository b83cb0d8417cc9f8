#pragma once

#include "Plekt/FlatPattern/Projection/PKxFlatPatternProj.h"
#include "Plekt/diagnoses/PKxFlatPatternPatient.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/wd/WDxFeatureId.h"

class GYxBodySet;
class GYxEdgeId;
class GYxFeature;
class GYxReal;
class PKxLoopClassifier;
class PKxProfileState;
class PKxTransformedFeatureListState;

// Keeps the projection flat pattern of a part up to date: the whole sheet is unfolded by the external library
// and drawn into a sketch of the flat-pattern part, where an extrusion makes the blank of it.
//
//   folded part:  start face, alignment edge, solids, settings -> this node
//   flat part:    sketch -> profile state -> PKxProfile -> wire set -> extrusion -> blank
//                 bend wires, non-profile loops, transferred features --^
//
// The sketch's curves are moved, deleted and drawn by each compute. When the part can't be unfolded they stay
// as they are, and there is no blank. Its health is mirrored onto the extrusion, the status of the
// flat-pattern part and the browser entry.
class PKxFullFlatPatternProj : public PKxFlatPatternProj, public PKxFlatPatternPatient {
  OZE_PERSISTENT(PKxFullFlatPatternProj)

public:
  // The tag of a bend wire is the number of its sketch curve, with these flags.
  static constexpr std::uint32_t kMiddleLine = 0x80000000, kOnNearFace = 0x40000000, kCurveNumber = 0xFFFF;

  // Makes the profile state, beside the sketch.
  PKxFullFlatPatternProj(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBodySet> const& bendWires,
                         OzeRef<GYxPlanarSketch> const& sketch, OzeRef<GYxBody> const& body);
  explicit PKxFullFlatPatternProj(OzeStream const* stream);
  ~PKxFullFlatPatternProj() override;

  OzeRef<PKxProfileState> GetProfileState() const { return m_profileState; }
  OzeRef<GYxFeature> GetExtrusionFeature() const { return m_extrusionFeature; }
  void SetExtrusionFeature(OzeRef<GYxFeature> const& feature) { m_extrusionFeature = feature; }
  void SetBendWires(OzeRef<GYxBodySet> const& wires) { m_bendWires = wires; }
  OzeRef<PKxFlatPatternBrowserRep> GetBrowserRep() const override { return m_browserRep; }
  void SetBrowserRep(OzeRef<PKxFlatPatternBrowserRep> const& entry) { m_browserRep = entry; }
  OzeRef<GYxPart> GetFlatPatternPart() const override { return m_flatPatternPart; }
  void SetFlatPatternPart(OzeRef<GYxPart> const& part) { m_flatPatternPart = part; }
  OzeRef<GYxFragment> GetFlatPatternFragment() const;
  void SetDistance(OzeRef<GYxReal> const& distance) { m_distance = distance; }
  OzeRef<PKxTransformedFeatureListState> GetFeatureList() const { return m_featureList; }
  void SetFeatureList(OzeRef<PKxTransformedFeatureListState> const& list) { m_featureList = list; }

  // A straight edge that is to run along x, or along y.
  OzeRef<GYxEdgeId> GetAlignmentEdge() const { return m_alignmentEdge; }
  void SetAlignmentEdgeId(OzeRef<GYxEdgeId> const& edge) { m_alignmentEdge = edge; }
  bool HorizontallyAligned() const { return m_horizontallyAligned; }
  void SetAlignment(bool horizontal) { m_horizontallyAligned = horizontal; }

  // Otherwise its outline may touch itself, but no more. Not known before the first compute.
  bool MayOverlap() const { return m_mayOverlap; }

  // Both are empty when there is none, the second also when it is lost or suppressed.
  OzeRef<GYxFace> GetStartFace() const { return m_faces.empty() ? nullptr : m_faces.front(); }
  TJxFACE GetStartQRNFace() const;
  // That one or, while it can't stay, another that can.
  TJxFACE GetStationaryFace() const;

  // Empty for an unknown tag.
  OzeRef<GYxGeometry2> GetSketchGeomFromBendWireTag(std::uint16_t tag) const;
  void SetSketchGeomFromBendWireTag(OzeRef<GYxGeometry2> const& geometry, std::uint16_t tag);
  // Gives the wire's edge the curve's number, and notes the curve under it. Fails for a number that doesn't
  // fit; a curve without one is passed over.
  BLxResult TagBendWire(TJxEDGE const& edge, OzeRef<GYxGeometry2> const& curve, std::uint32_t flags);

  void SetSick() override;
  void SetComatose() override;
  void SetHealthy() override;
  void MakeDefaultBrowserLabel() override;
  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies*) const override {}
  bool IsPurgeable(GYxNodeSet const& purged, GYxNodeSet* = nullptr) const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  void PropagateSuppressionToSelf() override {}
  BLxResult Compute(GYxComputeContext* context) override;

private:
  BLxResult Project(GYxComputeContext* context);
  BLxResult Unfold(PKxProjectionPass& pass, std::vector<TJxFACE> const&) override;
  bool CanStay(TJxFACE const& face) const;
  bool IsShown(TJxFACE const& skin) const;
  void PutUpWithLostStartFace();
  KyGeMatrix3d Alignment(TJxFACE const& startFace) const;
  BLxResult MakeBlank(PKxProjectionPass& pass);
  double AreaOfShownSkin(bool isUpper) const;
  double UpdateProfileState(PKxDrawnOutline const& outline, std::set<std::size_t>& usedEdges,
                            PKxLoopClassifier& classifier);
  BLxResult UpdateBendWires(PKxDrawnOutline const& outline, std::set<std::size_t> const& profileEdges);
  void WithdrawBlank();
  BLxResult UpdateFlatPatternPart();
  // Names the features whose places overlap in the blank. Empty when the context wants no diagnosis.
  OzeRef<BLxDiagnosis> CreateSelfIntersectingDiagnosis(PKxOutlineSet const& outline,
                                                       GYxComputeContext* context);
  double Thickness() const;

  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<PKxProfileState> m_profileState;
  OzeRef<GYxFeature> m_extrusionFeature;
  OzeRef<GYxBodySet> m_bendWires;
  OzeRef<PKxFlatPatternBrowserRep> m_browserRep;
  OzeRef<GYxPart> m_flatPatternPart;
  OzeRef<GYxReal> m_distance;
  OzeRef<PKxTransformedFeatureListState> m_featureList;
  OzeRef<GYxEdgeId> m_alignmentEdge;
  bool m_horizontallyAligned = true;
  bool m_mayOverlap = true;
  std::map<std::uint16_t, OzeRef<GYxGeometry2>> m_bendWireTagMap;
};
