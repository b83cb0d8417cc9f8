// Linked into all tests that make bodies: each fails when it leaves a kernel record behind.
#include <gtest/gtest.h>

#include "host/tjx/entities/TJxENTITY.h"

namespace {

class NoLeakedRecords : public testing::EmptyTestEventListener {
  void OnTestStart(testing::TestInfo const&) override { m_before = tjx::count_records(); }
  void OnTestEnd(testing::TestInfo const&) override
  {
    EXPECT_EQ(tjx::count_records(), m_before) << "records have leaked";
  }

  std::size_t m_before = 0;
};

[[maybe_unused]] bool const kListening = [] {
  testing::UnitTest::GetInstance()->listeners().Append(new NoLeakedRecords);
  return true;
}();

}  // namespace
