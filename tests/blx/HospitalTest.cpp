// Who holds a diagnosis, and when it goes.

#include <gtest/gtest.h>

#include "host/blx/BLxResultMessageParent.h"
#include "host/blxdiag/BLxDiagnoses.h"
#include "host/blxdiag/BLxHospital.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeSegment.h"

class Patient : public OzeIDed {
  OZE_PERSISTENT(Patient)
};
OZE_CLASS(Patient, OzeIDed, 0, 0xF18, "{00000000-0000-0000-0000-000000000001}")

class Crack : public BLxDiagnosis {
  OZE_PERSISTENT(Crack)
public:
  static constexpr std::uint32_t kCode = 0xE0770001;

  explicit Crack(OzeRef<OzeVMeta> patient = {}) : m_patient(std::move(patient)) {}
  std::wstring GetDescription() const override { return L"cracked"; }
  OzeRef<OzeVMeta> GetPatientForTreatment() const override { return m_patient; }
  BLxError GetError() const override { return {kCode}; }

private:
  OzeRef<OzeVMeta> m_patient;
};
OZE_CLASS(Crack, BLxDiagnosis, 0, 0xE88, "{00000000-0000-0000-0000-000000000002}")

namespace {

class Hospital : public testing::Test {
protected:
  OzeRef<Crack> NewCrack() { return OzeNew<Crack>(Oze::TransientSegment(), patient); }

  OzeSegment segment;
  OzeRef<Patient> patient = OzeNew<Patient>(&segment);
  OzeRef<Patient> other = OzeNew<Patient>(&segment);
};

TEST_F(Hospital, ARecordGoesWithItsLastPatientAndNoMessageDangles)
{
  BLxResultMessageParent messages;
  OzeRef<Crack> const crack = NewCrack();
  BLxResult const result = crack->RecordMessage();
  crack->PostDiagnosis();
  crack->PostDiagnosis();
  BLxHospital::AdmitPatient(other, crack.Get());
  EXPECT_EQ(result, Crack::kCode);
  EXPECT_EQ(BLxHospital::RecordsOf(patient).size(), 1u);

  BLxHospital::DischargePatient(patient);
  EXPECT_TRUE(BLxHospital::RecordsOf(patient).empty());
  EXPECT_EQ(messages.PendingMessages().at(0)->GetDiagnosis(), crack.Get());
  BLxHospital::DischargePatient(other);
  EXPECT_FALSE(crack);
  EXPECT_EQ(messages.PendingMessages().at(0)->GetDiagnosis(), nullptr);
  EXPECT_EQ(result.GetDiagnosis(), nullptr);
}

TEST_F(Hospital, AdmitsNobodyDuringATrial)
{
  {
    BLxHospitalDontAdmitPatients const trial;
    NewCrack()->PostDiagnosis();
  }
  EXPECT_TRUE(BLxHospital::RecordsOf(patient).empty());
  NewCrack()->PostDiagnosis();
  EXPECT_EQ(BLxHospital::RecordsOf(patient).size(), 1u);
}

TEST_F(Hospital, AGroupSpeaksForItsChildrenAndOwnsThoseOfNoPatient)
{
  OzeRef<Crack> const admitted = NewCrack();
  OzeRef<Crack> const loose = NewCrack();
  admitted->PostDiagnosis();
  auto const group = OzeNew<BLxDiagnoses>(&segment);
  auto const inner = OzeNew<BLxDiagnoses>(&segment);
  group->AddChild(admitted.Get());
  group->AddChild(inner.Get());
  inner->AddChild(loose.Get());
  inner->AddChild(group.Get());
  EXPECT_EQ(inner->ChildCount(), 1u) << "a group is never its own descendant";
  EXPECT_EQ(group->GetDescription(), L"cracked\ncracked");
  EXPECT_EQ(group->GetResult(), Crack::kCode);

  OzeCloneCommander commander;
  commander.Add(group);
  EXPECT_EQ(commander.CloneObjects(), 4u);
  Oze::Delete(group);
  EXPECT_TRUE(admitted);
  EXPECT_FALSE(loose);
}

}  // namespace
