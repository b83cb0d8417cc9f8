#pragma once

#include "host/gy/core/GYxNode.h"
#include "host/tjx/entities/TJxBodyState.h"

#include <functional>

// The content of some GYxBodyHolders at one moment. Keeping copies no geometry.
class GYxKeptBodies {
public:
  using Holders = std::vector<OzeRef<GYxObject>>;

  // It is a body that goes through the history of its part.
  static bool FollowsHistory(GYxObject const&);
  // Such a body, or a state that stands for some.
  static bool IsBodyOrBodySet(GYxNode const&);

  GYxKeptBodies() = default;
  explicit GYxKeptBodies(Holders const&);

  // Makes the holders hold what they held then. One that was not kept lets go of its bodies.
  void PutBack(Holders const&) const;
  // The stamp that told the state of this body in the history; 0 for one that was not kept.
  GYxStamp HistoryStampOf(OzeRef<GYxObject> const&) const;
  // It holds the same kernel bodies as then, and none of them has changed.
  bool IsUnchanged(OzeRef<GYxObject> const&) const;

private:
  struct Content {
    std::function<void()> hold;
    std::vector<std::pair<TJxBODY, TJxKept>> states;
    std::vector<std::pair<TJxBODY, std::uint64_t>> kernelStamps;
    GYxStamp historyStamp = 0;
  };

  std::unordered_map<OzeRef<GYxObject>, Content> m_contents;
};
