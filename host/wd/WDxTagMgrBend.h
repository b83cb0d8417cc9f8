#pragma once

#include "host/wd/WDxBendConnectionStateData.h"
#include "host/wd/WDxBendTaggingData.h"
#include "host/wd/WDxTagMgr.h"

// Names bend bodies and the tools that cut reliefs and trim or extend plates beside a bend.
class WDxTagMgrBend : public WDxTagMgr {
public:
  WDxTagMgrBend(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                WDxBendConnectionStateData const& connection, WDxBendTaggingData const& data);

  // Numbers the edges of the wire that have no tag, before an operator sweeps it with this manager.
  void TagWireBody();
  // Names a finished body: plane faces along the first bend vector are profile faces, those along the second
  // back faces, all others lateral.
  void TagBody();

  // Notes the model edge that the feature works on from now on, here and in `connection`.
  void SetEmbeddedName(TJxEDGE const& edge, WDxBendConnectionStateData const& connection);

  static bool IsBendReliefFace(TJxFACE const& face);
  static bool IsTrimExtendFace(TJxFACE const& face);
  // 1 and 2: the plane ends of a bend body, where it meets its first and its second plate. 0: neither.
  static int GetBendFaceSideType(TJxFACE const& face);

private:
  WDxBendTaggingData m_data;
  TJxBODY m_body;
  WDxEmbeddedName m_edge;
};

// Names the bend body of a flange that is made of a plate and a bend, on one edge.
class WDxTagMgrSingleEdgeFlangeBend : public WDxTagMgr {
public:
  WDxTagMgrSingleEdgeFlangeBend(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                                WDxBendConnectionStateData const& connection, std::uint32_t flangeTag);

  // The face that is to replace the end of a bend gets its name.
  static void CopyBendTagAttrib(TJxFACE const& from, TJxFACE const& to);
};
