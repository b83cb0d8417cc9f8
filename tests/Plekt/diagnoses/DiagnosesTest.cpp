// What the records say, in which units, and what is left of them after a reload.

#include "Plekt/diagnoses/PKxDiagnoses.h"

#include <gmock/gmock.h>

#include <fstream>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "commands/SheetMetalPart.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"
#include "tests/oze/Documents.h"
#include "tests/tjx/Solids.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

constexpr std::uint32_t kThreeArguments = PKxStyleCodes::kTableAllowanceVanishes;

BLxResult Code(std::uint32_t code)
{
  return BLxResultCode{code};
}

class Diagnoses : public testing::Test {
protected:
  Diagnoses() { patient->SetBrowserLabel(L"Flange7"); }

  template <class Record, class... A>
  OzeRef<Record> InDocument(A&&... arguments)
  {
    return OzeNew<Record>(patient, std::forward<A>(arguments)...);
  }

  commands::SheetMetalPart part{{.thickness = L"0.06 in"}};
  OzeRef<GYxBool> patient = part.New<GYxBool>();
  TJxBODY box = solids::Box({0, 0, 0}, {1, 2, 3});
  GYxComputeContext context;
};

TEST_F(Diagnoses, EachRestatesThePostedCodeAsItsKindAndFlagSay)
{
  auto const hem = [&](std::uint32_t code, bool isError) {
    return InDocument<PKxDiagHemInvalidInput>(patient, box, Code(code), isError);
  };
  std::pair<OzeRef<BLxDiagnosis>, std::uint32_t> const cases[] = {
      {InDocument<PKxDiagFlangeSelfIntersect>(patient, box, false), PKxCode::kRunsIntoSheet},
      {InDocument<PKxDiagFlangeSelfIntersect>(patient, box, true), PKxCode::kRunsIntoSheetError},
      {InDocument<PKxDiagBendNoParallelEdges>(patient, box, true), PKxCode::kNoParallelEdgesError},
      {InDocument<PKxDiagLoftedFlangeThickenFailure>(patient, false, box, box), PKxCode::kLoftNotThickened},
      {InDocument<PKxDiagExtentFailure>(patient, std::vector<OzeRefBase>{patient},
                                        Code(PKxCode::kExtentReferenceLost)),
       PKxCode::kExtentPointLost},
      {InDocument<PKxDiagDoubleBendInvalidType>(patient, box, Code(PKxCode::kDoubleBendKindUnfit)),
       PKxCode::kDoubleBendOfOtherKind},
      {InDocument<PKxDiagFlatPatternMultibody>(Code(PKxCode::kSeveralSolidBodies), patient),
       PKxCode::kSeveralSolidBodies},
      {hem(PKxCode::kHemAngleTooLarge, false), PKxCode::kHemReachesSheet},
      {hem(PKxCode::kHemAngleInvalid, true), PKxCode::kHemAngleImpossibleError},
      {hem(PKxCode::kHemRadiusTooSmall, false), PKxCode::kHemTooTight},
  };
  auto const copy = DocumentFrom(BytesOf(part.Document()));
  for (auto const& [posted, code] : cases) {
    for (OzeRef<BLxDiagnosis> const& record : {posted, CounterpartIn<BLxDiagnosis>(*copy, posted)}) {
      EXPECT_EQ(record->GetResult(), code);
      EXPECT_EQ(record->GetDescription(), BLx::LoadBLxMessage(code, L"Flange7"));
      EXPECT_THAT(record->GetDescription(), StartsWith(L"Flange7"));
      EXPECT_EQ(record->GetDocument(), Oze::DatabaseOf(record));
    }
  }
}

TEST_F(Diagnoses, ThoseAboutStylesAndCollectorsNameThem)
{
  auto const invalid = InDocument<PKxDiagUnfoldStyleValueInvalid>(
      part.Settings(), L"Shop", Code(PKxCode::kPlateNotBuilt), 0.25, std::numbers::pi / 4);
  auto const collector = part.New<GYxBrowserCollector>();
  collector->SetBrowserLabel(L"Hem2");
  auto const notFlat = [&](std::uint32_t code) {
    return InDocument<PKxDiagBrowserCollectorModelingFailure>(collector, part.Fragment(), Code(code));
  };
  std::pair<OzeRef<BLxDiagnosis>, std::wstring> const cases[] = {
      {invalid, BLx::LoadBLxMessage(kThreeArguments, L"Shop", L"45.00 deg", L"2.500 mm")},
      {notFlat(PKxCode::kFeatureOverlapsInBlank), BLx::LoadBLxMessage(PKxCode::kOverlapsInBlank, L"Hem2")},
      {notFlat(PKxCode::kPlateNotBuilt), BLx::LoadBLxMessage(PKxCode::kNotLaidFlat, L"Hem2")},
  };
  auto const copy = DocumentFrom(BytesOf(part.Document()));
  for (auto const& [posted, text] : cases) {
    EXPECT_EQ(posted->GetDescription(), text);
    EXPECT_EQ(CounterpartIn<BLxDiagnosis>(*copy, posted)->GetResult().Text(), text);
  }
}

TEST_F(Diagnoses, AnUnforeseenCodeIsNotTurnedIntoSuccess)
{
  BLxResult const failure = Code(PKxCode::kPlateNotBuilt);
  auto const record = InDocument<PKxDiagHemInvalidInput>(nullptr, TJxBODY(), failure, true);
  EXPECT_EQ(record->GetResult(), failure);
  EXPECT_EQ(record->GetDescription(), failure.Text());
  EXPECT_EQ(record->GetDocument(), nullptr);
  EXPECT_TRUE(record->GetCurves().empty());
}

TEST_F(Diagnoses, CurvesPointsAndFlagsSurviveCloningAndReloading)
{
  std::vector<TJxEDGE> const edges{solids::EdgeAt(box, {0, 0, 1}), TJxEDGE(), solids::EdgeAt(box, {0, 1, 0})};
  auto const posted = PKxDiagnose::New<PKxDiagPathInvalid>(patient, Code(PKxCode::kNoProfileOrExtent), edges,
                                                           box, std::vector<KyGePoint3d>{{4, 5, 6}}, true);
  OzeCloneCommander commander;
  commander.MapSegment(Oze::TransientSegment(), patient->GetSegment());
  commander.Add(posted);
  commander.CloneObjects();
  OzeRefBase const clone = commander.CloneRef(posted);
  Oze::Delete(posted);

  auto const copy = DocumentFrom(BytesOf(part.Document()));
  auto const record = CounterpartIn<PKxDiagPathInvalid>(*copy, clone);
  std::vector<double> lengths;
  for (KyGeCurve3d const* curve : record->GetCurves())
    lengths.push_back(curve->evalPoint(0).distanceTo(curve->evalPoint(1)));
  EXPECT_THAT(lengths, ElementsAre(3, 2));
  EXPECT_EQ(record->GetOtherCurves().size(), 12u);
  EXPECT_EQ(record->GetPoints().at(0).y, 5);
  EXPECT_TRUE(record->GetFlag() && record->CanRecover());
  EXPECT_EQ(record->GetResult(), PKxCode::kNoProfileOrExtent);
  EXPECT_EQ(record->GetPatientForTreatment(), CounterpartIn<GYxBool>(*copy, patient));
}

TEST_F(Diagnoses, ValuesAreWrittenInTheUnitsThatTheDocumentHasWhenTheyAreShown)
{
  auto const style = part.AddUnfoldStyle(L"Soft steel", 0.4);
  auto const record = InDocument<PKxDiagStyleError>(Code(kThreeArguments), style, part.Settings());
  record->GetArgsHolder().AddStyleArg(style);
  record->GetArgsHolder().AddAngleArg(std::numbers::pi / 2);
  record->GetArgsHolder().AddLengthArg(2.54);
  auto const expected = [](wchar_t const* length) {
    return L"The style Soft steel cannot be used for this bend:\r\n" +
           BLx::LoadBLxMessage(kThreeArguments, L"Soft steel", L"90.00 deg", length);
  };
  EXPECT_EQ(record->GetDescription(), expected(L"25.400 mm"));

  GYxUnitManager::Of(part.Document())->SetUnits(GYxUnit::Symbol::kInch, GYxUnit::Symbol::kDegree);
  EXPECT_EQ(record->GetDescription(), expected(L"1.000 in"));
  auto const copy = DocumentFrom(BytesOf(part.Document()));
  EXPECT_EQ(CounterpartIn<BLxDiagnosis>(*copy, record)->GetDescription(), expected(L"1.000 in"));
}

TEST_F(Diagnoses, TextsAreThoseOfTheLanguageThatTheModuleWasAttachedWith)
{
  auto const record = InDocument<PKxDiagFlangeSelfIntersect>(patient, box, true);
  std::filesystem::path const folder = BLxUtil::GetTempDirEnvVar();
  std::ofstream(folder / "PlektRes.txt") << "E02606AF Das Blech stößt an %1.\n";
  auto const attachAnew = [] {
    DllMain(nullptr, kProcessDetach, nullptr);
    EXPECT_TRUE(DllMain(nullptr, kProcessAttach, nullptr));
  };
  setenv("PLEKT_TEXTS", folder.c_str(), 1);
  attachAnew();
  EXPECT_EQ(record->GetDescription(), L"Das Blech stößt an Flange7.");
  unsetenv("PLEKT_TEXTS");
  attachAnew();
  EXPECT_THAT(record->GetDescription(), StartsWith(L"Flange7 cannot be built"));
}

TEST_F(Diagnoses, ArgumentsKeepTheirPlacesWhateverTheOwnerIs)
{
  PKxResultArgsHolder arguments;
  arguments.AddNumberArg(1.5);
  arguments.AddStyleArg(patient);
  arguments.AddMessageArg(PKxStyleCodes::kDefaultUnfoldStyleName);
  arguments.AddParameterValueArg(0.254);
  arguments.AddLengthArg(0.1);
  EXPECT_THAT(arguments.FormatArguments(patient),
              ElementsAre(L"1.500000", L"", L"Default K-factor", L"0.10 in", L"1.000 mm"));
  EXPECT_THAT(arguments.FormatArguments({}),
              ElementsAre(L"1.500000", L"", L"Default K-factor", L"0.254000", L"0.100000"));
  EXPECT_THAT(arguments.FormatMessage({}, kThreeArguments), HasSubstr(L"1.500000"));

  arguments.AddNumberArg(1e100);
  EXPECT_EQ(arguments.FormatArguments({}).back().size(), 108u);
  EXPECT_EQ(arguments.FormatMessage({}, kThreeArguments), BLx::LoadBLxMessage(kThreeArguments));
}

TEST_F(Diagnoses, AnArgumentOfUnknownKindFailsTheLoad)
{
  OzeStream writer;
  writer.Write(std::uint32_t{7});
  writer.Write(1.0);
  PKxResultArg argument;
  EXPECT_THROW(OzeStream(writer.Bytes()).Read(argument), OzeStreamError);
}

TEST_F(Diagnoses, AnOldUnfolderRecordHasItsCurvesButNoArguments)
{
  auto const record =
      InDocument<PKxUnfolderDiagnosis>(Code(kThreeArguments), patient, PKxCurveList(), box, false);
  record->GetArgsHolder().AddNumberArg(1.5);
  auto const copy = DocumentFrom(BytesOf(part.Document(), {{L"PKxUnfolderDiagnosis", 0}}));
  auto const old = CounterpartIn<PKxUnfolderDiagnosis>(*copy, record);
  EXPECT_EQ(old->GetCurves2().size(), 12u);
  EXPECT_EQ(old->GetDescription(), BLx::LoadBLxMessage(kThreeArguments));
  EXPECT_TRUE(old->GetFlag());
}

TEST_F(Diagnoses, AReportReachesMessagesFragmentAndProbeButNotWithoutAContext)
{
  static int probed = 0;
  PKxDiagInvalidEdges::SetProbe([](BLxDiagnosis*, bool) { ++probed; });
  BLxResultMessageParent messages;
  BLxResult const failure = Code(PKxCode::kBodiesDifferInStyle);
  EXPECT_FALSE(PKxDiagnose::Report<PKxDiagInvalidEdges>(nullptr, patient, patient, failure, box));
  EXPECT_FALSE(messages.HasPendingMessages());

  auto const record = PKxDiagnose::Report<PKxDiagInvalidEdges>(&context, patient, patient, failure, box);
  PKxDiagInvalidEdges::SetProbe(nullptr);
  EXPECT_EQ(std::wstring(record->GetName()), L"Different sheet metal rules");
  EXPECT_EQ(messages.PendingMessages().at(0)->GetDiagnosis(), record.Get());
  EXPECT_EQ(part.Fragment()->FindDiagnosis(patient), record.Get());
  EXPECT_EQ(probed, 1);
}

TEST_F(Diagnoses, AResultThatARecordMakesItselfIsStoredWithIt)
{
  auto const isStored = [&](std::uint32_t code) {
    std::vector<std::uint8_t> const bytes = BytesOf(part.Document());
    return !std::ranges::search(bytes, std::bit_cast<std::array<std::uint8_t, 4>>(code)).empty();
  };
  ASSERT_FALSE(isStored(PKxCode::kRunsIntoSheet) || isStored(PKxCode::kLoftNotThickenedError));
  InDocument<PKxDiagFlangeSelfIntersect>(patient, box, false);
  InDocument<PKxDiagLoftedFlangeThickenFailure>(patient, true, box, box);
  EXPECT_TRUE(isStored(PKxCode::kRunsIntoSheet) && isStored(PKxCode::kLoftNotThickenedError));
}

TEST_F(Diagnoses, FailedInputsAreGroupedOnlyWhenTheyHaveRecords)
{
  auto const feature = part.New<GYxBool>();
  EXPECT_FALSE(PKxDiagnose::ReportFailedInputs(&context, feature, {patient}));

  auto const cause = PKxDiagnose::Report<PKxDiagFlangeSelfIntersect>(&context, patient, patient, box, true);
  auto const group = PKxDiagnose::ReportFailedInputs(&context, feature, {nullptr, patient, patient});
  EXPECT_THAT(group->Children(), ElementsAre(cause.Get()));
  EXPECT_EQ(group->GetDescription(), cause->GetDescription());

  Oze::Delete(feature);
  EXPECT_FALSE(group);
  EXPECT_TRUE(cause) << "the input is still ill";
}

TEST_F(Diagnoses, AnOverlappingBlankIsAnnouncedOnce)
{
  BLxResultMessageParent messages;
  auto const record = InDocument<PKxDiagFlatComputeFailures>(patient, box);
  OzeCloneCommander commander;
  commander.Add(record);
  commander.CloneObjects();

  EXPECT_EQ(commander.CloneRef(record)->GetCurves().size(), 12u);
  EXPECT_TRUE(commander.CloneRef(record)->RecordMessage().IsOk());
  EXPECT_EQ(record->RecordMessage(), PKxCode::kBlankOverlapsItself);
  EXPECT_TRUE(record->RecordMessage().IsOk());
  EXPECT_EQ(messages.PendingMessages().size(), 1u);
}

}  // namespace
