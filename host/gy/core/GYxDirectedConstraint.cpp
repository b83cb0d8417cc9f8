/*
 * Decides whether a constraint must compute again, and hands suppression and health from its
 * inputs to its outputs. After a compute NoteInputs keeps the stamps of all inputs; later IsStale
 * compares them with the present ones, unless a flag already demands a compute. A constraint that
 * counts as loaded has no such record and is measured against zero stamps instead. Saving reduces
 * the comparison to one bool, which marks the constraint as behind when it is read back.
 */
#include "host/gy/core/GYxDirectedConstraint.h"

#include <algorithm>

#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxKeptBodies.h"
#include "host/gy/core/GYxLinks.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxConstraint, GYxNode, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000011}")
OZE_CLASS(GYxDirectedConstraint, GYxConstraint, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000012}")

namespace {

// Folds stamps into one that depends on each of them and on their order. Loaded stamps, all 0, fold into 0.
GYxStamp Fold(GYxStamp folded, GYxStamp next)
{
  // The factor makes the order count: 1 then 2 folds from 0 to the factor plus 2, but 2 then 1 to
  // twice the factor plus 1.
  constexpr GYxStamp kLargeOddFactor = 0x9E3779B97F4A7C15;
  return folded * kLargeOddFactor + next;
}

}  // namespace

void GYxConstraint::Fields(OzeFields& fields)
{
  fields(m_birthday);
}

GYxDirectedConstraint::GYxDirectedConstraint(OzeRef<GYxFragment> const& fragment)
    : GYxConstraint(fragment), m_asLoaded(GYxCountAsLoaded::IsActive())
{
  // A new constraint has seen nothing yet, so the mark makes it stale from the start. One made
  // under GYxCountAsLoaded goes without it.
  if (!m_asLoaded)
    SetFlag(GYxFlag::kBehind);
}

GYxDirectedConstraint::GYxDirectedConstraint(OzeStream const* stream) : GYxConstraint(stream) {}

GYxDirectedConstraint::~GYxDirectedConstraint()
{
  GYxLinks::Unlink(*this);
}

void GYxDirectedConstraint::GetDependencies(GYxDependencies*) const {}

void GYxDirectedConstraint::GetDependents(GYxDependencies*) const {}

bool GYxDirectedConstraint::IsPassive() const
{
  return false;
}

bool GYxDirectedConstraint::TransferHealthToDependents() const
{
  return true;
}

void GYxDirectedConstraint::PropagateSuppressionToSelf()
{
  GYxNodeSet inputs;
  GetDependencies(&inputs);
  if (std::ranges::any_of(inputs, [](OzeRef<GYxNode> const& input) { return !input->IsUnsuppressed(); }))
    SetIndirectlySuppressed();
}

std::uint32_t GYxDirectedConstraint::GetHealthFlags() const
{
  return Flags() & GYxFlag::kHealth;
}

std::uint32_t GYxDirectedConstraint::GetInputHealthStatus()
{
  GYxNodeSet inputs;
  GetDependencies(&inputs);
  return GYxNodeUtil::GetDependencyHealthFlags(inputs);
}

void GYxDirectedConstraint::PropagateHealthToSelf()
{
  if (std::uint32_t const health = GetInputHealthStatus(); health != 0)
    SetHealth(health);
}

void GYxDirectedConstraint::PropagateHealthAndSuppressionToDependents()
{
  if (!TransferHealthToDependents())
    return;
  std::uint32_t const health = GetHealthFlags();
  for (OzeRef<GYxNode> const& output : GYxNodes(m_outputs.Nodes())) {
    // An output with a second maker is skipped, as this constraint alone cannot speak for it.
    // Suppression is written in both directions, so an output is released again once its maker is
    // unsuppressed.
    if (!OzeCast<GYxState>(output) || output->m_makers.size() != 1 || GYxKeptBodies::IsBodyOrBodySet(*output))
      continue;
    output->SetIndirectlySuppressed(!IsUnsuppressed());
    if ((output->Flags() & GYxFlag::kHealth) != health)
      output->SetHealth(health);
  }
}

BLxResult GYxDirectedConstraint::Compute(GYxComputeContext*)
{
  return {};
}

void GYxDirectedConstraint::AddComputeContextAttribute(GYxComputeContext*) {}

bool GYxDirectedConstraint::ModifiesBRep() const
{
  return false;
}

void GYxDirectedConstraint::UnsetSinkerFlag()
{
  m_sinker = false;
}

bool GYxDirectedConstraint::IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing) const
{
  GYxNodeSet outputs;
  GetDependents(&outputs);
  // A constraint without outputs is never purgeable here, as all_of alone would say yes to an
  // empty list. With outputs A and B and only A in either set, it stays.
  return !outputs.empty() && std::ranges::all_of(outputs, [&](OzeRef<GYxNode> const& output) {
    return deleted.contains(output) || (alsoGoing && alsoGoing->contains(output));
  });
}

GYxDirectedConstraint::Seen GYxDirectedConstraint::StampsOf(GYxNode const& input)
{
  Seen stamps{input.m_stamp, input.m_historyStamp};
  GYxNodes bodies;
  input.GetBodyNodes(bodies);
  for (OzeRef<GYxNode> const& body : bodies)
    if (body)
      stamps = {Fold(stamps.own, body->m_stamp), Fold(stamps.bodies, body->m_historyStamp)};
  return stamps;
}

bool GYxDirectedConstraint::IsStale(Bodies ownBodies) const
{
  return (Flags() & GYxFlag::kMustCompute) != 0 || HasChanged(m_inputs, ownBodies);
}

bool GYxDirectedConstraint::HasChanged(GYxNodeSet const& inputs, Bodies ownBodies) const
{
  return std::ranges::any_of(inputs, [&](OzeRef<GYxNode> const& input) {
    if (!input)
      return false;
    auto const entry = m_seen.find(input);
    if (entry == m_seen.end() && !m_asLoaded)
      return true;
    // Loaded stamps are 0, so a loaded input without an entry equals the empty Seen until
    // something stamps it. Without m_asLoaded a missing entry has already counted as a change
    // above.
    Seen const seen = entry == m_seen.end() ? Seen() : entry->second;
    Seen const now = StampsOf(*input);
    // If only the history stamp of an input went from 3 to 4, kIgnore reports no change for an
    // input of the same part, but does for one of another part.
    bool const bodiesCount = ownBodies == Bodies::kCount || input->m_fragment != m_fragment;
    return bodiesCount ? now != seen : now.own != seen.own;
  });
}

// After the compute, not before: else one that writes into its own inputs would run for ever.
void GYxDirectedConstraint::NoteInputs()
{
  m_seen.clear();
  for (OzeRef<GYxNode> const& input : m_inputs)
    if (input)
      m_seen[input] = StampsOf(*input);
  m_computedAt = NewStamp();
}

// Hooks empty and refill lists around every run. What they bring back is no news unless it changed meanwhile.
void GYxDirectedConstraint::NoteInputsThatAppeared()
{
  // With m_computedAt at 10, an input stamped 8 is entered as seen, while one stamped 12 stays out
  // and so counts as changed. Existing entries are left alone, since overwriting them would hide a
  // change not yet computed.
  for (OzeRef<GYxNode> const& input : m_inputs)
    if (input && input->m_stamp <= m_computedAt && !m_seen.contains(input))
      m_seen[input] = StampsOf(*input);
}

// Stamps are not saved, only whether they differed.
void GYxDirectedConstraint::Fields(OzeFields& fields)
{
  bool stale = true;
  // A clone skips the comparison and keeps stale as true, so the copy is marked behind when read.
  // A constraint still as loaded asks GetDependencies itself, because m_inputs has not been filled
  // since the load.
  if (!fields.Reading() && !fields.Cloning()) {
    GYxNodeSet inputs;
    if (m_asLoaded)
      GetDependencies(&inputs);
    stale = HasChanged(m_asLoaded ? inputs : m_inputs, Bodies::kIgnore);
  }
  fields(m_sinker, stale);
  if (!fields.Reading())
    return;
  m_asLoaded = !fields.Cloning();
  if (stale)
    SetFlag(GYxFlag::kBehind);
}
