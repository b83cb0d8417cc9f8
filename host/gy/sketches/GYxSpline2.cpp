#include "host/gy/sketches/GYxSpline2.h"

#include <algorithm>

#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGeNurbCurve3d.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxSpline2, GYxCurve2, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001801}")

GYxSpline2::GYxSpline2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch,
                       std::vector<OzeRef<GYxPoint2>> const& through)
    : GYxCurve2(fragment, std::move(sketch), through.front(), through.back()),
      m_middle(through.begin() + 1, through.end() - 1)
{
}

std::vector<OzeRef<GYxPoint2>> GYxSpline2::GetAllPointUses() const
{
  std::vector<OzeRef<GYxPoint2>> points = GYxCurve2::GetAllPointUses();
  std::ranges::remove_copy(m_middle, std::back_inserter(points), nullptr);
  return points;
}

std::unique_ptr<KyGeCurve3d> GYxSpline2::MakeKyGeCurve3d() const
{
  std::vector<OzeRef<GYxPoint2>> points = m_middle;
  points.insert(points.begin(), GetStartPoint());
  points.push_back(GetEndPoint());
  KyArray<KyGePoint3d> through;
  for (OzeRef<GYxPoint2> const& point : points) {
    if (!point)
      return nullptr;
    through.push_back(point->GetPosition3d());
  }
  auto curve = std::make_unique<KyGeNurbCurve3d>(through);
  return curve->data() ? std::move(curve) : nullptr;
}

void GYxSpline2::Fields(OzeFields& f)
{
  f(m_middle);
}
