#pragma once

#include <vector>

#include "host/gy/core/GYxStateSet.h"

class GYxEdgeSet;
class GYxReal;

// Edges that are rounded with one radius:  edge set, radius -> collector -> this.
class GYxEdgeRad : public GYxStateSet {
  OZE_PERSISTENT(GYxEdgeRad)

public:
  using GYxStateSet::GYxStateSet;

  OzeRef<GYxEdgeSet> GetEdgeSet() const { return m_edges; }
  OzeRef<GYxReal> GetRadius() const { return m_radius; }

  // Takes an edge set or a real, ignores other states.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxEdgeSet> m_edges;
  OzeRef<GYxReal> m_radius;
};

// All such groups of one round.
class GYxEdgeRadSet : public GYxStateSet {
  OZE_PERSISTENT(GYxEdgeRadSet)

public:
  using GYxStateSet::GYxStateSet;

  // Without those that are suppressed.
  std::vector<OzeRef<GYxEdgeRad>> const& GetEdgeRads() const { return m_groups; }

  void Add(OzeRef<GYxState> state) override;
  bool LeavesOutSuppressed() const override { return true; }
  void Clear() override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<GYxEdgeRad>> m_groups;
};

// Edges with radii at points along them. No round is built from these, but documents may hold them.
class GYxEdgePointSet : public GYxStateSet {
  OZE_PERSISTENT(GYxEdgePointSet)

public:
  using GYxStateSet::GYxStateSet;
};
