#pragma once

#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "host/gy/core/GYxReal.h"

class GYxBody;
class GYxPart;
class PKxSheetMetalRuleStyle;
class PKxSheetMetalRuleStyleState;

// Copies parameters of a part into the private fragment of a rule style state, and gives the copies of the
// sheet-metal lengths the style's expressions.
//
// A copy keeps node id and name of its source. So the style's "#Thickness# + k", translated to the part's
// names, reads the private thickness there; `k`, no sheet-metal length, is copied as a plain value. A cloner
// lives for one call.
class PKxSheetMetalCloner {
public:
  // `fragment` is the part's.
  PKxSheetMetalCloner(OzeRef<PKxSheetMetalRuleStyleState> const&, OzeRef<GYxFragment> const& fragment);

protected:
  OzeRef<GYxFragment> CreatePrivateFragment();
  // Copies made earlier are reused. Those of `valuesOnly` get the value of their source without its
  // expression.
  void CloneFragmentVariables(GYxNodeSet const& nodes, GYxNodeSet const& valuesOnly);
  OzeRef<GYxReal> CopyOf(OzeRef<GYxNode> const& source) const;

  // The parameters that the style's expression for a document variable names.
  GYxReals DrivingParameters(OzeRef<GYxReal> const& variable) const;
  // The document variables among these and among those that their rules name, each after the ones it names.
  GYxReals InOrderOfRules(GYxReals const&) const;
  // Enters the copy as the same document variable, and gives it the style's expression. False when it keeps
  // the part's: the style has none, or it is refused, which the state then knows.
  bool ApplyRule(OzeRef<GYxReal> const& variable);
  void ComputePrivateFragment() const;

  OzeRef<PKxSheetMetalRuleStyleState> m_state;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<GYxPart> m_part;

private:
  // In the part's names; none when the style has no rule for the variable.
  std::optional<std::wstring> RuleFor(OzeRef<GYxReal> const& variable) const;
  void AddInOrder(OzeRef<GYxReal> const&, GYxNodeSet& reached, GYxReals& ordered) const;
};

// Adds to the state's private fragment what it lacks. Each operation answers whether it copied anything.
class PKxSheetMetalPersistentCloner : public PKxSheetMetalCloner {
public:
  using PKxSheetMetalCloner::PKxSheetMetalCloner;

  // The nine lengths that a rule style gives.
  bool CloneAllSheetMetalParameters();
  bool CloneSheetMetalParameter(BLxGUID const&);
  // The document variables that the real's expression names.
  bool CopyToFragment(OzeRef<GYxReal> const&);

private:
  bool MakePrivateFragment(GYxReals const&);
  void RecordDependency(OzeRef<GYxReal> const& parameter) const;
};

// Makes a new private fragment with every real of the part: those that govern the body follow their
// expressions there, the others are plain values.
class PKxSheetMetalTransientCloner : public PKxSheetMetalCloner {
public:
  PKxSheetMetalTransientCloner(OzeRef<PKxSheetMetalRuleStyleState> const&, OzeRef<GYxFragment> const&,
                               OzeRef<GYxBody> const&);

  void CopyToFragment();

private:
  OzeRef<GYxBody> m_body;
};
