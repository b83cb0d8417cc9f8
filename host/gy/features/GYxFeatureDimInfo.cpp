#include "host/gy/features/GYxFeatureDimInfo.h"

#include <utility>

#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"

OZE_CLASS(GYxFeatureDimInfo, GYxObject, 0, 0, "{407B0987-D053-4C7E-BE32-7EEE2D15B77A}")
OZE_CLASS(GYxFeatureDimInfoState, GYxState, 0, 0, "{B3A21550-949C-4244-98EA-BB4FA364BF05}")

GYxFeatureDimInfo::GYxFeatureDimInfo(std::vector<KyGePoint3d> points, KyGeMatrix3d const& frame,
                                     GYxDimenType type, OzeRef<GYxReal> const& driven)
    : m_points(std::move(points)), m_frame(frame), m_type(type), m_driven(driven)
{
}

void GYxFeatureDimInfo::Fields(OzeFields& f)
{
  f(m_points, m_frame, m_type, m_driven);
}

GYxFeatureDimInfoState::~GYxFeatureDimInfoState()
{
  ClearFeatureDimInfo();
}

void GYxFeatureDimInfoState::Fields(OzeFields& f)
{
  f(m_dimensions);
}

void GYxFeatureDimInfoState::ClearFeatureDimInfo()
{
  for (OzeRef<GYxFeatureDimInfo> const& dimension : std::exchange(m_dimensions, {}))
    Oze::Delete(dimension);
}

void GYxFeatureDimInfoState::AddFeatureDimInfo(OzeRef<GYxFeatureDimInfo> const& dimension)
{
  if (dimension)
    m_dimensions.push_back(dimension);
}
