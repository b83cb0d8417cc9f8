#pragma once

#include "host/wd/WDxTagMgr.h"

// Names the faces that close a corner.
class WDxTagMgrCorner : public WDxTagMgr {
public:
  explicit WDxTagMgrCorner(WDxFeatureIdentifier const& feature) : WDxTagMgr(WDxScope::kFlange, feature) {}

  // After the faces at two entities of the sheet, and nothing else of them: the name stays whether the corner
  // adds material or takes it.
  void TagCornerDetailFace(TJxFACE const& face, TJxENTITY const& first, TJxENTITY const& second) const;
  // The face of a tool goes on with the model's face, or takes its place: it gets that face's name, with this
  // corner as a modifier.
  void TagFlangeModifiedFace(TJxFACE const& face, TJxFACE const& modelFace) const;
  // The face keeps its name, and answers to that of the model's face too.
  static void StandIn(TJxFACE const& face, TJxFACE const& modelFace);
  // The face of the sheet was already where the detail face is. It takes that name, and answers to its own
  // too.
  static void TakeOver(TJxFACE const& face, TJxFACE const& detail);

  // Closed by a corner, or left by the relief between two flanges.
  static bool IsCornerFace(TJxFACE const& face);
};
