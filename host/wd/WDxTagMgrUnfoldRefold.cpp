#include "host/wd/WDxTagMgrUnfoldRefold.h"

#include "host/wd/WDxRecord.h"

void WDxTagMgrUnfoldRefold::AddFeatureTagAttribOnModifiedFace(TJxFACE const& face) const
{
  WDxRecord::Edit(face, [&](WDxRecord& record) { record.AddModifier(m_feature.FeatureTag()); });
}
