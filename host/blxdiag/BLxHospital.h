#pragma once

#include <vector>

#include "host/blxdiag/BLxDiagnosis.h"

// Which objects are ill, and with which records. The register is one for the process: an object of this class
// is only the way to ask it.
class BLxHospital {
public:
  // Does nothing without a patient or a record, or when the patient has that record already.
  static void AdmitPatient(OzeRef<OzeVMeta> const& patient, BLxDiagnosis* record);
  // Forgets all records of the patient, and deletes the transient ones that no other patient has. Harmless
  // when there are none.
  static void DischargePatient(OzeRef<OzeVMeta> const& patient);

  // In the order of admission.
  static std::vector<OzeRef<BLxDiagnosis>> RecordsOf(OzeRefBase const& patient);
  static bool IsAdmitted(BLxDiagnosis const* record);
};

// A scope in which AdmitPatient does nothing: for trial computes whose failures nobody should see.
struct BLxHospitalDontAdmitPatients {
  BLxHospitalDontAdmitPatients();
  BLxHospitalDontAdmitPatients(BLxHospitalDontAdmitPatients const&) = delete;
  BLxHospitalDontAdmitPatients& operator=(BLxHospitalDontAdmitPatients const&) = delete;
  ~BLxHospitalDontAdmitPatients();
};
