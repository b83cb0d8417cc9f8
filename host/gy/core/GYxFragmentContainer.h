#pragma once

#include "host/gy/core/GYxNodeSet.h"

// What a fragment needs to know of the part or template that holds it: a second base of the container.
class GYxFragmentContainer {
public:
  virtual OzeRef<WDxNameTable> GetNameTable() const = 0;
  virtual BLxGUID GetContainerGuid() const = 0;

  // The features above the stop node in the order of the history, suppressed ones included.
  // Whenever this list is another one than at the last run, the history is walked again.
  virtual GYxNodes GetActiveFeatures() const { return {}; }
  // The sketches above the stop node, by the feature that they follow. They see the bodies as that leaves
  // them.
  virtual std::map<OzeRef<GYxNode>, GYxNodes> GetSketchesByFeature() const { return {}; }
  // The node's place in the history, counted from 1; 0 when it has none.
  virtual std::uint32_t GetChronoId(OzeRef<GYxNode> const&) const { return 0; }
  virtual bool IsInBrowser(OzeRef<GYxNode> const&) const { return false; }
  // What only served these, which are about to be deleted.
  virtual GYxNodeSet GetRemains(GYxNodeSet const& /*going*/) const { return {}; }

  // The walk has passed this feature, computed or not. An empty reference: it starts anew.
  virtual void HistoryReached(OzeRef<GYxNode> const& /*feature*/) {}
  // The bodies are as the last feature left them; what depends on them computes next.
  virtual void HistoryWalked() {}

protected:
  ~GYxFragmentContainer() = default;
};
