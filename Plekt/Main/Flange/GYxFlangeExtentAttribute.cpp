#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"

#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"

OZE_CLASS(GYxFlangeExtentAttribute, GYxAttribute, 0, 0xF18, "{EE558505-3365-11D4-AA29-0060B0EFCC9D}")
OZE_CLASS(GYxFlangeWidthExtentAttribute, GYxFlangeExtentAttribute, 0, 0xF18,
          "{EE558506-3365-11D4-AA29-0060B0EFCC9D}")
OZE_CLASS(GYxFlangeOffsetExtentAttribute, GYxFlangeExtentAttribute, 1, 0xF18,
          "{EE558507-3365-11D4-AA29-0060B0EFCC9D}")
OZE_CLASS(GYxFlangeDistanceExtentAttribute, GYxFlangeExtentAttribute, 0, 0xF18,
          "{EE558508-3365-11D4-AA29-0060B0EFCC9D}")

GYxFlangeExtentAttribute::GYxFlangeExtentAttribute(OzeRef<GYxObject> const& owner,
                                                   OzeRef<GYxEdge> const& edge,
                                                   OzeRef<GYxReal> const& extentWidth,
                                                   OzeRef<GYxVector3> const& extentDir,
                                                   PKxFlangeExtent::PKxExtentType kind)
    : GYxAttribute(owner), m_kind(kind), m_edge(edge), m_extentWidth(extentWidth), m_extentDir(extentDir)
{
}

void GYxFlangeExtentAttribute::Fields(OzeFields& fields)
{
  fields(m_kind, m_edge, m_extentWidth, m_extentDir);
}

GYxFlangeDistanceExtentAttribute::GYxFlangeDistanceExtentAttribute(
    OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge, OzeRef<GYxPath> const& path,
    OzeRef<GYxBool> const& reverseDistance, OzeRef<GYxReal> const& distance,
    OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir)
    : GYxFlangeExtentAttribute(owner, edge, extentWidth, extentDir, PKxFlangeExtent::kDistanceExtent),
      m_path(path),
      m_distance(distance),
      m_reverse(reverseDistance)
{
}

void GYxFlangeDistanceExtentAttribute::Fields(OzeFields& fields)
{
  fields(m_path, m_distance, m_reverse);
}

GYxFlangeOffsetExtentAttribute::GYxFlangeOffsetExtentAttribute(
    OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge, OzeRef<GYxPoint3> const& refPoint1,
    OzeRef<GYxPoint3> const& refPoint2, OzeRef<GYxReal> const& offset1, OzeRef<GYxReal> const& offset2,
    OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir, OzeRef<GYxBool> const& reversed)
    : GYxFlangeExtentAttribute(owner, edge, extentWidth, extentDir, PKxFlangeExtent::kOffsetExtent),
      m_refPoint1(refPoint1),
      m_refPoint2(refPoint2),
      m_offset1(offset1),
      m_offset2(offset2),
      m_reversed(reversed)
{
}

bool GYxFlangeOffsetExtentAttribute::IsReversed() const
{
  return m_reversed && m_reversed->GetValue();
}

void GYxFlangeOffsetExtentAttribute::Fields(OzeFields& fields)
{
  fields(m_refPoint1, m_refPoint2, m_offset1, m_offset2);
  if (fields.Version() >= 1)
    fields(m_reversed);
}

BLxResult GYxFlangeOffsetExtentAttribute::PostRestoreMigrate(OzeMetaContext&)
{
  // A damaged record may lack the point.
  OzeRef<GYxNode> const neighbour =
      m_refPoint1 ? OzeRef<GYxNode>(m_refPoint1) : OzeCast<GYxNode>(OwnerNode());
  m_reversed = OzeNew<GYxBool>(GetSegment(), neighbour ? neighbour->GetFragment() : nullptr, false);
  return {};
}

GYxFlangeWidthExtentAttribute::GYxFlangeWidthExtentAttribute(
    OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge, OzeRef<GYxPoint3> const& refPoint,
    OzeRef<GYxReal> const& offset, OzeRef<GYxReal> const& width, OzeRef<GYxBool> const& reverseDir,
    OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir)
    : GYxFlangeExtentAttribute(owner, edge, extentWidth, extentDir, PKxFlangeExtent::kWidthExtent),
      m_refPoint(refPoint),
      m_offset(offset),
      m_width(width),
      m_reverseDir(reverseDir)
{
}

void GYxFlangeWidthExtentAttribute::Fields(OzeFields& fields)
{
  fields(m_refPoint, m_offset, m_width, m_reverseDir);
}
