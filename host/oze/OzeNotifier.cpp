#include "host/oze/OzeNotifier.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "host/oze/OzeLifetime.h"

namespace {

constexpr std::uint32_t kCodesWithBits = 32;

struct Subscription {
  OzeObjectObserver* observer;
  std::uint64_t events;
};

struct Subscriptions {
  std::unordered_map<OzeRefBase, std::vector<Subscription>> bySubject;

  Subscription* Find(OzeRefBase const& subject, OzeObjectObserver const* observer)
  {
    auto const found = bySubject.find(subject);
    if (found == bySubject.end())
      return nullptr;
    for (Subscription& subscription : found->second) {
      if (subscription.observer == observer)
        return &subscription;
    }
    return nullptr;
  }
};

bool Wants(Subscription const& subscription, std::uint32_t code, std::uint64_t mask)
{
  if (code >= kCodesWithBits)
    return (subscription.events & OzeNotifier::kAll) == OzeNotifier::kAll;
  return (subscription.events & mask & (OzeNotifier::Before(code) | OzeNotifier::After(code))) != 0;
}

}  // namespace

OzeEvent::OzeEvent(OzeRefBase subject, std::uint32_t code, bool modelChanged)
    : m_subject(std::move(subject)), m_code(code), m_modelChanged(modelChanged)
{
}

OzeObjectObserver::~OzeObjectObserver()
{
  auto& bySubject = OzeImmortal<Subscriptions>().bySubject;
  for (auto& [subject, subscriptions] : bySubject)
    std::erase_if(subscriptions,
                  [this](Subscription const& subscription) { return subscription.observer == this; });
  std::erase_if(bySubject, [](auto const& entry) { return entry.second.empty(); });
}

void OzeNotifier::NotifyOf(OzeEvent const& event, std::uint64_t mask)
{
  Subscriptions& all = OzeImmortal<Subscriptions>();
  auto const found = all.bySubject.find(event.Subject());
  if (found == all.bySubject.end())
    return;
  // Observers come and go during the delivery.
  for (Subscription const& subscription : std::vector(found->second)) {
    if (Wants(subscription, event.Event(), mask) && all.Find(event.Subject(), subscription.observer))
      subscription.observer->Notify(event);
  }
}

void OzeNotifier::NotifyOnEventTo(OzeRefBase const& subject, std::uint64_t events,
                                  OzeObjectObserver* observer)
{
  if (!subject || !observer)
    return;
  Subscriptions& all = OzeImmortal<Subscriptions>();
  if (Subscription* const existing = all.Find(subject, observer))
    existing->events |= events;
  else
    all.bySubject[subject].push_back({observer, events});
}

void OzeNotifier::EraseObserverOf(OzeRefBase const& subject, OzeObjectObserver* observer)
{
  auto& bySubject = OzeImmortal<Subscriptions>().bySubject;
  auto const found = bySubject.find(subject);
  if (found == bySubject.end())
    return;
  std::erase_if(found->second,
                [&](Subscription const& subscription) { return subscription.observer == observer; });
  if (found->second.empty())
    bySubject.erase(found);
}

OzeNotifyOf::OzeNotifyOf(OzeEvent const& event) : m_event(event)
{
  OzeNotifier::NotifyOf(event, OzeNotifier::kBefore);
}

OzeNotifyOf::~OzeNotifyOf()
{
  OzeNotifier::NotifyOf(m_event, OzeNotifier::kAfter);
}
