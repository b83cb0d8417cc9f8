#pragma once

#include "host/blx/BLxGUID.h"

#include <array>
#include <cstdint>
#include <optional>

// The ten lengths that govern a sheet-metal part.
enum class PKxLength {
  kThickness,
  kBendRadius,
  kBendReliefWidth,
  kBendReliefDepth,
  kCornerReliefSize,
  kSeamGap,
  kMinimumRemnant,
  kTransitionRadius,
  kThreeBendRadius,
  kGapSize,
};

struct PKxLengthInfo {
  PKxLength length;
  std::uint32_t nameId;  // the text that a new part names the parameter by
  BLxGUID guid;          // the key of the document variable, in the part's fragment and in private ones
};

// In the order of PKxLength.
inline constexpr std::array<PKxLengthInfo, 10> kSheetMetalLengths{{
    {PKxLength::kThickness, 0x6026058D, BLxGUID("{918C5DD1-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kBendRadius, 0x6026058F, BLxGUID("{918C5DD3-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kBendReliefWidth, 0x60260590, BLxGUID("{918C5DD4-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kBendReliefDepth, 0x60260599, BLxGUID("{918C5DD5-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kCornerReliefSize, 0x60260591, BLxGUID("{918C5DD6-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kSeamGap, 0x60260592, BLxGUID("{918C5DD7-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kMinimumRemnant, 0x60260598, BLxGUID("{918C5DD8-ADA9-11D3-B2F4-0060B0EF6E1D}")},
    {PKxLength::kTransitionRadius, 0x602605B1, BLxGUID("{A16106BB-4AE8-11D5-96F7-0010B57A8BC2}")},
    {PKxLength::kThreeBendRadius, 0x602605C0, BLxGUID("{30FCB539-D54C-44EA-9020-74091AF86AF7}")},
    {PKxLength::kGapSize, 0x602605D9, BLxGUID("{A73ECF85-67D1-47F7-B3AF-7328EB464069}")},
}};

// Names the part's K-factor parameter, and the default unfold style.
inline constexpr std::uint32_t kKFactorNameId = 0x6026058E;

constexpr PKxLengthInfo const& InfoOf(PKxLength length)
{
  return kSheetMetalLengths[static_cast<std::size_t>(length)];
}

constexpr std::optional<PKxLength> LengthWithGuid(BLxGUID const& guid)
{
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    if (info.guid == guid)
      return info.length;
  return std::nullopt;
}

// One value for each of the ten lengths.
template <class T>
class PKxPerLength {
public:
  T& operator[](PKxLength length) { return m_values[static_cast<std::size_t>(length)]; }
  T const& operator[](PKxLength length) const { return m_values[static_cast<std::size_t>(length)]; }

private:
  std::array<T, kSheetMetalLengths.size()> m_values{};
};
