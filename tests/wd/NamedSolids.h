#pragma once

#include "host/wd/WDxFeatureIdentifier.h"
#include "tests/tjx/Solids.h"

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
