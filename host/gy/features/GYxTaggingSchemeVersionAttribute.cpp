#include "host/gy/features/GYxTaggingSchemeVersionAttribute.h"

#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/wd/WDxVersions.h"

OZE_CLASS(GYxTaggingSchemeVersionAttribute, GYxAttribute, 0, 0, "{197F4BD0-E67E-4C7E-954D-8A51B7049D03}")

GYxTaggingSchemeVersionAttribute::GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature,
                                                                   std::uint32_t key, std::uint32_t value)
    : GYxAttribute(feature), m_versions{{key, value}}, m_namingVersion(NamingVersion_PRE_R10())
{
}

void GYxTaggingSchemeVersionAttribute::Fields(OzeFields& f)
{
  f(m_versions, m_namingVersion);
}

std::uint32_t GYxTaggingSchemeVersionAttribute::GetVersionNumber(std::uint32_t key) const
{
  auto const found = m_versions.find(key);
  return found == m_versions.end() ? kUnset : found->second;
}
