// Wires as nodes, sets of them, and the step from a set to the wire that a feature takes.

#include "host/gy/sketches/GYxWire.h"

#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxLoopIdAttribute.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxSweeps.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrSweep.h"

OZE_CLASS(GYxWire, GYxBody, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000071}")
OZE_CLASS(GYxWire2d, GYxWire, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000072}")
OZE_CLASS(GYxWire3d, GYxWire, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000073}")
OZE_CLASS(GYxLoopIdAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001501}")
OZE_CLASS(GYxWireSet, GYxStateSet, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000074}")
OZE_CLASS(GYxBoundaryExtractor, GYxDirectedConstraint, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000075}")

GYxWire::GYxWire(OzeRef<GYxFragment> const& fragment, TJxBODY const& wire) : GYxBody(fragment, wire, kWire) {}

// Retagging is done on a copy, so the tags of this wire's own body stay as they are. A wire
// without a body and a failed copy both give an empty result, with no error to tell them apart.
TJxBODY GYxWire::CopyWireBody(WDxFeatureIdentifier const& feature,
                              OzeRef<TJxPartition> const& partition) const
{
  TJxBODY copy;
  if (!GetModelerBody() || !tjx::copy_body(GetModelerBody(), copy, partition).IsOk())
    return {};
  WDxNameUtil::ReplaceFeatureTag(copy, feature.FeatureTag());
  return copy;
}

std::uint32_t GYxWire::GetLoopId() const
{
  // The attribute wins over m_loopId, so an id fixed that way outlasts a later SetLoopId.
  auto const fixed = FindAttribute<GYxLoopIdAttribute>();
  return fixed ? fixed->GetLoopId() : m_loopId;
}

void GYxLoopIdAttribute::Fields(OzeFields& f)
{
  f(m_id);
}

void GYxWire::SetAddsMaterial(bool adds)
{
  if (adds)
    SetFlag(kAddsMaterial);
  else
    UnsetFlag(kAddsMaterial);
}

void GYxWire::Fields(OzeFields& f)
{
  f(m_loopId);
}

// The set owns its wires, so they go with it.
GYxWireSet::~GYxWireSet()
{
  for (OzeRef<GYxWire> const& wire : m_wires)
    Oze::Delete(wire);
}

void GYxWireSet::Resize(std::size_t count)
{
  // Null entries go first, as they must not count as wires and BuildToolBody dereferences each
  // entry. With five entries, one of them null, Resize(3) drops the null and then deletes the last
  // wire.
  std::erase(m_wires, nullptr);
  for (; m_wires.size() > count; m_wires.pop_back())
    Oze::Delete(m_wires.back());
  while (m_wires.size() < count)
    m_wires.emplace_back(OzeNew<GYxWire2d>(this, GetFragment()));
}

BLxResult GYxWireSet::BuildToolBody(GYxExtrudeToolBodyBuilder const& builder, TJxBODY& tool) const
{
  // Cleared before anything can fail, so that the caller isn't left with an earlier body.
  tool = {};
  if (m_wires.empty())
    return BLxError(kSketchHasNoLoop, "gy/GYxWire");
  std::vector<TJxBODY> outlines, holes;
  // The first wire is an outline whatever its flag says, because `outlines` is still empty then;
  // the later ones go by kAddsMaterial. Of three wires where only the third has the flag, the
  // first and third become outlines and the second a hole.
  for (OzeRef<GYxWire> const& wire : m_wires)
    (outlines.empty() || wire->AddsMaterial() ? outlines : holes)
        .push_back(wire->CopyWireBody(builder.feature, {}));
  WDxTagMgrSweep names(WDxScope::kSweep, builder.feature, m_wires.front()->GetLoopId());
  return tjx::sweep_region_vec(outlines, holes, builder.path, 0.0, tool, {}, &names, builder.touching);
}

void GYxWireSet::Fields(OzeFields& f)
{
  f(m_wires);
}

GYxBoundaryExtractor::GYxBoundaryExtractor(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> wireSet,
                                           OzeRef<GYxWire3d> wire)
    : GYxDirectedConstraint(fragment), m_wireSet(std::move(wireSet)), m_wire(std::move(wire))
{
}

void GYxBoundaryExtractor::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_wireSet);
}

void GYxBoundaryExtractor::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_wire);
}

BLxResult GYxBoundaryExtractor::Compute(GYxComputeContext*)
{
  // Must precede the test below, which reads the health it sets. A comatose extractor leaves the
  // wire as it was.
  PropagateHealthToSelf();
  if (IsComatose() || !m_wire)
    return {};

  OzeRef<GYxWire> const outer =
      m_wireSet && !m_wireSet->GetWires().empty() ? m_wireSet->GetWires().front() : nullptr;
  if (!outer) {  // nothing is drawn yet, or any longer
    // Without this the feature would keep working from the last outline.
    m_wire->SetModelerBody({});
    return {};
  }
  m_wire->SetModelerBody(outer->CopyWireBody({}, tjx::PartitionOfOzeSegmented(this)));
  // Passes on the id after GetLoopId has resolved it, so one that an attribute fixes on the
  // outline reaches this wire too.
  m_wire->SetLoopId(outer->GetLoopId());
  return {};
}

void GYxBoundaryExtractor::Fields(OzeFields& f)
{
  f(m_wireSet, m_wire);
}
