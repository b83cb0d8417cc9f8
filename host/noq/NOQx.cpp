#include "host/noq/NOQx.h"

#include "host/noq/SMxGroupNode.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeRoots.h"

// The components of a document's parts.
class NOQxComponents : public OzeIDed {
  OZE_PERSISTENT(NOQxComponents)

public:
  using OzeIDed::OzeIDed;

  NOQxComponent* Of(OzeRef<OzeIDed> const& part)
  {
    OzeRef<NOQxComponent>& component = m_byPart[part];
    if (!component)
      component = OzeNew<NOQxComponent>(this, part);
    return component.Get();
  }

private:
  void Fields(OzeFields& fields) { fields(m_byPart); }

  std::map<OzeRef<OzeIDed>, OzeRef<NOQxComponent>> m_byPart;
};

OZE_CLASS(NOQxComponents, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E20}")
OZE_CLASS(NOQxComponent, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E21}")
OZE_CLASS(NOQxState, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E22}")
OZE_CLASS(NOQxNotificationField, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E23}")
OZE_CLASS(SMxGroupNode, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E24}")

namespace {

bool noticesPrevented = false;

}  // namespace

NOQxRep* NOQx::RepOf(OzeRefBase const& part)
{
  return ComponentOf(part);
}

NOQxComponent* NOQx::ComponentOf(OzeRefBase const& part)
{
  OzeDatabase* const document = Oze::DatabaseOf(part);
  if (!document || document->GetMainSegment()->IsClosing())
    return nullptr;
  return OzeRoots::Ensure<NOQxComponents>(*document, OzeRoots::kRepresentations)->Of(OzeCast<OzeIDed>(part));
}

NOQxState* NOQxComponent::StateByClient(std::uint32_t client) const
{
  auto const found = m_states.find(client);
  return found != m_states.end() ? found->second.Get() : nullptr;
}

void NOQxComponent::Fields(OzeFields& fields)
{
  fields(m_part, m_states);
}

NOQxState::~NOQxState()
{
  for (auto const& [number, field] : m_fields)
    Oze::Delete(field);
}

NOQxState* NOQxState::Make(NOQxRep* rep, std::uint32_t client, std::wstring const& name)
{
  if (!rep)
    return nullptr;
  OzeRef<NOQxState>& state = rep->m_states[client];
  if (!state)
    state = OzeNew<NOQxState>(rep, rep->m_part, name);
  return state.Get();
}

void NOQxState::Delete()
{
  Oze::Delete(this);
}

NOQxNotificationField* NOQxState::Field(int number)
{
  OzeRef<NOQxNotificationField>& field = m_fields[number];
  if (!field)
    field = OzeNew<NOQxNotificationField>(this, m_part);
  return field.Get();
}

void NOQxState::Fields(OzeFields& fields)
{
  fields(m_part, m_name, m_fields);
}

void NOQxNotificationField::Set(int value)
{
  if (m_isSet && m_value == value)
    return;
  m_isSet = true;
  m_value = value;
  if (!noticesPrevented)
    OzeNotifier::NotifyOf(OzeEvent(m_part, OzeEvent::kOther));
}

void NOQxNotificationField::Fields(OzeFields& fields)
{
  fields(m_part, m_isSet, m_value);
}

NOQxNotificationPreventer::NOQxNotificationPreventer(bool prevent)
    : m_before(std::exchange(noticesPrevented, noticesPrevented || prevent))
{
}

NOQxNotificationPreventer::~NOQxNotificationPreventer()
{
  noticesPrevented = m_before;
}
