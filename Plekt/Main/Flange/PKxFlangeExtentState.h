#pragma once

#include "host/gy/core/GYxStateSet.h"
#include "host/kyge/KyGePoint3d.h"

class GYxEdge;

// Where a flange starts and ends on its edge, as its extent computed last.
class PKxFlangeExtentState : public GYxState {
  OZE_PERSISTENT(PKxFlangeExtentState)
public:
  PKxFlangeExtentState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxEdge> const& edge)
      : GYxState(fragment), m_edge(edge)
  {
  }
  explicit PKxFlangeExtentState(OzeStream const* stream) : GYxState(stream) {}

  OzeRef<GYxEdge> GetEdge() const { return m_edge; }
  void SetEdge(OzeRef<GYxEdge> const& edge) { Change(m_edge, edge); }
  KyGePoint3d GetStartPoint() const { return m_start; }
  KyGePoint3d GetEndPoint() const { return m_end; }
  void SetPoints(KyGePoint3d const& start, KyGePoint3d const& end);

private:
  void Fields(OzeFields&);

  OzeRef<GYxEdge> m_edge;
  KyGePoint3d m_start;
  KyGePoint3d m_end;
};

// The extents of the edges of one feature, in the order in which they were added.
class PKxExtentsSet : public GYxStateSet {
  OZE_PERSISTENT(PKxExtentsSet)
public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<PKxFlangeExtentState>> const& GetExtents() const { return m_extents; }

  // States of other kinds are ignored.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields&);

  std::vector<OzeRef<PKxFlangeExtentState>> m_extents;
};
