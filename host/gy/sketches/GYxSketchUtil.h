#pragma once

#include "host/gy/sketches/GYxArc2.h"
#include "host/gy/sketches/GYxLine2.h"
#include "host/gy/sketches/GYxLoop.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxTransformer.h"

class GYxProfile;

class GYxProfile;

// Drawing. A plate's outline with a hole:
//
//   auto sketch = GYxSketchUtil::MakeSketch(OzeNew<GYxPlane>(fragment, fragment, KyGePlane()));
//   auto corners = GYxSketchUtil::AddPoints(sketch, {{0, 0}, {10, 0}, {10, 5}, {0, 5}});
//   profile->AddLoop(GYxSketchUtil::MakeLoop(GYxSketchUtil::AddPolygon(sketch, corners)));
//   profile->AddLoop(GYxSketchUtil::MakeLoop({GYxSketchUtil::AddCircle(sketch, {5, 2.5}, 0.5)}));
struct GYxSketchUtil {
  using Sketch = OzeRef<GYxPlanarSketch> const&;
  using Point = OzeRef<GYxPoint2> const&;

  // What feeds the sketch's transform; empty when that is no aligner.
  static OzeRef<GYxTransformer> SketchAligner(Sketch sketch);

  // An empty sketch with its transform and its aligner on the plane.
  static OzeRef<GYxPlanarSketch> MakeSketch(OzeRef<GYxPlane> const& plane);

  // Deletes all that is drawn, and the loops of the profile, which may be empty.
  static void Clear(GYxPlanarSketch& sketch, OzeRef<GYxProfile> const& profile);

  static OzeRef<GYxPoint2> AddPoint(Sketch sketch, KyGePoint2d const& position);
  static std::vector<OzeRef<GYxPoint2>> AddPoints(Sketch sketch, std::vector<KyGePoint2d> const& positions);
  static OzeRef<GYxLine2> AddLine(Sketch sketch, Point start, Point end);
  // Lines from each corner to the next, and from the last to the first.
  static std::vector<OzeRef<GYxCurve2>> AddPolygon(Sketch sketch,
                                                   std::vector<OzeRef<GYxPoint2>> const& corners);
  // Counter-clockwise.
  static OzeRef<GYxArc2> AddArc(Sketch sketch, KyGePoint2d const& centre, Point start, Point end);
  static OzeRef<GYxArc2> AddCircle(Sketch sketch, KyGePoint2d const& centre, double radius);

  // Without loops, with its wire set and the boundary of that. Its first loop ties it to a sketch.
  static OzeRef<GYxProfile> MakeProfile(OzeRef<GYxFragment> const& fragment);
  // A curve of the same kind between the two points: a segment, a spline, or a counter-clockwise circular or
  // elliptical arc. It is given in sketch coordinates, and its z is ignored. Empty for any other.
  static OzeRef<GYxCurve2> MakeGYCurve(KyGeCurve3d const& curve, Point start, Point end, Sketch sketch);
  // Gives a curve that was made so another shape of its kind; an arc opens or closes. The node, its tag and
  // what hangs on it stay. Its two ends are the caller's to move.
  static void UpdateProjectedGeometry(KyGeCurve3d const& curve, OzeRef<GYxCurve2> const& shown);

  // It begins at the point and runs along the sketch's x axis.
  static OzeRef<GYxString> AddText(Sketch sketch, Point start, std::wstring const& text, double height);

  // A loop along the curves, which must be given in their order, each sharing a point with the next; their
  // own directions don't matter. `start`, an end of the first, tells how to follow a single one, or two that
  // close. Empty without curves.
  static OzeRef<GYxLoop> MakeLoop(std::vector<OzeRef<GYxCurve2>> const& curves,
                                  OzeRef<GYxPoint2> const& start = {});
};
