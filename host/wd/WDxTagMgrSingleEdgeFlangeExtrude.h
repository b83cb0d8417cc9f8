#pragma once

#include "host/wd/WDxBendConnectionStateData.h"
#include "host/wd/WDxTagMgr.h"

// Names a flange plate that is extruded along its edge from its cross-section.
class WDxTagMgrSingleEdgeFlangeExtrude : public WDxTagMgr {
public:
  WDxTagMgrSingleEdgeFlangeExtrude(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                                   WDxBendConnectionStateData const& connection,
                                   WDxFeatureIdentifier const& bend);

  // Of all flanges of the body, appended: the faces towards their edges; the broad faces on their profiles.
  static void GetNearFaces(TJxBODY const& body, std::vector<TJxFACE>& faces);
  static void GetFrontFaces(TJxBODY const& body, std::vector<TJxFACE>& faces);
  // The profile number of the near edge of a cross-section; 0 without one.
  static std::uint32_t GetNearEdgeProfileNumber(TJxBODY const& wire);
  // 1 and 2: the front and the back face of a flange. 0: neither.
  static int GetFlangePlateFaceSideType(TJxFACE const& face);
  // What is left of a bend's end beside the flange's plate is named after the plate's front or back face that
  // it touches. False when that has no name.
  static bool MakeFlangeTagAttribOnSideFace(TJxFACE const& face, bool front, TJxFACE const& neighbour,
                                            WDxFeatureIdentifier const& feature);

protected:
  WDxRecord NewRecord(TJxENTITY const& made, WDxGenTag const& tag) const override;

private:
  WDxFeatureIdentifier m_bend;
};
