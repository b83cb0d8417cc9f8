#pragma once

#include <string>

#include "host/gy/bodies/TJxPunchData.h"

// The tolerance of a punch's dimension, on its way from the parameter into the punch's record.
class TJxHoleDataToleranceInfo final : public IFxHoleDataToleranceInfo {
public:
  double Upper() const override { return m_upper; }
  double Lower() const override { return m_lower; }
  std::int32_t Precision() const override { return m_precision; }
  std::int32_t Kind() const override { return m_kind; }
  bool HasText() const override { return m_hasText; }
  std::wstring Text1() const override { return m_first; }
  std::wstring Text2() const override { return m_second; }

  void Set(bool hasText, std::wstring first, std::wstring second) override
  {
    m_hasText = hasText;
    m_first = std::move(first);
    m_second = std::move(second);
  }

private:
  double m_upper = 0, m_lower = 0;
  std::int32_t m_precision = 3, m_kind = 0;
  bool m_hasText = false;
  std::wstring m_first, m_second;
};
