#pragma once

#include "host/gy/sketches/GYxCurve2.h"

// A counter-clockwise piece of an ellipse from start to end or, without them, all of it.
class GYxEllipticArc2 : public GYxCurve2 {
  OZE_PERSISTENT(GYxEllipticArc2)

public:
  // `major` leads from the centre to the end of the major axis.
  GYxEllipticArc2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch,
                  OzeRef<GYxPoint2> centre, KyGeVector2d const& major, double minorRadius,
                  OzeRef<GYxPoint2> start = {}, OzeRef<GYxPoint2> end = {});
  explicit GYxEllipticArc2(OzeStream const* stream) : GYxCurve2(stream) {}

  OzeRef<GYxPoint2> GetCenter() const { return m_centre; }
  void SetAxes(KyGeVector2d const& major, double minorRadius);
  // Opening and closing keep the node, its tag and its points.
  void MakeArc(OzeRef<GYxPoint2> const& start, OzeRef<GYxPoint2> const& end);
  void MakeUnbounded() { Change(m_isWhole, true); }

  std::vector<double> GetShapeValues() const override;
  void SetShapeValues(std::vector<double> const& values) override;
  Links GetLinks() const override;
  void SetLinks(Links const& links) override;
  bool IsClosed() const override { return m_isWhole; }
  std::vector<OzeRef<GYxPoint2>> GetAllPointUses() const override;
  std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPoint2> m_centre;
  KyGeVector2d m_major;
  double m_minorRadius = 0;
  bool m_isWhole = false;
};
