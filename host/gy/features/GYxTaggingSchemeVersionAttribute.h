#pragma once

#include <cstdint>
#include <map>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxAttribute.h"

class GYxFeature;

// On a feature from an older document: the versions of the schemes by which it names its faces. New features
// have none.
class GYxTaggingSchemeVersionAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxTaggingSchemeVersionAttribute)

public:
  static constexpr std::uint32_t kUnset = 0xEFFF;

  GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature, std::uint32_t key, std::uint32_t value);
  explicit GYxTaggingSchemeVersionAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // kUnset for a scheme that it says nothing about.
  std::uint32_t GetVersionNumber(std::uint32_t key) const;
  void SetVersionNumber(std::uint32_t key, std::uint32_t value) { m_versions[key] = value; }
  std::uint32_t GetNamingVersionNumber() const { return m_namingVersion; }
  void SetNamingVersionNumber(std::uint32_t version) { m_namingVersion = version; }

private:
  void Fields(OzeFields& f);

  std::map<std::uint32_t, std::uint32_t> m_versions;
  std::uint32_t m_namingVersion = 0;
};
