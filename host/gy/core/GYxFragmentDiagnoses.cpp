// The diagnoses that a fragment holds for its nodes.

#include <algorithm>

#include "host/blxdiag/BLxHospital.h"
#include "host/gy/core/GYxFragment.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeSegment.h"

void GYxFragment::Diagnosis::Fields(OzeFields& fields)
{
  fields(patient, author, stored);
  if (fields.Reading())
    record = stored;
}

void GYxFragment::AddDiagnosis(OzeRef<GYxNode> const& patient, BLxDiagnosis* record)
{
  if (!patient || !record || std::ranges::count(FindDiagnoses(patient), record) > 0)
    return;
  auto const removed = std::ranges::find_if(m_diagnoses, [&](Diagnosis const& diagnosis) {
    return diagnosis.record == record && !diagnosis.patient;
  });
  if (removed != m_diagnoses.end())
    removed->patient = patient;
  else
    m_diagnoses.push_back({patient, m_computingNode, record, {}});
  record->SetKeeper(this);
  if (BLxDiagnosis::Probe const probe = record->GetProbe())
    probe(record, true);
}

std::vector<BLxDiagnosis*> GYxFragment::FindDiagnoses(OzeRef<GYxNode> const& patient) const
{
  std::vector<BLxDiagnosis*> records;
  for (Diagnosis const& diagnosis : m_diagnoses)
    if (diagnosis.patient == patient && diagnosis.record)
      records.push_back(diagnosis.record.Get());
  return records;
}

BLxDiagnosis* GYxFragment::FindDiagnosis(OzeRef<GYxNode> const& patient) const
{
  std::vector<BLxDiagnosis*> const records = FindDiagnoses(patient);
  return records.empty() ? nullptr : records.front();
}

void GYxFragment::RemoveDiagnosis(BLxDiagnosis* record)
{
  for (Diagnosis& diagnosis : m_diagnoses)
    if (diagnosis.record == record)
      diagnosis.patient = nullptr;
}

void GYxFragment::DropDiagnosesOf(OzeRef<GYxNode> const& node)
{
  auto const going = std::ranges::stable_partition(m_diagnoses, [&](Diagnosis const& diagnosis) {
    return (diagnosis.author ? diagnosis.author : diagnosis.patient) != node;
  });
  std::vector<Diagnosis> const dropped(going.begin(), going.end());
  m_diagnoses.erase(going.begin(), going.end());

  BLxHospital::DischargePatient(node);
  for (Diagnosis const& diagnosis : dropped) {
    if (diagnosis.stored != diagnosis.record)
      Oze::Delete(diagnosis.stored);
    bool const heldForOther = std::ranges::count(m_diagnoses, diagnosis.record, &Diagnosis::record) > 0 ||
                              (diagnosis.patient == node && BLxHospital::IsAdmitted(diagnosis.record.Get()));
    if (!heldForOther)
      Oze::Delete(diagnosis.record);
  }
}

// Records are transient, and a document can only save what lies in it.
void GYxFragment::StoreDiagnoses()
{
  if (!GetSegment() || GetSegment()->IsTransient())
    return;
  for (Diagnosis& diagnosis : m_diagnoses) {
    if (!diagnosis.record || diagnosis.stored)
      continue;
    OzeCloneCommander commander;
    commander.MapSegment(diagnosis.record->GetSegment(), GetSegment());
    commander.Add(diagnosis.record);
    commander.CloneObjects();
    commander.CloneOf(diagnosis.record, diagnosis.stored);
  }
}
