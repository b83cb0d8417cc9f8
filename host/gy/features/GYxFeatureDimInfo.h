#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxObject.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"

class GYxReal;

// Where a dimension of a feature is drawn, and the real that editing it changes.
class GYxFeatureDimInfo : public GYxObject {
  OZE_PERSISTENT(GYxFeatureDimInfo)

public:
  enum GYxDimenType : std::int32_t { kLinear = 0, kAngle = 1, kRadius = 2 };

  // Two points for a length or a radius, five for an angle (centre, first, centre, second, centre), none when
  // it is not drawn. The frame's x and y lie in the plane of the dimension.
  GYxFeatureDimInfo(std::vector<KyGePoint3d> points, KyGeMatrix3d const& frame, GYxDimenType type,
                    OzeRef<GYxReal> const& driven);
  explicit GYxFeatureDimInfo(OzeStream const* stream) : GYxObject(stream) {}

  std::vector<KyGePoint3d> const& GetPoints() const { return m_points; }
  KyGeMatrix3d const& GetFrame() const { return m_frame; }
  GYxDimenType GetType() const { return m_type; }
  OzeRef<GYxReal> GetReal() const { return m_driven; }
  bool ClonesWithOwner() const override { return true; }

private:
  void Fields(OzeFields& f);

  std::vector<KyGePoint3d> m_points;
  KyGeMatrix3d m_frame;
  GYxDimenType m_type = kLinear;
  OzeRef<GYxReal> m_driven;
};
