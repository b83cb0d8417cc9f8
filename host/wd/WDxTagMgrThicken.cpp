#include "host/wd/WDxTagMgrThicken.h"

#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxRecord.h"

void WDxTagMgrThicken::OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how)
{
  auto const source = WDxRecord::Of(how == Lateral ? from : made);
  if (how != Lateral && source && source->maker == m_feature.FeatureTag()) {
    if (how == EndCap)
      WDxRecord::Edit(made, [](WDxRecord& record) { record.tag.flags |= WDxGenTag::kBack; });
    return;
  }
  m_place = source ? source->place : "";
  WDxTagMgr::OnMade(made, from, how);
  if (how == Lateral)
    WDxRecord::Edit(made, [](WDxRecord& record) { record.roles |= WDxRecord::kThickenedSide; });
  else if (how == EndCap)
    ++m_capNumber;
}

bool WDxNameUtil::IsThickenTagAttrib(WDxTagAttribCurrency const& attribute)
{
  return attribute && WDxRecord::HasRole(attribute.Owner(), WDxRecord::kThickenedSide);
}
