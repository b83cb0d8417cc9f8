#pragma once

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "Plekt/Styles/PKxStyleListener.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"
#include "host/qh/QHxStyleRef.h"

class GYxMatchedFace;
class GYxPart;
class GYxUnitManager;
class PKxASideSinkerConstraint;
class PKxSettingsConstraint;
class PKxSheetMetalRuleStyle;
class PKxSheetMetalRuleStyleState;
class PKxSheetMetalUnfoldStyle;
class PKxUnfoldStyleState;
class TJxBODY;

// The one source of a part's sheet-metal parameters and styles. It hangs on the part, and everybody finds it
// by PKxUtil::GetMetalBendSettings.
//
// The parameters are ordinary nodes of the part's fragment, with expressions and units; lengths are read in
// centimetres. The getters of values need the node to exist, which it does once a document is migrated.
class PKxUserSettingsAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxUserSettingsAttribute)
public:
  // Creates all parameters: a sheet of 0.5 mm, or of 0.12 in where lengths are inches, with the other lengths
  // following its thickness. An empty fragment stands for the part's own.
  PKxUserSettingsAttribute(OzeRef<GYxPart> const&, OzeRef<GYxFragment> const&, OzeRef<GYxUnitManager> const&);
  explicit PKxUserSettingsAttribute(OzeStream const*);
  // A copy hangs on nothing and refers to the same nodes, but does not delete them.
  PKxUserSettingsAttribute(PKxUserSettingsAttribute const&);
  // Takes over values and styles. Gap size, punch and bend-angle representation are shared from then on; the
  // radius of three-bend corners and the use of the rule style's thickness stay as they are.
  PKxUserSettingsAttribute& operator=(PKxUserSettingsAttribute const&);
  // Deletes the parameters that it made or was loaded with.
  ~PKxUserSettingsAttribute() override;

  OzeRef<GYxPart> GetPart() const;
  OzeRef<GYxFragment> GetFragment() const;
  OzeRef<GYxUnitManager> GetUnitManager() const;
  OzeRef<PKxSettingsConstraint> GetSettingsConstraint() const { return m_constraint; }
  // All that features may read: the lengths, the options and the unfold style state.
  GYxNodeSet GetParameters() const;

  // ---- Lengths

  OzeRef<GYxReal> GetLengthRef(PKxLength length) const { return m_lengths[length]; }
  OzeRef<GYxReal> GetThicknessRef() const { return GetLengthRef(PKxLength::kThickness); }
  OzeRef<GYxReal> GetBendRadiusRef() const { return GetLengthRef(PKxLength::kBendRadius); }
  OzeRef<GYxReal> GetBendReliefWidthRef() const { return GetLengthRef(PKxLength::kBendReliefWidth); }
  OzeRef<GYxReal> GetBendReliefDepthRef() const { return GetLengthRef(PKxLength::kBendReliefDepth); }
  OzeRef<GYxReal> GetCornerReliefRef() const { return GetLengthRef(PKxLength::kCornerReliefSize); }
  OzeRef<GYxReal> GetSeamGapRef() const { return GetLengthRef(PKxLength::kSeamGap); }
  OzeRef<GYxReal> GetMinimumRemnantRef() const { return GetLengthRef(PKxLength::kMinimumRemnant); }
  OzeRef<GYxReal> GetTransitionRadiusRef() const { return GetLengthRef(PKxLength::kTransitionRadius); }
  OzeRef<GYxReal> GetOmbrelCornerRadiusRef() const { return GetLengthRef(PKxLength::kThreeBendRadius); }
  OzeRef<GYxReal> GetGapSizeRef() const { return GetLengthRef(PKxLength::kGapSize); }

  double GetThickness() const { return GetThicknessRef()->GetValue(); }
  double GetBendRadius() const { return GetBendRadiusRef()->GetValue(); }
  double GetBendReliefWidth() const { return GetBendReliefWidthRef()->GetValue(); }
  double GetBendReliefDepth() const { return GetBendReliefDepthRef()->GetValue(); }
  double GetCornerRelief() const { return GetCornerReliefRef()->GetValue(); }
  double GetSeamGap() const { return GetSeamGapRef()->GetValue(); }
  double GetMinimumRemnant() const { return GetMinimumRemnantRef()->GetValue(); }
  double GetTransitionRadius() const { return GetTransitionRadiusRef()->GetValue(); }
  double GetOmbrelCornerRadius() const { return GetOmbrelCornerRadiusRef()->GetValue(); }
  double GetGapSize() const { return GetGapSizeRef()->GetValue(); }

  void SetTransitionRadius(double value) { GetTransitionRadiusRef()->SetValue(value); }
  void SetGapSize(double value) { GetGapSizeRef()->SetValue(value); }
  void SetLengthRef(PKxLength length, OzeRef<GYxReal> const& real) { m_lengths[length] = real; }
  void SetGapSizeRef(OzeRef<GYxReal> const& real) { SetLengthRef(PKxLength::kGapSize, real); }
  void SetTransitionRadiusRef(OzeRef<GYxReal> const& real)
  {
    SetLengthRef(PKxLength::kTransitionRadius, real);
  }
  void SetOmbrelCornerRadiusRef(OzeRef<GYxReal> const& real)
  {
    SetLengthRef(PKxLength::kThreeBendRadius, real);
  }
  // Makes the parameter of a length that is missing, and enters it as the document variable. The name must be
  // free and the expression valid, else it stays missing.
  void CreateLength(PKxLength, OzeRef<GYxFragment> const&, GYxUnitContext const&, std::wstring const& name,
                    std::wstring const& expression);

  // ---- Options ("Ombrel" is the method for corners where three bends meet)

  OzeRef<PKxReliefType> GetBendReliefTypeRef() const { return m_bendReliefType; }
  PKxReliefType::Value GetBendReliefType() const { return m_bendReliefType->GetValue(); }
  void SetBendReliefType(PKxReliefType::Value value) { m_bendReliefType->SetValue(value); }

  OzeRef<PKxReliefType> GetCornerReliefTypeRef() const { return m_cornerReliefType; }
  PKxReliefType::Value GetCornerReliefType() const { return m_cornerReliefType->GetValue(); }
  void SetCornerReliefType(PKxReliefType::Value value) { m_cornerReliefType->SetValue(value); }

  OzeRef<PKxReliefType> GetOmbrelCornerReliefTypeRef() const { return m_threeBendReliefType; }
  PKxReliefType::Value GetOmbrelCornerReliefType() const { return m_threeBendReliefType->GetValue(); }
  void SetOmbrelCornerReliefType(PKxReliefType::Value value) { m_threeBendReliefType->SetValue(value); }
  void SetOmbrelCornerReliefTypeRef(OzeRef<PKxReliefType> const& node) { m_threeBendReliefType = node; }

  OzeRef<PKxBendTransitionType> GetBendTransitionTypeRef() const { return m_transitionType; }
  PKxBendTransitionType::Value GetBendTransitionType() const { return m_transitionType->GetValue(); }
  void SetBendTransitionType(PKxBendTransitionType::Value value) { m_transitionType->SetValue(value); }

  OzeRef<PKxPunchRepType> GetDefaultPunchRepTypeRef() const { return m_punchRepType; }
  PKxPunchRepType::Value GetDefaultPunchRepType() const { return m_punchRepType->GetValue(); }
  void SetDefaultPunchRepType(PKxPunchRepType::Value value) { m_punchRepType->SetValue(value); }
  void SetDefaultPunchRepTypeRef(OzeRef<PKxPunchRepType> const& node) { m_punchRepType = node; }

  OzeRef<PKxBendAngleRepType> GetDefaultBendRepTypeRef() const { return m_bendAngleRepType; }
  PKxBendAngleRepType::Value GetDefaultBendRepType() const { return m_bendAngleRepType->GetValue(); }
  void SetDefaultBendRepType(PKxBendAngleRepType::Value value) { m_bendAngleRepType->SetValue(value); }
  void SetDefaultBendRepTypeRef(OzeRef<PKxBendAngleRepType> const& node) { m_bendAngleRepType = node; }

  OzeRef<GYxBool> GetMiterFlangesRef() const { return m_miterFlanges; }
  bool GetMiterFlanges() const { return m_miterFlanges->GetValue(); }
  void SetMiterFlanges(bool miter) { m_miterFlanges->SetValue(miter); }

  std::wstring GetBendReliefFileName() const { return m_bendReliefFileName; }
  void SetBendReliefFileName(std::wstring const& name) { m_bendReliefFileName = name; }
  std::wstring GetCornerReliefFileName() const { return m_cornerReliefFileName; }
  void SetCornerReliefFileName(std::wstring const& name) { m_cornerReliefFileName = name; }

  // ---- Styles. The part follows later edits of both; of the rule style it takes only the rules that have
  // changed, so what was set by hand stays.

  OzeRef<PKxSheetMetalRuleStyle> GetSheetMetalRuleStyle() const;
  // Names the style, also in the document's properties. The parameters take its rules by ApplyRuleStyle.
  void SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const&);
  // Gives the parameters the rule style's expressions and options; the thickness only with
  // UseRuleStyleThickness. A parameter whose rule is refused keeps its own; the first refusal is the answer.
  BLxResult ApplyRuleStyle();

  // The one in force: the rule style's with UseRuleStyleUnfoldStyle, else the part's own.
  OzeRef<PKxSheetMetalUnfoldStyle> GetSheetMetalUnfoldStyle() const;
  void SetSheetMetalUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const&);
  // Stands for the unfold style in the graph: it is marked edited whenever the style in force changes.
  OzeRef<PKxUnfoldStyleState> GetUnfoldStyleState();

  bool UseRuleStyleThickness() const { return m_useRuleStyleThickness; }
  void SetUseRuleStyleThickness(bool use) { m_useRuleStyleThickness = use; }
  bool UseRuleStyleUnfoldStyle() const { return m_useRuleStyleUnfoldStyle; }
  void SetUseRuleStyleUnfoldStyle(bool);
  bool UseRuleStyleMaterialStyle() const { return m_useRuleStyleMaterialStyle; }
  void SetUseRuleStyleMaterialStyle(bool use) { m_useRuleStyleMaterialStyle = use; }

  // The states of the part's bodies. They enter and leave by themselves.
  std::vector<OzeRef<PKxSheetMetalRuleStyleState>> const& GetRuleStyleStates() const { return m_ruleStates; }
  // None for an empty style.
  std::vector<OzeRef<PKxSheetMetalRuleStyleState>> GetRuleStyleStatesForRule(
      OzeRef<PKxSheetMetalRuleStyle> const&) const;
  void AddRuleStyleState(OzeRef<PKxSheetMetalRuleStyleState> const&);
  void RemoveRuleStyleState(OzeRef<PKxSheetMetalRuleStyleState> const&);

  // ---- The flat pattern

  // The faces that lie up in the flat pattern, one for each body.
  std::vector<OzeRef<GYxMatchedFace>> Get_ASide_Faces() const { return m_aSideFaces; }
  OzeRef<GYxMatchedFace> Get_ASide_Face(TJxBODY const&) const;
  void Add_ASide_Face(OzeRef<GYxMatchedFace> const&);
  void RemoveASide(OzeRef<GYxMatchedFace> const&);
  // Not stored: after a load it is looked for in the graph.
  OzeRef<PKxASideSinkerConstraint> GetASideSinker() const;
  void SetASideSinker(OzeRef<PKxASideSinkerConstraint> const& sinker) { m_aSideSinker = sinker; }

  // The length that a bend of this inside radius and angle takes in the blank; -1 where there is none.
  BLxResult get_flat_distance(double radius, double angle, double& flatLength, double thickness,
                              OzeRef<PKxSheetMetalUnfoldStyle> const&);
  // The same without rounding radius and angle, which moves it by up to 3e-5 cm: what unfolding will make of
  // the bend. For geometry that must meet the blank.
  BLxResult GetUnfoldedLength(double radius, double angle, double& flatLength, double thickness,
                              OzeRef<PKxSheetMetalUnfoldStyle> const&);
  // Writes the bend table of the unfold style in force, in centimetres. False without such a style.
  bool WriteDefaultBendTableFile(std::wstring const& path) const;
  // False unless the part is a flat pattern.
  bool GetFlatPatternExtents(OzeRef<GYxPart> const& flatPart, double& width, double& height) const;
  // From the properties of the document alone; false until they have been written.
  static bool ReadFlatPatternExtents(OzeRef<GYxPart> const& flatPart, double& width, double& height);

  void Dump_Children(std::uint32_t type, OzeDumpChildren&) const override;

private:
  // What a rule style says, in the part's terms.
  struct Rules {
    OzeRefBase style;
    PKxPerLength<std::wstring> expressions;
    std::optional<PKxReliefType::Value> bendRelief, cornerRelief, threeBendRelief;
    std::optional<PKxBendTransitionType::Value> transition;
    std::optional<PKxPunchRepType::Value> punches;
  };
  Rules PresentRules() const;
  BLxResult ApplyRulesChangedSince(Rules const& before);

  void CreateParameters(OzeRef<GYxFragment> const&, GYxUnitContext const&);
  void CreateOptions(OzeRef<GYxFragment> const&);
  void AssignValues(PKxUserSettingsAttribute const&);
  void AssignPlainFields(PKxUserSettingsAttribute const&);
  void ChangeStyles(std::function<void()> const& change);
  void ListenToStyles();
  void StyleEdited(OzeRef<JZxStyle> const&);
  void RecordRuleStyleName() const;

  // PKxSettingsRecord.cpp
  void Fields(OzeFields&);
  void OldestParameterFields(OzeFields&);
  void FieldsWithUnfoldMethod(OzeFields&);
  void StyleFields(OzeFields&);
  void ASideFields(OzeFields&);
  void MigrateParameters(std::uint16_t version);
  void EnrolForMigrators(OzeMetaType const* stored);
  BLxResult PostRestore(OzeMetaContext&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);
  BLxResult PostClone(PKxUserSettingsAttribute& clone, OzeCloneCommander&) const;

  PKxPerLength<OzeRef<GYxReal>> m_lengths;
  OzeRef<PKxReliefType> m_bendReliefType;
  OzeRef<PKxReliefType> m_cornerReliefType;
  OzeRef<PKxReliefType> m_threeBendReliefType;
  OzeRef<PKxBendTransitionType> m_transitionType;
  OzeRef<PKxPunchRepType> m_punchRepType;
  OzeRef<PKxBendAngleRepType> m_bendAngleRepType;
  OzeRef<GYxBool> m_miterFlanges;
  std::wstring m_bendReliefFileName;
  std::wstring m_cornerReliefFileName;
  OzeRef<PKxSettingsConstraint> m_constraint;
  GYxNodeSet m_borrowed;  // nodes of other settings, which are theirs to delete

  QHxStyleRef<JZxStyle> m_ruleStyle{this};
  QHxStyleRef<JZxStyle> m_unfoldStyle{this};
  Rules m_rulesSeen;  // not stored: a style is saved with the part, as that saw it last
  bool m_useRuleStyleThickness = true;
  bool m_useRuleStyleUnfoldStyle = true;
  bool m_useRuleStyleMaterialStyle = true;
  OzeRef<PKxUnfoldStyleState> m_unfoldStyleState;
  std::vector<OzeRef<PKxSheetMetalRuleStyleState>> m_ruleStates;

  std::vector<OzeRef<GYxMatchedFace>> m_aSideFaces;
  mutable OzeRef<PKxASideSinkerConstraint> m_aSideSinker;

  PKxStyleListener m_listener{[this](OzeRef<JZxStyle> const& style) { StyleEdited(style); }};
};
