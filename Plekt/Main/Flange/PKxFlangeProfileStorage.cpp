// The stored forms of the flange profile, and what brings the older ones forward.

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWireSet.h"
#include "host/oze/OzeClass.h"

namespace {

// The version of the record that brought each.
enum Layout : std::uint16_t {
  kWithEdge = 1,
  kWithOwnSketch = 2,
  kWithExtent = 3,
  kWithRadius = 4,
  kWithTangentFlag = 5,
  kWithLocation = 6,
  kWithWire = 7,
  kWithToPoint = 8,
  kWithReverseFlag = 9,
  kWithBodySet = 10,
  kWithRuleStyles = 11,
  kWithOffsetType = 12,
};

// The step of the migration that holds the records from before this layout.
constexpr std::uint32_t StepBefore(Layout layout)
{
  return layout - 1;
}

template <class State>
OzeRef<State> PlateArgument(OzeRef<PKxFlangeProfile> const& profile, PKxPlate::Argument position)
{
  OzeRef<GYxFeature> const plate = PKxUtil::FindPlateOfFlangeProfile(profile);
  return plate ? plate->GetState<State>(position) : nullptr;
}

// Gives profiles from before they had a radius that of their plate's bend.
class PKxFlangeProfileMigrator final : public PKxMigrator {
public:
  PKxFlangeProfileMigrator() : PKxMigrator(L"PKxFlangeProfileMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxFlangeProfile> const& profile : Waiting<PKxFlangeProfile>(context))
      if (OzeRef<PKxBendConnectionState> const bend = profile->GetBendConnectionState())
        profile->SetRadius(bend->GetRadius());
  }
} radiusMigrator;

// Gives profiles from before they had a body set that of their plate.
class PKxFlangeProfileMultiBodyMigrator final : public PKxMigrator {
public:
  PKxFlangeProfileMultiBodyMigrator() : PKxMigrator(L"PKxFlangeProfileMultiBodyMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxFlangeProfile> const& profile : Waiting<PKxFlangeProfile>(context))
      if (auto const bodies = PlateArgument<GYxBodyStateSet>(profile, PKxPlate::kBodies))
        profile->SetBodySet(bodies);
  }
} multiBodyMigrator;

// Plates once had a reverse flag where they now have an offset direction type. Deletes the flags that
// profiles and plates hand in, the same one perhaps from both, and gives each profile the type of its plate.
class PKxRemovePlateReverseFlagMigrator final : public PKxMigrator {
public:
  PKxRemovePlateReverseFlagMigrator() : PKxMigrator(L"PKxRemovePlateReverseFlagMigrator") {}

  void Enrol(OzeSegment* segment, OzeRefBase const& profileOrFlag)
  {
    Oze::SegmentMigrationContextOzeRef(segment, this)->Add(profileOrFlag);
  }

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<GYxBool> const& flag : Waiting<GYxBool>(context))
      Oze::Delete(flag);
    for (OzeRef<PKxFlangeProfile> const& profile : Waiting<PKxFlangeProfile>(context))
      if (auto const type = PlateArgument<PKxOffsetDirectionType>(profile, PKxPlate::kOffsetDirection))
        profile->SetOffsetDirectionType(type);
  }
} reverseFlagMigrator;

}  // namespace

OZE_CLASS(PKxFlangeProfile, GYxDirectedConstraint, kWithOffsetType, 0xF18,
          "{6BF0A0AA-97A5-11D3-A9A7-0060B0EFCC9D}")

void PKxFlangeProfile::Fields(OzeFields& f)
{
  OzeRefBase dropped;
  f(m_distance, m_angle, m_thickness, m_reverseDistance);
  if (f.Version() < kWithOwnSketch) {
    f(m_wireSet, dropped);
    if (f.Version() == kWithEdge)
      f(m_reliefWidth, dropped, dropped, m_edge, dropped);
    return;
  }

  f(m_reliefWidth, m_edge);
  if (f.Version() < kWithBodySet)
    f(dropped);
  f(m_sketchPlane, m_wireSet, m_wirePoints);
  if (f.Version() >= kWithExtent)
    f(m_extent);
  if (f.Version() >= kWithRadius)
    f(m_radius);
  if (f.Version() >= kWithTangentFlag)
    f(m_bendTangentToSide);
  if (f.Version() >= kWithLocation)
    f(m_bendLocation, m_heightType, m_heightDistanceAligned);
  if (f.Version() >= kWithWire)
    f(m_edgeSet, m_offsetDir, m_wire);
  if (f.Version() >= kWithToPoint)
    f(m_toPoint, m_toOffset);
  if (f.Version() >= kWithOffsetType)
    f(m_offsetDirectionType);
  else if (f.Version() >= kWithReverseFlag)
    RetiredReverseFlag(f);
  if (f.Version() >= kWithBodySet)
    f(m_bodySet);
}

void PKxFlangeProfile::RetiredReverseFlag(OzeFields& f)
{
  OzeRef<GYxBool> flag;
  f(flag);
  if (flag)
    reverseFlagMigrator.Enrol(GetSegment(), flag);
}

BLxResult PKxFlangeProfile::PostRestoreMigrate(OzeMetaContext& context)
{
  std::uint16_t const stored = context.GetMT()->GetVersion();
  if (stored < kWithTangentFlag)
    m_bendTangentToSide = OzeNew<GYxBool>(this, GetFragment(), false);
  if (stored == kWithTangentFlag && m_bendTangentToSide && m_bendTangentToSide->GetValue())
    m_bendLocation = PKxFlangeUtil::kBendTangentToEdge;

  for (Layout const layout : {kWithRadius, kWithBodySet, kWithRuleStyles})
    if (stored < layout)
      Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), StepBefore(layout))->Add(this);
  reverseFlagMigrator.Enrol(GetSegment(), this);
  return {};
}
