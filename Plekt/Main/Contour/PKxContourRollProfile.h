#pragma once

#include "Plekt/Main/Contour/PKxPathProfile.h"

// Turns the open path of a contour roll into the closed section of its sheet. It needs its body set before it
// computes. A compute that fails leaves the outputs as they were.
class PKxContourRollProfile : public PKxPathProfile {
  OZE_PERSISTENT(PKxContourRollProfile)

public:
  static constexpr std::int32_t kCurrentBirthday = 4;

  PKxContourRollProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPath> const& path,
                        OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& bendRadius,
                        OzeRef<PKxOffsetDirectionType> const& offsetDirection, OzeRef<GYxWire> const& wire,
                        std::int32_t birthday);
  explicit PKxContourRollProfile(OzeStream const* stream) : PKxPathProfile(stream) {}

  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);
};
