/*
 * Turns the loops of a profile state into wire bodies at each compute and spreads them over two
 * node sets. The state and the loops' geometry count as inputs, the wire set as output. Success
 * and failure share one path: a failed build merely hands empty lists to the code that fills the
 * sets.
 */
#include "Plekt/FlatPattern/Projection/PKxProfile.h"

#include "Plekt/FlatPattern/Projection/PKxProfileState.h"
#include "Plekt/diagnoses/PKxDiagnose.h"
#include "Plekt/diagnoses/PKxDiagnoses.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxSketchTagAttribute.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/tjx/entities/TJxCodes.h"

OZE_CLASS(PKxProfile, GYxDirectedConstraint, 1, 0xF18, "{9F58C23C-542B-11D3-B71B-0060B0FBA64A}")

PKxProfile::PKxProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> const& wireSet,
                       OzeRef<PKxProfileState> const& profileState,
                       OzeRef<GYxBodySet> const& nonProfileBodySet)
    : GYxDirectedConstraint(fragment),
      m_profileState(profileState),
      m_wireSet(wireSet),
      m_nonProfileBodySet(nonProfileBodySet)
{
}

PKxProfile::PKxProfile(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

PKxProfile::~PKxProfile() = default;

void PKxProfile::GetDependencies(GYxDependencies* dependencies) const
{
  if (!m_profileState)
    return;
  // The state only refers to the curves, so they are listed beside it. A null loop is skipped by
  // the inner condition.
  for (OzeRef<PKxProfileLoop> const& loop : m_profileState->GetLoops())
    for (std::size_t i = 0; loop && i < loop->GetGeometry().size(); ++i)
      dependencies->insert(loop->GetGeometry()[i]);
  dependencies->insert(m_profileState);
}

void PKxProfile::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_wireSet);
}

BLxResult PKxProfile::Compute(GYxComputeContext* context)
{
  if (!m_profileState || !m_wireSet) {
    SetComatose();
    return BLxResultCode{tjx::code::kNothing};
  }
  auto const tags = FindAttribute<GYxSketchTagAttribute>();
  std::vector<TJxBODY> wires, others;
  BLxResult const result =
      m_profileState->BuildLoopWires(wires, others, tags ? tags->GetSketchTagTable() : nullptr);
  if (!result.IsOk()) {
    // Some wires may have been built before the failure. Dropping them makes the code below empty
    // the sets, so nothing of an earlier compute stays behind.
    wires = others = {};
    // Who has taken all loops away tells why.
    if (!m_profileState->GetLoops().empty())
      PKxDiagnose::Report<PKxUnfolderDiagnosis>(context, this, result, OzeRefTo(this), PKxCurveList(),
                                                PKxCurveList(), true);
  }

  m_wireSet->Resize(wires.size());
  for (std::uint32_t i = 0; i < wires.size(); ++i) {
    GYxWire& node = *m_wireSet->GetWires()[i];
    node.SetModelerBody(wires[i]);
    node.SetLoopId(i);
    // Wires come in the order of the loops, the outer one first. Three wires thus get true, false,
    // false: the outline and two openings.
    node.SetAddsMaterial(i == 0);
  }
  if (m_nonProfileBodySet)
    m_nonProfileBodySet->SetBodies(others);
  return result;
}

void PKxProfile::Fields(OzeFields& fields)
{
  fields(m_profileState, m_wireSet);
  // Streams before version 1 lack the body set. It stays null then, which is why Compute tests it.
  if (fields.Version() >= 1)
    fields(m_nonProfileBodySet);
}

BLxResult PKxProfile::PostRestoreMigrate(OzeMetaContext& context)
{
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), 0)->Add(this);
  return {};
}
