/*
 * Holds the unfold style in force for a feature or body and keeps it up to date. The state says
 * where its style comes from; the constraint, placed between the body and a source state on one
 * side and the target state on the other, reads that choice in Compute and puts the matching style
 * into the target. A state listens to its style, so it has to listen again after a new style, a
 * restore or a clone. Changing only the choice recomputes nothing, which is why FollowRulesOf
 * marks the constraint behind.
 */
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeMigrationPacket.h"
#include "host/oze/OzeSegmentMigrator.h"

OZE_CLASS(PKxUnfoldStyleState, GYxState, 2, 0xF98, "{90B64134-02D8-11D5-8DA2-0060B0FBA64A}")
OZE_CLASS(PKxUnfoldStyleConstraint, GYxDirectedConstraint, 2, 0xF98, "{262EA00C-09C4-11D5-8DA3-0060B0FBA64A}")

namespace {

// Both classes: 0 is the time of unfold methods, 1 that of one body a part.
constexpr std::uint16_t kFirstVersionWithStyles = 1;
constexpr std::uint16_t kFirstVersionWithBodies = 2;

// The state's data from before unfold styles. The module has no use for them: such a state follows the part,
// unless somebody else offers the migrator of this name.
constexpr wchar_t kUnfoldMethodMigrator[] = L"PKxUnfoldMethodStateMigrator";
struct PKxUnfoldMethodStateMigrationPacket : OzeMigrationPacket {
  using OzeMigrationPacket::OzeMigrationPacket;
  // The order is that of the stored version 0.
  void Fields(OzeFields& fields) { fields(method, name, nodes, isOverride); }

  std::int32_t method = -1;
  std::wstring name;
  std::array<OzeRefBase, 2> nodes;
  bool isOverride = false;
};

}  // namespace

PKxUnfoldStyleState::PKxUnfoldStyleState(OzeRef<GYxFragment> const& fragment, EUnfoldStyleOverrideType type,
                                         OzeRef<PKxSheetMetalUnfoldStyle> const& style)
    : GYxState(fragment), m_overrideType(type)
{
  SetUnfoldStyle(style);
}

OzeRef<PKxSheetMetalUnfoldStyle> PKxUnfoldStyleState::GetUnfoldStyle() const
{
  if (IsNull() || m_style.HasTarget())
    return OzeCast<PKxSheetMetalUnfoldStyle>(m_style.Get());
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(GetFragment());
  return settings ? settings->GetSheetMetalUnfoldStyle() : nullptr;
}

bool PKxUnfoldStyleState::HasLostItsStyle(std::wstring& name) const
{
  // The name is handed out even when the answer is false. It comes from the last edit that the
  // listener reported and is not among the stored fields.
  name = m_lastStyleName;
  return m_overrideType == kOwnStyle && !m_style.HasTarget();
}

void PKxUnfoldStyleState::StyleEdited(OzeRef<JZxStyle> const& style)
{
  m_lastStyleName = style->GetStyleName();
  MarkEdited();
}

void PKxUnfoldStyleState::SetUnfoldStyle(OzeRef<PKxSheetMetalUnfoldStyle> const& style)
{
  OzeRef<JZxStyle> const before = m_style.Get();
  m_style = style;
  // Setting the style that is already there neither touches the state nor renews the listener, so
  // a recompute with an unchanged result causes no further change.
  if (m_style.Get() == before)
    return;
  Touch();
  ListenToStyle();
}

PKxUnfoldStyleState::EUnfoldStyleOverrideType PKxUnfoldStyleState::FollowingTypeFor(
    OzeRef<GYxBody> const& body)
{
  return PKxUtil::GetBodySheetMetalStyleOverride(body) ? kBodyRuleStyle : kPartStyle;
}

void PKxUnfoldStyleState::FollowRulesOf(OzeRef<GYxBody> const& body)
{
  // Goes from the body to the constraints that depend on it, and from each of these to the state
  // it computes. The body must be in a fragment.
  GYxNodeSet constraints;
  body->GetFragment()->GetImmediateKindOfSuccessors(body, OzeMeta<PKxUnfoldStyleConstraint>::Get(),
                                                    constraints);
  for (OzeRef<GYxNode> const& constraint : constraints) {
    auto const state = body->GetFragment()->ImmediateSuccessor<PKxUnfoldStyleState>(constraint);
    // If the body has just got a rule style of its own, a state at kPartStyle changes to
    // kBodyRuleStyle; the new style itself arrives when the constraint is computed.
    if (state && state->GetUnfoldStyleOverrideType() != kOwnStyle) {
      state->SetUnfoldStyleOverrideType(FollowingTypeFor(body));
      constraint->MarkBehind();
    }
  }
}

void PKxUnfoldStyleState::ListenToStyle()
{
  m_listener.ListenTo({m_style.Get()});
}

OzeRef<PKxUnfoldStyleConstraint> PKxUnfoldStyleState::GetConstraint() const
{
  OzeRef<GYxFragment> const fragment = GetFragment();
  return fragment ? fragment->ImmediatePredecessor<PKxUnfoldStyleConstraint>(OzeRefTo(this)) : nullptr;
}

GYxNodeSet PKxUnfoldStyleState::GetDeleteNominees() const
{
  return {GetConstraint()};
}

void PKxUnfoldStyleState::Fields(OzeFields& fields)
{
  using Packet = PKxUnfoldMethodStateMigrationPacket;
  // Version 0 goes wholly into the packet and leaves m_style without a target. Writing that
  // version uses a temporary packet with its defaults, such as method -1.
  if (fields.Version() < kFirstVersionWithStyles)
    return fields.Reading() ? OzeMigrationPacket::Make<Packet>(this).Fields(fields)
                            : Packet(this).Fields(fields);

  fields(m_style);
  if (fields.Version() < kFirstVersionWithBodies)
    return;
  // Stored as one byte though the enum has 32 bits; the values 0 to 2 fit. The local variable lets
  // the same call read and write.
  auto type = static_cast<std::uint8_t>(m_overrideType);
  fields(type);
  m_overrideType = static_cast<EUnfoldStyleOverrideType>(type);
}

BLxResult PKxUnfoldStyleState::PostRestore(OzeMetaContext&)
{
  ListenToStyle();
  return {};
}

BLxResult PKxUnfoldStyleState::PostRestoreMigrate(OzeMetaContext& context)
{
  // Versions 0 and 1 store no type, so it is derived: a style that can be reached counts as the
  // state's own, otherwise the state follows the part.
  m_overrideType = m_style.HasTarget() ? kOwnStyle : kPartStyle;
  if (context.GetMT()->GetVersion() < kFirstVersionWithStyles)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), OzeSegmentMigrator::Get(kUnfoldMethodMigrator))
        ->Add(this);
  return PostRestore(context);
}

BLxResult PKxUnfoldStyleState::PostClone(PKxUnfoldStyleState& clone, OzeCloneCommander&) const
{
  clone.ListenToStyle();
  return {};
}

PKxUnfoldStyleConstraint::PKxUnfoldStyleConstraint(OzeRef<GYxFragment> const& fragment,
                                                   OzeRef<PKxUnfoldStyleState> const& source,
                                                   OzeRef<GYxBody> const& body,
                                                   OzeRef<PKxUnfoldStyleState> const& target)
    : GYxDirectedConstraint(fragment), m_source(source), m_target(target), m_body(body)
{
}

void PKxUnfoldStyleConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_body);
  dependencies->insert(m_source);
}

void PKxUnfoldStyleConstraint::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_target);
}

BLxResult PKxUnfoldStyleConstraint::Compute(GYxComputeContext*)
{
  // The test for the target must come first, because UpdateTarget uses it unchecked.
  if (!m_target || !UpdateTarget())
    SetComatose();
  return {};
}

bool PKxUnfoldStyleConstraint::UpdateTarget()
{
  m_target->SetHealthy();
  switch (m_target->GetUnfoldStyleOverrideType()) {
    case PKxUnfoldStyleState::kPartStyle:
      return TakePartStyle();
    case PKxUnfoldStyleState::kBodyRuleStyle:
      return TakeBodyRuleStyle();
    default:
      // GetUnfoldStyle falls back to the part's style, so a target that has lost its own style
      // still counts as reached while the part has one.
      return m_target->GetUnfoldStyle().HasTarget();
  }
}

bool PKxUnfoldStyleConstraint::TakePartStyle()
{
  // The source serves only to find the part's settings; its own style isn't read.
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(m_source);
  if (settings)
    m_target->SetUnfoldStyle(settings->GetSheetMetalUnfoldStyle());
  return settings.HasTarget();
}

bool PKxUnfoldStyleConstraint::TakeBodyRuleStyle()
{
  OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(m_body);
  // Without the settings or a rule style state the target keeps the style it had.
  if (!settings || !PKxUtil::GetSheetMetalRuleState(m_body))
    return false;
  OzeRef<PKxSheetMetalRuleStyle> const rules = PKxUtil::GetBodySheetMetalStyle(m_body);
  OzeRef<PKxSheetMetalUnfoldStyle> const style = rules ? rules->GetSheetMetalUnfoldStyle() : nullptr;
  // A rule style that names no unfold style, or a body without a rule style, leads to the part's.
  m_target->SetUnfoldStyle(style ? style : settings->GetSheetMetalUnfoldStyle());
  return true;
}

void PKxUnfoldStyleConstraint::Fields(OzeFields& fields)
{
  // Version 0 has two references of another kind here. They are read to get past them and then
  // dropped, so source and target stay unset. Version 1 has these two but no body.
  std::array<OzeRefBase, 2> unfoldMethods;
  if (fields.Version() < kFirstVersionWithStyles)
    return fields(unfoldMethods);
  fields(m_source, m_target);
  if (fields.Version() >= kFirstVersionWithBodies)
    fields(m_body);
}
