// How bend reliefs and transitions are stored, and how older ones are brought forward.

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Settings/PKxLinkedParameter.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxReliefState, GYxState, 2, 0x8F18, "{499E9428-7697-11D3-A981-0060B0EFCC9D}")
OZE_CLASS(PKxBendReliefState, PKxReliefState, 2, 0xF98, "{96058864-769A-11D3-A981-0060B0EFCC9D}")
OZE_CLASS(PKxBendReliefConstraint, GYxDirectedConstraint, 2, 0xF18, "{5D0B89FE-859B-11D3-A989-0060B0EFCC9D}")
OZE_CLASS(PKxTransitionState, GYxState, 2, 0xF98, "{265034E9-084C-11D5-96E5-0010B57A8BC2}")
OZE_CLASS(PKxTransitionConstraint, GYxDirectedConstraint, 2, 0xF18, "{07B89A4F-09B8-11D5-96E6-0010B57A8BC2}")

namespace {

// All five classes reached their version 2 together.
constexpr std::uint32_t kBeforeVersion2 = 1;

// Objects restored from an old version add themselves to this context in PostRestoreMigrate, and
// the migrators below fetch them from it through Waiting.
OzeSegmentMigrationContextOzeRef* OldObjects(GYxNode const& node, OzeMetaType const* stored)
{
  return Oze::SegmentMigrationContextOzeRef(node.GetSegment(), stored, kBeforeVersion2);
}

// Old reliefs had a flag "cut a relief at all"; today that is a type of its own, the tear.
class PKxDeleteReliefFlagMigratorContext final : public OzeSegmentMigrationContextOzeRef {
public:
  using OzeSegmentMigrationContextOzeRef::OzeSegmentMigrationContextOzeRef;

  // True only if a flag was stored for this state and its value is false. A state without an
  // entry, such as one stored at version 2, counts as not switched off.
  bool WasSwitchedOff(OzeRefBase const& state) const
  {
    auto const entry = reliefFlags.find(state);
    return entry != reliefFlags.end() && entry->second && !entry->second->GetValue();
  }

  std::unordered_map<OzeRefBase, OzeRef<GYxBool>> reliefFlags;
};

}  // namespace

// Version 0 holds only the relief flag, version 1 the relief flag and then the global flag,
// version 2 only the global flag. The relief flag has no member any more, so it is parked in the
// context under its state until Migrate asks for it. The cast throws if the context is not the one
// that PKxDeleteReliefFlagMigrator allocates.
void PKxReliefState::Fields(OzeFields& fields)
{
  if (fields.Version() < 2) {
    OzeRef<GYxBool> reliefFlag;
    fields(reliefFlag);
    if (reliefFlag)
      dynamic_cast<PKxDeleteReliefFlagMigratorContext&>(*OldObjects(*this, OzeMeta<PKxReliefState>::Get()))
          .reliefFlags[this] = reliefFlag;
  }
  if (fields.Version() >= 1)
    fields(m_globalFlag);
}

BLxResult PKxReliefState::PostRestore(OzeMetaContext& /*context*/)
{
  // Version 0 stored no global flag. A missing one is created as true, the value that stands for
  // following the settings.
  if (!m_globalFlag && !IsNull())
    m_globalFlag = OzeNew<GYxBool>(this, GetFragment(), true);
  return {};
}

BLxResult PKxReliefState::PostRestoreMigrate(OzeMetaContext& context)
{
  return PostRestore(context);
}

void PKxBendReliefState::Fields(OzeFields& fields)
{
  fields.Shared(m_width, m_depth, m_type, m_minTol);
  if (fields.Version() >= 1)
    fields.Shared(m_seamGap);
}

BLxResult PKxBendReliefState::PostRestoreMigrate(OzeMetaContext& context)
{
  // An old tear kept its gap in the width. The gap takes over that same length object, and keeps
  // it even if FollowSettings later gives the state another width.
  if (IsTear())
    m_seamGap = m_width;
  OldObjects(*this, context.GetMT())->Add(this);
  return {};
}

void PKxBendReliefConstraint::Fields(OzeFields& fields)
{
  fields.Shared(m_width, m_depth, m_type);
  // The old flag is read only to move past it in the stream; the one that counts is read by the
  // state. It must stay between the type and the minimum remnant, where it was stored.
  if (OzeRefBase reliefFlag; fields.Version() < 2)
    fields(reliefFlag);
  fields.Shared(m_minTol);
  fields(m_state);
  if (fields.Version() >= 1)
    fields.Shared(m_seamGap);
}

BLxResult PKxBendReliefConstraint::PostRestoreMigrate(OzeMetaContext& context)
{
  OldObjects(*this, context.GetMT())->Add(this);
  return {};
}

void PKxTransitionState::Fields(OzeFields& fields)
{
  fields(m_type, m_globalFlag);
  // A transition of version 0 is left without a radius, which is how
  // PKxTransitionStateRadiusMigrator recognises the ones it has to complete.
  if (fields.Version() >= 1)
    fields(m_radius);
}

BLxResult PKxTransitionState::PostRestoreMigrate(OzeMetaContext& context)
{
  OldObjects(*this, context.GetMT())->Add(this);
  return {};
}

void PKxTransitionConstraint::Fields(OzeFields& fields)
{
  fields(m_type, m_state);
  if (fields.Version() >= 1)
    fields(m_radius);
}

BLxResult PKxTransitionConstraint::PostRestoreMigrate(OzeMetaContext& context)
{
  OldObjects(*this, context.GetMT())->Add(this);
  return {};
}

// Turns "no relief" into a tear, and gives a relief that follows the settings parameters of its own that do
// so.
class PKxDeleteReliefFlagMigrator final : public PKxMigrator {
public:
  PKxDeleteReliefFlagMigrator() : PKxMigrator(L"PKxDeleteReliefFlagMigrator") {}

  // The derived context is needed because Fields fills its flag map during loading, long before
  // Migrate reads it.
  std::unique_ptr<OzeSegmentMigrationContextOzeRef> AllocateContext(OzeSegment& segment) override
  {
    return std::make_unique<PKxDeleteReliefFlagMigratorContext>(segment);
  }

  // The steps must keep this order. MakeTear sets the global flag to false, so if it ran first,
  // FollowSettings would be skipped and the lengths would not be linked. The seam gap comes last,
  // when it is settled whether the relief is a tear. States are reached only through their
  // constraints.
  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    auto const& flags = dynamic_cast<PKxDeleteReliefFlagMigratorContext const&>(*context);
    for (OzeRef<PKxBendReliefConstraint> const& constraint : Waiting<PKxBendReliefConstraint>(context)) {
      OzeRef<PKxBendReliefState> const state = constraint->m_state;
      if (!state)
        continue;
      OzeRef<GYxBool> const global = state->GetGlobalFlag();
      if (global && global->GetValue())
        FollowSettings(*constraint, *state);
      if (flags.WasSwitchedOff(state))
        MakeTear(*constraint, *state);
      if (state->IsTear())
        constraint->SetSeamGap(state->GetSeamGap());
    }
  }

private:
  // A length that the document lacks stays as it was.
  static void FollowSettings(PKxBendReliefConstraint& constraint, PKxBendReliefState& state)
  {
    // Constraint and state get the same linked parameter, so that they cannot drift apart.
    auto const link = [&](PKxLength length, OzeRef<GYxReal>& ofConstraint, OzeRef<GYxReal>& ofState) {
      if (OzeRef<GYxReal> const linked = NewLinkedParameter(state.GetFragment(), length))
        ofConstraint = ofState = linked;
    };
    link(PKxLength::kBendReliefWidth, constraint.m_width, state.m_width);
    link(PKxLength::kBendReliefDepth, constraint.m_depth, state.m_depth);
    link(PKxLength::kMinimumRemnant, constraint.m_minTol, state.m_minTol);
    if (OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(state.GetFragment()))
      SetType(constraint, state, settings->GetBendReliefTypeRef());
  }

  // The type of a relief that follows the settings is theirs, and must not be written.
  static void MakeTear(PKxBendReliefConstraint& constraint, PKxBendReliefState& state)
  {
    OzeRef<GYxBool> const global = state.GetGlobalFlag();
    // The present type is reused only if a global flag exists and is false. If the flag is true or
    // missing, a new type is made and the old object keeps its value.
    bool const ownsType = state.GetType() && global && !global->GetValue();
    OzeRef<PKxReliefType> const type =
        ownsType ? state.GetType() : OzeNew<PKxReliefType>(&state, state.GetFragment());
    type->SetValue(PKxReliefType::kTear);
    SetType(constraint, state, type);
    // From now on the relief no longer follows the settings, which would otherwise claim its type
    // again.
    if (global)
      global->EditValue(false);
  }

  static void SetType(PKxBendReliefConstraint& constraint, PKxBendReliefState& state,
                      OzeRef<PKxReliefType> const& type)
  {
    constraint.SetType(type);
    state.SetType(type);
  }
};

namespace {

// A transition of its own that has no radius yet follows the bend radius.
class PKxTransitionStateRadiusMigrator final : public PKxMigrator {
public:
  PKxTransitionStateRadiusMigrator() : PKxMigrator(L"PKxTransitionStateRadiusMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxTransitionConstraint> const& constraint : Waiting<PKxTransitionConstraint>(context)) {
      OzeRef<PKxTransitionState> const state = constraint->GetState();
      // Only a transition with a global flag of false and no radius goes on. One that follows the
      // settings, or has a radius already, is left as it is.
      if (!state || state->GetTransitionRadius() || !state->GetGlobalFlag() ||
          state->GetGlobalFlag()->GetValue())
        continue;
      OzeRef<GYxReal> const radius = NewLinkedParameter(state->GetFragment(), PKxLength::kBendRadius);
      constraint->SetTransitionRadius(radius);
      state->SetTransitionRadius(radius);
    }
  }
};

// Nothing calls these two objects by name; they exist so that their constructors run during static
// initialisation and hand the names to PKxMigrator.
PKxDeleteReliefFlagMigrator reliefFlagMigrator;
PKxTransitionStateRadiusMigrator transitionRadiusMigrator;

}  // namespace
