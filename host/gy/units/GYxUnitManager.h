#pragma once

#include <memory>

#include "host/gy/units/GYxUnitComplex.h"
#include "host/gy/units/GYxUnitContext.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

// The units in which a document's user reads and types lengths and angles.
class GYxUnitSystem {
public:
  GYxUnit const* Length() const { return &m_length; }
  GYxUnit const* Angle() const { return &m_angle; }
  std::unique_ptr<GYxUnitComplex> InstanceLength(GYxUnitContext const&) const;
  std::unique_ptr<GYxUnitComplex> InstanceAngle(GYxUnitContext const&) const;

private:
  friend class GYxUnitManager;
  GYxUnitComplex m_length{GYxUnit::Symbol::kCentimetre};
  GYxUnitComplex m_angle{GYxUnit::Symbol::kDegree};
};

class GYxUnitSystemManager {
public:
  GYxUnitSystem const* CurrentUnitSystem() const { return &m_current; }

private:
  friend class GYxUnitManager;
  GYxUnitSystem m_current;
};

// Keeps the unit system of one document: centimetres and degrees until it is told otherwise.
class GYxUnitManager : public OzeIDed {
  OZE_PERSISTENT(GYxUnitManager)

public:
  using OzeIDed::OzeIDed;

  // The manager of the object's document; empty outside documents.
  static OzeRef<GYxUnitManager> LookupUnitManager(OzeRefBase const& object);
  static OzeRef<GYxUnitManager> Of(OzeDatabase&);
  // A manager of no document; the caller deletes it.
  static OzeRef<GYxUnitManager> Make(OzeSegment*);

  GYxUnitSystemManager const* System() const { return &m_system; }
  // Short for the units of the current system, in the form that GYxUnitUtil takes.
  GYxUnitComplex const& LengthUnit() const { return m_system.m_current.m_length; }
  GYxUnitComplex const& AngleUnit() const { return m_system.m_current.m_angle; }

  // No parameter changes its value by this: an expression keeps the units that it was read in.
  // False, and no change, unless the two are a simple length and a simple angle.
  bool SetUnits(GYxUnit const& length, GYxUnit const& angle);

private:
  void Fields(OzeFields&);

  GYxUnitSystemManager m_system;
};
