#pragma once

#include <cstdint>
#include <map>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxAttribute.h"

class GYxFeature;

// On a feature from an older document: the versions of the schemes by which it names and matches its faces,
// each under the key of its scheme. New features have none.
class GYxTaggingSchemeVersionAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxTaggingSchemeVersionAttribute)

public:
  static constexpr std::uint32_t kUnset = 0xEFFF;
  // Before schemes had keys of their own, the version stood under one of these: kUnset under the first says
  // that it is unknown, 0 under the second that the feature is older than all versions.
  static constexpr std::uint32_t kUnknownKey = 1, kLegacyKey = 2;

  GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature, std::uint32_t key, std::uint32_t value);
  GYxTaggingSchemeVersionAttribute(OzeRef<GYxFeature> const& feature, std::uint32_t key, std::uint32_t value,
                                   std::uint32_t naming, std::uint32_t matching);
  explicit GYxTaggingSchemeVersionAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // kUnset for a scheme that it says nothing about; 0 for an absent kUnknownKey.
  std::uint32_t GetVersionNumber(std::uint32_t key) const;
  void SetVersionNumber(std::uint32_t key, std::uint32_t value) { m_versions[key] = value; }
  void RemoveUnknownVersionNumber() { m_versions.erase(kUnknownKey); }
  void RemoveLegacyVersionNumber() { m_versions.erase(kLegacyKey); }
  std::uint32_t GetNamingVersionNumber() const { return m_namingVersion; }
  void SetNamingVersionNumber(std::uint32_t version) { m_namingVersion = version; }
  std::uint32_t GetMatchingVersionNumber() const { return m_matchingVersion; }
  void SetMatchingVersionNumber(std::uint32_t version) { m_matchingVersion = version; }

private:
  void Fields(OzeFields& f);

  std::map<std::uint32_t, std::uint32_t> m_versions;
  std::uint32_t m_namingVersion = 0;
  std::uint32_t m_matchingVersion = 0;
};
