#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/sketches/GYxGeometry2Group.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGeNurbCurve3d.h"

// Puts the outline of a blank into a sketch, and takes it out again. A polyline, of two points at least and
// in sketch coordinates, is drawn as a group with one line for each span.
struct PKxSketchUtil {
  using Sketch = OzeRef<GYxPlanarSketch> const&;
  using Point = OzeRef<GYxPoint2> const&;
  using Group = OzeRef<GYxGeometry2Group>;

  // Marked as projected, not drawn. Its z is ignored.
  static OzeRef<GYxPoint2> AddReferencePoint(Sketch sketch, KyGePoint3d const& position);

  // Consecutive spans share their points.
  static Group MakeReferenceGYPolyline(KyGePolyline3d const& polyline, Point start, Point end, Sketch sketch);
  // Each span has its own.
  static Group MakeReferencePolylineGroup(KyGePolyline3d const& polyline, Point start, Point end,
                                          Sketch sketch);
  // In model space; null when the group has no curve.
  static std::unique_ptr<KyGePolyline3d> MakePolylineFromGroup(GYxGeometry2Group const& group);
  static void SetPolylineGroupPoints(KyGePolyline3d const& polyline, GYxGeometry2Group const& group);

  // The geometry itself, the members of a group, and all their points. Nothing for an empty reference.
  static std::vector<OzeRef<GYxGeometry2>> WithAllItsParts(OzeRef<GYxGeometry2> const& geometry);
  static void DeleteSketchGeometry(std::vector<OzeRef<GYxGeometry2>> const& geometries, Sketch sketch);
};
