#pragma once

#include <functional>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxBodyHolder.h"
#include "host/gy/core/GYxState.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFragment;

// Kernel bodies without nodes of their own.
class GYxBodySet : public GYxState, public GYxBodyHolder {
  OZE_PERSISTENT(GYxBodySet)

public:
  explicit GYxBodySet(OzeRef<GYxFragment> const& fragment, std::vector<TJxBODY> const& bodies = {});
  explicit GYxBodySet(OzeStream const* stream) : GYxState(stream) {}

  std::vector<TJxBODY> const& GetBodies() const { return m_bodies; }
  // Takes the bodies over; of those outside the document, which their maker may clear away, it keeps copies.
  void SetBodies(std::vector<TJxBODY> const& bodies);

  bool FollowsHistory() const override { return false; }
  std::vector<TJxBODY> HeldBodies() const override;
  std::function<void()> KeepHolding() override;
  void RewindBodies() override;

private:
  void Fields(OzeFields& f);

  std::vector<TJxBODY> m_bodies;
};
