#pragma once

#include "host/wd/WDxFeatureId.h"

// The feature that is computing now, as the names that it gives will say it. Previews have none.
class WDxFeatureIdentifier {
public:
  WDxFeatureIdentifier() = default;
  WDxFeatureIdentifier(WDxFeatureTag tag) : m_tag(std::move(tag)) {}

  WDxFeatureTag const& FeatureTag() const { return m_tag; }
  bool IsNull() const { return m_tag.empty(); }
  bool IsWithinPatternOccurrence() const;

  friend bool operator==(WDxFeatureIdentifier const&, WDxFeatureIdentifier const&) = default;

private:
  WDxFeatureTag m_tag;
};

void OzeSaveData(WDxFeatureIdentifier const& identifier, OzeStream& stream);
void OzeLoadData(WDxFeatureIdentifier& identifier, OzeStream& stream);
