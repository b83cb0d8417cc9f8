#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "host/gy/core/GYxAttribute.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxName.h"

class WDxNameIndex;

// On a feature that lays a planar face: which way the face's straight edges ran, counted from the x axis that
// it was given. While one of them is left the face can be laid as before, whatever became of the others.
class GYxEdgeBearingsAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxEdgeBearingsAttribute)

public:
  struct Axis {
    TJxEDGE edge;        // that it was taken from
    KyGePoint3d origin;  // where that begins in the outline of the face
    KyGeVector3d x;
  };

  explicit GYxEdgeBearingsAttribute(OzeRef<GYxObject> const& owner) : GYxAttribute(owner) {}
  explicit GYxEdgeBearingsAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // By the edge that gave it at first or, while that is gone, by the next that is there.
  std::optional<Axis> FindAxis(TJxFACE const& face, WDxNameIndex const& names) const;

  // Edges that are gone keep their bearings and their turn, for they may come back; once there are hundreds,
  // they are forgotten. New ones are asked last, that of the axis and the longest first. The edge of the axis
  // may be empty.
  void Note(TJxFACE const& face, Axis const& axis, WDxNameIndex const& names);

private:
  void Fields(OzeFields& fields);

  std::vector<std::pair<WDxName, double>> m_bearings;  // in the order in which they are asked
};
