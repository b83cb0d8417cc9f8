#pragma once

#include "host/gy/core/GYxObject.h"
#include "host/gy/sketches/GYxSketchOccGeom.h"

class KyGeCurve3d;

// A curve as a loop runs along it. Start and end are in running order, null on a closed curve.
class GYxCurve2Traversal : public GYxObject {
  OZE_PERSISTENT(GYxCurve2Traversal)

public:
  // `forward`: the curve's own direction agrees.
  GYxCurve2Traversal(OzeRef<GYxPlanarSketch> sketch, GYxSketchOccGeom const& curve,
                     GYxSketchOccGeom const& start, GYxSketchOccGeom const& end, bool forward);
  explicit GYxCurve2Traversal(OzeStream const* stream) : GYxObject(stream) {}

  OzeRef<GYxPlanarSketch> GetPlanarSketch() const { return m_sketch; }
  GYxSketchOccGeom GetCurve() const { return m_curve; }
  GYxSketchOccGeom GetStartPoint() const { return m_start; }
  GYxSketchOccGeom GetEndPoint() const { return m_end; }

  WDxGenTag GetCurveTag() const { return GetCurve().GetProfileTag(); }
  WDxGenTag GetStartPointTag() const { return GetStartPoint().GetProfileTag(); }
  WDxGenTag GetEndPointTag() const { return GetEndPoint().GetProfileTag(); }

  // In model space and in running order; null when the curve is gone or has no length.
  std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const;

  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
  OzeRef<GYxGeometry2> m_curve;
  OzeRef<GYxGeometry2> m_start;
  OzeRef<GYxGeometry2> m_end;
  bool m_forward = true;
};
