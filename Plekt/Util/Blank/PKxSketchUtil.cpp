/*
 * Converts between polylines and groups of sketch lines, and collects geometry with its points for
 * deletion. Both drawing methods go through DrawSpans and differ only in whether neighbouring
 * lines use one point or two at a corner. Reading and moving a group rely on SpansOf, which keeps
 * the order of the members, so that order has to follow the polyline.
 */
#include "Plekt/Util/Blank/PKxSketchUtil.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxSketchUtil.h"

namespace {

constexpr std::uint32_t kNotEditable = 0x10000;  // object flag

enum class Corners { kShared, kOwn };

PKxSketchUtil::Group DrawSpans(KyGePolyline3d const& polyline, OzeRef<GYxPoint2> from,
                               OzeRef<GYxPoint2> const& end, OzeRef<GYxPlanarSketch> const& sketch,
                               Corners corners)
{
  auto const group = OzeNew<GYxGeometry2Group>(sketch, sketch->GetFragment(), sketch);
  sketch->AddGeometry(group);
  // The first and last control points are not read, because the caller's two points take their
  // place. Four control points give two inner corners and three lines: from to P1, P1 to P2, P2 to
  // end. Two control points give a single line.
  for (int i = 1; i + 1 < polyline.numControlPoints(); ++i) {
    OzeRef<GYxPoint2> const to = PKxSketchUtil::AddReferencePoint(sketch, polyline.controlPointAt(i));
    group->Add(GYxSketchUtil::AddLine(sketch, from, to));
    // With own corners a second point is made at the same position, so the next line can be moved
    // without pulling this one along.
    from = corners == Corners::kShared ? to
                                       : PKxSketchUtil::AddReferencePoint(sketch, polyline.controlPointAt(i));
  }
  group->Add(GYxSketchUtil::AddLine(sketch, from, end));
  return group;
}

// Those of its members that are open curves with both their points.
std::vector<OzeRef<GYxCurve2>> SpansOf(GYxGeometry2Group const& group)
{
  std::vector<OzeRef<GYxCurve2>> spans;
  for (OzeRef<GYxGeometry2> const& member : group.GetMembers(false))
    if (auto const span = OzeCast<GYxCurve2>(member); span && span->GetStartPoint() && span->GetEndPoint())
      spans.push_back(span);
  return spans;
}

}  // namespace

OzeRef<GYxPoint2> PKxSketchUtil::AddReferencePoint(Sketch sketch, KyGePoint3d const& position)
{
  OzeRef<GYxPoint2> const point = GYxSketchUtil::AddPoint(sketch, {position.x, position.y});
  point->SetGeomFlags(GYxGeometry2::kReference, true);
  point->SetFlag(kNotEditable);
  return point;
}

PKxSketchUtil::Group PKxSketchUtil::MakeReferenceGYPolyline(KyGePolyline3d const& polyline, Point start,
                                                            Point end, Sketch sketch)
{
  return DrawSpans(polyline, start, end, sketch, Corners::kShared);
}

PKxSketchUtil::Group PKxSketchUtil::MakeReferencePolylineGroup(KyGePolyline3d const& polyline, Point start,
                                                               Point end, Sketch sketch)
{
  return DrawSpans(polyline, start, end, sketch, Corners::kOwn);
}

std::unique_ptr<KyGePolyline3d> PKxSketchUtil::MakePolylineFromGroup(GYxGeometry2Group const& group)
{
  std::vector<OzeRef<GYxCurve2>> const spans = SpansOf(group);
  if (spans.empty())
    return nullptr;
  KyArray<KyGePoint3d> corners;
  // Each span gives its start, and the last one also its end, so three spans make four corners. A
  // gap between two spans is not noticed, since the ends before the last are not read.
  for (OzeRef<GYxCurve2> const& span : spans)
    corners.push_back(span->GetStartPoint()->GetPosition3d());
  corners.push_back(spans.back()->GetEndPoint()->GetPosition3d());
  return std::make_unique<KyGePolyline3d>(corners);
}

// Expects sketch coordinates, so a result of MakePolylineFromGroup can't be passed back without a
// transform.
void PKxSketchUtil::SetPolylineGroupPoints(KyGePolyline3d const& polyline, GYxGeometry2Group const& group)
{
  std::vector<OzeRef<GYxCurve2>> const spans = SpansOf(group);
  KyArray<KyGePoint3d> const corners = polyline.controlPoints();
  // Stops at the shorter of the two: three corners set two spans, and no lines are added or
  // removed. A shared point is set twice, to the same corner. Writing the bound as i + 1 also
  // covers an empty polyline.
  for (std::size_t i = 0; i < spans.size() && i + 1 < corners.size(); ++i) {
    spans[i]->GetStartPoint()->SetPosition({corners[i].x, corners[i].y});
    spans[i]->GetEndPoint()->SetPosition({corners[i + 1].x, corners[i + 1].y});
  }
}

std::vector<OzeRef<GYxGeometry2>> PKxSketchUtil::WithAllItsParts(OzeRef<GYxGeometry2> const& geometry)
{
  std::vector<OzeRef<GYxGeometry2>> parts;
  GYxNodeSet seen;
  auto const add = [&](OzeRef<GYxGeometry2> const& part) {
    if (part && seen.insert(part))
      parts.push_back(part);
  };
  add(geometry);
  // The list grows while it is walked, so it is indexed: iterators would not survive the growth.
  // Members of nested groups, and their points, are reached in the same pass, and the set keeps a
  // point shared by two lines from being listed twice.
  for (std::size_t next = 0; next < parts.size(); ++next) {
    if (auto const group = OzeCast<GYxGeometry2Group>(parts[next]))
      std::ranges::for_each(group->GetMembers(false), add);
    else if (auto const curve = OzeCast<GYxCurve2>(parts[next]))
      std::ranges::for_each(curve->GetAllPointUses(), add);
  }
  return parts;
}

void PKxSketchUtil::DeleteSketchGeometry(std::vector<OzeRef<GYxGeometry2>> const& geometries, Sketch sketch)
{
  std::vector<OzeRef<GYxGeometry2>> going;
  // Points are collected along with their curves, so that no loose points stay behind in the
  // sketch.
  for (OzeRef<GYxGeometry2> const& geometry : geometries)
    std::ranges::copy(WithAllItsParts(geometry), std::back_inserter(going));
  sketch->DeleteGeometries(going);
}
