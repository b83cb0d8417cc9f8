#pragma once

#include "host/gy/sketches/GYxCurve2.h"

// A smooth curve through points of a sketch. It has no handles.
class GYxSpline2 : public GYxCurve2 {
  OZE_PERSISTENT(GYxSpline2)

public:
  // Two points at least, from start to end; the last may be the first again.
  GYxSpline2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch,
             std::vector<OzeRef<GYxPoint2>> const& through);
  explicit GYxSpline2(OzeStream const* stream) : GYxCurve2(stream) {}

  std::vector<OzeRef<GYxPoint2>> const& GetMiddlePoints() const { return m_middle; }
  void SetMiddlePoints(std::vector<OzeRef<GYxPoint2>> const& points) { Change(m_middle, points); }

  std::vector<OzeRef<GYxPoint2>> GetAllPointUses() const override;
  std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const override;
  Links GetLinks() const override;
  void SetLinks(Links const& links) override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxPoint2>> m_middle;
};
