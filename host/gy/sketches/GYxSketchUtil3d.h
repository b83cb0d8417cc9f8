#pragma once

#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/tjx/entities/TJxENTITY.h"

// On a sketch curve that was projected from the model: the edge that it shows. The curve becomes reference
// geometry by it.
class GYxProjectedEdgeAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxProjectedEdgeAttribute)

public:
  GYxProjectedEdgeAttribute(OzeRef<GYxGeometry2> const& curve, OzeRef<GYxEdge> edge);
  explicit GYxProjectedEdgeAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxEdge> GetEdge() const { return m_edge; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxEdge> m_edge;
};

struct GYxSketchUtil3d {
  // The edge behind a projected curve; empty for a drawn one, and when the edge is lost.
  static TJxEDGE FindEdge(OzeRef<GYxGeometry> const& curve);
};
