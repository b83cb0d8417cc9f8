/*
 * Computes the closed section of a contour roll's sheet from its open path, and brings stored
 * profiles up to the current layout. Compute has the base class check the inputs, gathers them
 * into a PKxRollPath, lets PKxContourRollUtil build the body, and then passes body and side vector
 * to the output nodes. On restore, PostRestoreMigrate queues profiles with an older layout for
 * migration, where the migrator fetches the missing body set from the roll that reads the
 * profile's wire.
 */
#include "Plekt/Main/Contour/PKxContourRollProfile.h"

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Util/Contour/PKxContourRollUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDiSketchTagTable.h"

namespace {

// The version of the record that brought each.
enum Layout : std::uint16_t { kWithBodySet = 1, kWithBodySetFilled = 2 };

class PKxContourRollProfileMultiBodyMigrator final : public PKxMigrator {
public:
  PKxContourRollProfileMultiBodyMigrator() : PKxMigrator(L"PKxContourRollProfileMultiBodyMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& profile : Waiting<PKxContourRollProfile>(context))
      profile->TakeBodySetFrom(PKxContourRoll::g_guid, PKxContourRoll::kBodies);
  }
} multiBodyMigrator;

}  // namespace

OZE_CLASS(PKxContourRollProfile, GYxDirectedConstraint, kWithBodySetFilled, 0xF18,
          "{D5F9E1E0-3E89-4A45-A526-BFCCD16AEB45}")

PKxContourRollProfile::PKxContourRollProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPath> const& path,
                                             OzeRef<GYxReal> const& thickness,
                                             OzeRef<GYxReal> const& bendRadius,
                                             OzeRef<PKxOffsetDirectionType> const& offsetDirection,
                                             OzeRef<GYxWire> const& wire, std::int32_t birthday)
    : PKxPathProfile(fragment, path, thickness, bendRadius, offsetDirection, wire, birthday)
{
}

BLxResult PKxContourRollProfile::Compute(GYxComputeContext* context)
{
  if (!StartCompute(context))
    return PKxCode::kNotFound;
  PKxRollPath const path{.version = GetBirthday(),
                         .loop = TheLoop(),
                         .thickness = m_thickness->GetValue(),
                         .bendRadius = PKxUtil::GetClampedRealValue(m_bendRadius),
                         .offsetDirection = m_offsetType->GetValue(),
                         .profileNormal = m_sketchNormal->GetVector()};
  // The build writes into these locals, so m_wire and m_side are touched only once it has
  // succeeded.
  TJxBODY section;
  KyGeVector3d side;
  BLxResult const built = PKxContourRollUtil::BuildContourRollWire(path, tjx::PartitionOfOzeSegmented(this),
                                                                   GetSketchTagTable(), this, section, side);
  if (!built.IsOk())
    return IsComatose() ? built : Refuse(built, context);  // a check has left its own record
  m_wire->SetModelerBody(section);
  m_side->SetVector(side);  // the sheet lies on the side tangent x this of the path; zero: on both
  return {};
}

void PKxContourRollProfile::Fields(OzeFields& f)
{
  // This order is the stored layout and has to stay as it is. A version 0 record holds no body
  // set, so m_bodySet is empty after reading one.
  f(m_thickness, m_path, m_wire, m_sketchNormal, m_bendRadius, m_offsetType, m_side);
  if (f.Version() >= kWithBodySet)
    f(m_bodySet);
}

BLxResult PKxContourRollProfile::PostRestoreMigrate(OzeMetaContext& context)
{
  // Each step is queued under the version it starts from. A profile stored at version 0 is added
  // to the contexts for 0 and 1, one stored at 1 only to that for 1, and one stored at 2 to
  // neither.
  for (Layout const layout : {kWithBodySet, kWithBodySetFilled})
    if (context.GetMT()->GetVersion() < layout)
      Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), layout - 1)->Add(this);
  return {};
}
