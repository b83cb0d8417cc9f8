#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"

#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxBrowserCollectorChildAttribute, GYxAttribute, 0, 0, "{EDEFF63F-DFD1-4F80-8342-F25AD7FB0828}")
OZE_CLASS(GYxBrowserFlangeChildAttribute, GYxBrowserCollectorChildAttribute, 0, 0,
          "{F78AB20A-93EB-4DE8-83ED-C23035AC6C42}")
OZE_CLASS(GYxBrowserCFlangeChildAttribute, GYxBrowserCollectorChildAttribute, 0, 0,
          "{1DE4CBAD-4FD4-4E3C-85DC-DA3ABDDB0503}")

GYxBrowserCollectorChildAttribute::GYxBrowserCollectorChildAttribute(
    OzeRef<GYxNode> const& child, OzeRef<GYxBrowserCollector> const& parent)
    : GYxAttribute(child), m_parent(parent)
{
}

void GYxBrowserCollectorChildAttribute::Fields(OzeFields& f)
{
  f(m_parent);
}

GYxBrowserFlangeChildAttribute::GYxBrowserFlangeChildAttribute(OzeRef<GYxNode> const& child,
                                                               OzeRef<GYxBrowserCollector> const& parent,
                                                               OzeRef<GYxReal> const& distance,
                                                               OzeRef<GYxReal> const& angle)
    : GYxBrowserCollectorChildAttribute(child, parent), m_distance(distance), m_angle(angle)
{
}

void GYxBrowserFlangeChildAttribute::Fields(OzeFields& f)
{
  f(m_distance, m_angle);
}

GYxBrowserCFlangeChildAttribute::GYxBrowserCFlangeChildAttribute(OzeRef<GYxNode> const& child,
                                                                 OzeRef<GYxBrowserCollector> const& parent,
                                                                 OzeRef<GYxReal> const& offset)
    : GYxBrowserCollectorChildAttribute(child, parent), m_offset(offset)
{
}

void GYxBrowserCFlangeChildAttribute::Fields(OzeFields& f)
{
  f(m_offset);
}
