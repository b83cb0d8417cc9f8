// The stored form of the part's settings, in the nineteen layouts that documents may have.

#include "Plekt/FlatPattern/PKxASideConstraint.h"
#include "Plekt/Main/Settings/PKxBendTableState.h"
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"
#include "Plekt/Main/Settings/PKxSettingsPackets.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxText.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/interfaces/IFxOptional.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"

// The 18 is the number of the layout written today; with layout 0 that makes the nineteen. A new
// stored field needs the next number here, a constant in Since, and a version test around it.
OZE_CLASS(PKxUserSettingsAttribute, GYxAttribute, 18, 0xF18, "{60452313-0D7A-11D3-B2EC-0060B0EF6E1D}")

namespace {

// The first version that has something.
namespace Since {
// A record has the thing when its version is at least the number. Layouts 1 and 2 read alike, as
// do 16 and 17, so 2 and 17 have no constant. The numbers stand in saved documents and can't be
// reassigned.
constexpr std::uint16_t kTableRows = 1;
constexpr std::uint16_t kTransitionType = 3;
constexpr std::uint16_t kSeveralUnfoldMethods = 4;
constexpr std::uint16_t kTransitionRadius = 5;
constexpr std::uint16_t kNoSpareNode = 6;
constexpr std::uint16_t kVisibleTransitionRadius = 7;
constexpr std::uint16_t kThreeBendCorners = 8;
constexpr std::uint16_t kStyles = 9;
constexpr std::uint16_t kUnmarkedThicknessColumn = 10;
constexpr std::uint16_t kMaterialStyle = 11;
constexpr std::uint16_t kGapSize = 12;
constexpr std::uint16_t kUnfoldStyleAlwaysSet = 13;
constexpr std::uint16_t kASide = 14;
constexpr std::uint16_t kSeveralFlatPatterns = 15;
constexpr std::uint16_t kSeveralASides = 16;
constexpr std::uint16_t kRuleStyleStates = 18;
}  // namespace Since

// The steps of this class that migrators serve.
namespace Step {
constexpr std::uint32_t kAddTransitionRadius = 4;
constexpr std::uint32_t kShowTransitionRadius = 6;
constexpr std::uint32_t kAddThreeBendCorners = 7;
constexpr std::uint32_t kAddUnfoldStyle = 13;
constexpr std::uint32_t kDiscardSingleFlatPattern = 14;
}  // namespace Step

// The loaded text becomes the key of the single table in the packet's map, for records before
// layout 4.
constexpr std::uint32_t kOldBendTableName = 0x602605AF;

using FlatPacket = PKxUserSettingsAttributeMigrationMultiFlatPacket;
using MethodPacket = PKxUserSettingsAttributeMigrationPacket;

// Reading makes the packet and leaves it for the migrators; writing an old layout takes the one that is
// there, else an empty one.
template <class Packet, class Visit>
void WithPacket(OzeFields const& fields, OzeVMeta* owner, Visit const& visit)
{
  if (fields.Reading())
    return visit(OzeMigrationPacket::Make<Packet>(owner));
  if (Packet* const kept = OzeMigrationPacket::Find<Packet>(owner))
    return visit(*kept);
  // Lives only for this call. An old layout then gets the packet's defaults: the K-factor method,
  // an empty name and empty maps.
  Packet empty(owner);
  visit(empty);
}

// Both field functions call this, each at the place where its layouts have the flat pattern. The
// part itself no longer keeps these references, but they must still be passed over in this order
// to reach the fields behind them.
void SingleFlatPatternFields(OzeFields& fields, OzeVMeta* owner)
{
  WithPacket<FlatPacket>(fields, owner, [&](FlatPacket& packet) {
    fields(packet.flatBody, packet.bendWires, packet.nonProfileWires, packet.bendWireTagMap);
  });
}

// Takes up the place of a reference that some layouts have and the part no longer uses, so that
// the fields after it are read from the right position.
void DroppedReference(OzeFields& fields)
{
  OzeRefBase dropped;
  fields(dropped);
}

// The oldest parts had one K-factor, and one table that counted when it had rows.
void NameTheOneMethod(MethodPacket& packet, OzeRef<GYxReal> const& kFactor)
{
  // Must run after the rows have been read, since they decide the method. With three rows the
  // method is kBendTable and the name is the table's; with none, as in layout 0, it is kKFactor
  // under the K-factor's name. The K-factor goes into its map in both cases.
  std::wstring const kFactorName = BLx::LoadBLxMessage(kKFactorNameId);
  packet.kFactors[kFactorName] = kFactor;
  bool const byTable = !packet.tableRows.empty();
  packet.method = byTable ? MethodPacket::kBendTable : MethodPacket::kKFactor;
  packet.name = byTable ? BLx::LoadBLxMessage(kOldBendTableName) : kFactorName;
}

// Expects rows in the packet, for only then has NameTheOneMethod given it the table's name, which
// is the key used here. If the rows can't be read the user gets a message, and the table is still
// entered, so the name in force keeps its entry.
void MakeTheOneTable(MethodPacket& packet, OzePlace place)
{
  OzeRef<PKxBendTableState> const table = OzeNew<PKxBendTableState>(place);
  if (BLxResult const read = table->SetBendTable(packet.tableRows); !read.IsOk())
    BLx::PostMessage(read);
  table->SetBendTableFileName(packet.tableFileName);
  packet.bendTables[packet.name] = table;
}

}  // namespace

// Serves reading and writing alike, so the order of the calls is the stored order. Layouts 0 to 8
// branch off at once; 9 to 18 go on here. Layout 14, for example, has the single flat pattern, the
// gap size and one A-side face, but no rule states.
void PKxUserSettingsAttribute::Fields(OzeFields& fields)
{
  std::uint16_t const version = fields.Version();
  if (version < Since::kStyles)
    return FieldsWithUnfoldMethod(fields);

  fields(m_lengths[PKxLength::kThickness]);
  OldestParameterFields(fields);
  fields(m_bendReliefFileName, m_cornerReliefFileName);
  if (version < Since::kSeveralFlatPatterns)
    SingleFlatPatternFields(fields, this);
  fields(m_constraint, m_transitionType, m_lengths[PKxLength::kTransitionRadius]);
  fields(m_punchRepType, m_threeBendReliefType, m_lengths[PKxLength::kThreeBendRadius]);
  StyleFields(fields);
  if (version >= Since::kGapSize)
    fields(m_lengths[PKxLength::kGapSize], m_bendAngleRepType);
  ASideFields(fields);
  if (version >= Since::kRuleStyleStates)
    fields(m_ruleStates);
  fields.OnlyCloned(m_aSideSinker);
}

// Those that every layout has after the thickness.
void PKxUserSettingsAttribute::OldestParameterFields(OzeFields& fields)
{
  // Any change here would shift the fields in all nineteen layouts, so newer fields belong behind
  // a version test in the callers.
  fields(m_lengths[PKxLength::kBendRadius], m_bendReliefType, m_lengths[PKxLength::kBendReliefWidth],
         m_lengths[PKxLength::kBendReliefDepth], m_cornerReliefType, m_lengths[PKxLength::kCornerReliefSize],
         m_lengths[PKxLength::kSeamGap], m_lengths[PKxLength::kMinimumRemnant], m_miterFlanges);
}

void PKxUserSettingsAttribute::StyleFields(OzeFields& fields)
{
  // Layouts 9 and 10 begin with a reference that is dropped, lack the material flag, and have the
  // thickness flag before the unfold flag. From 11 on the thickness flag comes last.
  if (fields.Version() >= Since::kMaterialStyle) {
    fields(m_ruleStyle, m_unfoldStyle);
    fields(m_useRuleStyleUnfoldStyle, m_useRuleStyleMaterialStyle, m_useRuleStyleThickness);
  } else {
    DroppedReference(fields);
    fields(m_ruleStyle, m_unfoldStyle, m_useRuleStyleThickness, m_useRuleStyleUnfoldStyle);
  }
  fields(m_unfoldStyleState);
}

void PKxUserSettingsAttribute::ASideFields(OzeFields& fields)
{
  // From 16 on the whole list is stored, in 14 and 15 a single face, and in 9 to 13 nothing.
  if (fields.Version() >= Since::kSeveralASides)
    return fields(m_aSideFaces);
  if (fields.Version() < Since::kASide)
    return;
  // Writing a layout with one face takes the first of the list, or null when the list is empty.
  OzeRef<GYxMatchedFace> face = m_aSideFaces.empty() ? nullptr : m_aSideFaces.front();
  fields(face);
  Add_ASide_Face(face);
}

void PKxUserSettingsAttribute::FieldsWithUnfoldMethod(OzeFields& fields)
{
  // Layout 0 has the K-factor and the table's file name but no rows and no transition type. Layout
  // 3 has both of these too. From 4 on the method, its name and the two maps replace the K-factor,
  // file name and rows.
  std::uint16_t const version = fields.Version();
  bool const oneMethod = version < Since::kSeveralUnfoldMethods;
  WithPacket<MethodPacket>(fields, this, [&](MethodPacket& methods) {
    OzeRef<GYxReal> kFactor;
    fields(m_lengths[PKxLength::kThickness]);
    if (oneMethod)
      fields(kFactor);
    OldestParameterFields(fields);
    if (oneMethod)
      fields(methods.tableFileName);
    fields(m_bendReliefFileName, m_cornerReliefFileName);
    if (version < Since::kNoSpareNode)
      DroppedReference(fields);
    SingleFlatPatternFields(fields, this);
    fields(m_constraint);
    if (oneMethod && version >= Since::kTableRows)
      fields(methods.tableRows);
    if (version >= Since::kTransitionType)
      fields(m_transitionType);
    // Stands behind the rows, because it looks at them to choose the method.
    if (oneMethod)
      NameTheOneMethod(methods, kFactor);
    else
      fields(methods.method, methods.name, methods.bendTables, methods.kFactors);
  });
  if (version >= Since::kTransitionRadius)
    fields(m_lengths[PKxLength::kTransitionRadius]);
  if (version >= Since::kThreeBendCorners)
    fields(m_punchRepType, m_threeBendReliefType, m_lengths[PKxLength::kThreeBendRadius]);
}

BLxResult PKxUserSettingsAttribute::PostRestore(OzeMetaContext&)
{
  // Null entries of the stored list go first, before the listeners are set up. Listening isn't
  // stored, so it has to start anew after each restore.
  std::erase(m_ruleStates, nullptr);
  ListenToStyles();
  RecordRuleStyleName();
  return {};
}

BLxResult PKxUserSettingsAttribute::PostRestoreMigrate(OzeMetaContext& context)
{
  // The order matters: this clears the flag for the rule style's unfold style in records before
  // layout 9, and EnrolForMigrators tests that flag to decide whether an unfold style must be
  // added.
  MigrateParameters(context.GetMT()->GetVersion());
  EnrolForMigrators(context.GetMT());
  return PostRestore(context);
}

void PKxUserSettingsAttribute::MigrateParameters(std::uint16_t version)
{
  // Before layout 3, kRound becomes kCornerRound and any other choice becomes kCornerTrimToBend.
  // Those records have no transition type, so one is made with kNone, in the fragment of the
  // corner relief type.
  if (version < Since::kTransitionType && m_cornerReliefType) {
    // Corners had the choices of bends then.
    bool const round = GetCornerReliefType() == PKxReliefType::kRound;
    SetCornerReliefType(round ? PKxReliefType::kCornerRound : PKxReliefType::kCornerTrimToBend);
    m_transitionType =
        OzeNew<PKxBendTransitionType>(this, m_cornerReliefType->GetFragment(), PKxBendTransitionType::kNone);
  }

  // Found for layouts 0 to 8, whose reading makes the packet.
  if (auto* const methods = OzeMigrationPacket::Find<MethodPacket>(this)) {
    if (!methods->tableRows.empty())
      MakeTheOneTable(*methods, this);
    // There is no rule style to take it from: a migrator makes an unfold style of the old method.
    m_useRuleStyleUnfoldStyle = false;
  }

  // Only layout 9 passes both version tests. This must come before the next step, which clears the
  // thickness flag tested here.
  if (version >= Since::kStyles && version < Since::kUnmarkedThicknessColumn && m_useRuleStyleThickness) {
    auto* const table = Oze::InterfaceSet(this)->Find<IFxDesel>(BLxGuidForIFxDesel());
    if (OzeRef<GYxReal> const column =
            table && table->IsTableDriven() ? table->GetThicknessColumn() : nullptr)
      column->UnsetFlag(GYxFlag::kSheetMetal);
  }
  // Overrides even a thickness flag that layout 9 or 10 has stored as true.
  if (version < Since::kMaterialStyle) {
    m_useRuleStyleThickness = false;
    m_useRuleStyleMaterialStyle = false;
  }
}

void PKxUserSettingsAttribute::EnrolForMigrators(OzeMetaType const* stored)
{
  std::uint16_t const version = stored->GetVersion();
  auto const enrolFor = [&](std::uint32_t step) {
    Oze::SegmentMigrationContextOzeRef(GetSegment(), stored, step)->Add(this);
  };
  // A record without the radius gets the step that adds it; layouts 5 and 6 have one and need only
  // the step that shows it. A record of layout 6 is thus enrolled for showing the radius,
  // three-bend corners, the gap size and discarding the flat pattern.
  if (version < Since::kTransitionRadius)
    enrolFor(Step::kAddTransitionRadius);
  else if (version < Since::kVisibleTransitionRadius)
    enrolFor(Step::kShowTransitionRadius);
  if (version < Since::kThreeBendCorners)
    enrolFor(Step::kAddThreeBendCorners);
  if (version < Since::kGapSize)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), OzeSegmentMigrator::Get(L"PKxSettingsGapSizeMigrator"))
        ->Add(this);
  // A part that follows its rule style, or whose unfold style can still be reached, needs none
  // added.
  if (version < Since::kUnfoldStyleAlwaysSet && !m_useRuleStyleUnfoldStyle && !m_unfoldStyle.HasTarget())
    enrolFor(Step::kAddUnfoldStyle);
  if (version < Since::kSeveralFlatPatterns)
    enrolFor(Step::kDiscardSingleFlatPattern);
}

BLxResult PKxUserSettingsAttribute::PostClone(PKxUserSettingsAttribute& clone, OzeCloneCommander&) const
{
  clone.m_borrowed = GetParameters();  // those that were not cloned along
  clone.m_borrowed.insert(m_constraint);
  // Fields carries no listening over, so the clone must start its own.
  clone.ListenToStyles();
  return {};
}
