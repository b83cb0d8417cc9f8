#include "host/gy/sketches/GYxCurve2Set.h"

#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxCurve2Set, GYxStateSet, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001901}")
OZE_CLASS(GYxCurve2Collector, GYxStateCollector, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001902}")

std::vector<std::unique_ptr<KyGeCurve3d>> GYxCurve2Set::GetKyGeCurve3ds() const
{
  std::vector<std::unique_ptr<KyGeCurve3d>> curves;
  for (OzeRef<GYxCurve2> const& curve : m_curves)
    curves.push_back(curve && curve->GetPlanarSketch() ? curve->MakeKyGeCurve3d() : nullptr);
  return curves;
}

void GYxCurve2Set::Add(OzeRef<GYxState> state)
{
  if (auto const curve = OzeCast<GYxCurve2>(state)) {
    m_curves.push_back(curve);
    Touch();
  }
}

void GYxCurve2Set::Clear()
{
  m_curves.clear();
  Touch();
}

void GYxCurve2Set::Fields(OzeFields& f)
{
  f(m_curves);
}

void GYxCurve2Collector::GetDependencies(GYxDependencies* dependencies) const
{
  GYxStateCollector::GetDependencies(dependencies);
  for (OzeRef<GYxState> const& state : States())
    if (auto const curve = OzeCast<GYxCurve2>(state))
      dependencies->insert(curve->GetPlanarSketch());
}
