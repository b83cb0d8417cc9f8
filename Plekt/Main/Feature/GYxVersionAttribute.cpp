#include "Plekt/Main/Feature/GYxVersionAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxVersionAttribute, GYxAttribute, 0, 0xF18, "{7C340AFD-39A6-11D5-9737-0010B50A9FAB}")

std::int32_t GYxVersionAttribute::ReleaseOf(GYxFeature const& feature)
{
  auto const attribute = feature.FindAttribute<GYxVersionAttribute>();
  return (attribute ? attribute->GetVersion() : kWithoutAttribute) / 1000;
}

void GYxVersionAttribute::Fields(OzeFields& fields)
{
  fields(m_version);
}
