// What the extents show to others: their attributes and their dimensions.

#include "Plekt/Main/Flange/GYxFlangeExtentAttribute.h"
#include "Plekt/Util/Flange/PKxExtentsUtil.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// Replaces what the owner shows so far. The search goes by GYxFlangeExtentAttribute whichever
// Attribute is about to be made, and the one found is deleted before the new one is attached.
// Without an owner nothing happens.
template <class Attribute, class... Argument>
void Publish(OzeRef<GYxObject> const& owner, Argument const&... arguments)
{
  if (!owner)
    return;
  if (auto const old = owner->FindAttribute<GYxFlangeExtentAttribute>())
    owner->DeleteAttribute(old);
  OzeNew<Attribute>(owner->GetSegment(), owner, arguments...);
}

OzeRef<GYxFeatureDimInfo> NewLength(PKxFlangeExtent const& extent, PKxFlangeExtent::Points points,
                                    KyGeMatrix3d const& frame, OzeRef<GYxReal> const& driven)
{
  return OzeNew<GYxFeatureDimInfo>(extent.GetSegment(), std::move(points), frame, GYxFeatureDimInfo::kLinear,
                                   driven);
}

// None without a direction.
PKxFlangeExtent::Points Span(KyGePoint3d const& start, KyGeVector3d const& direction,
                             OzeRef<GYxReal> const& length)
{
  if (!length || direction.isZeroLength())
    return {};
  // The direction counts by its heading alone, as it is normalized: from the origin, direction (0,
  // 0, 2) and length 5 end at (0, 0, 5). A negative length ends on the other side of the start.
  return {start, start + direction.normal() * length->GetValue()};
}

// Its x runs along the span, and its plane holds the model's x axis too, or else the y axis.
KyGeMatrix3d FrameAlong(PKxFlangeExtent::Points const& span)
{
  // Without two distinct points there is no direction to build on, so the default matrix goes
  // back.
  if (span.size() != 2 || span[0].isEqualTo(span[1]))
    return {};
  KyGeVector3d const way = span[1] - span[0];
  // An x axis parallel to the span would have nothing left after the projection below, hence the y
  // axis in that case.
  KyGeVector3d const aside =
      way.isParallelTo(KyGeVector3d::kXAxis) ? KyGeVector3d::kYAxis : KyGeVector3d::kXAxis;
  KyGeVector3d const x = way.normal();
  // The part of the helper axis along the span is taken off, which leaves a right angle to x. A
  // span from the origin to (0, 4, 0) gives x = (0, 1, 0), y = (1, 0, 0) and z = (0, 0, -1).
  KyGeVector3d const y = aside.orthoProject(x).normal(KyGeTol(0));
  return KyGeMatrix3d().setCoordSystem(span[0], x, y, x.crossProduct(y));
}

}  // namespace

void PKxFlangeExtent::CreateExtentAttribute(OzeRef<GYxObject> const& owner)
{
  Publish<GYxFlangeExtentAttribute>(owner, m_edge, m_extentWidth, m_extentDir);
}

void PKxFlangeWidthExtent::CreateExtentAttribute(OzeRef<GYxObject> const& owner)
{
  Publish<GYxFlangeWidthExtentAttribute>(owner, GetEdge(), m_refPoint, m_offset, m_width, m_reverseDir,
                                         GetExtentWidth(), GetExtentDir());
}

void PKxFlangeOffsetExtent::CreateExtentAttribute(OzeRef<GYxObject> const& owner)
{
  // An extent that was just made or loaded has not worked out the order of its points yet.
  if (std::vector<TJxEDGE> edges; GetEdge() && GetEdge()->GetEdgeWithoutHealthChange(edges)) {
    Points points;
    (void)ComputeExtents(edges.front(), points);
  }
  // Has to follow the computation above, which is run for the order it leaves in m_orderReversed;
  // its points and result are dropped. If no edge is found, the order already held is published.
  OzeRef<GYxBool> const reversed = OzeNew<GYxBool>(GetSegment(), GetFragment(), m_orderReversed);
  Publish<GYxFlangeOffsetExtentAttribute>(owner, GetEdge(), m_refPoint1, m_refPoint2, m_offset1, m_offset2,
                                          GetExtentWidth(), GetExtentDir(), reversed);
}

void PKxFlangeDistanceExtent::CreateExtentAttribute(OzeRef<GYxObject> const& owner)
{
  Publish<GYxFlangeDistanceExtentAttribute>(owner, GetEdge(), m_path, m_reverse, m_distance, GetExtentWidth(),
                                            GetExtentDir());
}

void PKxFlangeExtent::GetExtentDims(Dimensions&, KyGeMatrix3d const&) {}

void PKxFlangeWidthExtent::GetExtentDims(Dimensions& dims, KyGeMatrix3d const& frame)
{
  OzeRef<PKxFlangeExtentState> const state = GetExtentState();
  if (IsCentered()) {
    // A comatose extent may still hold points of an earlier computation, so they are left out. The
    // dimension for the width is added all the same, with no points.
    Points const placed =
        state && !IsComatose() ? Points{state->GetStartPoint(), state->GetEndPoint()} : Points();
    dims.push_back(NewLength(*this, placed, frame, m_width));
    return;
  }
  // The extent's direction is that of the edge, also when offset and width count against it.
  KyGeVector3d direction = m_refPoint && GetExtentDir() ? GetExtentDir()->GetVector() : KyGeVector3d();
  // Extents born before kWidthProjectsAndOrders keep the edge's direction here even when reversed.
  if (m_reverseDir && m_reverseDir->GetValue() && GetBirthday() >= PKxExtentsUtil::kWidthProjectsAndOrders)
    direction.negate();
  // With the reference point at 0, offset 2 and width 5 along +x, the offset runs from 0 to 2 and
  // the width from 2 to 7. Reversed, they run from 0 to -2 and from -2 to -7.
  Points const offset = Span(m_refPoint ? m_refPoint->GetPoint() : KyGePoint3d(), direction, m_offset);
  dims.push_back(NewLength(*this, offset, frame, m_offset));
  // The width starts where the offset ends, so an offset without points leaves the width without
  // points too.
  dims.push_back(
      NewLength(*this, offset.empty() ? offset : Span(offset.back(), direction, m_width), frame, m_width));
}

void PKxFlangeOffsetExtent::GetExtentDims(Dimensions& dims, KyGeMatrix3d const& frame)
{
  // Each offset is measured towards the other point, so one point alone is of no use. Both then
  // stay at the default, their difference is zero and Span returns no points.
  bool const complete = m_refPoint1 && m_refPoint2;
  KyGePoint3d const first = complete ? m_refPoint1->GetPoint() : KyGePoint3d();
  KyGePoint3d const second = complete ? m_refPoint2->GetPoint() : KyGePoint3d();
  // With the points at 0 and 10 on x and offsets 1 and 2, the first span runs from 0 to 1 and the
  // second from 10 back to 8.
  dims.push_back(NewLength(*this, Span(first, second - first, m_offset1), frame, m_offset1));
  dims.push_back(NewLength(*this, Span(second, first - second, m_offset2), frame, m_offset2));
}

void PKxFlangeDistanceExtent::GetExtentDims(Dimensions& dims, KyGeMatrix3d const&)
{
  Points points;
  (void)ComputeExtents({}, points);  // without points the dimension is not drawn
  // The frame comes from the span itself and not from the caller, whose frame is ignored here.
  dims.push_back(NewLength(*this, points, FrameAlong(points), m_distance));
}

bool PKxFlangeExtent::GetDimOrientInfo(KyGeVector3d& edgeDirection, KyGeVector3d& faceNormal,
                                       KyGePoint3d& origin) const
{
  std::vector<TJxEDGE> edges;
  if (!m_edge || !m_edge->GetEdgeWithoutHealthChange(edges))
    return false;
  // An edge without a face leaves faceNormal as the caller set it, and the result can still be
  // true. Give it a value before the call.
  if (TJxFACE const face = tjx::get_face(edges.front()))
    faceNormal = tjx::plane_normal(face);
  edgeDirection = tjx::edge_start_direction(edges.front());
  origin = tjx::edge_start_position(edges.front());
  // A zero direction cannot orient a dimension. The outputs have been written by then, so look at
  // the result before using them.
  return !edgeDirection.isZeroLength();
}
