// A damaged document of a real part is refused or loaded; it never brings the program down. These streams
// lack the checksum of a file, so the damage reaches every class that reads a record.

#include <gtest/gtest.h>

#include <random>

#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "commands/FlatPattern.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeMetaType.h"
#include "samples/Samples.h"
#include "tests/oze/Documents.h"
#include "tests/tjx/Solids.h"

namespace {

using Bytes = std::vector<std::uint8_t>;

// Small numbers are the likeliest to pass for an id, a count or a kind.
Bytes Damaged(Bytes bytes, std::uint32_t seed)
{
  std::mt19937 random(seed);
  for (std::uint32_t hits = 1 + seed % 3; hits > 0; --hits) {
    std::uint8_t& byte = bytes[random() % bytes.size()];
    std::uint32_t const kinds[] = {static_cast<std::uint32_t>(random()),
                                   static_cast<std::uint32_t>(random() % 4), byte + 1u, 0xFF};
    byte = static_cast<std::uint8_t>(kinds[random() % std::size(kinds)]);
  }
  return bytes;
}

// Also fails when a refused document leaves a record of the kernel behind.
class DamagedPart : public KernelTest {
protected:
  static Bytes BracketWithBlank()
  {
    commands::SheetMetalPart bracket = samples::MakeBracket();
    commands::AddFlatPattern(bracket);
    return BytesOf(bracket.Document());
  }

  Bytes const whole = BracketWithBlank();
};

TEST_F(DamagedPart, IsRefusedWhereverItIsCutOff)
{
  for (std::size_t length = 0; length < whole.size(); length += 211) {
    BLxResult result;
    ASSERT_FALSE(OzeDatabase::LoadFromBytes({whole.begin(), whole.begin() + length}, result)) << length;
    ASSERT_TRUE(result.IsError());
  }
}

TEST_F(DamagedPart, IsRefusedWithAReasonOrLoadedWhole)
{
  constexpr std::uint32_t kAttempts = 2000;
  std::uint32_t refused = 0;
  for (std::uint32_t seed = 0; seed < kAttempts; ++seed) {
    SCOPED_TRACE(seed);
    BLxResult result;
    if (auto const loaded = OzeDatabase::LoadFromBytes(Damaged(whole, seed), result)) {
      Bytes again;
      ASSERT_EQ(loaded->SaveToBytes(again), BLxResult());
    } else {
      ASSERT_TRUE(result.IsError());
      ++refused;
    }
  }
  EXPECT_GT(refused, kAttempts / 4);
}

// Nearly every feature at once. What loads must also stand a new compute from the first of them on.
TEST_F(DamagedPart, StandsAnUpdateOnceItIsLoaded)
{
  constexpr int kLoaded = 4;
  Bytes const instrumentCase = BytesOf(samples::MakeInstrumentCase().Document());
  int refused = 0, loaded = 0;
  for (std::uint32_t seed = 0; loaded < kLoaded; ++seed) {
    SCOPED_TRACE(seed);
    BLxResult result;
    auto const document = OzeDatabase::LoadFromBytes(Damaged(instrumentCase, seed), result);
    ASSERT_NE(bool(document), result.IsError());
    if (!document) {
      ++refused;
      continue;
    }
    ++loaded;
    OzeRef<GYxPart> const part = GYxDocumentUtil::PartOf(*document);
    if (part && !part->GetActiveFeatures().empty()) {
      part->GetActiveFeatures().front()->MarkEdited();
      part->UpdateComponent();
    }
  }
  EXPECT_GT(refused, 0);
}

// One record of each kind, empty, and some with curves, points, arguments and children.
Bytes RecordsOfAllKinds()
{
  OzeDatabase document;
  OzeSegment* const segment = document.GetMainSegment();
  TJxBODY const pin = solids::Cylinder({}, {0, 0, 1}, 1);
  auto const group = OzeNew<PKxDiagFlatComputeFailures>(segment, nullptr, pin);
  for (OzeMetaType const* kind : OzeMetaType::All())
    if (OzeMeta<BLxDiagnosis>::Get()->IsMetaBaseOf(kind))
      group->AddChild(OzeCast<BLxDiagnosis>(kind->Construct(segment)).Get());
  BLxResult const failure = BLxResultCode{PKxCode::kDoubleBendInvalid};
  OzeNew<PKxDiagPathInvalid>(segment, group, failure, pin, pin, std::vector<KyGePoint3d>(2), true);
  PKxResultArgsHolder& arguments = OzeNew<PKxDiagStyleError>(segment, failure, group, group)->GetArgsHolder();
  arguments.AddLengthArg(1);
  arguments.AddParameterValueArg(2);
  arguments.AddMessageArg(PKxCode::kDoubleBendInvalid);
  arguments.AddStyleArg(group);
  return BytesOf(document);
}

using DamagedDiagnoses = KernelTest;

TEST_F(DamagedDiagnoses, AreRefusedOrCanBeShown)
{
  Bytes const whole = RecordsOfAllKinds();
  std::size_t lettersShown = 0;
  for (std::uint32_t seed = 0; seed < 2000; ++seed) {
    SCOPED_TRACE(seed);
    BLxResult result;
    auto const loaded = OzeDatabase::LoadFromBytes(Damaged(whole, seed), result);
    ASSERT_NE(bool(loaded), result.IsError());
    if (!loaded)
      continue;
    for (OzeRef<OzeVMeta> const& object : loaded->GetMainSegment()->Objects())
      if (auto const record = OzeCast<BLxDiagnosis>(object))
        lettersShown += record->GetDescription().size() + record->GetResult().Text().size();
  }
  EXPECT_GT(lettersShown, 0u);
}

}  // namespace
