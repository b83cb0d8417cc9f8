#pragma once

#include "host/blx/BLxSequentialSet.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/wd/WDxName.h"

class GYxFeature;

// On a round or chamfer from an older document: the names of the edges that it was given.
class GYxGeneratedNameAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxGeneratedNameAttribute)

public:
  explicit GYxGeneratedNameAttribute(OzeRef<GYxFeature> const& feature);
  explicit GYxGeneratedNameAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  BLxSequentialSet<WDxName> const& GetGeneratedNames() const { return m_names; }
  void SetGeneratedNames(BLxSequentialSet<WDxName> const& names) { m_names = names; }

private:
  void Fields(OzeFields& f);

  BLxSequentialSet<WDxName> m_names;
};
