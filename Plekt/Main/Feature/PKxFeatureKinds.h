#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "host/blx/BLxGUID.h"

// What the host is told about one kind of sheet-metal feature.
struct PKxFeatureKind {
  // The type codes, which documents and applications know.
  enum Id : std::int32_t {
    kBend = 0x301,
    kCornerChamfer,
    kCornerSeam,
    kCut,
    kCornerRound,
    kFold,
    kHem,
    kPlate,
    kPunchTool,
    kFlatPattern,
    kFlangeCorner,
    kUnfold,
    kRefold,
    kLoftedFlange,
    kContourRoll,
    kCosmeticCenterlines,
    kRip,
  };

  Id id;
  std::int32_t objectType;
  std::uint32_t displayName;
  std::uint8_t legacyTypeId;  // 0 for the kinds that came later
  BLxGUID templateGuid;
};

// In order of registration.
// clang-format off
inline constexpr std::array<PKxFeatureKind, 17> kFeatureKinds{{
    {PKxFeatureKind::kBend,                0x09000A00, 0x60040092, 24, BLxGUID("{4CF758F2-244F-11D3-A947-0060B0EFCC9D}")},
    {PKxFeatureKind::kCornerChamfer,       0x09001500, 0x60040091, 30, BLxGUID("{98CC9885-A8EB-11D3-B2F4-0060B0EF6E1D}")},
    {PKxFeatureKind::kCornerSeam,          0x09000800, 0x60040094, 25, BLxGUID("{9F98DF82-5B00-11D3-8F92-0800690F1F8B}")},
    {PKxFeatureKind::kCut,                 0x09000C00, 0x60040090, 26, BLxGUID("{16DFDB55-9B8C-11D3-B2F2-0060B0EF6E1D}")},
    {PKxFeatureKind::kCornerRound,         0x09001300, 0x6004008F, 29, BLxGUID("{F6D64DB5-96C4-11D3-B2F2-0060B0EF6E1D}")},
    {PKxFeatureKind::kFold,                0x09001100, 0x60040096, 28, BLxGUID("{4C37FFE8-87B7-11D4-8802-000021479C14}")},
    {PKxFeatureKind::kHem,                 0x09000E00, 0x60040095, 27, BLxGUID("{B06B2F85-6FDB-11D4-AA4D-0060B0EFCC9D}")},
    {PKxFeatureKind::kPlate,               0x09001900, 0x60040093, 23, BLxGUID("{55585FC6-0C73-11D3-A93A-0060B0EFCC9D}")},
    {PKxFeatureKind::kPunchTool,           0x05008900, 0x60040097, 31, BLxGUID("{0E511962-EF41-413B-9356-95536EFFBE80}")},
    {PKxFeatureKind::kFlatPattern,         0x09001E00, 0x602605B3,  0, BLxGUID("{9310F2AA-9A20-44D3-9679-CC04097ECD56}")},
    {PKxFeatureKind::kFlangeCorner,        0x09000800, 0x600400D5, 11, BLxGUID("{6880587F-A078-43B7-9415-9555121C7A6F}")},
    {PKxFeatureKind::kUnfold,              0x09005400, 0x600400D6,  0, BLxGUID("{1166401A-B344-475A-B02A-A615A788A903}")},
    {PKxFeatureKind::kRefold,              0x09005700, 0x600400D7,  0, BLxGUID("{35CCA3E9-5BD1-4FA8-99A4-9F17A59F57AB}")},
    {PKxFeatureKind::kLoftedFlange,        0x09005100, 0x600400D8,  0, BLxGUID("{E2CFE29B-85F3-4F3D-AEE1-CC69F2BBF29C}")},
    {PKxFeatureKind::kRip,                 0x09006200, 0x600400E5,  0, BLxGUID("{0446C59F-927D-43F5-B7AB-15818672BE06}")},
    {PKxFeatureKind::kContourRoll,         0x09006500, 0x600400D9,  0, BLxGUID("{FA09CE63-D291-497E-BF74-D55F5B141045}")},
    {PKxFeatureKind::kCosmeticCenterlines, 0x09006900, 0x600400E4,  0, BLxGUID("{B5389171-B428-42EC-BFF0-32E47EFAC71B}")},
}};
// clang-format on

constexpr PKxFeatureKind const& KindOf(PKxFeatureKind::Id id)
{
  return *std::ranges::find(kFeatureKinds, id, &PKxFeatureKind::id);
}
