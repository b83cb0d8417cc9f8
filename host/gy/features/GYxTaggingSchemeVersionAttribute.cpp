/*
 * Keeps scheme versions in a map by key, beside one naming and one matching version that are
 * stored apart from it. The shorter constructor takes the naming version from before R10 and
 * matching version 0.
 */
#include "host/gy/features/GYxTaggingSchemeVersionAttribute.h"

#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/wd/WDxVersions.h"

OZE_CLASS(GYxTaggingSchemeVersionAttribute, GYxAttribute, 1, 0, "{197F4BD0-E67E-4C7E-954D-8A51B7049D03}")

GYxTaggingSchemeVersionAttribute::GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature,
                                                                   std::uint32_t key, std::uint32_t value)
    : GYxTaggingSchemeVersionAttribute(feature, key, value, NamingVersion_PRE_R10(), 0)
{
}

GYxTaggingSchemeVersionAttribute::GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature,
                                                                   std::uint32_t key, std::uint32_t value,
                                                                   std::uint32_t naming,
                                                                   std::uint32_t matching)
    : GYxAttribute(feature), m_versions{{key, value}}, m_namingVersion(naming), m_matchingVersion(matching)
{
}

void GYxTaggingSchemeVersionAttribute::Fields(OzeFields& f)
{
  f(m_versions, m_namingVersion);
  // Data of class version 0 ends before this field, so the matching version keeps its initial 0
  // there.
  if (f.Version() >= 1)
    f(m_matchingVersion);
}

std::uint32_t GYxTaggingSchemeVersionAttribute::GetVersionNumber(std::uint32_t key) const
{
  auto const found = m_versions.find(key);
  if (found != m_versions.end())
    return found->second;
  // Absence of kUnknownKey must not read as kUnset, which under that key means "unknown". With
  // only {2, 0} stored, key 2 gives 0, key 1 gives 0 and key 7 gives 0xEFFF.
  return key == kUnknownKey ? 0 : kUnset;
}
