#include <algorithm>
#include <bit>
#include <cstring>

#include "host/oze/OzeFields.h"
#include "host/tjx/building/TJxHeal.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/entities/TJxCodes.h"
#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

using HealTest = KernelTest;
using Bytes = std::vector<std::uint8_t>;

// The checksum is found as the sum of what lies before it, and made to fit the changed bytes.
void MendChecksum(Bytes const& sound, Bytes& changed)
{
  for (std::size_t first = 0; first < 16; ++first) {
    std::uint64_t stored = 0xCBF29CE484222325, sum = stored;
    for (std::size_t end = first + 1; end + sizeof sum <= sound.size(); ++end) {
      stored = (stored ^ sound[end - 1]) * 0x100000001B3;
      sum = (sum ^ changed[end - 1]) * 0x100000001B3;
      if (std::memcmp(&sound[end], &stored, sizeof sum) == 0) {
        std::memcpy(&changed[end], &sum, sizeof sum);
        return;
      }
    }
  }
}

// No operation makes such a body, so the vertex is moved in the saved one.
TJxBODY BoxWithStrayCorner(double by)
{
  OzeStream stream;
  stream.Write(Box({1, 2, 3}, {11, 7, 4}));
  Bytes const sound = stream.Bytes();
  Bytes bytes = sound;
  std::array<double, 3> corner{1, 2, 3};
  auto const place = std::ranges::find_end(bytes, std::bit_cast<std::array<std::uint8_t, 24>>(corner));
  corner[0] -= by;
  std::memcpy(place.data(), corner.data(), place.size());

  MendChecksum(sound, bytes);
  TJxBODY body;
  OzeStream(bytes).Read(body);
  return body;
}

bool IsValid(TJxBODY const& body)
{
  std::vector<TJxENTITY> faulty;
  return tjx::check_entity(body, faulty).IsOk() && faulty.empty();
}

TEST_F(HealTest, ClosesASmallGapAndKeepsTheRecords)
{
  for (double const gap : {0.0, tjx::get_resfit() / 5}) {
    TJxBODY const body = BoxWithStrayCorner(gap);
    ASSERT_EQ(IsValid(body), gap == 0);
    std::vector<TJxFACE> const faces = tjx::get_all_faces(body);
    ASSERT_OK(tjx::heal_auto(body));
    EXPECT_TRUE(IsValid(body));
    EXPECT_EQ(tjx::get_all_faces(body), faces);
    EXPECT_NEAR(tjx::get_volume(body), 50, 1e-6);
  }
}

TEST_F(HealTest, DoesNotPassOffALargeGapAsMended)
{
  TJxBODY const body = BoxWithStrayCorner(0.2);
  EXPECT_TRUE(tjx::heal_auto(body) == tjx::code::kDamagedBody);
  EXPECT_FALSE(IsValid(body));
}

}  // namespace
