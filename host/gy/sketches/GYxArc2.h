#pragma once

#include "host/gy/sketches/GYxCurve2.h"
#include "host/kyge/KyGeCircArc2d.h"

// A counter-clockwise arc from start to end or, without them, a circle. An arc always passes through its
// ends: its radius is their distance from the centre.
class GYxArc2 : public GYxCurve2 {
  OZE_PERSISTENT(GYxArc2)

public:
  GYxArc2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, OzeRef<GYxPoint2> centre,
          double radius, OzeRef<GYxPoint2> start = {}, OzeRef<GYxPoint2> end = {});
  explicit GYxArc2(OzeStream const* stream) : GYxCurve2(stream) {}

  OzeRef<GYxPoint2> GetCenter() const { return m_centre; }
  double GetRadius() const;
  void SetRadius(double radius);
  // In sketch coordinates, from the angle 0 at its start.
  KyGeCircArc2d GetArc() const;
  // Opening and closing keep the node, its tag and its points.
  void MakeArc(OzeRef<GYxPoint2> const& start, OzeRef<GYxPoint2> const& end);
  void MakeCircle() { Change(m_isCircle, true); }

  bool IsClosed() const override { return m_isCircle; }
  GeomEnum GetGeometryEnum() const override { return kArc; }
  std::vector<OzeRef<GYxPoint2>> GetAllPointUses() const override;
  std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const override;
  std::vector<double> GetShapeValues() const override;
  void SetShapeValues(std::vector<double> const& values) override;
  Links GetLinks() const override;
  void SetLinks(Links const& links) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_centre;
  double m_radius = 0;
  bool m_isCircle = false;
};
