#pragma once

#include <ctime>

// Processor time, which a busy machine stretches less than that of the clock on the wall.
template <class Work>
double SecondsOf(Work const& work)
{
  std::clock_t const start = std::clock();
  work();
  return static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
}
