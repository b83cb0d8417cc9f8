#pragma once

#include "host/gy/core/GYxAttribute.h"

class GYxBrowserCollector;
class GYxNode;
class GYxReal;

// Marks a node as the child of a collector.
class GYxBrowserCollectorChildAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxBrowserCollectorChildAttribute)

public:
  GYxBrowserCollectorChildAttribute(OzeRef<GYxNode> const& child, OzeRef<GYxBrowserCollector> const& parent);
  explicit GYxBrowserCollectorChildAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxBrowserCollector> GetParent() const { return m_parent; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxBrowserCollector> m_parent;
};

// On the children of a flange: the dimensions that the browser offers for editing.
class GYxBrowserFlangeChildAttribute : public GYxBrowserCollectorChildAttribute {
  OZE_PERSISTENT(GYxBrowserFlangeChildAttribute)

public:
  GYxBrowserFlangeChildAttribute(OzeRef<GYxNode> const& child, OzeRef<GYxBrowserCollector> const& parent,
                                 OzeRef<GYxReal> const& distance, OzeRef<GYxReal> const& angle);
  explicit GYxBrowserFlangeChildAttribute(OzeStream const* stream) : GYxBrowserCollectorChildAttribute(stream)
  {
  }

  OzeRef<GYxReal> GetDistance() const { return m_distance; }
  OzeRef<GYxReal> GetAngle() const { return m_angle; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxReal> m_distance;
  OzeRef<GYxReal> m_angle;
};

// On the children of a contour flange.
class GYxBrowserCFlangeChildAttribute : public GYxBrowserCollectorChildAttribute {
  OZE_PERSISTENT(GYxBrowserCFlangeChildAttribute)

public:
  GYxBrowserCFlangeChildAttribute(OzeRef<GYxNode> const& child, OzeRef<GYxBrowserCollector> const& parent,
                                  OzeRef<GYxReal> const& offset);
  explicit GYxBrowserCFlangeChildAttribute(OzeStream const* stream)
      : GYxBrowserCollectorChildAttribute(stream)
  {
  }

  OzeRef<GYxReal> GetOffsetDistance() const { return m_offset; }
  void SetOffsetDistance(OzeRef<GYxReal> const& offset) { m_offset = offset; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxReal> m_offset;
};
