#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"

// What readers outside the graph, such as drawings, know of a feature.
struct TJxBrepFeature {
  std::uint32_t feature = 0;  // node id
  std::uint16_t type = 0;
};

struct TJxBrepFlatPatternFeature : TJxBrepFeature {
  static constexpr std::uint16_t kType = 10;

  explicit TJxBrepFlatPatternFeature(std::uint32_t feature) : TJxBrepFeature{feature, kType} {}
};

// The feature records of a component and the units that they are shown in. A value; computes fill it anew, so
// it is not saved.
class TJxBrepComponent {
public:
  // Null when the feature has no record.
  TJxBrepFeature const* Find(std::uint32_t feature) const;
  std::vector<TJxBrepFeature> const& GetChildren() const { return m_records; }
  // Takes the place of an earlier record of the same feature.
  void Add(TJxBrepFeature const& record);
  void RemoveAll() { m_records.clear(); }

  // Units are the text of the value 1, such as "1.0 cm".
  void SetUnitLength(std::wstring const& text) { m_unitLength = text; }
  void SetUnitAngle(std::wstring const& text) { m_unitAngle = text; }
  std::wstring const& GetUnitLength() const { return m_unitLength; }
  std::wstring const& GetUnitAngle() const { return m_unitAngle; }

private:
  std::vector<TJxBrepFeature> m_records;
  std::wstring m_unitLength;
  std::wstring m_unitAngle;
};
