#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxBodyHolder.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxOriginalWalls.h"

class GYxFeature;

// On a feature that is patterned: the tool bodies that its last compute applied, in that order, for the
// pattern to apply again at each occurrence.
class GYxToolBodyCacheAttribute : public GYxAttribute, public GYxBodyHolder {
  OZE_PERSISTENT(GYxToolBodyCacheAttribute)

public:
  struct Entry {
    TJxBODY body;
    std::uint32_t operation = 0;  // a GYxOperationEnumValue
  };

  explicit GYxToolBodyCacheAttribute(OzeRef<GYxFeature> const& feature);
  explicit GYxToolBodyCacheAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  void ClearData();
  // Stores a copy, for the caller's body is used up next. Ignores a null body.
  BLxResult PushData(TJxBODY const& tool, std::uint32_t operation, OzeSegment* segment = nullptr);
  std::vector<Entry> const& GetDataStack() const { return m_tools; }

  // What was there right after that compute: a later feature may take a wall of this one away. Null unless it
  // was kept.
  void KeepWalls(std::shared_ptr<WDxOriginalWalls const> walls) { m_walls = std::move(walls); }
  std::shared_ptr<WDxOriginalWalls const> const& GetWalls() const { return m_walls; }

  bool FollowsHistory() const override { return false; }
  std::vector<TJxBODY> HeldBodies() const override;
  std::function<void()> KeepHolding() override;
  void RewindBodies() override;

private:
  // Not saved: the first change after a load computes the whole history.
  std::vector<Entry> m_tools;
  std::shared_ptr<WDxOriginalWalls const> m_walls;
};
