#include <gtest/gtest.h>

#include "host/oze/OzeDatabase.h"
#include "host/qh/QHxPropertyManager.h"

namespace {

using namespace QHxPartProperties;

TEST(Properties, ChangeTheDocumentUnlessThatIsSuspended)
{
  OzeDatabase document;
  QHxPropertyManager& properties = *QHxPropertyManager::Of(document);
  QHxProperty& area = *properties.Find(kSet, kFlatArea);
  {
    QHxPropertySuspendDirty const noChange(properties);
    QHxPropertySuspendReving const noRevision(area);
    area.RawDataDouble(40);
  }
  area.RawDataDouble(40);
  EXPECT_FALSE(document.IsChanged());
  EXPECT_EQ(area.GetRevision(), 0u);

  area.RawDataDouble(50);
  EXPECT_TRUE(document.IsChanged());
  EXPECT_EQ(area.GetRevision(), 1u);
}

TEST(Properties, AreSavedWithTheDocument)
{
  OzeDatabase document;
  EXPECT_EQ(QHxPropertyManager::Of(document)->Find(kSet, kFlatAreaText), nullptr);
  QHxPropertyManager::Of(document)->Create(kSet, kFlatAreaText, {}, L"40 cm^2");
  QHxPropertyManager::Of(document)->Find(kSet, kFlatArea)->RawDataDouble(40);

  std::vector<std::uint8_t> bytes;
  BLxResult result = document.SaveToBytes(bytes);
  auto const loaded = OzeDatabase::LoadFromBytes(bytes, result);
  ASSERT_TRUE(loaded) << result;
  EXPECT_EQ(QHxPropertyManager::Of(*loaded)->Find(kSet, kFlatAreaText)->RawDataString(), L"40 cm^2");
  EXPECT_EQ(QHxPropertyManager::Of(*loaded)->Find(kSet, kFlatArea)->RawDataDouble(), 40);
}

}  // namespace
