/*
 * Gives styles their common base: names, edit marks, and empty answers for kinds that hold no
 * other style. Marks gather in MarkEdited until UpdateDependents sends them as one event and
 * clears them. Copying and comparing leave names out, so whoever makes a copy has to set its names
 * separately.
 */
#include "host/qh/JZxStyle.h"

#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxXmlElement.h"
#include "host/qh/QHxXmlKeys.h"

OZE_CLASS(JZxStyle, OzeIDed, 0, OzeMetaType::kAbstract, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E10}")

JZxStyle::JZxStyle(std::wstring const& name, JZxStyleEditFlag editFlag)
    : m_name(name), m_internalName(name), m_editFlag(editFlag)
{
}

JZxStyle& JZxStyle::operator=(JZxStyle const& other)
{
  m_editFlag = other.m_editFlag;
  return *this;
}

bool JZxStyle::operator==(JZxStyle const& other) const
{
  return GetMeta() == other.GetMeta();
}

void JZxStyle::SetStyleName(std::wstring const& name)
{
  m_name = name;
  // Once filled, the internal name stays: a style created as "A" and renamed "B" still has the
  // internal name "A".
  if (m_internalName.empty())
    m_internalName = name;
}

bool JZxStyle::IsCached() const
{
  return Oze::DatabaseOf(this) != nullptr;
}

void JZxStyle::MarkEdited(std::uint16_t marks)
{
  m_editMarks = marks == 0 ? 0 : m_editMarks | marks;
}

void JZxStyle::UpdateDependents()
{
  if (m_editMarks == 0)
    return;
  // The event takes the marks before they are cleared, and they are cleared before anybody is
  // told, so marks that an observer sets during the notice are kept for the next call.
  JZxStyleEditEvent const event(this, m_editMarks);
  MarkEdited(0);
  if (IsCached())
    GetSegment()->AnnounceChange();
  OzeNotifier::NotifyOf(event);
}

void JZxStyle::GetReferencedStyles(std::vector<OzeRef<JZxStyle>>*, std::vector<std::wstring>*,
                                   std::wstring const&, EGetReferencedStylesOptions) const
{
}

void JZxStyle::ReplaceStyle(OzeRef<JZxStyle>, OzeRef<JZxStyle>) {}

int JZxStyle::SaveAttributes(QHxXmlElement&) const
{
  return GetMeta()->GetVersion();
}

void JZxStyle::LoadAttributes(QHxXmlElement const&, int) {}

std::wstring JZxStyle::FormatFullyQualifiedStyleName(std::wstring const& prefix, std::wstring const& name)
{
  return prefix.empty() ? name : prefix + L':' + name;
}

QHxXmlElement JZxStyle::GetStyleReference(OzeRef<JZxStyle> const& style, std::wstring const& type,
                                          std::wstring const& elementName)
{
  QHxXmlElement reference(elementName);
  reference.set(QHxXmlKeys::kSubStyleType, type);
  reference.set(QHxXmlKeys::kName, style ? style->m_name : L"");
  reference.set(QHxXmlKeys::kInternalName, style ? style->m_internalName : L"");
  return reference;
}

void JZxStyle::Fields(OzeFields& fields)
{
  // Edit marks and the use count aren't saved; each QHxStyleRef counts its use again when it
  // loads.
  fields(m_name, m_internalName, m_editFlag);
}
