#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxSketchOccGeom.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"

class GYxDimension2;
class GYxPicture;
class GYxString;

// Points and curves on a placement. Features find their way by the links, each arrow one step:
//
//   plane or face → aligner → transform → sketch → profile → wire set → boundary extractor → wire → feature
//
// A caller makes these nodes once (GYxSketchUtil) and later only moves the points or the plane.
// All lists are in order of creation.
class GYxPlanarSketch : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxPlanarSketch)

public:
  static constexpr std::uint32_t kShared =
      0x40;  // object flag: it stays in view though a feature has taken it

  GYxPlanarSketch(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTransform> transform);
  explicit GYxPlanarSketch(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  OzeRef<GYxTransform> GetTransform() const { return m_transform; }
  void ResetTransform(OzeRef<GYxTransform> transform);
  // One shared node with the transform's z axis.
  OzeRef<GYxVector3> GetNormal() const { return m_normal; }
  // The plane or face node of its aligner; may be empty.
  OzeRef<GYxNode> GetPlacementNode() const;
  // Its profiles and paths with their wires: what a feature can be made of, whether one is or not.
  GYxNodeSet GetOutlines() const;
  // A feature hangs on one of its profiles or paths.
  bool IsConsumed() const;

  // Gives the n-th point SetProfileVertexTag(n), the n-th curve SetProfileEdgeTag(n), unless it brings a tag
  // of its own. Swept faces are named after these numbers, so none is ever used again.
  void AddGeometry(OzeRef<GYxGeometry2> const& geometry, WDxGenTag const& tag = {});
  // A point takes the curves on it along. False: it is not of this sketch, and nothing is deleted.
  bool DeleteGeometry(OzeRef<GYxGeometry2> const& geometry);
  // For copies whose sources are gone. A point on which another curve stands stays, as if it were drawn.
  void DeleteOrBreakLinkGeometries(std::vector<OzeRef<GYxGeometry2>> const& geometries);
  // Many in the time of one.
  void DeleteGeometries(std::vector<OzeRef<GYxGeometry2>> const& geometries);
  std::vector<OzeRef<GYxGeometry2>> GetGeometries() const;
  // Numbers geometry that is reached through a block of this sketch, unless it has its number.
  void TagInBlock(GYxSketchOccGeom const& geometry);
  WDxGenTag GetTagInBlock(GYxSketchOccGeom const& geometry) const;
  // From geometry to its tag, and back. False, and `tag` as it was, for what has none in this sketch; a null
  // geometry for the tag of one that was deleted.
  bool GetGenTagOfSketchOccGeom(GYxSketchOccGeom const& geometry, WDxGenTag& tag) const;
  GYxSketchOccGeom GetSketchOccGeom(WDxGenTag const& tag) const;

  void AddConstraint(OzeRef<GYxConstraint> const& constraint);
  std::vector<OzeRef<GYxConstraint>> GetConstraints() const;
  // Moves its points until all dimensions hold, as each compute does. When they contradict each other, no
  // point is moved.
  BLxResult Solve();

  void AddText(OzeRef<GYxString> const& text);
  std::vector<OzeRef<GYxString>> GetText() const;
  void AddPicture(OzeRef<GYxPicture> const& picture);
  std::vector<OzeRef<GYxPicture>> GetPictures() const;

  // It is to be shown on the flat pattern. The copy is empty until that has made it.
  bool IsFPTransSourceSketch() const;
  bool IsFPTransSourceSketch(OzeRef<GYxPlanarSketch>& copy) const;
  void UnsetFPTransSourceSketch();
  void UnsetFPTransCopiedSketch();

  // Deletes geometry and constraints; numbers start at 1 again, so that a sketch drawn anew keeps its names.
  void Reset();

  std::uint32_t GetNamingVersionNumber() const;
  // Over what is drawn in it, not where it lies; the same after saving and loading.
  std::uint32_t GetCheckSumValue() const;
  // It has a PKxURCopySketchAttribute with a source; and takes that off.
  bool IsCopiedURSketch() const;
  void UnsetCopiedURSketch();

  void MakeDefaultBrowserLabel() override;
  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  bool IsPassive() const override { return true; }
  GYxNodeSet GetDeleteNominees() const override;
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);
  void RefreshNormal();
  std::vector<OzeRef<GYxDimension2>> Dimensions() const;
  GYxNodeSet Content() const;
  GYxNodeSet Traversers() const;
  GYxNodeSet Notes() const;  // texts and pictures
  void DeleteContent(GYxNodeSet const& going);
  void ContentChanged();

  OzeRef<GYxTransform> m_transform;
  OzeRef<GYxVector3> m_normal;
  std::vector<OzeRef<GYxGeometry2>> m_geometries;
  std::vector<OzeRef<GYxConstraint>> m_constraints;
  std::vector<OzeRef<GYxString>> m_texts;
  std::vector<OzeRef<GYxPicture>> m_pictures;
  std::uint32_t m_nextTagNumber = 1;
  std::vector<std::pair<GYxSketchOccGeom, WDxGenTag>> m_tagsInBlocks;
};
