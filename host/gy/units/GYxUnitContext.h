#pragma once

#include <cstdint>

#include "host/gy/units/GYxUnitComplex.h"
#include "host/oze/OzeRef.h"

class GYxUnitManager;

// What reading or writing a value needs to know: the document's units, and how numbers are to look.
class GYxUnitContext {
public:
  struct Display {
    std::uint16_t word = 0;  // number of decimals; without `useWord` the document's count
    bool useWord = false;
    bool showUnit = true;
  };

  GYxUnitContext() = default;  // centimetres and degrees
  GYxUnitContext(OzeRef<GYxUnitManager> const&);
  GYxUnitContext(GYxUnit const& length, GYxUnit const& angle) : m_length(length), m_angle(angle) {}

  GYxUnitComplex const& Length() const { return m_length; }
  GYxUnitComplex const& Angle() const { return m_angle; }
  Display& DisplaySettings() { return m_display; }
  Display const& DisplaySettings() const { return m_display; }

private:
  GYxUnitComplex m_length{GYxUnit::Symbol::kCentimetre};
  GYxUnitComplex m_angle{GYxUnit::Symbol::kDegree};
  Display m_display;
};
