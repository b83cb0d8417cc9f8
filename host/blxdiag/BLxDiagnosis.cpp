#include "host/blxdiag/BLxDiagnosis.h"

#include <algorithm>

#include "host/blx/BLxMessage.h"
#include "host/blxdiag/BLxDiagnoses.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeCloneCommander.h"

OZE_CLASS(BLxDiagnosis, OzeVMeta, 0, 0xF18, "{B3E6A0D4-71C9-4F25-8D3A-5C94E2F7106B}")
OZE_CLASS(BLxDiagnoses, BLxDiagnosis, 0, 0xF18, "{48F07C2E-9A13-4B6D-B5E8-D1027A6C93F4}")

namespace {

constexpr std::uint32_t kNameWithoutChildren = 0x60010002;
constexpr std::uint32_t kDescriptionWithoutChildren = 0x60010003;

class Link final : public BLxDiagnosisLink {
public:
  explicit Link(BLxDiagnosis* record) : m_record(record) {}
  ~Link() override
  {
    if (m_record && !m_record->GetKeeper() && !BLxHospital::IsAdmitted(Get()) && !Oze::DatabaseOf(m_record))
      Oze::Delete(m_record);
  }

  BLxDiagnosis* Get() const override { return m_record.Get(); }

private:
  OzeRef<BLxDiagnosis> m_record;
};

}  // namespace

BLxDiagnosis::~BLxDiagnosis() = default;

BLxStringResource BLxDiagnosis::GetName() const
{
  return {};
}

std::wstring BLxDiagnosis::GetDescription() const
{
  return {};
}

OzeRef<OzeVMeta> BLxDiagnosis::GetPatientForTreatment() const
{
  return nullptr;
}

OzeDatabase* BLxDiagnosis::GetDocument() const
{
  return GetDocumentFromOzeVMeta(GetPatientForTreatment());
}

bool BLxDiagnosis::GetCauses(BLxHospital& /*hospital*/, Causes& /*causes*/) const
{
  return false;
}

BLxDiagnosis::Probe BLxDiagnosis::GetProbe() const
{
  return nullptr;
}

bool BLxDiagnosis::CanHighlight() const
{
  return true;
}

bool BLxDiagnosis::CanRecover() const
{
  return false;
}

BLxResult BLxDiagnosis::RecordMessage()
{
  BLxResult result = GetResult();
  AttachDiagnosisToResult(result);
  BLx::PostMessage(result);
  return result;
}

bool BLxDiagnosis::AllowBrowserInvisibleObject() const
{
  return false;
}

OzeRef<OzeVMeta> BLxDiagnosis::GetPatientForDisplay() const
{
  return GetPatientForTreatment();
}

BLxError BLxDiagnosis::GetError() const
{
  return {0};
}

BLxResult BLxDiagnosis::GetResult()
{
  return GetError();
}

void BLxDiagnosis::AttachDiagnosisToResult(BLxResult& result)
{
  std::shared_ptr<BLxDiagnosisLink> link = m_link.lock();
  if (!link)
    m_link = link = std::make_shared<Link>(this);
  result.SetDiagnosis(std::move(link));
}

void BLxDiagnosis::PostDiagnosis()
{
  BLxHospital::AdmitPatient(GetPatientForTreatment(), this);
}

void BLxDiagnosis::PostDiagnosis(BLxDiagnosis* record)
{
  if (record)
    record->PostDiagnosis();
}

OzeDatabase* BLxDiagnosis::GetDocumentFromOzeVMeta(OzeRef<OzeVMeta> const& target)
{
  return Oze::DatabaseOf(target);
}

void BLx::PostMessage(BLxResult const& result, BLxDiagnosis* record)
{
  BLxResult withRecord = result;
  if (record)
    record->AttachDiagnosisToResult(withRecord);
  PostMessage(withRecord);
}

BLxDiagnoses::~BLxDiagnoses()
{
  for (OzeRef<BLxDiagnosis> const& child : m_children) {
    if (child && child->GetKeeper() == this && !BLxHospital::IsAdmitted(child.Get()))
      Oze::Delete(child);
  }
}

void BLxDiagnoses::AddChild(BLxDiagnosis* child)
{
  auto const* const group = dynamic_cast<BLxDiagnoses const*>(child);
  if (!child || Contains(child) || (group && group->Contains(this)))
    return;
  m_children.emplace_back(child);
  if (!child->GetKeeper())
    child->SetKeeper(this);
}

std::size_t BLxDiagnoses::ChildCount() const
{
  return Children().size();
}

std::vector<BLxDiagnosis*> BLxDiagnoses::Children() const
{
  std::vector<BLxDiagnosis*> living;
  for (OzeRef<BLxDiagnosis> const& child : m_children) {
    if (child)
      living.push_back(child.Get());
  }
  return living;
}

BLxStringResource BLxDiagnoses::GetName() const
{
  return ChildCount() > 0 ? Children().front()->GetName() : kNameWithoutChildren;
}

std::wstring BLxDiagnoses::GetDescription() const
{
  std::wstring lines;
  for (BLxDiagnosis const* child : Children())
    lines += (lines.empty() ? L"" : L"\n") + child->GetDescription();
  return ChildCount() > 0 ? lines : BLxStringResource(kDescriptionWithoutChildren);
}

BLxError BLxDiagnoses::GetError() const
{
  return ChildCount() > 0 ? Children().front()->GetError() : BLxDiagnosis::GetError();
}

BLxResult BLxDiagnoses::GetResult()
{
  return ChildCount() > 0 ? Children().front()->GetResult() : BLxDiagnosis::GetResult();
}

// The children come one by one through AddChild, so not even a damaged record makes a group its own
// descendant.
void BLxDiagnoses::Fields(OzeFields& fields)
{
  std::vector<OzeRef<BLxDiagnosis>> children = m_children;
  fields(children);
  for (OzeRef<BLxDiagnosis> const& child : children)
    AddChild(child.Get());
}

BLxResult BLxDiagnoses::Clone(BLxDiagnoses& target, OzeCloneCommander& commander) const
{
  for (OzeRef<BLxDiagnosis> const& child : m_children) {
    commander.Add(child);
    target.AddChild(commander.CloneRef(child).Get());
  }
  return {};
}

// Itself, or a descendant.
bool BLxDiagnoses::Contains(BLxDiagnosis const* record) const
{
  return record == this ||
         std::any_of(m_children.begin(), m_children.end(), [&](OzeRef<BLxDiagnosis> const& child) {
           OzeRef<BLxDiagnoses> const group = OzeCast<BLxDiagnoses>(child);
           return group ? group->Contains(record) : child.Get() == record;
         });
}
