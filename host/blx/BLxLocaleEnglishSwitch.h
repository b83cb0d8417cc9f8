#pragma once

#include <clocale>

// A scope in which the printf and strtod families of this thread use a decimal point, whatever the locale of
// the process is.
class BLxLocaleEnglishSwitch {
public:
  BLxLocaleEnglishSwitch();
  BLxLocaleEnglishSwitch(BLxLocaleEnglishSwitch const&) = delete;
  BLxLocaleEnglishSwitch& operator=(BLxLocaleEnglishSwitch const&) = delete;
  ~BLxLocaleEnglishSwitch();

private:
  locale_t m_before;
};
