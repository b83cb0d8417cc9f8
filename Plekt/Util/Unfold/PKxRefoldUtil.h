// The preview of a refold. It works on a copy of the stationary face's lump, and changes neither the body nor
// the graph. It checks less than the feature does.
#pragma once

#include <vector>

#include "Plekt/Util/Unfold/PKxPreviewCopy.h"

class PKxUserSettingsAttribute;

class PKxRefoldUtil {
public:
  explicit PKxRefoldUtil(OzeRef<PKxUserSettingsAttribute> const& settings) : m_settings(settings) {}
  virtual ~PKxRefoldUtil() = default;

  void SetBody(TJxBODY const& body) { m_body = body; }
  void SetThickness(double thickness) { m_thickness = thickness; }
  void SetStationaryFace(TJxFACE const& face) { m_stationaryFace = face; }
  // Optional. With one, no sketches are followed.
  void SetStationaryEdge(TJxEDGE const& edge) { m_stationaryEdge = edge; }
  // Contour rolls in place of bends; no sketches are followed then either.
  void SetReroll(bool reroll) { m_reroll = reroll; }

  BLxResult Initialize();
  // Lists the faces that lie flat, unless it has found some before, in whatever body.
  void PopulateBendsAvailableToRefold();
  void GetBendsAvailableToRefold(std::vector<TJxFACE>& faces) const { faces = m_available; }
  void SetBendsSelectedToRefold(std::vector<TJxFACE> const& faces) { m_selected = faces; }

  // The body stays the utility's. While no faces are listed it only lists them, and while none is selected it
  // does nothing: then it hands out the last preview, or none. kNothingToRefold when not one bend has turned.
  BLxResult GetPreviewBody(TJxBODY& preview);
  void GetTransformedSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const;
  bool GetSketchTransform(OzeRef<GYxPlanarSketch> const& sketch, KyGeMatrix3d& motion) const;

private:
  BLxResult RefoldCopy();

  OzeRef<PKxUserSettingsAttribute> m_settings;
  TJxBODY m_body;
  double m_thickness = 0;
  TJxFACE m_stationaryFace;
  TJxEDGE m_stationaryEdge;
  bool m_reroll = false;
  std::vector<TJxFACE> m_available, m_selected;
  PKxPreviewCopy m_preview;
};
