#include "host/blxdiag/BLxHospital.h"

#include <algorithm>
#include <map>

#include "host/oze/OzeLifetime.h"
#include "host/oze/OzeSegment.h"

namespace {

struct Register {
  std::map<OzeRefBase, std::vector<OzeRef<BLxDiagnosis>>> recordsOfPatient;
  std::map<OzeRefBase, int> patientsOfRecord;
  std::size_t sweepAt = 0;
  int closedScopes = 0;
};

void Discharge(OzeRefBase const& patient)
{
  Register& hospital = OzeImmortal<Register>();
  auto const ward = hospital.recordsOfPatient.extract(patient);
  if (!ward)
    return;
  for (OzeRef<BLxDiagnosis> const& record : ward.mapped()) {
    if (--hospital.patientsOfRecord[record] > 0)
      continue;
    hospital.patientsOfRecord.erase(record);
    if (!Oze::DatabaseOf(record))
      Oze::DeleteASAP(record);
  }
}

// The objects of a closed document never ask to be discharged.
void DischargeTheDeleted()
{
  Register& hospital = OzeImmortal<Register>();
  std::vector<OzeRefBase> deleted;
  for (auto const& [patient, records] : hospital.recordsOfPatient) {
    if (!patient)
      deleted.push_back(patient);
  }
  for (OzeRefBase const& patient : deleted)
    Discharge(patient);
  hospital.sweepAt = 2 * hospital.recordsOfPatient.size() + 16;
}

}  // namespace

void BLxHospital::AdmitPatient(OzeRef<OzeVMeta> const& patient, BLxDiagnosis* record)
{
  Register& hospital = OzeImmortal<Register>();
  if (!patient || !record || hospital.closedScopes > 0)
    return;
  std::vector<OzeRef<BLxDiagnosis>>& records = hospital.recordsOfPatient[patient];
  if (std::find(records.begin(), records.end(), record) != records.end())
    return;
  records.emplace_back(record);
  ++hospital.patientsOfRecord[record];
  if (hospital.recordsOfPatient.size() >= hospital.sweepAt)
    DischargeTheDeleted();
}

void BLxHospital::DischargePatient(OzeRef<OzeVMeta> const& patient)
{
  Discharge(patient);
}

std::vector<OzeRef<BLxDiagnosis>> BLxHospital::RecordsOf(OzeRefBase const& patient)
{
  auto const& wards = OzeImmortal<Register>().recordsOfPatient;
  auto const ward = wards.find(patient);
  if (ward == wards.end())
    return {};
  std::vector<OzeRef<BLxDiagnosis>> living = ward->second;
  std::erase(living, nullptr);
  return living;
}

bool BLxHospital::IsAdmitted(BLxDiagnosis const* record)
{
  return OzeImmortal<Register>().patientsOfRecord.contains(record);
}

BLxHospitalDontAdmitPatients::BLxHospitalDontAdmitPatients()
{
  ++OzeImmortal<Register>().closedScopes;
}

BLxHospitalDontAdmitPatients::~BLxHospitalDontAdmitPatients()
{
  --OzeImmortal<Register>().closedScopes;
}
