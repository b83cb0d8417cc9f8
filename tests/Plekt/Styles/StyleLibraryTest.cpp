/*
 * Checks how unfold and rule styles are kept, copied, purged and translated. The fixture fills one
 * rule and the unfold style it holds, then sends them through the XML of the process-wide library,
 * through the binary records of a document in older layouts, or into a second document. What comes
 * out is compared with the originals, or with the values that stand in for fields an old layout
 * lacks. Since the library outlives a test, the styles that a test added are deleted afterwards.
 */
#include <gmock/gmock.h>

#include <random>

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxBendTableSheet.h"
#include "Plekt/Styles/PKxCustomBoundedEquation.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "host/gy/documents/GYxDocumentUtil.h"
#include "host/gy/documents/IFxStylesDocSupport.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeInterface.h"
#include "host/qh/QHxCodes.h"
#include "host/qh/QHxMaterialStyle.h"
#include "host/qh/QHxStylesManager.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using Unfold = PKxSheetMetalUnfoldStyle;
using Rule = PKxSheetMetalRuleStyle;

constexpr char const* kUnfoldStyles = Unfold::m_sSheetMetalUnfoldCollectionName;
constexpr char const* kRules = QHxStylesManager::c_SheetMetalRulesCollection;

// The type picks the collection, so the cast fits what is found there. The name is matched without
// regard to case.
template <class Style>
OzeRef<Style> Named(QHxStylesManager& styles, std::wstring const& name)
{
  return OzeCast<Style>(
      styles.GetStylesCollection(std::is_same_v<Style, Rule> ? kRules : kUnfoldStyles)->GetStyleByName(name));
}

// Changes the first occurrence only. If the piece does not occur, replace throws, so a case that
// no longer fits the XML cannot pass unnoticed.
std::string Replaced(std::string text, std::string const& piece, std::string const& by)
{
  return text.replace(text.find(piece), piece.size(), by);
}

// A document with the rule "Steel", which holds the unfold style "Press"; no field has its default.
class StyleLibrary : public testing::Test {
protected:
  StyleLibrary()
  {
    // In inches and not in the part's unit, so a unit lost on the way would show.
    press->SetBendTable({L"/U in", L"/S 0.06", L"/R 0.03 0.06", L"/A 90 0.1 0.11", L"/A 120 0.05 0.055"});
    press->SetKFactorLinear(L"0.41");
    press->SetKFactorBackup(L"0.42");
    press->SetSplineFactor(L"0.43");
    press->SetIsOuterAngle(true);
    press->SetCustomEquations({OzeNew<PKxCustomBoundedEquation>(part, L"0 deg≤β<90 deg", L"μ * π")});
    press->SetCustomEquationType(Unfold::kBendDeduction);
    press->SetIsCustomEqnOuterAngle(false);
    press->SetUnfoldRuleType(Unfold::kCustomEquation);
    // Made in the constructor's body, not as an initializer, because press must be filled first.
    // The material is the first one of the library, not one of the document.
    steel = Rule::CreateStyle(document->GetMainSegment(), L"Steel", L"1 mm", L"2 mm", L"3 mm", L"4 mm",
                              Rule::BendReliefType::kRound, Rule::BendTransitionType::kArc, L"5 mm",
                              Rule::TwoBendIntersectionType::kArcWeld, L"6 mm",
                              Rule::ThreeBendIntersectionType::kFullRound, L"7 mm", IFxPunchFactory::kSketch,
                              press, Library().GetStylesCollection("Material")->Styles().at(0), L"8 mm",
                              L"9 mm", Rule::BendAngleRep{2}, 0);
    // Makes the rule one of the document's styles, which is what WriteXml and SaveToBytes below
    // rely on.
    Styles(*document).Adopt(steel);
  }

  ~StyleLibrary() override { DeleteAddedStyles(); }

  // The library is that of the process; its first style of a kind is the default one, but for the rules.
  static void DeleteAddedStyles()
  {
    // Rules come first, because they hold styles of the other two kinds.
    for (char const* kind : {kRules, kUnfoldStyles, QHxStylesManager::c_MaterialCollection}) {
      // A copy of the list, as deleting styles while walking the collection's own list could upset
      // the walk.
      std::vector<OzeRef<JZxStyle>> const styles = Library().GetStylesCollection(kind)->Styles();
      std::for_each(styles.begin() + (kind == kRules ? 0 : 1), styles.end(), Oze::Delete);
    }
  }

  static QHxGlobalStylesManager& Library() { return *QHxGlobalStylesManager::GetInstance(); }
  static QHxLocalStylesManager& Styles(OzeDatabase& of) { return *QHxLocalStylesManager::Of(of); }

  // Saves and loads through memory. The argument gives the layout in which records of a class are
  // written; without it the current one is used.
  std::unique_ptr<OzeDatabase> Reloaded(OzeDatabase::Versions const& older = {}) const
  {
    std::vector<std::uint8_t> bytes;
    BLxResult result = document->SaveToBytes(bytes, older);
    auto loaded = OzeDatabase::LoadFromBytes(bytes, result);
    EXPECT_TRUE(result.IsOk()) << result;
    return loaded;
  }

  // The document must come before part and press, which are made from it, and so it is also
  // destroyed after them.
  std::unique_ptr<OzeDatabase> document = GYxDocumentUtil::NewPartDocument(L"Part");
  OzeRef<GYxPart> part = GYxDocumentUtil::PartOf(*document);
  OzeRef<Unfold> press = Unfold::CreateStyle(document->GetMainSegment(), L"Press", 0);
  OzeRef<Rule> steel;
};

TEST_F(StyleLibrary, TakesStylesThroughXml)
{
  BLxResult const result = Library().ReadXml(Styles(*document).WriteXml());
  ASSERT_TRUE(result.IsOk()) << result;
  OzeRef<Rule> const rule = Named<Rule>(Library(), L"STEEL");
  ASSERT_TRUE(rule);
  EXPECT_TRUE(*rule == *steel);
  EXPECT_FALSE(rule->IsCached());
  // The rule must hold the library's own copy of the unfold style, not the one in the document.
  ASSERT_EQ(rule->GetSheetMetalUnfoldStyle(), Named<Unfold>(Library(), L"Press"));
  EXPECT_TRUE(*rule->GetSheetMetalUnfoldStyle() == *press);
  EXPECT_EQ(rule->GetMaterialStyle()->GetStyleName(), QHxMaterialStyle::DefaultName());

  steel->SetGapSize(L"1 mm");
  ASSERT_TRUE(Library().ReadXml(Styles(*document).WriteXml()).IsOk());
  // The reference taken before the second read shows the new value, so the known style is changed
  // in place and those who hold it keep it.
  EXPECT_EQ(rule->GetGapSize(), L"1 mm") << "a style of a known name takes its place";
}

TEST_F(StyleLibrary, StaysAsItWasAfterDamagedXml)
{
  // The library now has a K-factor of 0.41, while the XML damaged below says 0.2. If a refused
  // read took over even part of it, the last check of the loop would show 0.2.
  ASSERT_TRUE(Library().ReadXml(Styles(*document).WriteXml()).IsOk());
  press->SetKFactorLinear(L"0.2");
  std::string const xml = Styles(*document).WriteXml();
  struct Case {
    std::string piece, damaged;
    std::uint32_t code;
  };
  // The damage covers broken nesting, a row with fewer deductions than radii, a decimal comma, a
  // heading count of 0 instead of 2, text for a number, absent attributes, a newer version and an
  // unknown collection.
  for (auto const& [piece, damaged, code] : std::initializer_list<Case>{
           {"</BendTable>", "</Bend>", QHxCodes::kDamagedXml},
           {"0.05 0.055", "0.05", QHxCodes::kDamagedAttribute},
           {"0.05 0.055", "0.05 0,055", QHxCodes::kDamagedAttribute},
           {"RadiusHeadingLength=\"2\"", "RadiusHeadingLength=\"0\"", QHxCodes::kDamagedAttribute},
           {"InputUnit=\"5\"", "InputUnit=\"nine\"", QHxCodes::kDamagedAttribute},
           {"PunchRepStatus=\"2\"", "PunchRepStatus=\"two\"", QHxCodes::kDamagedAttribute},
           {"KFactor=", "KFactxr=", QHxCodes::kMissingAttribute},
           {" IsOuterAngle=\"1\"", "", QHxCodes::kMissingAttribute},
           {" Thickness=\"0.06\"", "", QHxCodes::kMissingAttribute},
           {"BendRadius=", "Radius=", QHxCodes::kMissingAttribute},
           {"EquationType=\"2\"", "EquationType=\"\"", QHxCodes::kDamagedAttribute},
           {"Version=\"4\"", "Version=\"5\"", QHxCodes::kNewerStyle},
           {"\"SheetMetalRules\"", "\"Colours\"", QHxCodes::kUnknownStyleKind},
       }) {
    BLxResult const result = Library().ReadXml(Replaced(xml, piece, damaged));
    // The expected line is one more than the line breaks before the damaged piece. The message is
    // searched for \"ine \" so that both \"Line\" and \"line\" fit.
    auto const line = 1 + std::count(xml.begin(), xml.begin() + xml.find(piece), '\n');
    EXPECT_EQ(result, code) << damaged;
    EXPECT_THAT(result.Text(), HasSubstr(L"ine " + std::to_wstring(line))) << damaged;
    EXPECT_EQ(Named<Unfold>(Library(), L"Press")->GetKFactorLinear(), L"0.41");
  }
}

TEST_F(StyleLibrary, TakesNumbersOfChoicesThatItDoesNotKnow)
{
  // The leading space keeps the search from hitting attributes that merely end in Type, such as
  // the BendTransitionType of 4.
  std::string xml = Replaced(Styles(*document).WriteXml(), " Type=\"4\"", " Type=\"3\"");
  xml = Replaced(xml, "InputUnit=\"5\"", "InputUnit=\"9\"");
  ASSERT_EQ(Library().ReadXml(Replaced(xml, "EquationType=\"2\"", "EquationType=\"7\"")), BLxResult());
  // Unknown numbers are read without complaint, and a unit that is not known converts with a
  // factor of 1.
  EXPECT_EQ(Unfold::GetUnitConversionFactor(Named<Unfold>(Library(), L"Press")->GetInputUnit()), 1);
}

TEST_F(StyleLibrary, MakesUpWhatOldXmlLacks)
{
  // The rule stands before the unfold style that it names, so the link has to be made whichever of
  // them is read first.
  ASSERT_TRUE(Library()
                  .ReadXml(R"(<StyleLibrary>
    <Style Collection="SheetMetalRules" Name="Steel" Version="1" BendRadius="2 mm" ReliefWidth="1 mm"
        ReliefDepth="1 mm" MinimumRemnant="1 mm" TransitionRadius="1 mm" TwoBendIntersectionSize="1 mm"
        ThreeBendIntersectionSize="1 mm" BendReliefType="0" BendTransitionType="0" PunchRepStatus="0"
        TwoBendIntersectionType="0" ThreeBendIntersectionType="0">
      <SubStyle Type="UnfoldStyle" Name="Press"/></Style>
    <Style Collection="SheetMetalUnfold" Name="Press" Version="0" Type="1" KFactor="0.33"/></StyleLibrary>)")
                  .IsOk());
  OzeRef<Rule> const rule = Named<Rule>(Library(), L"Steel");
  // The rule of version 1 has no thickness, gap, angle choice or material, and the unfold style of
  // version 0 no backup or spline factor. The backup takes the value of KFactor, 0.33; the others
  // get fixed values.
  EXPECT_EQ(rule->GetThickness(), L"0.060 in");
  EXPECT_EQ(rule->GetGapSize(), L"#Thickness#");
  EXPECT_EQ(rule->GetBendAngleRepType(), 1);
  EXPECT_EQ(rule->GetMaterialStyle()->GetStyleName(), QHxMaterialStyle::DefaultName());
  EXPECT_EQ(rule->GetSheetMetalUnfoldStyle()->GetKFactorBackup(), L"0.33");
  EXPECT_EQ(rule->GetSheetMetalUnfoldStyle()->GetSplineFactor(), L"0.500 ul");
}

TEST_F(StyleLibrary, GivesAnotherDocumentCopiesOfItsOwn)
{
  auto const other = GYxDocumentUtil::NewPartDocument(L"Other");
  // Adopting the rule also brings its unfold style along, as a copy in the other document.
  // Adopting it again gives the first copy and makes no second one.
  OzeRef<Rule> const copy = OzeCast<Rule>(Styles(*other).Adopt(steel));
  EXPECT_TRUE(*copy == *steel);
  EXPECT_EQ(copy->GetSheetMetalUnfoldStyle(), Named<Unfold>(Styles(*other), L"Press"));
  EXPECT_EQ(Styles(*other).Adopt(steel), copy);

  OzeCloneCommander commander;
  // The segments must be mapped and the objects added before CloneObjects runs; only then can
  // CloneOf answer.
  commander.MapSegment(document->GetMainSegment(), other->GetMainSegment());
  commander.Add(steel);
  commander.Add(press);
  commander.CloneObjects();
  OzeRef<Unfold> clone;
  ASSERT_TRUE(commander.CloneOf(press, clone));
  EXPECT_TRUE(*clone == *press);

  // With the source gone, a copy that still shared its sheets or equations would fail below.
  document.reset();
  EXPECT_EQ(copy->GetSheetMetalUnfoldStyle()->GetBendTableSheets().at(0)->GetThickness(), 0.06);
  EXPECT_EQ(clone->GetCustomEquations().at(0)->GetEquation(), L"μ * π");
}

TEST_F(StyleLibrary, PurgesOnlyWhatNobodyUsesAlsoAfterLoadingOldRecords)
{
  // As the default the rule counts as used, and through it press and the material are used too.
  // Only \"Unused\" is left for the first purge.
  Styles(*document).GetStylesCollection(kRules)->SetDefaultStyle(steel);
  Styles(*document).Adopt(Unfold::CreateStyle(document->GetMainSegment(), L"Unused", 0));
  EXPECT_EQ(Styles(*document).GetStylesCollection(kUnfoldStyles)->DeleteStyle(press), QHxCodes::kStyleInUse);

  for (std::uint16_t version : {2, 3, 4}) {
    auto const loaded = Reloaded({{L"PKxSheetMetalRuleStyle", version}});
    EXPECT_EQ(Styles(*loaded).PurgeUnused(), 1u) << version;
    EXPECT_TRUE(Named<Unfold>(Styles(*loaded), L"Press"));
    Styles(*loaded).GetStylesCollection(kRules)->SetDefaultStyle({});
    // Deleting the rule frees its unfold style and its material, and the same call must find them
    // as well.
    EXPECT_EQ(Styles(*loaded).PurgeUnused(), 3u) << "the rule, and then the two that it held";
  }
}

TEST_F(StyleLibrary, UnfoldStyleIsReadInEveryLayout)
{
  // A temporary name must not be stored: it is expected to be empty after loading in all four
  // layouts.
  press->SetTempFilename(L"scratch");
  for (std::uint16_t version : {0, 1, 2, 3}) {
    auto const loaded = Reloaded({{L"PKxSheetMetalUnfoldStyle", version}});
    OzeRef<Unfold> const style = Named<Unfold>(Styles(*loaded), L"Press");
    EXPECT_EQ(*style == *press, version == 3);
    EXPECT_TRUE(*style->GetBendTableSheets().at(0) == *press->GetBendTableSheets().at(0));
    EXPECT_EQ(style->GetKFactorBackup(), version >= 1 ? L"0.42" : L"0.41");
    ASSERT_EQ(style->GetCustomEquations().size(), 1u);
    EXPECT_EQ(style->GetCustomEquations()[0]->GetBoundText(),
              version >= 2 ? L"0 deg≤β<90 deg" : L"0 deg<β≤180 deg");
    EXPECT_EQ(style->GetCustomEquationType(), version >= 2 ? Unfold::kBendDeduction : Unfold::kBendAllowance);
    EXPECT_EQ(style->GetIsCustomEqnOuterAngle(), version < 2);
    EXPECT_EQ(style->GetSplineFactor(), version >= 3 ? L"0.43" : L"0.500 ul");
    EXPECT_EQ(style->GetTempFilename(), L"");
  }
}

TEST_F(StyleLibrary, RuleStyleIsReadInEveryLayout)
{
  for (std::uint16_t version : {0, 1, 2, 3, 4}) {
    auto const loaded = Reloaded({{L"PKxSheetMetalRuleStyle", version}});
    OzeRef<Rule> const rule = Named<Rule>(Styles(*loaded), L"Steel");
    // Layouts 3 and 4 both hold all fields of this rule. Layout 1 added the transition radius, 2
    // the thickness and the material, and 3 the gap. An absent radius or gap becomes a reference
    // to another rule between # signs, not a number.
    EXPECT_EQ(*rule == *steel, version >= 3);
    EXPECT_EQ(rule->GetThreeBendIntersectionSize(), L"7 mm");
    EXPECT_EQ(rule->GetSheetMetalUnfoldStyle()->GetStyleName(), L"Press");
    EXPECT_EQ(rule->GetTransitionRadius(), version >= 1 ? L"5 mm" : L"#BendRadius#");
    EXPECT_EQ(rule->GetThickness(), version >= 2 ? L"8 mm" : L"0.060 in");
    EXPECT_EQ(rule->GetMaterialStyle().HasTarget(), version >= 2);
    EXPECT_EQ(rule->GetGapSize(), version >= 3 ? L"9 mm" : L"#Thickness#");
  }
}

// Reader and writer of a layout are one function, so the order of its fields is pinned here by hand.
TEST_F(StyleLibrary, OldLayoutsHoldTheirFieldsInTheStoredOrder)
{
  // Writes the fields as one run of bytes and looks for that run in the saved document. A field
  // that is moved, added between or given another width breaks the run. The literals must
  // therefore have the field's own type, hence the s and u suffixes.
  auto const isStored = [this](wchar_t const* className, std::uint16_t version, auto const&... fields) {
    OzeStream run;
    (run.Write(fields), ...);
    std::vector<std::uint8_t> bytes;
    document->SaveToBytes(bytes, {{className, version}});
    return !std::ranges::search(bytes, run.Bytes()).empty();
  };
  using namespace std::string_literals;
  // In layout 0 the choices follow the fourth length directly; in layout 4 the transition radius
  // of 5 mm stands between them.
  EXPECT_TRUE(isStored(L"PKxSheetMetalRuleStyle", 0, L"1 mm"s, L"2 mm"s, L"3 mm"s, L"4 mm"s, 3u, 4u, 8u,
                       L"6 mm"s, 3u, L"7 mm"s, 2u, false));
  EXPECT_TRUE(isStored(L"PKxSheetMetalRuleStyle", 4, L"4 mm"s, L"5 mm"s, 3u, 4u, 8u));
  EXPECT_TRUE(isStored(L"PKxSheetMetalRuleStyle", 3, L"8 mm"s, L"9 mm"s, 2u));
  EXPECT_TRUE(isStored(L"PKxSheetMetalUnfoldStyle", 0, 4u, L"0.41"s, 0x30000002u, 1u));
  // Differs from layout 0 only by the backup factor, put in right after the linear one.
  EXPECT_TRUE(isStored(L"PKxSheetMetalUnfoldStyle", 1, 4u, L"0.41"s, L"0.42"s, 0x30000002u, 1u));
  EXPECT_TRUE(
      isStored(L"PKxSheetMetalUnfoldStyle", 2, 5u, 0.0001, 0.0001, 0.0001, true, false, 2u, 0x30000002u, 1u));
  // The bound is stored in pieces: lower limit, upper limit and variable, then 1 for ≤ and 0 for
  // <, and last the formula.
  EXPECT_TRUE(isStored(L"PKxCustomBoundedEquation", 0, L"0 deg"s, L"90 deg"s, L"β"s, 1u, 0u, L"μ * π"s));
}

TEST_F(StyleLibrary, OldRuleWithoutUnfoldStyleGetsTheDefaultOfDocumentOrLibrary)
{
  // Returns the name and not the style, because the loaded document ends with this call. A style
  // that is not cached in the document counts as none.
  auto const unfoldStyleAfterLoad = [this](std::uint16_t version) -> std::wstring {
    auto const loaded = Reloaded({{L"PKxSheetMetalRuleStyle", version}});
    OzeRef<Unfold> const style = Named<Rule>(Styles(*loaded), L"Steel")->GetSheetMetalUnfoldStyle();
    return style && style->IsCached() ? style->GetStyleName() : L"none";
  };
  steel->SetSheetMetalUnfoldStyle({});
  // In layout 4 an absent unfold style is kept as absent. Up to layout 3 it is filled in: first
  // from the document's default and, if there is none, from the library's.
  EXPECT_EQ(unfoldStyleAfterLoad(4), L"none");
  EXPECT_EQ(unfoldStyleAfterLoad(3), L"Default K-factor");
  Styles(*document).GetStylesCollection(kUnfoldStyles)->SetDefaultStyle(press);
  EXPECT_EQ(unfoldStyleAfterLoad(3), L"Press");
}

TEST_F(StyleLibrary, OldRuleGetsAThicknessWhereTheDocumentAsksForIt)
{
  struct Support : OzePerDocument<IFxStylesDocSupport> {
    Support() : OzePerDocument(BLxGuidForIFxStylesDocSupport()) {}
    void StyleWithoutThickness(OzeRef<JZxStyle> style) override { names.push_back(style->GetStyleName()); }
    std::vector<std::wstring> names;
  };
  // The support is registered only while the maker lives, so the load has to happen within its
  // lifetime.
  OzeInterfaceMaker<Support> const maker;
  auto const loaded = Reloaded({{L"PKxSheetMetalRuleStyle", 1}});
  // Layout 1 has no thickness. With a support present the rule gets 0.120 in instead of 0.060 in,
  // and the support is told the name of the style.
  EXPECT_EQ(Named<Rule>(Styles(*loaded), L"Steel")->GetThickness(), L"0.120 in");
  EXPECT_THAT(loaded->GetInterfaceSet()->Find<Support>(BLxGuidForIFxStylesDocSupport())->names,
              ElementsAre(L"Steel"));
}

TEST_F(StyleLibrary, DamagedAtRandomIsRefusedOrCanBeUsed)
{
  // With the bend table in force, the K-factor below is reckoned from the very records that may be
  // damaged.
  press->SetUnfoldRuleType(Unfold::kBendTable);
  std::vector<std::uint8_t> intact;
  ASSERT_TRUE(document->SaveToBytes(intact).IsOk());
  std::string const intactXml = Styles(*document).WriteXml();
  // The fixed seed gives the same sequence in every run, so a failure can be repeated.
  std::mt19937 random(4);
  int refused = 0;
  for (int round = 0; round < 1500; ++round) {
    std::vector<std::uint8_t> bytes = intact;
    // Flips a single bit. The document may then be refused, lack the style, or load with an odd
    // value; in the last case the K-factor must still be a number.
    bytes[random() % bytes.size()] ^= 1 << random() % 8;
    BLxResult result;
    auto const loaded = OzeDatabase::LoadFromBytes(bytes, result);
    refused += !loaded;
    std::uint32_t status = 0;
    if (OzeRef<Unfold> const style = loaded ? Named<Unfold>(Styles(*loaded), L"Press") : nullptr) {
      // 0.1524 cm is the sheet's 0.06 in. The radius of 0.1 cm is 0.039 in, between the columns,
      // and 1.8 radians is about 103 degrees, between the rows of 90 and 120.
      EXPECT_FALSE(
          std::isnan(style->k_factor(0.1, 0.1524, 1.8, {}, GYxUnitManager::Of(*loaded), status, true)));
    }

    std::string xml = intactXml;
    xml[random() % xml.size()] = "<>\" 0x-&"[random() % 8];
    std::string const before = Library().WriteXml();
    // A refused read must leave the library exactly as it was. An accepted one may have changed
    // it, so the added styles are deleted before the next round.
    if (!Library().ReadXml(xml).IsOk()) {
      ASSERT_EQ(Library().WriteXml(), before) << xml;
    }
    DeleteAddedStyles();
  }
  // Guards against a test that proves nothing because the damage went unnoticed throughout.
  EXPECT_GT(refused, 0);
}

TEST_F(StyleLibrary, RuleNamesAndReplacesTheStylesThatItHolds)
{
  std::vector<OzeRef<JZxStyle>> held;
  std::vector<std::wstring> names;
  steel->GetReferencedStyles(&held, &names, L"Steel", JZxStyle::kAllLevels);
  // The name passed in becomes the prefix of the held styles, and the unfold style comes before
  // the material.
  EXPECT_THAT(names, ElementsAre(L"Steel:Press", L"Steel:Generic"));

  steel->ReplaceStyle(press, steel->GetMaterialStyle());
  // A replacement of the wrong kind is ignored and leaves no mark of an edit, so the rule does not
  // count as changed.
  EXPECT_EQ(steel->GetEditMarks(), 0) << "a material is no unfold style";
  OzeRef<Unfold> const other = Unfold::CreateStyle(document->GetMainSegment(), L"Other", 0);
  steel->ReplaceStyle(press, other);
  EXPECT_EQ(steel->GetSheetMetalUnfoldStyle(), other);
  EXPECT_NE(steel->GetEditMarks(), 0);
  // Once the rule lets go of press, nothing else holds it.
  EXPECT_FALSE(press->IsInUse());
}

TEST_F(StyleLibrary, RulesAreTranslatedToTheNamesOfAPartAndBack)
{
  // The settings must exist first, as they bring the parameters whose names are translated.
  auto const settings = OzeNew<PKxUserSettingsAttribute>(part, part, nullptr, GYxUnitManager::Of(*document));
  settings->GetThicknessRef()->SetName(L"t");
  // References between # signs become the names that the parameters have now: Thickness was
  // renamed to t. Without a part the plain rule name is used.
  EXPECT_EQ(Rule::TranslateXMLToString(part, L"#Thickness#*0.5ul + #Thickness# - #BendRadius#", nullptr),
            L"t*0.5ul + t - " + settings->GetBendRadiusRef()->GetName());
  EXPECT_EQ(Rule::TranslateXMLToString(L"#Thickness#", nullptr), L"Thickness");
  // Both the current name and the rule's own name lead to the reference. Names are matched whole,
  // so tab stays although it begins with t. The text is put together again from its parts, which
  // sets spaces and splits 0.5ul.
  EXPECT_EQ(Rule::TranslateStringToXML(part, L"(t+Thickness)*0.5ul+tab", nullptr),
            L"( #Thickness# + #Thickness# ) * 0.5 ul + tab");
  // A text that cannot be taken apart comes back unchanged.
  EXPECT_EQ(Rule::TranslateStringToXML(part, L"t?", nullptr), L"t?");
}

TEST(RuleStyle, MapsItsChoicesToTheOptionsOfAPart)
{
  using namespace PKxSheetMetalRuleStyleUtil;
  // Runs a mapping over the numbers from 0 to last, with last included, so the lists below are
  // read by position: the third entry belongs to choice 2. In each list the last number gets the
  // same option as 0.
  auto const upTo = [](std::uint32_t last, auto map) {
    std::vector<int> options;
    for (std::uint32_t choice = 0; choice <= last; ++choice)
      options.push_back(map(choice));
    return options;
  };
  EXPECT_THAT(upTo(4, [](auto n) { return MapToReliefType(Rule::BendReliefType(n)); }),
              ElementsAre(2, 2, 1, 0, 2));
  EXPECT_THAT(upTo(6, [](auto n) { return MapToTransitionType(Rule::BendTransitionType(n)); }),
              ElementsAre(0, 0, 1, 2, 3, 4, 0));
  EXPECT_THAT(upTo(10, [](auto n) { return MapToReliefType(Rule::TwoBendIntersectionType(n)); }),
              ElementsAre(103, 100, 101, 102, 103, 4, 5, 106, 107, 108, 103));
  EXPECT_THAT(upTo(5, [](auto n) { return MapToReliefType(Rule::ThreeBendIntersectionType(n)); }),
              ElementsAre(301, 300, 301, 302, 303, 301));
  EXPECT_THAT(upTo(5, [](auto n) { return MapToPunchStatus(Rule::PunchStatus(n)); }),
              ElementsAre(0, 1, 2, 3, 4, 0));
}

}  // namespace
