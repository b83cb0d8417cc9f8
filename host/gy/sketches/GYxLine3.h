#pragma once

#include "host/gy/sketches/GYxGeometry3.h"
#include "host/kyge/KyGeLineSeg3d.h"

// A straight reference line in model space. GYxModelImage makes one follow a line of a sketch.
class GYxLine3 : public GYxGeometry3 {
  OZE_PERSISTENT(GYxLine3)

public:
  GYxLine3(OzeRef<GYxFragment> const& fragment, KyGeLineSeg3d const& line);
  explicit GYxLine3(OzeStream const* stream) : GYxGeometry3(stream) {}

  KyGeLineSeg3d GetLine3() const { return {m_start, m_end}; }
  void SetLine3(KyGeLineSeg3d const& line);

private:
  void Fields(OzeFields& f);

  KyGePoint3d m_start;
  KyGePoint3d m_end;
};
