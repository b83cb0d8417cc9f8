#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"

#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxFPTransSourceSketchAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D200000000F1}")
OZE_CLASS(GYxFPTransCloneSketchAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001909}")
OZE_CLASS(PKxTransposeSketchCopyNodeAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D2000000190A}")

void GYxFPTransSourceSketchAttribute::Fields(OzeFields& f)
{
  f(m_constraint, m_copy, m_checkSum);
}

PKxTransposeSketchCopyNodeAttribute::PKxTransposeSketchCopyNodeAttribute(OzeRef<GYxNode> const& copy,
                                                                         OzeRef<GYxNode> const& source)
    : GYxAttribute(copy), m_source(source)
{
}

void PKxTransposeSketchCopyNodeAttribute::Fields(OzeFields& f)
{
  f(m_source);
}

// ---- What a sketch answers by them

bool GYxPlanarSketch::IsFPTransSourceSketch() const
{
  return FindAttribute<GYxFPTransSourceSketchAttribute>().HasTarget();
}

bool GYxPlanarSketch::IsFPTransSourceSketch(OzeRef<GYxPlanarSketch>& copy) const
{
  auto const mark = FindAttribute<GYxFPTransSourceSketchAttribute>();
  copy = mark ? mark->GetCopiedSketch() : nullptr;
  return mark.HasTarget();
}

void GYxPlanarSketch::UnsetFPTransSourceSketch()
{
  Oze::Delete(FindAttribute<GYxFPTransSourceSketchAttribute>());
}

void GYxPlanarSketch::UnsetFPTransCopiedSketch()
{
  Oze::Delete(FindAttribute<GYxFPTransCloneSketchAttribute>());
}

bool GYxGeometry2::IsFPCopiedSketchGeometry() const
{
  return FindAttribute<PKxTransposeSketchCopyNodeAttribute>().HasTarget();
}

void GYxGeometry2::UnsetFPCopiedSketchGeometry()
{
  Oze::Delete(FindAttribute<PKxTransposeSketchCopyNodeAttribute>());
}
