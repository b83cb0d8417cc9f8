#include "host/tjx/building/TJxBooleanWays.h"

#include <utility>

namespace tjx {
namespace {

thread_local BooleanWays* g_current = nullptr;

}  // namespace

BooleanWays::BooleanWays(Choice choice)
    : choice(g_current && g_current->choice == kWholeOnly ? kWholeOnly : choice),
      m_outer(std::exchange(g_current, this))
{
}

BooleanWays::~BooleanWays()
{
  g_current = m_outer;
}

BooleanWays* BooleanWays::Current()
{
  return g_current;
}

}  // namespace tjx
