#pragma once

#include "host/gy/bodies/GYxBrepId.h"
#include "host/kyge/KyGeVector3d.h"

// A direction from a face and an edge that doesn't turn over or drift when the model changes: it stays what
// it was, unless the new one is perpendicular to that.
class PKxSafeFaceEdgeDir : public GYxFaceEdgeDir {
  OZE_PERSISTENT(PKxSafeFaceEdgeDir)

public:
  using GYxFaceEdgeDir::GYxFaceEdgeDir;

  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  KyGeVector3d m_lastDirection;  // zero until the first compute
};
