#pragma once

#include <cstdint>
#include <string>

// A text by its id, looked up only when it is shown. Id 0 is the empty text.
struct BLxStringResource {
  BLxStringResource(std::uint32_t textId = 0) : id(textId) {}
  operator std::wstring() const;

  std::uint32_t id = 0;
  std::wstring module;    // only kept: the id itself names its library
  std::wstring argument;  // fills the place %1
};
