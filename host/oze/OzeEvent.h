#pragma once

#include <cstdint>

#include "host/oze/OzeRef.h"

// Something happens to an object.
class OzeEvent {
public:
  static constexpr std::uint32_t kOther = 0, kRecomputed = 2, kHealthChanged = 6, kNewSketch = 8,
                                 kPartChanged = 11, kFlatPatternGone = 81;

  OzeEvent(OzeRefBase subject, std::uint32_t code, bool modelChanged = false);
  virtual ~OzeEvent() = default;

  std::uint32_t Event() const { return m_code; }
  OzeRefBase const& Subject() const { return m_subject; }
  bool ModelChanged() const { return m_modelChanged; }

private:
  OzeRefBase m_subject;
  std::uint32_t m_code;
  bool m_modelChanged;
};

// Its subscriptions end with it. They are not stored: a persistent observer renews them in PostRestore.
class OzeObjectObserver {
public:
  // The answer is ignored.
  virtual bool Notify(OzeEvent const& event) = 0;

protected:
  virtual ~OzeObjectObserver();
};
