#include "host/gy/features/GYxComponent.h"

#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/wd/WDxNameTable.h"

OZE_CLASS(GYxComplexTemplate, GYxTemplate, 0, 0, "{0DB8D511-8A7F-4F46-8559-93283FDDF72D}")
OZE_CLASS(GYxDesignUnit, GYxComplexTemplate, 0, 0, "{F083D22D-533D-47ED-952D-F19C6D8FD39B}")
OZE_CLASS(GYxComponent, GYxDesignUnit, 0, 0, "{E1A8AB76-5A5A-4DE8-8FE8-740CD92639BA}")

GYxComplexTemplate::GYxComplexTemplate(BLxGUID const& guid, std::uint32_t flags)
    : GYxTemplate(guid, 0, flags),
      m_fragment(OzeNew<GYxFragment>(this)),
      m_nameTable(OzeNew<WDxNameTable>(this))
{
  m_fragment->SetContainer(this);
}

GYxComplexTemplate::~GYxComplexTemplate()
{
  if (m_fragment)
    m_fragment->SetContainer({});
  Oze::Delete(m_fragment);
  Oze::Delete(m_nameTable);
}

void GYxComplexTemplate::Fields(OzeFields& f)
{
  f(m_fragment, m_nameTable);
}

TJxBrepComponent* GYxFeatureTypeUtil::GetBrepComponent(OzeRef<GYxComponent> const& component)
{
  return component ? &component->GetBrepComponent() : nullptr;
}
