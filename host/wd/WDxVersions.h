#pragma once

#include <cstdint>

// Features keep the version they were named with and hand it on. All versions name alike.
constexpr std::uint32_t NamingVersion_PRE_R10()
{
  return 0;
}
constexpr std::uint32_t NamingVersion_R10()
{
  return 10;
}
constexpr std::uint32_t NamingVersion_R14()
{
  return 14;
}
constexpr std::uint32_t NamingVersion_LATEST()
{
  return 20;
}

constexpr std::uint32_t MatchingVersion_R10()
{
  return 10;
}
constexpr std::uint32_t MatchingVersion_R14()
{
  return 14;
}
