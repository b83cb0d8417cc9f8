#pragma once

#include "host/blxdiag/BLxDiagnoses.h"
#include "host/gy/sketches/GYxPlanarSketch.h"

// Several things are wrong with what is drawn in one sketch; their records are the children.
class GYxDiagSketchInputFailures : public BLxDiagnoses {
  OZE_PERSISTENT(GYxDiagSketchInputFailures)

public:
  explicit GYxDiagSketchInputFailures(OzeRef<GYxPlanarSketch> sketch) : m_sketch(std::move(sketch)) {}
  explicit GYxDiagSketchInputFailures(OzeStream const* stream) : BLxDiagnoses(stream) {}

  OzeRef<OzeVMeta> GetPatientForTreatment() const override { return m_sketch; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
};
