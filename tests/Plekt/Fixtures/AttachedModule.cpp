// Every test of this folder finds the module attached.

#include <gtest/gtest.h>

#include "host/blx/BLxPlatform.h"

namespace {

class AttachedModule : public testing::Environment {
  void SetUp() override { ASSERT_TRUE(DllMain(nullptr, kProcessAttach, nullptr)); }
  void TearDown() override { DllMain(nullptr, kProcessDetach, nullptr); }
};

testing::Environment* const kAttached = testing::AddGlobalTestEnvironment(new AttachedModule);

}  // namespace
