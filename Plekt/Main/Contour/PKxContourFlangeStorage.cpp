// The stored forms of the contour flange's profile, and what brings the older ones forward.

#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"

namespace {

// The version of the record that brought each.
enum Layout : std::uint16_t {
  kWithSketchNormal = 1,
  kWithEdgesAndRadius = 2,
  kWithOffsetType = 3,
  kWithBodySet = 4,
  kWithBodySetFilled = 5,
};

class PKxCFlangeProfileMultiBodyMigrator final : public PKxMigrator {
public:
  PKxCFlangeProfileMultiBodyMigrator() : PKxMigrator(L"PKxCFlangeProfileMultiBodyMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& profile : Waiting<PKxContourFlangeProfile>(context))
      profile->TakeBodySetFrom(PKxPlate::g_guid, PKxPlate::kBodies);
  }
} multiBodyMigrator;

}  // namespace

OZE_CLASS(PKxContourFlangeProfile, GYxDirectedConstraint, kWithBodySetFilled, 0xF18,
          "{EAA82E7B-1268-11D4-AA18-0060B0EFCC9D}")

void PKxContourFlangeProfile::Fields(OzeFields& f)
{
  f(m_thickness);
  if (f.Version() < kWithOffsetType)
    f(m_retiredOffsetFlag);
  f(m_path, m_wire);
  if (f.Version() >= kWithSketchNormal)
    f(m_normalPending, m_sketchNormal);
  if (f.Version() >= kWithEdgesAndRadius)
    f(m_edgeSet, m_bendRadius);
  if (f.Version() >= kWithOffsetType)
    f(m_offsetType, m_side);
  if (f.Version() >= kWithBodySet)
    f(m_bodySet);
}

BLxResult PKxContourFlangeProfile::PostRestoreMigrate(OzeMetaContext& context)
{
  std::uint16_t const stored = context.GetMT()->GetVersion();
  if (stored < kWithSketchNormal) {
    m_normalPending = OzeNew<GYxBool>(this, GetFragment(), true);
    m_sketchNormal = OzeNew<GYxVector3>(this, GetFragment());
  }
  if (stored < kWithOffsetType) {
    bool const reversed = m_retiredOffsetFlag && m_retiredOffsetFlag->GetValue();
    m_offsetType = OzeNew<PKxOffsetDirectionType>(
        this, GetFragment(), reversed ? PKxOffsetDirectionType::kReversed : PKxOffsetDirectionType::kAlong);
    m_side = OzeNew<GYxVector3>(this, GetFragment(),
                                m_sketchNormal ? m_sketchNormal->GetVector() : KyGeVector3d());
    Oze::DeleteASAP(std::exchange(m_retiredOffsetFlag, nullptr));
  }
  for (Layout const layout : {kWithBodySet, kWithBodySetFilled})
    if (stored < layout)
      Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), layout - 1)->Add(this);
  return {};
}
