// How corner states and their overrides are stored, and how older ones are brought forward.

#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Settings/PKxLinkedParameter.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeMigrationPacket.h"

OZE_CLASS(PKxCornerState, GYxState, 4, 0xF98, "{8677CE83-E1CD-46A9-B499-BD1EB2AF02FE}")
OZE_CLASS(PKxCornerStateConstraint, GYxDirectedConstraint, 3, 0xF18, "{3A7CFA26-1FA3-4A1B-AE6E-3B82A7AA01C2}")
OZE_CLASS(PKxCornerOverrideState, GYxState, 0, 0xF98, "{E5721705-1A64-4FA7-8F6E-38011822C03C}")
OZE_CLASS(PKxCornerOverrideStateConstraint, GYxDirectedConstraint, 0, 0xF18,
          "{BCDCC62C-28B6-49BE-BEE1-6CA292C6680B}")
OZE_CLASS(PKxOverrideEdgePair, OzeIDed, 0, 0xF18, "{746BB6E6-A0D8-4772-BC5C-5440AFED836A}")

namespace {

constexpr std::uint32_t kCornerBeforeRuleStates = 3;

// Old corners had a flag "mitre" where today's have a seam type.
struct PKxCornerStateMiterFlagPacket final : OzeMigrationPacket {
  PKxCornerStateMiterFlagPacket(OzeVMeta const* state, OzeRef<GYxBool> flag)
      : OzeMigrationPacket(state), miterFlag(std::move(flag))
  {
  }

  OzeRef<GYxBool> miterFlag;
};

}  // namespace

void PKxCornerState::Fields(OzeFields& fields)
{
  fields(m_globalFlag, m_parameters.gapSize, m_parameters.reliefSize, m_parameters.reliefType);
  if (fields.Version() < 3) {
    OzeRef<GYxBool> miterFlag;
    fields(miterFlag);
    if (miterFlag)
      OzeMigrationPacket::Make<PKxCornerStateMiterFlagPacket>(this, miterFlag);
  }
  if (fields.Version() >= 1)
    fields(m_parameters.seamType);
  if (fields.Version() >= 2)
    fields(m_parameters.ombrelReliefType, m_parameters.ombrelRadiusSize, m_percentOverlap);
  if (fields.Version() >= 3)
    fields(m_ombrelGlobalFlag);
}

BLxResult PKxCornerState::PostRestoreMigrate(OzeMetaContext& context)
{
  auto const* const packet = OzeMigrationPacket::Find<PKxCornerStateMiterFlagPacket>(this);
  OzeRef<GYxBool> const miterFlag = packet ? packet->miterFlag : nullptr;
  OzeMigrationPacket::Discard<PKxCornerStateMiterFlagPacket>(this);

  if (context.GetMT()->GetVersion() < 1) {
    bool const miter = !miterFlag || miterFlag->GetValue();
    m_parameters.seamType = OzeNew<PKxCornerTypeEnum>(
        this, GetFragment(), miter ? PKxCornerTypeEnum::kAutoMiter : PKxCornerTypeEnum::kNoMiter);
  }
  if (context.GetMT()->GetVersion() < 3)
    m_ombrelGlobalFlag = OzeNew<GYxBool>(this, GetFragment(), true);
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kCornerBeforeRuleStates)->Add(this);
  Oze::DeleteASAP(miterFlag);
  return {};
}

void PKxCornerStateConstraint::Fields(OzeFields& fields)
{
  fields(m_state, m_parameters.reliefSize, m_parameters.gapSize, m_parameters.reliefType);
  if (OzeRefBase miterFlag; fields.Version() < 3)
    fields(miterFlag);
  if (fields.Version() >= 1)
    fields(m_parameters.seamType);
  if (fields.Version() >= 2)
    fields(m_parameters.ombrelReliefType, m_parameters.ombrelRadiusSize);
}

void PKxCornerOverrideState::Fields(OzeFields& fields)
{
  fields(m_overrides);
}

void PKxCornerOverrideStateConstraint::Fields(OzeFields& fields)
{
  fields(m_state, m_overrides);
}

void PKxOverrideEdgePair::Fields(OzeFields& fields)
{
  fields(m_pair);
}

namespace {

// Gives the corners of old flanges what the settings say about corners where three bends meet.
class PKxCornerStateMemberMigrator final : public PKxMigrator {
public:
  PKxCornerStateMemberMigrator() : PKxMigrator(L"PKxCornerStateMemberMigrator") {}

  // Plates go first: a flange's corner feature usually shares the corner state of its plate. What they get
  // has the value of the settings already.
  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    GYxCountAsLoaded const sameCorners;
    std::vector<OzeRef<GYxFeature>> const features = Waiting<GYxFeature>(context);
    for (OzeRef<GYxFeature> const& feature : features) {
      if (feature->GetTemplateGUID() == PKxPlate::g_guid)
        MigratePlate(*feature);
    }
    for (OzeRef<GYxFeature> const& feature : features) {
      if (feature->GetTemplateGUID() == PKxFlangeCorner::g_guid)
        MigrateFlangeCorner(*feature);
    }
  }

private:
  struct Corner {
    explicit Corner(OzeRef<PKxCornerState> const& cornerState)
        : state(cornerState),
          constraint(state ? state->GetConstraint() : nullptr),
          settings(state ? PKxUtil::GetMetalBendSettings(state->GetFragment()) : nullptr)
    {
    }

    bool IsWhole() const { return constraint && settings; }

    void TakeReliefType() const
    {
      constraint->SetOmbrelReliefType(settings->GetOmbrelCornerReliefTypeRef());
      state->SetOmbrelReliefType(settings->GetOmbrelCornerReliefTypeRef());
    }

    // False when the settings have none.
    bool FollowRadius() const
    {
      OzeRef<GYxReal> const radius =
          NewLinkedParameter(state->GetFragment(), settings->GetOmbrelCornerRadiusRef());
      if (!radius)
        return false;
      constraint->SetOmbrelRadiusSize(radius);
      state->SetOmbrelRadiusSize(radius);
      return true;
    }

    OzeRef<PKxCornerState> state;
    OzeRef<PKxCornerStateConstraint> constraint;
    OzeRef<PKxUserSettingsAttribute> settings;
  };

  static void MigratePlate(GYxFeature const& plate)
  {
    Corner const corner(plate.GetState<PKxCornerState>(PKxPlate::kCorner));
    if (!corner.IsWhole())
      return;
    corner.constraint->SetSeamType(corner.state->GetSeamType());
    if (!corner.FollowRadius())
      return;
    corner.TakeReliefType();

    auto const overrides = plate.GetState<PKxCornerOverrideState>(PKxPlate::kCornerOverrides);
    for (auto const& [edges, own] : overrides ? overrides->GetOverrideMap() : PKxCornerOverrideMap()) {
      if (!own)
        continue;
      own->SetOmbrelReliefType(corner.state->GetOmbrelReliefType());
      own->SetOmbrelRadiusSize(corner.state->GetOmbrelRadiusSize());
      own->SetPercentOverlap(nullptr);
    }
  }

  static void MigrateFlangeCorner(GYxFeature const& feature)
  {
    Corner const corner(feature.GetState<PKxCornerState>(PKxFlangeCorner::kCorner));
    if (!corner.IsWhole())
      return;
    corner.constraint->SetSeamType(corner.state->GetSeamType());
    if (!corner.state->GetOmbrelReliefType())
      corner.TakeReliefType();
    if (!corner.state->GetOmbrelRadiusSize())
      corner.FollowRadius();
  }
};

// An old corner seam whose relief follows the settings gets a parameter of its own that does so.
class PKxCornerReliefSizeMigrator final : public PKxMigrator {
public:
  PKxCornerReliefSizeMigrator() : PKxMigrator(L"PKxCornerReliefSizeMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<GYxFeature> const& seam : Waiting<GYxFeature>(context)) {
      OzeRef<GYxBool> const followsSettings = seam->GetState<GYxBool>(PKxCornerSeam::kFollowsSettings);
      if (!followsSettings || !followsSettings->GetValue())
        continue;
      if (OzeRef<GYxReal> const size = NewLinkedParameter(seam->GetFragment(), PKxLength::kCornerReliefSize))
        seam->SetState(PKxCornerSeam::kReliefSize, size);
    }
  }
};

PKxCornerReliefSizeMigrator reliefSizeMigrator;
PKxCornerStateMemberMigrator memberMigrator;

}  // namespace
