#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/oze/IFxInterface.h"
#include "host/oze/OzeRef.h"
#include "host/wd/WDxFeatureId.h"

class GYxPart;
class GYxUnitManager;
class TJxBrepComponent;

// Interfaces of a part document. The host offers all of them.

class IFxPart : public IFxInterface {
public:
  virtual OzeRef<GYxPart> GetPart() = 0;
  // Empty until there is a flat pattern.
  virtual OzeRef<GYxPart> GetFlatPatternPart() = 0;
};

class IFxBody : public IFxInterface {
public:
  virtual TJxBrepComponent* GetBrepComponent() = 0;
};

class IFxFeatureType : public IFxInterface {
public:
  // The type of the last feature of an owner path; 0 when the part has no such feature.
  virtual std::uint16_t GetFeatureType(WDxFeatureTag const& ownerPath) = 0;
};

// Static interface.
class IFxUnitUtil : public IFxStaticInterface {
public:
  virtual OzeRef<GYxUnitManager> GetUnitManager(OzeRef<GYxPart> part) = 0;
};

// Static interface.
class IFxBodyManagerUtil : public IFxStaticInterface {
public:
  // Appends the ids of the part's solids.
  virtual void GetBodies(OzeRef<GYxPart> part, std::vector<std::uint32_t>& ids) = 0;
  // The body is to be passed over: no active feature has made it.
  virtual bool IsExcluded(OzeRef<GYxPart> part, std::uint32_t id) = 0;
};
