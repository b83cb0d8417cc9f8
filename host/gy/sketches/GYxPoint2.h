#pragma once

#include "host/gy/sketches/GYxGeometry2.h"
#include "host/kyge/KyGePoint3d.h"

class GYxCurve2;

// The points are the truth of a sketch: curves take their ends from them, and only callers move them.
class GYxPoint2 : public GYxGeometry2 {
  OZE_PERSISTENT(GYxPoint2)

public:
  GYxPoint2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, KyGePoint2d const& position);
  GYxPoint2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch, double x, double y);
  explicit GYxPoint2(OzeStream const* stream) : GYxGeometry2(stream) {}

  KyGePoint2d GetPosition() const { return m_position; }
  void SetPosition(KyGePoint2d const& position);
  KyGePoint3d GetPosition3d() const;

  // The curves of its sketch that start, end or have their centre here, in order of creation.
  std::vector<OzeRef<GYxCurve2>> GetCurveUses() const;
  std::vector<double> GetShapeValues() const override;
  void SetShapeValues(std::vector<double> const& values) override;

private:
  void Fields(OzeFields& f);

  KyGePoint2d m_position;
};
