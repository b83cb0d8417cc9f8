#pragma once

#include "host/wd/WDxFeatureId.h"

class OzeFields;

// The feature that is computing now, as the names that it gives will say it. Previews have none.
class WDxFeatureIdentifier {
public:
  WDxFeatureIdentifier() = default;
  WDxFeatureIdentifier(WDxFeatureTag tag) : m_tag(std::move(tag)) {}

  WDxFeatureTag const& FeatureTag() const { return m_tag; }
  bool IsNull() const { return m_tag.empty(); }
  bool IsWithinPatternOccurrence() const;

  void Fields(OzeFields& f);
  friend bool operator==(WDxFeatureIdentifier const&, WDxFeatureIdentifier const&) = default;

private:
  WDxFeatureTag m_tag;
};
