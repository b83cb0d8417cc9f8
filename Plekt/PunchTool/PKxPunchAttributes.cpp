#include "Plekt/PunchTool/PKxPunchAttributes.h"

#include "host/gy/core/GYxAttribute.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxPunchToolFeatureInfoAttribute, GYxAttribute, 0, 0xF18, "{2A34F1AD-5234-11D5-975A-0010B50A9FAB}")
OZE_CLASS(GYxTemplateArgPunchAcrossBendsAttr, GYxAttribute, 0, 0xF18,
          "{A487D0E8-54C4-45AF-A78E-637DA953CDED}")
OZE_CLASS(GYxTemplateSourceGUIDAttr, GYxAttribute, 0, 0xF18, "{FAE6AFFF-1FB7-4C28-9D9B-4E1B2E3BC259}")

void GYxTemplateSourceGUIDAttr::Fields(OzeFields& fields)
{
  fields(m_source);
}
