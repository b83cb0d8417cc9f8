#pragma once

#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "Plekt/Styles/PKxStyleListener.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxReal.h"
#include "host/qh/QHxStyleRef.h"

class GYxBody;
class PKxSheetMetalRuleStyle;
class PKxSheetMetalRuleStyleConstraint;
class PKxSheetMetalUnfoldStyle;
class PKxUserSettingsAttribute;

// The sheet-metal rules as one body sees them: those of its own rule style, else the part's.
//
//   settings constraint, or the user's parameters that the style names
//                                            v
//   state, its public parameters -> rule style constraint -> body -> features
//
// The thickness and five options are public: nodes of the part that features take as arguments. The other
// lengths of a rule style live in a private fragment, as copies of the part's parameters that carry the
// style's expressions. That fragment is made anew in every run: read its reals at once, and don't keep them.
class PKxSheetMetalRuleStyleState : public GYxState {
  OZE_PERSISTENT(PKxSheetMetalRuleStyleState)
public:
  // In a transient segment it needs no fragment, stays unknown to the part and owns its public parameters.
  PKxSheetMetalRuleStyleState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxFragment> const& partFragment,
                              OzeRef<PKxSheetMetalRuleStyle> const&);
  explicit PKxSheetMetalRuleStyleState(OzeStream const* stream) : GYxState(stream) {}
  // Another node of the same fragment, filled as by assignment.
  PKxSheetMetalRuleStyleState(PKxSheetMetalRuleStyleState const&);
  ~PKxSheetMetalRuleStyleState() override;
  // Takes the other's style, public parameters and dependencies. It stays the node that it is, and makes a
  // private fragment of its own.
  PKxSheetMetalRuleStyleState& operator=(PKxSheetMetalRuleStyleState const&);

  // Empty: the body follows the part.
  OzeRef<PKxSheetMetalRuleStyle> GetSheetMetalRuleStyle() const;
  // Another style, or none, makes the body's features compute again.
  void SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const&);
  // Takes the present rules of the style, or of the part, and marks the public parameters edited. It is
  // called when the style has been edited. False when the part has no settings, or a rule was refused.
  bool Update();
  // Why a rule of the style is not in force: that length then keeps the part's expression.
  BLxResult const& GetRefusedRule() const { return m_refusedRule; }
  OzeRef<PKxSheetMetalRuleStyleConstraint> GetConstraint() const;
  OzeRef<PKxSheetMetalUnfoldStyle> GetSheetMetalUnfoldStyle() const;

  // ---- The public parameters

  OzeRef<GYxReal> GetRuleStateThicknessRef() const { return m_thickness; }
  double GetRuleStateThickness() const { return m_thickness->GetValue(); }
  OzeRef<PKxReliefType> GetBendReliefTypeRef() const { return m_bendReliefType; }
  PKxReliefType::Value GetBendReliefType() const { return m_bendReliefType->GetValue(); }
  OzeRef<PKxReliefType> GetCornerReliefTypeRef() const { return m_cornerReliefType; }
  PKxReliefType::Value GetCornerReliefType() const { return m_cornerReliefType->GetValue(); }
  OzeRef<PKxBendTransitionType> GetBendTransitionTypeRef() const { return m_transitionType; }
  PKxBendTransitionType::Value GetBendTransitionType() const { return m_transitionType->GetValue(); }
  OzeRef<PKxReliefType> GetOmbrelCornerReliefTypeRef() const { return m_threeBendReliefType; }
  PKxReliefType::Value GetOmbrelCornerReliefType() const { return m_threeBendReliefType->GetValue(); }
  OzeRef<PKxPunchRepType> GetDefaultPunchRepTypeRef() const { return m_punchRepType; }
  PKxPunchRepType::Value GetDefaultPunchRepType() const { return m_punchRepType->GetValue(); }

  // ---- The lengths in force: private copies with a rule style, else the part's own; empty without settings.
  // The seam gap is always the part's.

  OzeRef<GYxReal> GetLengthRef(PKxLength);
  OzeRef<GYxReal> GetBendRadiusRef() { return GetLengthRef(PKxLength::kBendRadius); }
  OzeRef<GYxReal> GetBendReliefWidthRef() { return GetLengthRef(PKxLength::kBendReliefWidth); }
  OzeRef<GYxReal> GetBendReliefDepthRef() { return GetLengthRef(PKxLength::kBendReliefDepth); }
  OzeRef<GYxReal> GetCornerReliefSizeRef() { return GetLengthRef(PKxLength::kCornerReliefSize); }
  OzeRef<GYxReal> GetMinimumRemnantRef() { return GetLengthRef(PKxLength::kMinimumRemnant); }
  OzeRef<GYxReal> GetTransRadiusRef() { return GetLengthRef(PKxLength::kTransitionRadius); }
  OzeRef<GYxReal> GetOmbrelCornerRadiusRef() { return GetLengthRef(PKxLength::kThreeBendRadius); }
  OzeRef<GYxReal> GetGapSizeRef() { return GetLengthRef(PKxLength::kGapSize); }
  OzeRef<GYxReal> GetSeamGapRef() { return GetLengthRef(PKxLength::kSeamGap); }

  // ---- The private fragment

  OzeRef<GYxFragment> GetPrivateFragment() const { return m_privateFragment; }
  // The state owns it, and deletes the one before.
  void SetPrivateFragment(OzeRef<GYxFragment> const&);
  // The copy of the part's node with this id; empty without a rule style.
  OzeRef<GYxNode> GetPrivateFragmentNode(std::uint32_t id) const;
  // Deletes it, and forgets the additional dependencies.
  void ClearPrivateFragment();

  // Parameters of the part that the style's expressions name, each with the parameters of the body's features
  // that name it too.
  void AddAdditionalDependency(OzeRef<GYxNode> const&, GYxNodeSet const& predecessors);
  GYxNodeSet GetAdditionalDependencies() const;
  GYxNodeSet GetPredSetForAddDep(OzeRef<GYxNode> const&) const;

  void Dump_Attributes(OzeDumpAttrs&) const override;
  void Dump_Children(std::uint32_t type, OzeDumpChildren&) const override;

private:
  friend class PKxSheetMetalCloner;
  friend class PKxSheetMetalRuleStyleConstraint;

  OzeRef<PKxUserSettingsAttribute> Settings() const;
  GYxNodeSet PublicParameters() const;
  void CreatePublicParameters();
  bool UpdatePublicParameters();
  void UpdateThickness(PKxUserSettingsAttribute const&);
  void MarkFeaturesEdited() const;
  void ListenToStyles();
  std::wstring AdditionalDependenciesAsTable() const;

  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);
  BLxResult PostClone(PKxSheetMetalRuleStyleState& clone, OzeCloneCommander&) const;

  QHxStyleRef<JZxStyle> m_ruleStyle{this};
  OzeRef<GYxFragment> m_privateFragment;
  OzeRef<GYxFragment> m_partFragment;
  OzeRef<GYxReal> m_thickness;
  OzeRef<PKxReliefType> m_bendReliefType;
  OzeRef<PKxReliefType> m_cornerReliefType;
  OzeRef<PKxBendTransitionType> m_transitionType;
  OzeRef<PKxReliefType> m_threeBendReliefType;
  OzeRef<PKxPunchRepType> m_punchRepType;
  std::map<OzeRef<GYxNode>, GYxNodeSet> m_additionalDependencies;

  BLxResult m_refusedRule;
  PKxStyleListener m_listener{[this](OzeRef<JZxStyle> const&) { Update(); }};
};

// Ties a body to its rule style state. When it computes, the state's public parameters take the values in
// force, and the body's history starts anew.
class PKxSheetMetalRuleStyleConstraint : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxSheetMetalRuleStyleConstraint)
public:
  PKxSheetMetalRuleStyleConstraint(OzeRef<GYxFragment> const&, OzeRef<PKxSheetMetalRuleStyleState> const&,
                                   OzeRef<GYxBody> const&);
  explicit PKxSheetMetalRuleStyleConstraint(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
  // Another node of the same fragment, as yet without state and body.
  PKxSheetMetalRuleStyleConstraint(PKxSheetMetalRuleStyleConstraint const& other)
      : GYxDirectedConstraint(other.GetFragment())
  {
  }
  // Takes the other's state and body, and stays the node that it is.
  PKxSheetMetalRuleStyleConstraint& operator=(PKxSheetMetalRuleStyleConstraint const&);

  OzeRef<PKxSheetMetalRuleStyleState> GetRuleStyleState() const { return m_state; }
  OzeRef<GYxBody> GetBody() const { return m_body; }

  void GetDependencies(GYxDependencies*) const override;
  void GetDependents(GYxDependencies*) const override;
  // Comatose when the state is gone; sick, with a diagnosis, when a rule of the style was refused.
  BLxResult Compute(GYxComputeContext*) override;
  void AddComputeContextAttribute(GYxComputeContext*) override;

private:
  void AddParametersOfRules(GYxNodeSet&) const;
  void MarkFollowersBehind() const;
  BLxResult ReportRefusedRule(GYxComputeContext*);
  void Fields(OzeFields&);

  OzeRef<PKxSheetMetalRuleStyleState> m_state;
  OzeRef<GYxBody> m_body;
};
