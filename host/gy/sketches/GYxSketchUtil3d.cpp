#include "host/gy/sketches/GYxSketchUtil3d.h"

#include <vector>

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxProjectedEdgeAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001502}")

GYxProjectedEdgeAttribute::GYxProjectedEdgeAttribute(OzeRef<GYxGeometry2> const& curve, OzeRef<GYxEdge> edge)
    : GYxAttribute(curve), m_edge(std::move(edge))
{
  curve->SetGeomFlags(GYxGeometry2::kReference, true);
}

void GYxProjectedEdgeAttribute::Fields(OzeFields& f)
{
  f(m_edge);
}

TJxEDGE GYxSketchUtil3d::FindEdge(OzeRef<GYxGeometry> const& curve)
{
  auto const projected = curve ? curve->FindAttribute<GYxProjectedEdgeAttribute>() : nullptr;
  std::vector<TJxEDGE> edges;
  if (projected && projected->GetEdge())
    projected->GetEdge()->GetEdge(nullptr, edges);
  return edges.empty() ? TJxEDGE() : edges.front();
}
