// The extents in documents, and what those of older documents need.

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxEdge.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/noq/NOQx.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"

namespace {

// The versions of PKxFlangeExtent's record, by what each brought.
enum Version : std::uint16_t { kWithGap = 2, kWithState = 3, kWithoutOrphans = 4, kWithBodies = 5 };

// The first feature that reads the extent's direction, however far on.
OzeRef<GYxFeature> FeatureBehindDirection(PKxFlangeExtent const& extent)
{
  // The search starts from the direction and in the direction's own fragment, not from the extent.
  // An extent without a direction, or a direction outside a fragment, has no such feature.
  OzeRef<GYxVector3> const direction = extent.GetExtentDir();
  return direction && direction->GetFragment()
             ? direction->GetFragment()->FirstSuccessor<GYxFeature>(direction)
             : nullptr;
}

OzeRef<PKxFlangeProfile> ProfileBehind(OzeRef<PKxFlangeExtent> const& extent)
{
  return extent->GetFragment() ? extent->GetFragment()->FirstSuccessor<PKxFlangeProfile>(extent) : nullptr;
}

void Delete(GYxNodeSet const& unused)
{
  // The callers gather a whole set first and delete it here in one go, after their loop over the
  // waiting extents has ended.
  if (!unused.empty())
    (void)GYxFeatureUtil::DeleteNodes(unused, false);
}

// Gives an extent the bodies that its plate works on, and an extent or a hem profile the body of its hem.
class PKxAddBodySetDependencyMigrator final : public PKxMigrator {
public:
  PKxAddBodySetDependencyMigrator() : PKxMigrator(L"PKxAddBodySetDependencyMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (OzeRef<PKxFlangeExtent> const& extent : Waiting<PKxFlangeExtent>(context)) {
      // The users are found by walking the fragment's successors, so an extent outside a fragment
      // is passed over. BodiesFor relies on this test and does not repeat it.
      if (!extent->GetFragment())
        continue;
      auto const reader = extent->GetFragment()->ImmediateSuccessor<GYxFeature>(extent->GetExtentDir());
      // A hem comes first: its extent gets the matched body and no body set. If neither search
      // finds anything, the extent stays as it is.
      if (OzeRef<GYxMatchedBody> const body = BodyOfHem(reader))
        extent->SetMatchedBody(body);
      else if (OzeRef<GYxBodyStateSet> const bodies = BodiesFor(extent))
        extent->SetBodySet(bodies);
    }
    for (OzeRef<PKxHemProfile> const& profile : Waiting<PKxHemProfile>(context)) {
      OzeRef<GYxFragment> const fragment = profile->GetFragment();
      // The hem may lie several nodes behind its profile, hence FirstSuccessor here, where the
      // extents above look at the immediate reader of their direction.
      if (auto const body = fragment ? BodyOfHem(fragment->FirstSuccessor<GYxFeature>(profile)) : nullptr)
        profile->SetMatchedBody(body);
    }
  }

private:
  static OzeRef<GYxMatchedBody> BodyOfHem(OzeRef<GYxFeature> const& feature)
  {
    // The template is checked before the state is fetched, because kBody is a place among the
    // states of a hem and says nothing about other features. A null feature is allowed.
    bool const isHem = feature && feature->GetTemplateGUID() == PKxHem::g_guid;
    return isHem ? feature->GetState<GYxMatchedBody>(PKxHem::kBody) : nullptr;
  }

  // An extent reaches its plate by its direction, by a flange profile, or by a set of extents.
  static OzeRef<GYxBodyStateSet> BodiesFor(OzeRef<PKxFlangeExtent> const& extent)
  {
    OzeRef<GYxFragment> const fragment = extent->GetFragment();
    // A feature that reads the direction settles the matter, even with a null result; the other
    // two ways are then not tried.
    if (auto const feature = fragment->ImmediateSuccessor<GYxFeature>(extent->GetExtentDir())) {
      auto const operation = feature->GetState<GYxOperationEnum>(PKxPlate::kOperation);
      // A plate that makes a new body has no existing bodies to work on. A missing operation is
      // treated the same way.
      return operation && operation->GetValue() != kNewBody ? BodiesOfPlate(feature) : nullptr;
    }
    if (auto const profile = fragment->ImmediateSuccessor<PKxFlangeProfile>(extent))
      return profile->GetBodySet();

    // The last way goes from the extent's state to its collector, from there to the set of
    // extents, and on to the features that read that set.
    auto const collector = fragment->ImmediateSuccessor<GYxStateCollector>(extent->GetExtentState());
    GYxNodeSet readers;
    fragment->GetImmediateKindOfSuccessors(fragment->ImmediateSuccessor<PKxExtentsSet>(collector),
                                           OzeMeta<GYxFeature>::Get(), readers);
    // The first plate that has a body set ends the search; readers of other templates yield null
    // and are skipped.
    for (OzeRef<GYxNode> const& reader : readers)
      if (OzeRef<GYxBodyStateSet> bodies = BodiesOfPlate(OzeCast<GYxFeature>(reader)))
        return bodies;
    return {};
  }

  static OzeRef<GYxBodyStateSet> BodiesOfPlate(OzeRef<GYxFeature> const& feature)
  {
    // The feature must not be null. As with the hem, the template decides whether the place
    // kBodies has a meaning.
    return feature->GetTemplateGUID() == PKxPlate::g_guid
               ? feature->GetState<GYxBodyStateSet>(PKxPlate::kBodies)
               : nullptr;
  }
} bodySetMigrator;

// Deletes the extents that nothing uses.
class PKxFlangeExtentMigrator final : public PKxMigrator {
public:
  PKxFlangeExtentMigrator() : PKxMigrator(L"PKxFlangeExtentMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    // Lives until the end of the function, so it also covers the deletion in the last line.
    NOQxNotificationPreventer const silence(true);
    GYxNodeSet unused;
    // One user is enough to keep an extent: a flange profile behind it or a feature behind its
    // direction.
    for (OzeRef<PKxFlangeExtent> const& extent : Waiting<PKxFlangeExtent>(context))
      if (!ProfileBehind(extent) && !FeatureBehindDirection(*extent))
        unused.insert(extent);
    Delete(unused);
  }
} orphanMigrator;

// An extent without a gap of its own kept the relief width free.
class PKxFlangeExtentGapMigrator final : public PKxMigrator {
public:
  PKxFlangeExtentGapMigrator() : PKxMigrator(L"PKxFlangeExtentGapMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    GYxNodeSet unused;
    // An extent without a direction is passed over: it gets no gap here and is not deleted here
    // either.
    for (OzeRef<PKxFlangeExtent> const& extent : Waiting<PKxFlangeExtent>(context))
      if (extent->GetExtentDir() && !TakeGapFromUser(extent))
        unused.insert(extent);
    Delete(unused);
  }

private:
  // False when the extent has no user.
  static bool TakeGapFromUser(OzeRef<PKxFlangeExtent> const& extent)
  {
    constexpr std::size_t kConnectionOfOtherFeatures = 3;
    if (OzeRef<GYxFeature> const feature = FeatureBehindDirection(*extent)) {
      auto connection = feature->GetState<PKxBendConnectionState>(PKxPlate::kConnection);
      // The connection's place differs by feature, so the plate's place is tried first and the
      // other one when that yields nothing.
      if (!connection)
        connection = feature->GetState<PKxBendConnectionState>(kConnectionOfOtherFeatures);
      if (connection)
        extent->SetGap(connection->GetReliefWidth());
      // The feature counts as a user even if it has no connection. The extent then stays, with its
      // gap unchanged.
      return true;
    }
    // The profile is asked when no feature reads the direction. Whether one was found is the
    // answer to the caller.
    OzeRef<PKxFlangeProfile> const profile = ProfileBehind(extent);
    if (profile)
      extent->SetGap(profile->GetReliefWidth());
    return profile.HasTarget();
  }
} gapMigrator;

}  // namespace

// The third argument is the record version that Fields compares with. A new field needs a higher
// number here and a test for it in Fields.
OZE_CLASS(PKxFlangeExtent, GYxDirectedConstraint, kWithBodies, 0xF18,
          "{97DBCF9C-06B2-11D4-AA08-0060B0EFCC9D}")
OZE_CLASS(PKxFlangeWidthExtent, PKxFlangeExtent, 1, 0xF98, "{30892938-06B3-11D4-AA08-0060B0EFCC9D}")
OZE_CLASS(PKxFlangeOffsetExtent, PKxFlangeExtent, 0, 0xF98, "{843A19FE-0F0D-11D4-AA14-0060B0EFCC9D}")
OZE_CLASS(PKxFlangeDistanceExtent, PKxFlangeExtent, 1, 0xF98, "{716090B3-212B-11D4-AA20-0060B0EFCC9D}")

void PKxFlangeExtent::Fields(OzeFields& fields)
{
  // The order of the fields is the layout of the record, so additions belong at the end behind a
  // version test. A record of version 2 holds these six and the gap, but no state and no bodies.
  // Version 4 brought no field, so it has no test here.
  fields(m_type, m_body, m_edge, m_extentWidth, m_extentDir, m_thickness);
  if (fields.Version() >= kWithGap)
    fields(m_gap);
  if (fields.Version() >= kWithState)
    fields(m_state);
  if (fields.Version() >= kWithBodies)
    fields(m_bodySet, m_matchedBody);
}

BLxResult PKxFlangeExtent::PostRestoreMigrate(OzeMetaContext& context)
{
  std::uint16_t const stored = context.GetMT()->GetVersion();
  // Such a record holds no state, so one is made on the edge just read; its points stay at their
  // defaults until they are set.
  if (stored < kWithState)
    m_state = OzeNew<PKxFlangeExtentState>(GetSegment(), GetFragment(), m_edge);
  // Each migration is queued under the version before the one that needs it. A record of version 1
  // is queued under 1 for the gap and under 3 for the orphans, one of version 2 or 3 under 3
  // alone, and one of version 4 under neither.
  for (Version const version : {kWithGap, kWithoutOrphans})
    if (stored < version)
      Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), version - 1)->Add(this);
  // The stored version is not asked here: each extent that gets this far is queued for its bodies.
  Oze::SegmentMigrationContextOzeRef(GetSegment(), &bodySetMigrator)->Add(this);
  return {};
}

void PKxFlangeWidthExtent::Fields(OzeFields& fields)
{
  fields(m_refPoint, m_offset, m_width, m_reverseDir);
  if (fields.Version() >= 1)
    fields(m_centered);
}

BLxResult PKxFlangeWidthExtent::PostRestoreMigrate(OzeMetaContext&)
{
  // A record of version 0 ends before m_centered. The extent gets a value of false in its place,
  // so that the member is not left empty.
  m_centered = OzeNew<GYxBool>(GetSegment(), GetFragment(), false);
  return {};
}

void PKxFlangeOffsetExtent::Fields(OzeFields& fields)
{
  // The order of the points is not part of the record, which is why CreateExtentAttribute computes
  // the extents before it publishes.
  fields(m_refPoint1, m_refPoint2, m_offset1, m_offset2);
}

void PKxFlangeDistanceExtent::Fields(OzeFields& fields)
{
  fields(m_path, m_distance, m_reverse);
  if (fields.Version() >= 1)
    fields(m_midPlane);
}

BLxResult PKxFlangeDistanceExtent::PostRestoreMigrate(OzeMetaContext&)
{
  // As with m_centered of the width extent: a record of version 0 has no m_midPlane, so it starts
  // as false.
  m_midPlane = OzeNew<GYxBool>(GetSegment(), GetFragment(), false);
  return {};
}
