#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/blx/BLxStringResource.h"
#include "host/oze/OzeNew.h"

class BLxHospital;

// A record that tells the user why an object is ill, and what to show for it. Records are made in the
// transient segment and belong to the host once they are posted: hold them by OzeRef, never by pointer. The
// host may ask a record after a reload, when its result has the code alone. Every operation has a default,
// empty unless noted.
//
// A record lasts while a fragment, a group or the hospital keeps it. One that was only sent along with
// results and messages goes with the last of them.
class BLxDiagnosis : public OzeVMeta {
  OZE_PERSISTENT(BLxDiagnosis)

public:
  using Probe = void (*)(BLxDiagnosis*, bool);
  using Causes = std::vector<std::pair<OzeRef<OzeVMeta>, BLxDiagnosis*>>;

  BLxDiagnosis() = default;
  explicit BLxDiagnosis(OzeStream const*) {}
  ~BLxDiagnosis() override;

  virtual BLxStringResource GetName() const;
  virtual std::wstring GetDescription() const;
  // The object that the user has to edit.
  virtual OzeRef<OzeVMeta> GetPatientForTreatment() const;
  // That of the patient.
  virtual OzeDatabase* GetDocument() const;
  // Adds the illnesses of other objects that this one follows from; false when there are none.
  virtual bool GetCauses(BLxHospital& hospital, Causes& causes) const;
  // Called with the record when it is added to a fragment; null until the class's SetProbe got one.
  virtual Probe GetProbe() const;
  virtual bool CanHighlight() const;  // true
  virtual bool CanRecover() const;
  // Posts one message with this record and its result, and answers that result.
  virtual BLxResult RecordMessage();
  virtual bool AllowBrowserInvisibleObject() const;
  // The patient for treatment.
  virtual OzeRef<OzeVMeta> GetPatientForDisplay() const;
  virtual BLxError GetError() const;
  // That of GetError.
  virtual BLxResult GetResult();

  // The record travels with the result, and with every message made of it.
  void AttachDiagnosisToResult(BLxResult& result);
  // Hands the record to the hospital for its own patient.
  void PostDiagnosis();
  static void PostDiagnosis(BLxDiagnosis* record);

  // Null for an empty target.
  static OzeDatabase* GetDocumentFromOzeVMeta(OzeRef<OzeVMeta> const& target);

  // Who, besides the hospital, will delete the record: a fragment or a group. Not stored.
  OzeRefBase const& GetKeeper() const { return m_keeper; }
  void SetKeeper(OzeRefBase const& keeper) { m_keeper = keeper; }

private:
  OzeRefBase m_keeper;
  std::weak_ptr<BLxDiagnosisLink> m_link;  // the one that all its results share
};

namespace BLx {

// Posts a message that carries the record, which may be null.
void PostMessage(BLxResult const& result, BLxDiagnosis* record);

}  // namespace BLx
