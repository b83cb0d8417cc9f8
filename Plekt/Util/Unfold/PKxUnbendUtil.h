// The preview of an unfold. It works on a copy of the stationary face's lump, and changes neither the body
// nor the graph.
//
//   PKxUnbendUtil preview;
//   preview.SetBody(body);  // and thickness, stationary face, rule data
//   preview.Initialize();
//   preview.SetBendsToUnbend(preview.GetBendFaces());
//   preview.GetPreviewBody(flat);
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Plekt/Util/Unfold/PKxPartialUnfold.h"
#include "Plekt/Util/Unfold/PKxPreviewCopy.h"

class SheetMetalVariableData;

class PKxUnbendUtil {
public:
  PKxUnbendUtil();
  // Takes the unfolder over. Without one it finds no bends.
  explicit PKxUnbendUtil(TJxUnfold* unfolder);
  virtual ~PKxUnbendUtil();

  void SetBody(TJxBODY const& body) { m_body = body; }
  void SetThickness(double thickness) { m_thickness = thickness; }
  void SetStationaryFace(TJxFACE const& face) { m_stationaryFace = face; }
  // Optional. With one, no sketches are followed.
  void SetStationaryEdge(TJxEDGE const& edge) { m_stationaryEdge = edge; }
  void SetBendsToUnbend(std::vector<TJxFACE> const& faces) { m_bendsToUnbend = faces; }
  // It stays the caller's.
  void SetRuleData(SheetMetalVariableData const* data) { m_ruleData = data; }
  // Contour rolls in place of bends.
  void SetUnroll(bool unroll) { m_unroll = unroll; }
  bool GetUnroll() const { return m_unroll; }

  // Copies the body anew and lists its bends. Answers as TJxUnfold::analyze; the bends of a ring are listed
  // all the same, since others beside it can be unfolded. A status without rule data or settings.
  BLxResult Initialize();
  // Faces of the caller's body, on both skins.
  std::vector<TJxFACE> GetBendFaces() const { return m_bendFaces; }
  void GetPartnerBendFaces(TJxFACE const& face, std::vector<TJxFACE>& partners) const;

  // Once after each Initialize. An accepted result counts as success.
  BLxResult UnfoldPreviewBody();
  // Both of them. The body stays the utility's.
  BLxResult GetPreviewBody(TJxBODY& preview);
  bool GetSketchTransform(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const;
  void GetTransformedSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const;

  // Appends where the bends of the caller's body meet its other faces, one place for each of those: the
  // coedge on the bend, and its middle. False without bends.
  bool GetBendCoEdges(std::vector<TJxCOEDGE>& coedges, std::vector<KyGePoint3d>& points);

  // Whoever unfolds may go on after it as after a success.
  static bool IsAcceptedUnfoldResult(BLxResult const& result);
  // Unrolls the rolls of these faces in place; of each the end nearer to the stationary face stays. Unless it
  // is for a preview, they are marked to be rolled up again, and `unbentFaces` are those between their ends.
  static BLxResult UnrollContourRolls(TJxBODY const& body, TJxFACE const& stationary,
                                      std::vector<TJxFACE> const& faces, std::vector<TJxFACE>& unbentFaces,
                                      bool previewOnly);

private:
  std::optional<PKxPartialUnfold> JobAbout(TJxFACE const& stationary) const;

  std::unique_ptr<TJxUnfold> m_unfolder;
  TJxBODY m_body;
  double m_thickness = 0;
  TJxFACE m_stationaryFace;
  TJxEDGE m_stationaryEdge;
  std::vector<TJxFACE> m_bendFaces, m_bendsToUnbend;
  bool m_unroll = false;
  SheetMetalVariableData const* m_ruleData = nullptr;
  PKxPreviewCopy m_preview;
};
