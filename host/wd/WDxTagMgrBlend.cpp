/*
 * Reads the names of the picked edges in the constructor and puts them into the records of the
 * faces that replace them.
 */
#include "host/wd/WDxTagMgrBlend.h"

#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxRecord.h"

WDxTagMgrBlend::WDxTagMgrBlend(WDxFeatureIdentifier const& feature, std::vector<TJxEDGE> const& edges)
    : WDxTagMgr(WDxScope::kFlange, feature)
{
  WDxNameIndex const index(tjx::get_body(edges.front()));
  for (TJxEDGE const& edge : edges)
    m_edgeNames[edge] = index.NameOf(edge).Id();
}

void WDxTagMgrBlend::OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade)
{
  WDxGenTag tag;
  // Every blend face gets these same numbers, so only the edge's name in the place tells two
  // apart.
  tag.SetLateralFaceTag(0, 0);
  WDxRecord record = NewRecord(made, tag);
  record.place += "/blend" + WDxPlaceOf(m_edgeNames[from]);
  record.AttachTo(made);
}
