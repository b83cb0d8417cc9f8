#pragma once

#include "host/gy/sketches/GYxCurve2.h"

// The segment between two points of a sketch.
class GYxLine2 : public GYxCurve2 {
  OZE_PERSISTENT(GYxLine2)

public:
  using GYxCurve2::GYxCurve2;

  GeomEnum GetGeometryEnum() const override { return kLine; }
  std::unique_ptr<KyGeCurve3d> MakeKyGeCurve3d() const override;
};
