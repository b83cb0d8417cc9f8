#pragma once

#include <map>
#include <vector>

#include "host/wd/WDxTagMgr.h"

// Names the face of a round or chamfer after the edge that it replaces, whatever its place among the picks.
// To be made while the edges still exist: one or more, all of one body.
class WDxTagMgrBlend : public WDxTagMgr {
public:
  WDxTagMgrBlend(WDxFeatureIdentifier const& feature, std::vector<TJxEDGE> const& edges);

  void OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how) override;

private:
  std::map<TJxENTITY, WDxEmbeddedName> m_edgeNames;
};
