#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/wd/WDxName.h"

class TJxEDGE;

// On a sketch curve that was projected from an edge: the names of the two faces that meet there.
class GYxEdgeCurveAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxEdgeCurveAttribute)

public:
  GYxEdgeCurveAttribute(OzeRef<GYxObject> const& curve, WDxName first, WDxName second)
      : GYxAttribute(curve), m_first(std::move(first)), m_second(std::move(second))
  {
  }
  explicit GYxEdgeCurveAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // Marks the edge that was made from the curve with its names, if it has any.
  static void PassOn(OzeRef<GYxObject> const& curve, TJxEDGE const& edge);

  WDxName const& FirstName() const { return m_first; }
  WDxName const& SecondName() const { return m_second; }

private:
  void Fields(OzeFields& f);

  WDxName m_first, m_second;
};
