#include "Plekt/PunchTool/GYxPunchToolAligner.h"

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxTransformer.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxPunchToolAligner, GYxTransformer, 0, 0xF18, "{6518CD05-2ECE-11D5-9734-0010B50A9FAB}")

void GYxPunchToolAligner::Fields(OzeFields& fields)
{
  fields(m_centroid, m_locator);
}

bool GYxPunchToolAligner::IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing) const
{
  return !m_locator || deleted.contains(m_locator) || GYxTransformer::IsPurgeable(deleted, alsoGoing);
}

GYxNodeSet GYxPunchToolAligner::GetDeleteNominees() const
{
  return {GetTransformOut(), m_locator, m_locator ? m_locator->GetPlanarSketch() : nullptr};
}

void GYxPunchToolAligner::PreDeleteNotify(GYxNodeSet const& deleted)
{
  if (!deleted.contains(this) && deleted.contains(m_locator))
    m_locator = nullptr;
}

void GYxPunchToolAligner::GetDependencies(GYxDependencies* dependencies) const
{
  GYxTransformer::GetDependencies(dependencies);
  dependencies->insert(GYxNodeSet{m_centroid, m_locator, m_locator ? m_locator->GetPlanarSketch() : nullptr});
}

BLxResult GYxPunchToolAligner::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  if (IsComatose())
    return BLxResultCode{kConstraintComatose};
  if (m_locator)
    PlaceAt(KyGeMatrix3d::translation(m_centroid ? m_locator->GetPosition3d() - m_centroid->GetPosition3d()
                                                 : KyGeVector3d()));
  return {};
}
