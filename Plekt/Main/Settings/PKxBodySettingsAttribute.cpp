/*
 * Keeps a reference from a body to its own rule style, and lets callers read, replace, store and
 * dump it. The constructor and the setter assign the same m_ruleStyle, which is the one field that
 * is stored.
 */
#include "Plekt/Main/Settings/PKxBodySettingsAttribute.h"

#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(PKxBodySettingsAttribute, GYxAttribute, 0, 0xF18, "{9BF84A4A-197E-4ECA-B5DA-C95ADB265F15}")

PKxBodySettingsAttribute::PKxBodySettingsAttribute(OzeRef<GYxBody> const& body,
                                                   OzeRef<PKxSheetMetalRuleStyle> const& style)
    : GYxAttribute(body)
{
  m_ruleStyle = style;
}

OzeRef<PKxSheetMetalRuleStyle> PKxBodySettingsAttribute::GetSheetMetalRuleStyle() const
{
  // The reference is typed for styles in general, so the cast narrows it to a rule style.
  return OzeCast<PKxSheetMetalRuleStyle>(m_ruleStyle.Get());
}

void PKxBodySettingsAttribute::SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const& style)
{
  m_ruleStyle = style;
}

void PKxBodySettingsAttribute::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxAttribute::Dump_Attributes(attributes);
  // Tested first because the name is read through the target.
  if (m_ruleStyle.HasTarget())
    attributes.Add(L"OverrideStyle", m_ruleStyle.Get()->GetStyleName());
}

void PKxBodySettingsAttribute::Fields(OzeFields& fields)
{
  fields(m_ruleStyle);
}
