#pragma once

#include <memory>

#include "host/gy/units/GYxUnitComplex.h"
#include "host/gy/units/GYxUnitContext.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeRef.h"

// The units in which a document's user reads and types lengths and angles: centimetres and degrees until it
// is told otherwise.
class GYxUnitManager : public OzeIDed {
  OZE_PERSISTENT(GYxUnitManager)

public:
  using OzeIDed::OzeIDed;

  // The manager of the object's document; empty outside documents.
  static OzeRef<GYxUnitManager> LookupUnitManager(OzeRefBase const& object);
  static OzeRef<GYxUnitManager> Of(OzeDatabase&);
  // A manager of no document; the caller deletes it.
  static OzeRef<GYxUnitManager> Make(OzeSegment*);

  GYxUnitComplex const& LengthUnit() const { return m_length; }
  GYxUnitComplex const& AngleUnit() const { return m_angle; }

  // No parameter changes its value by this: an expression keeps the units that it was read in.
  // False, and no change, unless the two are a simple length and a simple angle.
  bool SetUnits(GYxUnit const& length, GYxUnit const& angle);

private:
  void Fields(OzeFields&);

  GYxUnitComplex m_length{GYxUnit::Symbol::kCentimetre};
  GYxUnitComplex m_angle{GYxUnit::Symbol::kDegree};
};
