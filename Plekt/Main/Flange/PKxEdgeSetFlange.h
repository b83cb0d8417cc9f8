#pragma once

#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxStateSet.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxEdgeSet;
class GYxState;

// The edges of one flange:  edges -> collector -> edge set -> collector -> this.
class PKxEdgeSetFlange : public GYxStateSet {
  OZE_PERSISTENT(PKxEdgeSetFlange)

public:
  using GYxStateSet::GYxStateSet;

  OzeRef<GYxEdgeSet> GetEdgeSet() const { return m_edgeSet; }
  // Replaces `lists` by the edges as they are found in the body. During a run the answer is also its health.
  bool GetEdgesForPreview(TJxBODY const& body, std::vector<std::vector<TJxEDGE>>& lists);

  // An edge set becomes its member; other states are ignored.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxEdgeSet> m_edgeSet;
};

// The edges of all flanges of one feature.
class PKxEdgeSetFlangeSet : public GYxStateSet {
  OZE_PERSISTENT(PKxEdgeSetFlangeSet)

public:
  using GYxStateSet::GYxStateSet;

  std::vector<OzeRef<PKxEdgeSetFlange>> const& GetEdgeSetFlangeVec() const { return m_flanges; }
  // How many are picked, also those that are lost at present.
  std::size_t CountEdges() const;
  // Replaces `lists` by one list of kernel edges for each selected edge; false when a flange has lost an
  // edge. During a run the set turns sick when some flanges are lost and comatose when none is left.
  bool GetEdgeLists(std::vector<std::vector<TJxEDGE>>& lists);

  // Appends the edges of a flange; other states are ignored.
  void Add(OzeRef<GYxState> state) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;

private:
  void Fields(OzeFields& f);

  std::vector<OzeRef<PKxEdgeSetFlange>> m_flanges;
};
