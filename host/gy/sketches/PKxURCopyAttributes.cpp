/*
 * Tells whether a sketch or a piece of geometry is a marked copy, by looking for its attribute,
 * and turns it into an ordinary one by deleting that attribute.
 */
#include "host/gy/sketches/PKxURCopyAttributes.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxURCopySketchAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001805}")
OZE_CLASS(PKxURCopyGeomAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001806}")

void PKxURCopySketchAttribute::Fields(OzeFields& f)
{
  f(m_source, stamp);
}

void PKxURCopyGeomAttribute::Fields(OzeFields& f)
{
  f(m_source);
}

bool GYxPlanarSketch::IsCopiedURSketch() const
{
  // The mark alone isn't enough: without a source sketch the copy doesn't count as one.
  auto const mark = FindAttribute<PKxURCopySketchAttribute>();
  return mark && mark->GetSourceSketch();
}

void GYxPlanarSketch::UnsetCopiedURSketch()
{
  if (auto const mark = FindAttribute<PKxURCopySketchAttribute>())
    DeleteAttribute(mark);
}

bool GYxGeometry2::IsCopiedURGeometry() const
{
  return bool(FindAttribute<PKxURCopyGeomAttribute>());
}

void GYxGeometry2::UnsetCopiedURGeometry()
{
  // Unmarked geometry must keep its flags, which are cleared below.
  if (!IsCopiedURGeometry())
    return;
  DeleteAttribute(FindAttribute<PKxURCopyGeomAttribute>());
  SetGeomFlags(kReference | kOwnerComatose, false);
  UnsetFlag(kCopy | kRefreshed);
}
