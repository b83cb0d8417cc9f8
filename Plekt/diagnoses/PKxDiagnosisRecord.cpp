#include "Plekt/diagnoses/PKxDiagnosisRecord.h"

#include "Plekt/diagnoses/PKxDiagnosisKind.h"
#include "Plekt/diagnoses/PKxFlatPatternPatient.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxObject.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeFields.h"

namespace {

using Kind = PKxDiagnosisKind;

constexpr char const* kFile = "diagnoses/PKxDiagnoses";

bool Has(Kind const* kind, Kind::Trait trait)
{
  return (kind->traits & trait) != 0;
}

}  // namespace

std::wstring PKxBrowserNameOf(OzeRefBase const& object)
{
  OzeRef<GYxObject> const shown = OzeCast<GYxObject>(object);
  return shown ? shown->GetBrowserTooltip() : L"";
}

PKxDiagnosisRecord::PKxDiagnosisRecord(PKxDiagnosisKind& kind)
    : PKxDiagnosisRecord(kind, {.flag = Has(&kind, Kind::kFlagSetAtFirst)})
{
}

PKxDiagnosisRecord::PKxDiagnosisRecord(PKxDiagnosisKind& kind, Content content)
    : m_content(std::move(content)), m_kind(&kind)
{
}

BLxStringResource PKxDiagnosisRecord::GetName() const
{
  return m_kind->nameId;
}

std::wstring PKxDiagnosisRecord::GetDescription() const
{
  if (std::uint32_t const own = OwnTextId())
    return BLx::LoadBLxMessage(own, Arguments());
  return m_content.result.Text();
}

OzeRef<OzeVMeta> PKxDiagnosisRecord::GetPatientForTreatment() const
{
  return m_content.patient.GetTarget();
}

OzeRef<OzeVMeta> PKxDiagnosisRecord::GetPatientForDisplay() const
{
  if (!Has(m_kind, Kind::kShownAtFlatPart))
    return GetPatientForTreatment();
  PKxFlatPatternPatient const* const flatPattern = PKxFlatPatternPatient::Of(m_content.patient);
  return flatPattern ? flatPattern->GetFlatPatternPart().GetTarget() : nullptr;
}

BLxDiagnosis::Probe PKxDiagnosisRecord::GetProbe() const
{
  return m_kind->probe;
}

void PKxDiagnosisRecord::SetProbeOf(PKxDiagnosisKind& kind, Probe probe)
{
  kind.probe = probe;
}

bool PKxDiagnosisRecord::CanHighlight() const
{
  return !Has(m_kind, Kind::kNothingToHighlight);
}

bool PKxDiagnosisRecord::CanRecover() const
{
  return Has(m_kind, Kind::kRecovers);
}

bool PKxDiagnosisRecord::AllowBrowserInvisibleObject() const
{
  return Has(m_kind, Kind::kShowsInvisible);
}

BLxError PKxDiagnosisRecord::GetError() const
{
  return {m_kind->fixedError, kFile};
}

BLxResult PKxDiagnosisRecord::GetResult()
{
  if (std::uint32_t const own = OwnTextId(); own != 0 && Has(m_kind, Kind::kRestatesResult))
    return BLxError(own, kFile, Arguments());
  return m_content.result;
}

std::vector<std::wstring> PKxDiagnosisRecord::Arguments() const
{
  return {PKxBrowserNameOf(m_content.patient)};
}

// 0 when the kind has none for the posted code.
std::uint32_t PKxDiagnosisRecord::OwnTextId() const
{
  for (Kind::Wording const& wording : m_kind->wordings) {
    if (wording.posted == Kind::Wording::kAnyCode || m_content.result == wording.posted)
      return m_content.flag || wording.textWithoutFlag == 0 ? wording.text : wording.textWithoutFlag;
  }
  return 0;
}

void PKxDiagnosisRecord::ContentFields(OzeFields& fields)
{
  auto const reference = [&](OzeRefBase& object) {
    Has(m_kind, Kind::kClonesPatients) ? fields(object) : fields.Shared(object);
  };

  fields(m_content.result);
  for (Kind::Field const field : m_kind->stored) {
    switch (field) {
      case Kind::kPatient:
        reference(m_content.patient);
        break;
      case Kind::kRelated:
        reference(m_content.related);
        break;
      case Kind::kFlag:
        fields(m_content.flag);
        break;
      case Kind::kCurves:
        fields(m_content.curves);
        break;
      case Kind::kOtherCurves:
        fields(m_content.otherCurves);
        break;
      case Kind::kPoints:
        fields(m_content.points);
        break;
      case Kind::kObjects:
        fields.Shared(m_content.objects);
        break;
    }
  }
}
