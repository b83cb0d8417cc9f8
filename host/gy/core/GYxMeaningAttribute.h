#pragma once

#include "host/gy/core/GYxAttribute.h"

// What a parameter is to its feature, and which of its values make sense at all.
struct GYxMeaning {
  enum Range : std::int32_t { kAny, kNotNegative, kPositive, kZeroToOne };

  std::uint32_t nameId = 0;  // of a text such as "distance"
  Range range = kAny;

  bool Admits(double value) const;
};

// On a real. The graph takes no notice of it: it serves those who take the user's input and word messages.
class GYxMeaningAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxMeaningAttribute)
public:
  GYxMeaningAttribute(OzeRef<GYxObject> const& owner, GYxMeaning const& meaning)
      : GYxAttribute(owner), m_meaning(meaning)
  {
  }
  explicit GYxMeaningAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  GYxMeaning const& GetMeaning() const { return m_meaning; }

private:
  void Fields(OzeFields&);

  GYxMeaning m_meaning;
};
