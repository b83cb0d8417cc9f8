#include "host/gy/sketches/GYxSketch2dGeomTraverser.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDxFeatureIdentifier.h"

OZE_CLASS(GYxSketch2dGeomTraverser, GYxDirectedConstraint, 0, OzeMetaType::kAbstract,
          "{5C0E7A10-3B41-4D6E-9A27-D20000000051}")
OZE_CLASS(GYxPath, GYxSketch2dGeomTraverser, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000052}")

GYxSketch2dGeomTraverser::~GYxSketch2dGeomTraverser()
{
  for (OzeRef<GYxLoop> const& loop : m_loops)
    Oze::Delete(loop);
}

OzeRef<GYxPlanarSketch> GYxSketch2dGeomTraverser::GetPlanarSketch() const
{
  for (OzeRef<GYxLoop> const& loop : m_loops)
    if (loop && !loop->GetTraversals().empty() && loop->GetTraversals().front())
      return loop->GetTraversals().front()->GetPlanarSketch();
  return {};
}

void GYxSketch2dGeomTraverser::AddLoop(OzeRef<GYxLoop> const& loop)
{
  if (!loop)
    return;
  m_loops.push_back(loop);
  LoopsChanged();
}

void GYxSketch2dGeomTraverser::RemoveLoop(OzeRef<GYxLoop> const& loop)
{
  if (std::erase(m_loops, OzeRef<GYxLoop>(loop)) > 0)
    LoopsChanged();
}

void GYxSketch2dGeomTraverser::LoopsChanged()
{
  GetFragment()->DependencyChange(this);
  MarkEdited();
}

void GYxSketch2dGeomTraverser::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GetPlanarSketch());
}

BLxResult GYxSketch2dGeomTraverser::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  if (IsComatose())
    return {};
  BLxResult result = BuildWires();
  if (!result.IsOk())
    SetComatose();
  return result;
}

void GYxSketch2dGeomTraverser::Fields(OzeFields& f)
{
  f(m_loops);
}

GYxPath::GYxPath(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWire> own)
    : GYxSketch2dGeomTraverser(fragment), m_wire(std::move(own))
{
}

BLxResult GYxPath::BuildWireBody(OzeRef<TJxPartition> const& partition, TJxBODY& wire) const
{
  if (GetLoops().empty() || !GetLoops().front())
    return BLxError(kSketchHasNoLoop, "gy/GYxPath");
  wire = GetLoops().front()->GetWire({}, partition);
  return wire ? BLxResult() : BLxError(kSketchLoopBroken, "gy/GYxPath");
}

void GYxPath::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_wire);
}

BLxResult GYxPath::BuildWires()
{
  TJxBODY wire;
  BLxResult result = BuildWireBody(tjx::PartitionOfOzeSegmented(this), wire);
  if (result.IsOk() && m_wire)
    m_wire->SetModelerBody(wire);
  return result;
}

void GYxPath::Fields(OzeFields& f)
{
  f(m_wire);
}
