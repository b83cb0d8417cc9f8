#pragma once

#include <set>

#include "Plekt/FlatPattern/Bridge/PKxBendAllowances.h"
#include "Plekt/FlatPattern/Bridge/PKxDMModel.h"
#include "Plekt/FlatPattern/Bridge/PKxFlatOutline.h"
#include "host/kyge/KyGeMatrix3d.h"

class GYxBody;

// The bridge to the external unfolder, for one unfolding: it describes the folded body in the model file, has
// the library run, and reads the flat skins back.
//
//   PKxUnfoldAnalyzer bridge(toFlat, body);
//   PKxUnfoldOptions options;
//   if (bridge.FillOptions(options).IsOk() && !bridge.UnfoldBody(front, back, startFace, options).IsError())
//     ...
class PKxUnfoldAnalyzer {
public:
  // All geometry is moved by `transform` first. The body's part must have sheet-metal settings.
  PKxUnfoldAnalyzer(KyGeMatrix3d const& transform, OzeRef<GYxBody> const& body);

  // From the settings: all but the thickness and the update flag. Fails as PKxBendAllowances::Convert.
  BLxResult FillOptions(PKxUnfoldOptions& options);

  // Both answer success, a warning or kUnfoldFailed; or, for a bend's own style, as FillOptions. After an
  // error the sets are as they were, else the first has a loop.
  BLxResult UnfoldBody(PKxOutlineSet& first, PKxOutlineSet& second, TJxFACE const& stationary,
                       PKxUnfoldOptions const& options);
  // The first face stays still. The options must give the thickness.
  BLxResult UnfoldFaces(PKxOutlineSet& first, PKxOutlineSet& second, std::vector<TJxFACE> const& faces,
                        PKxUnfoldOptions const& options);

  // For the user: why the unfolding has failed, and where it rests on a guess.
  std::vector<BLxResult> const& Problems() const { return m_problems; }

private:
  // ---- From the kernel to the model (PKxUnfoldAnalysis.cpp)
  BLxResult AnalyzeBody(TJxFACE const& stationary);
  BLxResult AnalyzeFaces(std::vector<TJxFACE> const& faces);
  void AddVertices(std::vector<TJxFACE> const& faces);
  BLxResult AddFace(TJxFACE const& face, bool withSurface);
  std::size_t AddEdge(TJxEDGE const& edge);
  std::size_t AddAuxPoint(KyGePoint3d const& point);
  void SetFaceGeometry(PKxDMFaceRecord& record);
  void SetNurbs(PKxDMFaceRecord& record, KyGeNurbSurface const& surface);
  BLxResult SetFaceBendAllowance(PKxDMFaceRecord& record);
  void SetCurve(PKxDMEdgeRecord& record, KyGeCurve3d const& curve);
  PKxContourRecord ReliefOf(TJxEDGE const& edge) const;

  BLxResult Run(PKxOutlineSet& first, PKxOutlineSet& second, PKxUnfoldOptions const& options);
  void TellOfGuesses(PKxOutlineSet const& skin);
  BLxResult Tell(BLxResult const& problem);
  PKxDMBodyRecord& Record() { return m_model.bodies.back(); }

  KyGeMatrix3d m_transform;
  OzeRef<GYxBody> m_body;
  OzeRef<PKxUserSettingsAttribute> m_settings;
  PKxBendAllowances m_allowances;
  PKxContourRecord m_contourDefaults;
  std::set<TJxFACE> m_facesWithOwnStyle;
  PKxDMModel m_model;
  std::unordered_map<TJxENTITY, std::size_t> m_ids;  // of vertices and edges
  std::vector<BLxResult> m_problems;
};
