#pragma once

#include <gtest/gtest.h>

#include "host/kyge/KyGePoint3d.h"

// For points and vectors alike.
template <class Triple>
testing::AssertionResult IsNear(Triple const& found, std::type_identity_t<Triple> const& wanted,
                                double tolerance = 1e-9)
{
  if ((found - wanted).length() <= tolerance)
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << '(' << found.x << ", " << found.y << ", " << found.z << ") is not ("
                                     << wanted.x << ", " << wanted.y << ", " << wanted.z << ')';
}

#define EXPECT_AT(...) EXPECT_TRUE(IsNear(__VA_ARGS__))
