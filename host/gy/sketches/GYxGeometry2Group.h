#pragma once

#include "host/gy/sketches/GYxGeometry2.h"

// Geometry of a sketch that belongs together, such as the spans of a polyline. Its members are in the sketch
// by themselves, and outlive it.
class GYxGeometry2Group : public GYxGeometry2 {
  OZE_PERSISTENT(GYxGeometry2Group)

public:
  using GYxGeometry2::GYxGeometry2;

  void Add(OzeRef<GYxGeometry2> const& member);
  // Those that live, in their order. With `expandInner` the members of an inner group stand in its place.
  std::vector<OzeRef<GYxGeometry2>> GetMembers(bool expandInner) const;

  Links GetLinks() const override;
  void SetLinks(Links const& links) override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxGeometry2>> m_members;
};
