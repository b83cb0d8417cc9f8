#pragma once

#include <map>
#include <set>

#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"
#include "Plekt/FlatPattern/PKxBrepId.h"
#include "host/gy/core/GYxDirectedConstraint.h"

class GYxBody;
class GYxFace;
class GYxGeometry2;
class GYxPlanarSketch;
class GYxPoint2;

// One flat skin, and by the index of an edge the sketch geometry that shows it.
struct PKxDrawnOutline : PKxOutlineSet {
  std::map<std::size_t, OzeRef<GYxGeometry2>> geometry;
};

// The working data of one compute.
struct PKxProjectionPass {
  PKxDrawnOutline& Matched() { return fromFirstSet ? first : second; }
  PKxDrawnOutline& Other() { return fromFirstSet ? second : first; }

  PKxBrepNames names;  // of the folded body
  PKxDrawnOutline first, second;
  bool fromFirstSet = true;                   // the skin that the sketch shows
  std::vector<OzeRef<GYxGeometry2>> dropped;  // what it shows that the part no longer has
  std::vector<BLxResult> problems;            // for the user
};

// Lays faces of the folded part flat, by the external unfolder, and draws them into a sketch on the first of
// them. It remembers by name which edge and face each curve shows, so after a change of the part the curves
// are moved, not drawn anew, and what the user has hung on them stays.
//
// Its compute only moves. Drawing and deleting are left to the two operations that a command calls.
class PKxFlatPatternProj : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxFlatPatternProj)

public:
  PKxFlatPatternProj(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBody> const& body,
                     OzeRef<GYxPlanarSketch> const& sketch);
  explicit PKxFlatPatternProj(OzeStream const* stream);
  ~PKxFlatPatternProj() override;

  OzeRef<GYxPlanarSketch> GetFlatPatternSketch() const { return m_sketch; }
  OzeRef<GYxBody> GetBody() const { return m_body; }
  bool IsUpdating() const { return m_isUpdating; }
  void SetIsUpdating(bool updating) { m_isUpdating = updating; }

  // The first face stays still.
  void AddFace(OzeRef<GYxFace> const& face) { m_faces.push_back(face); }
  void RemoveFace(OzeRef<GYxFace> const& face);
  // For a command that gathers faces. A face that it doesn't have yet is noted, until the next compute, and
  // UpdateFlatPattern draws it too.
  bool HasKernelFace(TJxFACE const& face, TJxBODY const& body);

  // All that it has drawn, and for one of them the edge, or the bend whose middle line it is.
  std::vector<OzeRef<GYxGeometry2>> GetGeometries() const;
  TJxENTITY FindSource(OzeRef<GYxGeometry2> const& geometry, PKxBrepNames const& names) const;

  // The first drawing. Both answer the first failure.
  BLxResult AddFlatPatternGeometryToSketch(OzeRef<GYxPlanarSketch> const& sketch, OzeRef<GYxBody> const& body,
                                           std::vector<TJxFACE> const& faces);
  // Moves, deletes and draws, so that the sketch shows the faces as they are in this body. When that can't be
  // unfolded the sketch stays as it is.
  BLxResult UpdateFlatPattern(TJxBODY const& body);

  // Draws the edges that have no geometry yet. One that can't be drawn doesn't stop the others.
  BLxResult CreateFlatPattern(PKxDrawnOutline& outline, PKxBrepNames& names);
  // Gives the sketch's PKxFlatPatternAttribute a wire for each curve that is in no loop.
  void UpdateBendWires(PKxDrawnOutline const& outline);

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  GYxNodeSet GetDeleteNominees() const override;
  bool IsPurgeable(GYxNodeSet const& purged, GYxNodeSet* nominees = nullptr) const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  BLxResult Compute(GYxComputeContext* context) override;

protected:
  // Fills the two skins and the problems. The first has no loop unless it was unfolded.
  virtual BLxResult Unfold(PKxProjectionPass& pass, std::vector<TJxFACE> const& faces);
  // Unfolds, and moves the geometry that is still there. The rest is only listed as dropped.
  BLxResult DoCompute(PKxProjectionPass& pass, std::vector<TJxFACE> const& faces);
  // Deletes what was dropped, and draws what is new.
  BLxResult Redraw(PKxProjectionPass& pass);
  // After the outline has moved: dimensions on it tell their new length, and those from it place what the
  // user has drawn beside it.
  void UpdateDimensions();
  void ReportProblems(PKxProjectionPass const& pass, GYxComputeContext* context);
  // What shapes the blank but no folded face.
  void AddSettings(GYxDependencies& dependencies) const;
  // Straight from the start of a curve to its end; empty when those are one point.
  TJxBODY MakeBendWire(OzeRef<GYxGeometry2> const& curve) const;

  std::vector<OzeRef<GYxFace>> m_faces;
  OzeRef<GYxBody> m_body;

private:
  std::vector<TJxFACE> KernelFacesIn(TJxBODY const& body) const;
  bool HasLostItsFeature(PKxBrepId const& id) const;
  OzeRef<GYxGeometry2> Draw(PKxEdge const& edge, PKxOutlineSet const& outline);
  void AddGeometry(PKxEntityPair const& source, OzeRef<GYxGeometry2> const& geometry, PKxBrepNames& names);
  void Forget(OzeRef<GYxGeometry2> const& geometry);
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  std::map<OzeRef<GYxGeometry2>, OzeRef<PKxBrepId>> m_geometryIds;  // it owns the ids
  OzeRef<GYxPlanarSketch> m_sketch;
  bool m_isUpdating = false;
  std::vector<TJxFACE> m_kernelFaces;
};
