#include "host/gy/sketches/GYxAltRepWire.h"

#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(GYxAltRepWireAttribute, GYxAttribute, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000011}")
OZE_CLASS(GYxAltRepWireBuilder, GYxDirectedConstraint, 0, 0, "{3F6A1C00-92D4-4B7E-8C15-7E0B5D000012}")

void GYxAltRepWireAttribute::Fields(OzeFields& f)
{
  f(m_punch, m_holeIndex);
}

void GYxAltRepWireBuilder::Fields(OzeFields& f)
{
  f(m_plan, m_wire);
}

BLxResult GYxAltRepWireBuilder::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  if (!m_plan || !m_wire)
    return {};
  auto const mark = m_wire->FindAttribute<GYxAltRepWireAttribute>();
  OzeRef<TJxPartition> const partition = tjx::PartitionOfOzeSegmented(this);

  BLxResult result;
  std::vector<TJxBODY> wires;
  for (OzeRef<GYxGeometry2> const& geometry : m_plan->GetGeometries()) {
    auto const drawn = OzeCast<GYxCurve2>(geometry);
    std::unique_ptr<KyGeCurve3d> const curve = drawn ? drawn->MakeKyGeCurve3d() : nullptr;
    if (!curve)
      continue;
    TJxEDGE const edge = tjx::make_edge(*curve, partition);
    WDxNameUtil::MakeGenTagAttrib(edge, mark ? mark->GetFeatureTag() : WDxFeatureTag(),
                                  drawn->GetProfileTag());
    result.KeepFirst(tjx::make_ewire(std::vector{edge}, wires.emplace_back(), partition));
  }
  if (wires.size() > 1)
    result.KeepFirst(tjx::heal_make_single_body(wires, wires.front()));
  m_wire->SetModelerBody(wires.empty() ? TJxBODY() : wires.front());
  return result;
}

OzeRef<GYxPoint2> GYxLocatorOf(GYxPlanarSketch const& plan)
{
  OzeRef<GYxPoint2> locator;
  for (OzeRef<GYxGeometry2> const& geometry : plan.GetGeometries())
    if (auto const point = OzeCast<GYxPoint2>(geometry);
        point && (point->GeomFlags() & GYxGeometry2::kLocator) != 0)
      locator = point;
  return locator;
}

std::vector<OzeRef<GYxWire>> VUxDerivedPunchFolderSrcKey::GetVisiblePunchWires(OzeRef<GYxPart> const& part)
{
  std::vector<OzeRef<GYxWire>> wires;
  for (OzeRef<GYxNode> const& node : part->GetFragment()->GetNodes())
    if (auto const wire = OzeCast<GYxWire>(node); wire && wire->FindAttribute<GYxAltRepWireAttribute>())
      wires.push_back(wire);
  return wires;
}
