#pragma once

#include <cstdint>

#include "host/oze/OzeEvent.h"

// Delivers events at once, in the order of subscription. Masks and sets of events have two bits for a code n:
// bit 2n before the change, bit 2n + 1 after it. Codes from 32 on reach only the observers of kAll.
struct OzeNotifier {
  static constexpr std::uint64_t kBefore = 0x1555555555555555, kAfter = 0x2AAAAAAAAAAAAAAA,
                                 kAll = kBefore | kAfter;

  static constexpr std::uint64_t Before(std::uint32_t code) { return std::uint64_t{1} << 2 * code; }
  static constexpr std::uint64_t After(std::uint32_t code) { return std::uint64_t{2} << 2 * code; }

  static void NotifyOf(OzeEvent const& event, std::uint64_t mask = kAfter);
  // A second subscription to the same subject adds its events to the first. The timing is part of `events`.
  static void NotifyOnEventTo(OzeRefBase const& subject, std::uint64_t events, OzeObjectObserver* observer);
  static void EraseObserverOf(OzeRefBase const& subject, OzeObjectObserver* observer);
};

// Sends "before" now and "after" at the end of the scope; both as a plain OzeEvent, for the one given is
// usually a temporary.
class OzeNotifyOf {
public:
  explicit OzeNotifyOf(OzeEvent const& event);
  OzeNotifyOf(OzeNotifyOf const&) = delete;
  OzeNotifyOf& operator=(OzeNotifyOf const&) = delete;
  ~OzeNotifyOf();

private:
  OzeEvent m_event;
};
