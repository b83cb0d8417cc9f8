#pragma once

#include "Plekt/Main/Flange/PKxFlangeExtent.h"

// How a flange is bounded, for those who do not know the extent classes. The attributes share the nodes of
// the extent that published them.
class GYxFlangeExtentAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxFlangeExtentAttribute)
public:
  GYxFlangeExtentAttribute(OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge,
                           OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir,
                           PKxFlangeExtent::PKxExtentType kind = PKxFlangeExtent::kEdgeExtent);
  explicit GYxFlangeExtentAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  // Never kFromToExtent.
  PKxFlangeExtent::PKxExtentType GetKind() const { return m_kind; }
  OzeRef<GYxEdge> GetEdge() const { return m_edge; }
  OzeRef<GYxReal> GetExtentWidth() const { return m_extentWidth; }
  OzeRef<GYxVector3> GetExtentDir() const { return m_extentDir; }

private:
  void Fields(OzeFields&);

  PKxFlangeExtent::PKxExtentType m_kind = PKxFlangeExtent::kEdgeExtent;
  OzeRef<GYxEdge> m_edge;
  OzeRef<GYxReal> m_extentWidth;
  OzeRef<GYxVector3> m_extentDir;
};

class GYxFlangeDistanceExtentAttribute : public GYxFlangeExtentAttribute {
  OZE_PERSISTENT(GYxFlangeDistanceExtentAttribute)
public:
  GYxFlangeDistanceExtentAttribute(OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge,
                                   OzeRef<GYxPath> const& path, OzeRef<GYxBool> const& reverseDistance,
                                   OzeRef<GYxReal> const& distance, OzeRef<GYxReal> const& extentWidth,
                                   OzeRef<GYxVector3> const& extentDir);
  explicit GYxFlangeDistanceExtentAttribute(OzeStream const* stream) : GYxFlangeExtentAttribute(stream) {}

  OzeRef<GYxPath> GetPath() const { return m_path; }
  OzeRef<GYxReal> GetDistance() const { return m_distance; }
  OzeRef<GYxBool> GetReverseDistance() const { return m_reverse; }

private:
  void Fields(OzeFields&);

  OzeRef<GYxPath> m_path;
  OzeRef<GYxReal> m_distance;
  OzeRef<GYxBool> m_reverse;
};

class GYxFlangeOffsetExtentAttribute : public GYxFlangeExtentAttribute {
  OZE_PERSISTENT(GYxFlangeOffsetExtentAttribute)
public:
  // `reversed`: the flange starts at the second point. An empty one counts as false.
  GYxFlangeOffsetExtentAttribute(OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge,
                                 OzeRef<GYxPoint3> const& refPoint1, OzeRef<GYxPoint3> const& refPoint2,
                                 OzeRef<GYxReal> const& offset1, OzeRef<GYxReal> const& offset2,
                                 OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir,
                                 OzeRef<GYxBool> const& reversed);
  explicit GYxFlangeOffsetExtentAttribute(OzeStream const* stream) : GYxFlangeExtentAttribute(stream) {}

  OzeRef<GYxPoint3> GetStartRef() const { return IsReversed() ? m_refPoint2 : m_refPoint1; }
  OzeRef<GYxPoint3> GetEndRef() const { return IsReversed() ? m_refPoint1 : m_refPoint2; }
  OzeRef<GYxReal> GetStartOffsetRef() const { return IsReversed() ? m_offset2 : m_offset1; }
  OzeRef<GYxReal> GetEndOffsetRef() const { return IsReversed() ? m_offset1 : m_offset2; }
  OzeRef<GYxBool> GetReversedFlag() const { return m_reversed; }

private:
  bool IsReversed() const;
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  OzeRef<GYxPoint3> m_refPoint1;
  OzeRef<GYxPoint3> m_refPoint2;
  OzeRef<GYxReal> m_offset1;
  OzeRef<GYxReal> m_offset2;
  OzeRef<GYxBool> m_reversed;
};

// It does not tell whether the width is centred.
class GYxFlangeWidthExtentAttribute : public GYxFlangeExtentAttribute {
  OZE_PERSISTENT(GYxFlangeWidthExtentAttribute)
public:
  GYxFlangeWidthExtentAttribute(OzeRef<GYxObject> const& owner, OzeRef<GYxEdge> const& edge,
                                OzeRef<GYxPoint3> const& refPoint, OzeRef<GYxReal> const& offset,
                                OzeRef<GYxReal> const& width, OzeRef<GYxBool> const& reverseDir,
                                OzeRef<GYxReal> const& extentWidth, OzeRef<GYxVector3> const& extentDir);
  explicit GYxFlangeWidthExtentAttribute(OzeStream const* stream) : GYxFlangeExtentAttribute(stream) {}

  OzeRef<GYxPoint3> GetRefPoint() const { return m_refPoint; }
  OzeRef<GYxReal> GetOffset() const { return m_offset; }
  OzeRef<GYxReal> GetWidth() const { return m_width; }
  OzeRef<GYxBool> GetReverseDir() const { return m_reverseDir; }

private:
  void Fields(OzeFields&);

  OzeRef<GYxPoint3> m_refPoint;
  OzeRef<GYxReal> m_offset;
  OzeRef<GYxReal> m_width;
  OzeRef<GYxBool> m_reverseDir;
};
