#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxStateSet.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxComputeContext;
class GYxEdge;
class GYxState;

// A selection of edges, in the order in which they were picked.
class GYxEdgeSet : public GYxStateSet {
  OZE_PERSISTENT(GYxEdgeSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<GYxEdge>> const& GetEdges() const { return m_edges; }
  // Appends one list of kernel edges for each selected edge. Lost edges are left out and the answer is then
  // false; when all are lost the set turns comatose.
  bool GetEdges(GYxComputeContext* context, std::vector<std::vector<TJxEDGE>>& lists);
  // The same in the given body, without a change of health.
  bool GetEdgesForPreview(TJxBODY const& body, std::vector<std::vector<TJxEDGE>>& lists) const;

  // Appends an edge, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  // A round or chamfer goes on with its other edges. What else stands on several needs them all.
  bool LeavesOutSuppressed() const override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxEdge>> m_edges;
};
