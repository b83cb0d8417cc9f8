/*
 * Stores the properties of one document and tells the document when they change. A setter compares
 * the old value with the new one, and only a difference reaches Changed, which counts a revision
 * and passes the news to the manager. Two separate counters, raised by the suspending guards,
 * silence the revisions of one property and the announcements of the whole manager.
 */
#include "host/qh/QHxPropertyManager.h"

#include "host/oze/OzeClass.h"
#include "host/oze/OzeRoots.h"

OZE_CLASS(QHxProperty, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E16}")
OZE_CLASS(QHxPropertyManager, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E17}")

QHxProperty::QHxProperty(OzeRef<QHxPropertyManager> const& manager, BLxGUID const& set, std::uint32_t id,
                         std::wstring name, int type)
    : m_manager(manager), m_set(set), m_id(id), m_name(std::move(name)), m_type(type)
{
}

void QHxProperty::RawDataStringSet(std::wstring const& text)
{
  if (std::exchange(m_text, text) != text)
    Changed();
}

void QHxProperty::RawDataDouble(double number)
{
  if (std::exchange(m_number, number) != number)
    Changed();
}

void QHxProperty::ChangeTypeAndValue(int type, std::wstring const& text)
{
  m_type = type;
  RawDataStringSet(text);
}

void QHxProperty::Changed()
{
  // Without a revision the change is still announced; only the manager's own counter stops that.
  if (m_revingSuspended == 0)
    ++m_revision;
  if (m_manager)
    m_manager->AnnounceChange();
}

void QHxProperty::Fields(OzeFields& fields)
{
  fields(m_manager, m_set, m_id, m_name, m_type, m_text, m_number, m_revision);
}

QHxPropertyManager::QHxPropertyManager()
{
  using namespace QHxPartProperties;
  // Runs for a new manager only, as a loaded one gets its list from the stream. Add, unlike
  // Create, announces nothing and looks for no duplicate.
  Add(kSet, kFlatExtentY, L"Flat pattern width", QHxProperty::kNumber);
  Add(kSet, kFlatExtentX, L"Flat pattern length", QHxProperty::kNumber);
  Add(kSet, kFlatArea, L"Flat pattern area", QHxProperty::kNumber);
  Add(kSet, kRuleStyleName, L"Sheet metal rule", QHxProperty::kText);
}

QHxPropertyManager* QHxPropertyManager::Of(OzeDatabase& document)
{
  return OzeRoots::Ensure<QHxPropertyManager>(document, OzeRoots::kProperties).Get();
}

QHxProperty* QHxPropertyManager::Find(BLxGUID const& set, std::uint32_t id)
{
  for (OzeRef<QHxProperty> const& property : m_properties) {
    if (property && property->m_set == set && property->m_id == id)
      return property.Get();
  }
  return nullptr;
}

QHxProperty* QHxPropertyManager::Create(BLxGUID const& set, std::uint32_t id, std::wstring const& name,
                                        std::wstring const& text)
{
  if (QHxProperty* existing = Find(set, id))
    return existing;
  QHxProperty* const property = Add(set, id, name, QHxProperty::kText);
  // Written straight to the field, so the first text makes no revision and the property starts at
  // 0; the one announcement follows.
  property->m_text = text;
  AnnounceChange();
  return property;
}

QHxProperty* QHxPropertyManager::Add(BLxGUID const& set, std::uint32_t id, std::wstring const& name, int type)
{
  return m_properties.emplace_back(OzeNew<QHxProperty>(this, this, set, id, name, type)).Get();
}

void QHxPropertyManager::AnnounceChange()
{
  // Guards may nest: two raise the count to 2, and announcements resume when it is back at 0.
  if (m_dirtySuspended == 0)
    GetSegment()->AnnounceChange();
}

void QHxPropertyManager::Fields(OzeFields& fields)
{
  fields(m_properties);
}
