#pragma once

#include <vector>

#include "Plekt/diagnoses/PKxCurveList.h"
#include "host/blxdiag/BLxDiagnosis.h"
#include "host/kyge/KyGePoint3d.h"

struct PKxDiagnosisKind;

// The mechanism of the module's diagnoses. A record holds what any of them may need; the row of its kind in
// PKxDiagnoses.cpp says what it is called, how it is worded and which of these fields it stores.
//
// Nothing here fails: a missing patient has an empty name and no document.
class PKxDiagnosisRecord : public BLxDiagnosis {
public:
  BLxStringResource GetName() const override;
  std::wstring GetDescription() const override;
  OzeRef<OzeVMeta> GetPatientForTreatment() const override;
  OzeRef<OzeVMeta> GetPatientForDisplay() const override;
  Probe GetProbe() const override;
  bool CanHighlight() const override;
  bool CanRecover() const override;
  bool AllowBrowserInvisibleObject() const override;
  BLxError GetError() const override;
  BLxResult GetResult() override;

  // What to highlight; the curves stay the record's.
  std::vector<KyGeCurve3d*> GetCurves() const { return m_content.curves.Pointers(); }

  struct Content {
    OzeRefBase patient;
    BLxResult result;
    bool flag = false;  // for most kinds that have it: an error, not a warning
    PKxCurveList curves;
    PKxCurveList otherCurves;
    std::vector<KyGePoint3d> points;
    OzeRefBase related;
    std::vector<OzeRefBase> objects;
  };

protected:
  explicit PKxDiagnosisRecord(PKxDiagnosisKind& kind);
  PKxDiagnosisRecord(PKxDiagnosisKind& kind, Content content);

  // Of the kind's own texts: the patient's name in the browser.
  virtual std::vector<std::wstring> Arguments() const;
  static void SetProbeOf(PKxDiagnosisKind& kind, Probe probe);
  void ContentFields(OzeFields& fields);

  Content m_content;

private:
  std::uint32_t OwnTextId() const;

  PKxDiagnosisKind* m_kind;
};

// The first line of a kind of record; what follows it is public.
#define PKX_DIAGNOSIS(Class)              \
  OZE_PERSISTENT(Class)                   \
  static PKxDiagnosisKind& Kind();        \
  void Fields(OzeFields& fields);         \
                                          \
public:                                   \
  Class() : PKxDiagnosisRecord(Kind()) {} \
  static void SetProbe(Probe probe)       \
  {                                       \
    SetProbeOf(Kind(), probe);            \
  }
