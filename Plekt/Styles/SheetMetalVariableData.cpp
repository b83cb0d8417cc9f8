/*
 * Collects a component's sheet metal lengths and unfold style in one object. They come from the
 * part's settings, or else the lengths come from document variables found by guid. On request a
 * missing thickness is bridged by a proxy, and a rule style state can override thickness and
 * unfold style afterwards.
 */
#include "Plekt/Styles/SheetMetalVariableData.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeSegment.h"

struct SheetMetalVariableData::Proxy {
  explicit Proxy(OzeRef<GYxFragment> const& fragment)
      : real(OzeNew<GYxReal>(Oze::TransientSegment(), fragment, L"ProxyReal", 1.0))
  {
  }
  // The destructor deletes the real, so a copy would delete it twice; the shared pointer lets
  // several holders keep one proxy.
  Proxy(Proxy const&) = delete;
  Proxy& operator=(Proxy const&) = delete;
  ~Proxy() { Oze::Delete(real); }

  OzeRef<GYxReal> real;
};

SheetMetalVariableData::SheetMetalVariableData(OzeRef<GYxComponent> const& component, bool makeProxy)
    : m_component(component)
{
  OzeRef<PKxUserSettingsAttribute> const settings =
      PKxUtil::GetMetalBendSettings(OzeCast<GYxPart>(component));
  OzeRef<GYxFragment> const fragment = component ? component->GetFragment() : nullptr;
  if (settings)
    m_unfoldStyle = settings->GetSheetMetalUnfoldStyle();

  for (auto const& [length, nameId, guid] : kSheetMetalLengths) {
    if (settings)
      m_reals[length] = settings->GetLengthRef(length);
    else if (fragment)
      m_reals[length] = OzeCast<GYxReal>(fragment->FindDocumentVariable(guid));
    if (m_reals[length])
      m_names[length] = m_reals[length]->GetName();
  }

  if (!makeProxy || GetThicknessRef())
    return;
  m_proxy = std::make_shared<Proxy>(fragment);
  // The lengths all get the one proxy, including those found above. Names were taken earlier, so
  // the proxy's does not enter m_names.
  for (PKxLengthInfo const& info : kSheetMetalLengths)
    m_reals[info.length] = m_proxy->real;
}

SheetMetalVariableData::SheetMetalVariableData(OzeRef<GYxComponent> const& component,
                                               OzeRef<PKxSheetMetalRuleStyleState> const& state)
    : SheetMetalVariableData(component, false)
{
  // Without a rule style the component's own values stay.
  if (!state || !state->GetSheetMetalRuleStyle())
    return;
  if (OzeRef<GYxReal> const thickness = state->GetRuleStateThicknessRef())
    m_reals[PKxLength::kThickness] = thickness;
  if (OzeRef<PKxSheetMetalUnfoldStyle> const style = state->GetSheetMetalUnfoldStyle())
    m_unfoldStyle = style;
}

std::wstring SheetMetalVariableData::GetLabel(PKxLength length)
{
  return BLx::LoadBLxMessage(InfoOf(length).nameId);
}
