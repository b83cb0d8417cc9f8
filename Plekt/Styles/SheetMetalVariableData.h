#pragma once

#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "host/oze/OzeRef.h"

#include <memory>
#include <string>

class GYxComponent;
class GYxReal;
class PKxSheetMetalRuleStyleState;
class PKxSheetMetalUnfoldStyle;

// A snapshot of the ten sheet-metal lengths of a component: the dictionary between the tokens of a rule style
// and the names of the part's parameters. What the component lacks is empty; nothing fails.
class SheetMetalVariableData {
public:
  // With `makeProxy` a component without thickness gets one stand-in of value 1 for all ten references. It
  // lives as long as the snapshot and its copies.
  SheetMetalVariableData(OzeRef<GYxComponent> const&, bool makeProxy);
  // As a body sees it: with the thickness and the unfold style of the state's rule style, if it has one.
  SheetMetalVariableData(OzeRef<GYxComponent> const&, OzeRef<PKxSheetMetalRuleStyleState> const&);

  OzeRef<GYxComponent> GetComponent() const { return m_component; }
  OzeRef<PKxSheetMetalUnfoldStyle> GetUnfoldStyle() const { return m_unfoldStyle; }

  // The label is the default name in the user's language, the name that of the part's parameter.
  static std::wstring GetLabel(PKxLength);
  std::wstring const& GetName(PKxLength length) const { return m_names[length]; }
  OzeRef<GYxReal> GetRef(PKxLength length) const { return m_reals[length]; }

  std::wstring GetThickness() const { return GetLabel(PKxLength::kThickness); }
  std::wstring GetBendRadius() const { return GetLabel(PKxLength::kBendRadius); }
  std::wstring GetBendReliefWidth() const { return GetLabel(PKxLength::kBendReliefWidth); }
  std::wstring GetBendReliefDepth() const { return GetLabel(PKxLength::kBendReliefDepth); }
  std::wstring GetCornerReliefSize() const { return GetLabel(PKxLength::kCornerReliefSize); }
  std::wstring GetSeamGap() const { return GetLabel(PKxLength::kSeamGap); }
  std::wstring GetMinRemnant() const { return GetLabel(PKxLength::kMinimumRemnant); }
  std::wstring GetTransRadius() const { return GetLabel(PKxLength::kTransitionRadius); }
  std::wstring GetOmbrelCornerRadius() const { return GetLabel(PKxLength::kThreeBendRadius); }
  std::wstring GetGapSize() const { return GetLabel(PKxLength::kGapSize); }

  std::wstring GetThicknessName() const { return GetName(PKxLength::kThickness); }
  std::wstring GetBendRadiusName() const { return GetName(PKxLength::kBendRadius); }
  std::wstring GetBendReliefWidthName() const { return GetName(PKxLength::kBendReliefWidth); }
  std::wstring GetBendReliefDepthName() const { return GetName(PKxLength::kBendReliefDepth); }
  std::wstring GetCornerReliefSizeName() const { return GetName(PKxLength::kCornerReliefSize); }
  std::wstring GetSeamGapName() const { return GetName(PKxLength::kSeamGap); }
  std::wstring GetMinRemnantName() const { return GetName(PKxLength::kMinimumRemnant); }
  std::wstring GetTransRadiusName() const { return GetName(PKxLength::kTransitionRadius); }
  std::wstring GetOmbrelCornerRadiusName() const { return GetName(PKxLength::kThreeBendRadius); }
  std::wstring GetGapSizeName() const { return GetName(PKxLength::kGapSize); }

  OzeRef<GYxReal> GetThicknessRef() const { return GetRef(PKxLength::kThickness); }
  OzeRef<GYxReal> GetBendRadiusRef() const { return GetRef(PKxLength::kBendRadius); }
  OzeRef<GYxReal> GetBendReliefWidthRef() const { return GetRef(PKxLength::kBendReliefWidth); }
  OzeRef<GYxReal> GetBendReliefDepthRef() const { return GetRef(PKxLength::kBendReliefDepth); }
  OzeRef<GYxReal> GetCornerReliefSizeRef() const { return GetRef(PKxLength::kCornerReliefSize); }
  OzeRef<GYxReal> GetSeamGapRef() const { return GetRef(PKxLength::kSeamGap); }
  OzeRef<GYxReal> GetMinRemnantRef() const { return GetRef(PKxLength::kMinimumRemnant); }
  OzeRef<GYxReal> GetTransRadiusRef() const { return GetRef(PKxLength::kTransitionRadius); }
  OzeRef<GYxReal> GetOmbrelCornerRadiusRef() const { return GetRef(PKxLength::kThreeBendRadius); }
  OzeRef<GYxReal> GetGapSizeRef() const { return GetRef(PKxLength::kGapSize); }

private:
  struct Proxy;

  OzeRef<GYxComponent> m_component;
  OzeRef<PKxSheetMetalUnfoldStyle> m_unfoldStyle;
  PKxPerLength<std::wstring> m_names;
  PKxPerLength<OzeRef<GYxReal>> m_reals;
  std::shared_ptr<Proxy> m_proxy;
};
