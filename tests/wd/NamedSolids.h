#pragma once

#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"

#include <gtest/gtest.h>

#include <vector>

WDxFeatureIdentifier Feature(std::uint32_t nodeId);

// A closed wire whose edges are tagged 1, 2, 3 ... as those of a sketch are.
TJxBODY TaggedPolygon(std::vector<KyGePoint3d> const& corners, std::uint32_t feature);
// Swept and named as a plate is.
TJxBODY Swept(TJxBODY const& wire, KyGeVector3d const& way, std::uint32_t feature, std::uint32_t loopId = 1);
TJxBODY NamedBox(KyGePoint3d const& min, KyGePoint3d const& max, std::uint32_t feature);
// Along z; `number` is the tag of its circle.
TJxBODY NamedCylinder(KyGePoint3d const& foot, double radius, double height, std::uint32_t feature,
                      std::uint32_t number);

TJxFACE FaceAt(TJxBODY const& body, KyGePoint3d const& point);
TJxEDGE EdgeAt(TJxBODY const& body, KyGePoint3d const& point);

// Every test ends without a live record.
class LeakChecked : public testing::Test {
protected:
  void TearDown() override { EXPECT_EQ(tjx::count_records(), 0U); }
};
