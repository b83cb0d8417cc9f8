#pragma once

#include <algorithm>
#include <compare>
#include <cstdint>
#include <vector>

class OzeStream;

// A feature as names speak of it: its node id in the fragment and, within a pattern, the occurrence.
class WDxFeatureId {
public:
  static constexpr std::uint32_t kNoElement = 0xFFFFFFFF;
  // No node has this id. In front of a face's owner it marks the copy that the flat pattern works on.
  static constexpr std::uint32_t kFlatPatternCopy = 4;

  constexpr WDxFeatureId(std::uint32_t node = 0, std::uint32_t element = kNoElement)
      : m_node(node), m_element(element)
  {
  }

  constexpr std::uint32_t NodeId() const { return m_node; }
  constexpr std::uint32_t ArrayElemId() const { return m_element; }

  friend auto operator<=>(WDxFeatureId const&, WDxFeatureId const&) = default;

private:
  std::uint32_t m_node;
  std::uint32_t m_element;
};

// The path to a feature: the outermost pattern first, the feature itself last.
using WDxFeatureTag = std::vector<WDxFeatureId>;

void OzeSaveData(WDxFeatureId const& id, OzeStream& stream);
void OzeLoadData(WDxFeatureId& id, OzeStream& stream);

inline bool IsTagPrefixOf(WDxFeatureTag const& start, WDxFeatureTag const& tag)
{
  return std::ranges::mismatch(start, tag).in1 == start.end();
}

// On the flat pattern's copy an owner path has a mark in front.
inline WDxFeatureTag WithFlatPatternMark(WDxFeatureTag tag)
{
  tag.insert(tag.begin(), WDxFeatureId::kFlatPatternCopy);
  return tag;
}

inline WDxFeatureTag WithoutFlatPatternMark(WDxFeatureTag tag)
{
  if (!tag.empty() && tag.front().NodeId() == WDxFeatureId::kFlatPatternCopy)
    tag.erase(tag.begin());
  return tag;
}
