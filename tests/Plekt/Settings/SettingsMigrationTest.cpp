// Old documents. The settings are written here by a class of the test's own, field by field from a table of
// the layouts, and renamed in the saved bytes: so the reader is not checked against itself.

#include "Plekt/Main/Settings/PKxBendTableState.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/gy/units/GYxExternalParams.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeInterface.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "tests/Plekt/Fixtures/SettingsFixture.h"
#include "tests/tjx/Solids.h"

namespace {

// One word a field or group of fields; see OldUserSettingsAttribute::Save.
std::string LayoutOf(int version)
{
  std::string const oldest = "thickness kFactor nine tableFile files dropped flat constraint";
  std::string const start = "thickness nine files ";
  std::string const three = " transition transitionRadius threeBends ";
  std::string const withMaterial = three + "styles useUnfold useMaterial useThickness unfoldState";
  std::map<int, std::string> const since{
      {0, oldest},
      {1, oldest + " rows"},
      {3, oldest + " rows transition"},
      {4, start + "dropped flat constraint transition methods"},
      {5, start + "dropped flat constraint transition methods transitionRadius"},
      {6, start + "flat constraint transition methods transitionRadius"},
      {8, start + "flat constraint transition methods transitionRadius threeBends"},
      {9, start + "flat constraint" + three + "dropped styles useThickness useUnfold unfoldState"},
      {11, start + "flat constraint" + withMaterial},
      {12, start + "flat constraint" + withMaterial + " gap"},
      {14, start + "flat constraint" + withMaterial + " gap aSide"},
      {15, start + "constraint" + withMaterial + " gap aSide"},
      {16, start + "constraint" + withMaterial + " gap aSides"},
      {18, start + "constraint" + withMaterial + " gap aSides ruleStates"},
  };
  return std::prev(since.upper_bound(version))->second;
}

class OldUserSettingsAttribute : public GYxAttribute {
  OZE_PERSISTENT(OldUserSettingsAttribute)
public:
  using GYxAttribute::GYxAttribute;

  std::map<std::string, std::vector<OzeRefBase>> references;
  std::vector<std::wstring> tableRows;  // with rows the table is the unfold method

private:
  void Save(OzeStream& stream) const
  {
    std::istringstream layout(LayoutOf(stream.Version()));
    for (std::string word; layout >> word;)
      Write(word, stream);
  }

  void Write(std::string const& word, OzeStream& stream) const
  {
    OzeRefBase const any = references.at("thickness").front();
    auto const write = [&](auto const&... values) { (stream.Write(values), ...); };
    using Named = std::map<std::wstring, OzeRefBase>;
    if (word == "files")
      write(std::wstring(L"bend.rel"), std::wstring(L"corner.rel"));
    else if (word == "tableFile")
      write(std::wstring(L"table.txt"));
    else if (word == "rows")
      write(tableRows);
    else if (word == "flat")
      write(references.at("flatBody").front(), OzeRefBase(), OzeRefBase(),
            std::map<std::uint16_t, OzeRefBase>{{7, {}}});
    else if (word == "methods")
      write(std::int32_t{!tableRows.empty()}, std::wstring(L"Press"),
            Named{{L"Press", references.at("table").front()}},
            Named{{L"Other", any}, {L"Press", references.at("kFactor").front()}});
    else if (word.starts_with("use"))
      write(word != "useUnfold");
    else if (word == "aSides")
      write(references.at("aSide"));
    else if (word == "ruleStates")
      write(std::vector<OzeRefBase>());
    else
      std::ranges::for_each(references.at(word), write);
  }
};
OZE_CLASS(OldUserSettingsAttribute, GYxAttribute, 18, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0002001}")

class SettingsMigration : public SettingsFixture {
protected:
  template <class Option>
  OzeRef<Option> Make(int value) const
  {
    return OzeNew<Option>(m_part, m_fragment, static_cast<typename Option::Value>(value));
  }

  // Its lengths are 1 to 10 mm in the order of PKxLength, as far as it has them.
  void LoadOldPart(std::uint16_t version, std::vector<std::wstring> const& tableRows = {})
  {
    NewBarePart();
    auto const hiddenRadius = Length(L"OldTransition", L"8");
    hiddenRadius->SetInternalParameter(true);
    auto const linked = OzeNew<GYxExternalParamFolder>(m_part, m_part, L"Frame");
    linked->AddParam(Length(L"GapSize", L"99"));
    linked->AddParam(Length(L"Height", L"20"));
    auto const table = OzeNew<PKxBendTableState>(m_part, m_fragment);
    table->SetBendTable(tableRows);
    auto const old = OzeNew<OldUserSettingsAttribute>(m_part, m_part);
    old->tableRows = tableRows;
    old->references = {
        {"thickness", {Length(L"Dicke", L"1")}},
        {"kFactor", {OzeNew<GYxReal>(m_part, m_fragment, L"K", 0.38, GYxUnitComplex())}},
        {"table", {table}},
        {"nine",
         {Length(L"Radius", L"2"), Make<PKxReliefType>(1), Length({}, L"3"), Length({}, L"4"),
          Make<PKxReliefType>(version < 3 ? 0 : 101), Length({}, L"5"), Length({}, L"6"), Length({}, L"7"),
          OzeNew<GYxBool>(m_part, m_fragment, true)}},
        {"dropped", {m_part}},
        {"flatBody", {m_part->GetStoredSolidBody()}},
        {"constraint", {{}}},
        {"transition", {Make<PKxBendTransitionType>(3)}},
        {"transitionRadius", {hiddenRadius}},
        {"threeBends", {Make<PKxPunchRepType>(2), Make<PKxReliefType>(302), Length({}, L"9")}},
        {"styles", {{}, {}}},
        {"unfoldState", {{}}},
        {"gap", {Length({}, L"10"), Make<PKxBendAngleRepType>(1)}},
        {"aSide", {OzeNew<GYxMatchedFace>(m_part, m_fragment)}},
    };
    std::vector<std::uint8_t> bytes =
        Saved({{L"OldUserSettingsAttribute", version}, {L"PKxBendTableState", version > 4}});
    auto const name = std::ranges::search(bytes, std::string("O\0l\0d\0U\0s\0e\0r", 13)).begin();
    ASSERT_NE(name, bytes.end());
    std::ranges::copy(std::string("P\0K\0x", 5), name);
    Load(bytes);
  }

  template <class T>
  OzeRef<T> AfterLoadAs(OzeRef<T> const object, std::uint16_t version)
  {
    std::uint32_t const id = object->GetId();
    Load(Saved({{object->GetMeta()->GetName(), version}}));
    return OzeCast<T>(m_document->GetMainSegment()->GetObject(id));
  }
};

TEST_F(SettingsMigration, EveryLayoutEndsAsCompleteSettings)
{
  for (std::uint16_t v = 0; v <= 18; ++v) {
    SCOPED_TRACE(v);
    LoadOldPart(v);
    ASSERT_TRUE(m_settings);
    EXPECT_THAT(LengthsOf(m_settings), LengthsAre({0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, v < 5 ? 0.2 : 0.8,
                                                   v < 8 ? 0.1 : 0.9, v < 12 ? 0.1 : 1.0}));
    EXPECT_EQ(m_settings->GetBendReliefType(), 1);
    EXPECT_EQ(m_settings->GetCornerReliefType(), v < 3 ? 100 : 101);
    EXPECT_EQ(m_settings->GetBendTransitionType(), v < 3 ? 0 : 3);
    EXPECT_EQ(m_settings->GetOmbrelCornerReliefType(), v < 8 ? 301 : 302);
    EXPECT_EQ(m_settings->GetDefaultPunchRepType(), v < 8 ? 1 : 2);
    EXPECT_EQ(m_settings->GetDefaultBendRepType(), v < 12 ? 0 : 1);
    EXPECT_TRUE(m_settings->GetMiterFlanges());
    EXPECT_EQ(m_settings->GetCornerReliefFileName(), L"corner.rel");
    EXPECT_EQ(m_settings->GetTransitionRadiusRef()->IsInternalParameter(), v >= 7);
    EXPECT_FALSE(m_settings->UseRuleStyleUnfoldStyle());
    EXPECT_EQ(m_settings->UseRuleStyleThickness(), v >= 11);
    EXPECT_EQ(m_settings->UseRuleStyleMaterialStyle(), v >= 11);
    EXPECT_EQ(m_settings->Get_ASide_Faces().size(), v < 14 ? 0U : 1U);
    EXPECT_EQ(m_settings->GetSheetMetalUnfoldStyle().HasTarget(), v < 13);
  }
}

TEST_F(SettingsMigration, PartFromBeforeUnfoldStylesKeepsItsFlatLengths)
{
  auto const flatLength = [this] {
    Load(Saved());
    double length = 0;
    m_settings->get_flat_distance(0.2, std::numbers::pi / 2, length, 0.1,
                                  m_settings->GetSheetMetalUnfoldStyle());
    return length;
  };
  for (std::uint16_t v = 0; v < 9; ++v) {
    SCOPED_TRACE(v);
    LoadOldPart(v);
    EXPECT_NEAR(flatLength(), 0.238 * std::numbers::pi / 2, 1e-12);
    if (v == 0)
      continue;
    LoadOldPart(v, {L"/U mm", L"/S 1", L"/R 1 2", L"/A 90 1.8 2.1"});
    EXPECT_NEAR(flatLength(), 0.6 - 0.21, 1e-12);
  }
}

TEST_F(SettingsMigration, NewLengthsFollowTheOldOnesAndTakeTheirNamesFromTheUser)
{
  LoadOldPart(4);
  EXPECT_EQ(m_fragment->FindVariable(L"GapSize"), m_settings->GetGapSizeRef());
  auto const users = OzeCast<GYxReal>(m_fragment->FindVariable(L"GapSize1"));
  EXPECT_NEAR(users->GetValue(), 9.9, 1e-12);
  EXPECT_TRUE(users->IsUserParameter() && !users->IsLinkedParameter());
  EXPECT_THAT(m_part->FindAttribute<GYxExternalParamFolder>()->GetParams(),
              testing::ElementsAre(m_fragment->FindVariable(L"Height")));
  EXPECT_EQ(m_fragment->FindDocumentVariable(InfoOf(PKxLength::kGapSize).guid), m_settings->GetGapSizeRef());

  Load(Saved());
  ASSERT_OK(Edit(L"Dicke", L"1.5"));
  ASSERT_OK(Edit(L"Radius", L"2.5"));
  EXPECT_THAT(LengthsOf(m_settings), LengthsAre({0.15, 0.25, 0.3, 0.4, 0.5, 0.6, 0.7, 0.25, 0.15, 0.15}));
}

TEST_F(SettingsMigration, ChildOfAnOldContourFlangeGetsAnOffsetThatFollowsTheThickness)
{
  NewPart();
  auto const child = OzeNew<GYxBrowserCFlangeChildAttribute>(
      m_part, OzeNew<GYxNode>(m_part, m_fragment), OzeNew<GYxBrowserCollector>(m_part, m_fragment), nullptr);
  Oze::SegmentMigrationContextOzeRef(m_part->GetSegment(),
                                     OzeSegmentMigrator::Get(L"GYxBrowserCFlangeChildAttributeMigrator"))
      ->Add(child);
  Oze::RunMigrators(*m_part->GetSegment());
  ASSERT_OK(Edit(L"Thickness", L"3"));
  EXPECT_NEAR(child->GetOffsetDistance()->GetValue(), 0.3, 1e-12);
}

TEST_F(SettingsMigration, OldNumberOfTheStraightReliefIsTranslated)
{
  for (auto const& [version, value] : {std::pair{0, 1}, {1, 1}, {2, 2}}) {
    NewBarePart();
    EXPECT_EQ(AfterLoadAs(Make<PKxReliefType>(2), version)->GetValue(), value);
  }
}

TEST_F(SettingsMigration, DefaultsOfOptionsAreThoseOfToday)
{
  auto const defaultAfterLoad = [this]<class Option>(std::type_identity<Option>, std::uint16_t stored,
                                                     std::uint16_t version) {
    struct Open : GYxEnum {
      using GYxEnum::m_default;
    };
    NewBarePart();
    OzeRef<Option> const option = Make<Option>(0);
    (*option).*& Open::m_default = stored;
    return AfterLoadAs(option, version)->GetDefault();
  };
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxReliefType>(), 3, 0), 304);
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxReliefType>(), 104, 2), 304);
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxCornerTypeEnum>(), 5, 0), 8);
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxCornerTypeEnum>(), 9, 0), 9);
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxBendTransitionType>(), 2, 0), 4);
  EXPECT_EQ(defaultAfterLoad(std::type_identity<PKxBendTransitionType>(), 2, 1), 2);
}

TEST_F(SettingsMigration, ThicknessColumnOfATableDrivenPartLosesItsMarkInOneLayout)
{
  struct Table : OzePerDocument<IFxDesel> {
    Table() : OzePerDocument(BLxGuidForIFxDesel()) {}
    bool IsTableDriven() override { return true; }
    OzeRef<GYxReal> GetThicknessColumn() override
    {
      return PKxUtil::GetMetalBendSettings(GYxDocumentUtil::PartOf(*GetDatabase()))->GetThicknessRef();
    }
  };
  OzeInterfaceMaker<Table> const maker;
  for (std::uint16_t const version : {9, 10}) {
    NewPart();
    auto const loaded = AfterLoadAs(m_settings, version);
    EXPECT_EQ((loaded->GetThicknessRef()->Flags() & GYxFlag::kSheetMetal) == 0, version == 9);
  }
}

TEST_F(SettingsMigration, OldUnfoldStyleStateIsItsOwnOnlyWithAStyle)
{
  using State = PKxUnfoldStyleState;
  struct Case {
    std::uint16_t version;
    bool withStyle;
    State::EUnfoldStyleOverrideType kind;
  };
  for (auto const& [version, withStyle, kind] :
       {Case{2, true, State::kBodyRuleStyle}, Case{1, true, State::kOwnStyle},
        Case{1, false, State::kPartStyle}, Case{0, true, State::kPartStyle}}) {
    NewPart();
    OzeRef<PKxSheetMetalUnfoldStyle> const style =
        withStyle ? PKxSheetMetalUnfoldStyle::CreateStyle(m_part->GetSegment(), L"Own", 0) : nullptr;
    auto const loaded = AfterLoadAs(OzeNew<State>(m_part, m_fragment, State::kBodyRuleStyle, style), version);
    EXPECT_EQ(loaded->GetUnfoldStyleOverrideType(), kind);
    EXPECT_EQ(loaded->GetUnfoldStyle().HasTarget(), withStyle && version > 0);
  }
}

TEST_F(SettingsMigration, OldUnfoldStyleConstraintHasNoBodyAndTheOldestNothing)
{
  for (std::uint16_t const version : {0, 1, 2}) {
    NewPart();
    auto const loaded =
        AfterLoadAs(OzeNew<PKxUnfoldStyleConstraint>(m_part, m_fragment, m_settings->GetUnfoldStyleState(),
                                                     m_part->GetStoredSolidBody(), nullptr),
                    version);
    GYxNodeSet inputs;
    loaded->GetDependencies(&inputs);
    EXPECT_EQ(inputs.size(), version);
  }
}

}  // namespace
