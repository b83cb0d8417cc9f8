#include "host/wd/WDxTagMgrSweep.h"

#include "host/wd/WDxRecord.h"

WDxTagMgrSweep::WDxTagMgrSweep(TJxTaggingScope scope, WDxFeatureIdentifier const& feature,
                               std::uint32_t loopId)
    : WDxTagMgr(scope, feature)
{
  m_capNumber = loopId;
}

WDxTagMgrSweep::~WDxTagMgrSweep()
{
  AnnotationsOff();
}

void WDxTagMgrSweep::AnnotationsOn()
{
  if (!m_formerListener)
    m_formerListener = tjx::set_sweep_listener(this);
}

void WDxTagMgrSweep::AnnotationsOff()
{
  if (m_formerListener)
    tjx::set_sweep_listener(*m_formerListener);
  m_formerListener.reset();
}

std::optional<WDxGenTag> WDxTagMgrSweep::GetGenTag(TJxVERTEX const& vertex)
{
  auto const record = WDxRecord::Of(vertex);
  return record ? std::optional(record->tag) : std::nullopt;
}
