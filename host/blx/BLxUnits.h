#pragma once

// One inch in centimetres, the unit of all lengths.
constexpr double inchValue()
{
  return 2.54;
}
