/*
 * Ties a flat-pattern part to its folded part and its computing node, and keeps a representation
 * state on it for the pattern's health. The constructor for new attributes makes that state, and
 * the destructor deletes it. Reading goes through Fields, and PostRestoreMigrate then queues what
 * older documents still need.
 */
#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"

#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/Projection/PKxFullFlatPatternProj.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/noq/NOQx.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeSegment.h"
#include "host/oze/OzeSegmentMigrator.h"

OZE_CLASS(PKxFlatPatternPartAttribute, GYxAttribute, 3, 0xF18, "{3A205AB4-251E-11D4-8D7F-0060B0FBA64A}")

PKxFlatPatternPartAttribute::PKxFlatPatternPartAttribute(OzeRef<GYxFragment> const& flatFragment,
                                                         OzeRef<GYxPart> const& foldedPart,
                                                         OzeRef<GYxDirectedConstraint> const& constraint)
    : GYxAttribute(flatFragment), m_part(foldedPart), m_constraint(constraint)
{
  MakeRepresentationState();
}

PKxFlatPatternPartAttribute::PKxFlatPatternPartAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

PKxFlatPatternPartAttribute::~PKxFlatPatternPartAttribute()
{
  // A closing segment takes its contents with it, so the state is left alone.
  if (GetSegment()->IsClosing())
    return;
  if (NOQxComponent const* const component = NOQx::ComponentOf(GetFlatPatternPart()))
    if (NOQxState* const state = component->StateByClient(NOQx::FlatPattern()))
      state->Delete();
}

void PKxFlatPatternPartAttribute::MakeRepresentationState() const
{
  NOQxState::Make(NOQx::RepOf(GetFlatPatternPart()), NOQx::FlatPattern(), m_stateName);
}

OzeRef<GYxPart> PKxFlatPatternPartAttribute::GetFlatPatternPart() const
{
  return GYxPart::Of(OzeCast<GYxFragment>(OwnerNode()));
}

OzeRef<PKxQRNFlatPattern> PKxFlatPatternPartAttribute::GetQRNFlatPatternConstraint() const
{
  // Null when the constraint is missing or of the other kind, so callers have to check.
  return OzeCast<PKxQRNFlatPattern>(m_constraint);
}

OzeRef<PKxFullFlatPatternProj> PKxFlatPatternPartAttribute::GetdataMFlatPatternConstraint() const
{
  return OzeCast<PKxFullFlatPatternProj>(m_constraint);
}

wchar_t const* PKxFlatPatternPartAttribute::BREP_SegName()
{
  return OzeDatabase::kBrepSegment;
}

wchar_t const* PKxFlatPatternPartAttribute::GR_SegName()
{
  return OzeDatabase::kGraphicsSegment;
}

void PKxFlatPatternPartAttribute::Fields(OzeFields& fields)
{
  fields(m_part);
  // Older data hold just the folded part: the state name keeps its default, and the constraint
  // stays null until a migrator sets it.
  if (fields.Version() >= 2)
    fields(m_stateName, m_constraint);
}

BLxResult PKxFlatPatternPartAttribute::PostRestoreMigrate(OzeMetaContext& context)
{
  std::uint32_t const stored = context.GetMT()->GetVersion();
  if (stored == 0)
    MakeRepresentationState();
  // Queues the attribute for each step not yet taken: stored versions 0 and 1 get steps 1 and 2,
  // version 2 gets step 2, and version 3 gets none.
  for (std::uint32_t step = std::max(stored, 1u); step <= 2; ++step)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), step)->Add(this);
  return {};
}
