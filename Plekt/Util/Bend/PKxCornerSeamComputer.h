#pragma once

#include <cstdint>
#include <vector>

#include "Plekt/Util/Sheet/PKxEdgeBounds.h"
#include "Plekt/Util/Sheet/PKxUtil.h"

// Shapes the bend between two plates whose middle planes end in the lines a1-a2 and b1-b2.
class PKxCornerSeamComputer {
public:
  explicit PKxCornerSeamComputer(double thickness = 0, double radius = 0)
      : m_thickness(thickness), m_radius(radius)
  {
  }
  virtual ~PKxCornerSeamComputer() = default;

  // The normals point out of the plates' ends. It may move the four points, and fills the outlines.
  virtual BLxResult Compute(PKxUtil::ECornerType type, KyGePoint3d& a1, KyGePoint3d& a2,
                            KyGeVector3d const& normalA, KyGePoint3d& b1, KyGePoint3d& b2,
                            KyGeVector3d const& normalB, std::vector<PKxContour>& outlines) = 0;

protected:
  double m_thickness, m_radius;
};
