#pragma once

#include "Plekt/diagnoses/PKxCurveList.h"
#include "host/blxdiag/BLxDiagnoses.h"
#include "host/gy/features/GYxDiagnoses.h"

// A node cannot compute because its inputs have failed; their records are the children.
class PKxDiagFeatureInputFailures : public BLxDiagnoses {
  OZE_PERSISTENT(PKxDiagFeatureInputFailures)

public:
  PKxDiagFeatureInputFailures() = default;
  PKxDiagFeatureInputFailures(OzeRefBase const& node, bool flag) : m_node(node), m_flag(flag) {}

  bool GetFlag() const { return m_flag; }
  // False without a node.
  bool GetCauses(BLxHospital& hospital, Causes& causes) const override;
  OzeDatabase* GetDocument() const override { return nullptr; }

private:
  void Fields(OzeFields& fields);

  OzeRefBase m_node;
  bool m_flag = false;
};

// All that went wrong while a flat pattern was computed, shown at one object.
class PKxFlatpatternComputeErrors : public BLxDiagnoses {
  OZE_PERSISTENT(PKxFlatpatternComputeErrors)

public:
  PKxFlatpatternComputeErrors() = default;
  explicit PKxFlatpatternComputeErrors(OzeRefBase const& shownAt) : m_shownAt(shownAt) {}

  OzeRef<OzeVMeta> GetPatientForDisplay() const override { return m_shownAt.GetTarget(); }
  OzeDatabase* GetDocument() const override { return nullptr; }

private:
  void Fields(OzeFields& fields);

  OzeRefBase m_shownAt;
};

// The blank overlaps itself, along these edges.
class PKxDiagFlatComputeFailures : public BLxDiagnoses {
  OZE_PERSISTENT(PKxDiagFlatComputeFailures)

public:
  PKxDiagFlatComputeFailures() = default;
  explicit PKxDiagFlatComputeFailures(OzeRefBase const& flatPattern, PKxCurveList edges = {});

  std::vector<KyGeCurve3d*> GetCurves() const { return m_curves.Pointers(); }

  BLxStringResource GetName() const override;
  std::wstring GetDescription() const override;
  OzeRef<OzeVMeta> GetPatientForTreatment() const override { return m_flatPattern.GetTarget(); }
  BLxResult GetResult() override;
  // Only once, and never for a record that was loaded or cloned; else it answers success.
  BLxResult RecordMessage() override;
  Probe GetProbe() const override { return s_probe; }
  static void SetProbe(Probe probe) { s_probe = probe; }

private:
  BLxResult Warning() const;
  void Fields(OzeFields& fields);

  static inline Probe s_probe = nullptr;
  OzeRefBase m_flatPattern;
  PKxCurveList m_curves;
  bool m_messageDue = false;
};

// A feature that is made of several could not be laid flat.
class PKxDiagBrowserCollectorModelingFailure : public GYxDiagBrowserCollectorModelingFailure {
  OZE_PERSISTENT(PKxDiagBrowserCollectorModelingFailure)

public:
  PKxDiagBrowserCollectorModelingFailure();
  PKxDiagBrowserCollectorModelingFailure(OzeRef<GYxBrowserCollector> const& collector,
                                         OzeRef<GYxFragment> const& fragment, BLxResult result);

  BLxStringResource GetName() const override;
  std::wstring GetDescription() const override;
  BLxResult GetResult() override;
  Probe GetProbe() const override { return s_probe; }
  static void SetProbe(Probe probe) { s_probe = probe; }

private:
  BLxResult Warning() const;
  void Fields(OzeFields& fields);

  static inline Probe s_probe = nullptr;
  BLxResult m_result;
};
