#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "host/oze/OzeIDed.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxFragment;
class GYxNode;
class OzeSegment;

// One bend in a bend order. It is found again in a new blank by the robust ids of its centre lines
// (WDxNameUtil::GetBendEdgeRobustId): a modelled bend has one, a cosmetic one has a near and a far line.
class PKxBendOrderState : public OzeIDed {
  OZE_PERSISTENT(PKxBendOrderState)

public:
  static constexpr std::uint32_t gnInvalid = 0xFFFFFFFF;  // no number; it sorts after all others

  static OzeRef<PKxBendOrderState> Create(OzeSegment* segment);
  PKxBendOrderState() = default;
  explicit PKxBendOrderState(OzeStream const* stream) : OzeIDed(stream) {}

  // The edges last from one update to the next. Adding one takes over its robust id and its bend id.
  void AddEdge(TJxEDGE const& edge);
  // Forgets all ids first.
  void SetEdges(std::vector<TJxEDGE> const& edges);
  void ClearEdges() { m_edges.clear(); }
  std::vector<TJxEDGE> GetEdges(bool nearOnly) const;

  void AddBendId(std::uint32_t id) { m_bendIds.insert(id); }
  void SetBendIds(std::set<std::uint32_t> const& ids) { m_bendIds = ids; }
  std::set<std::uint32_t> const& GetBendIds() const { return m_bendIds; }
  void ClearBendIds() { m_bendIds.clear(); }
  std::uint32_t GetMinBendId() const { return m_bendIds.empty() ? gnInvalid : *m_bendIds.begin(); }

  // Its place in the default order.
  std::uint32_t GetDefaultId() const { return m_defaultId; }
  void SetDefaultId(std::uint32_t id) { m_defaultId = id; }
  // Its number while the user has fixed none.
  std::uint32_t GetSeqId() const { return m_seqId; }
  void SetSeqId(std::uint32_t id) { m_seqId = id; }
  // The number that the user has fixed.
  std::uint32_t GetEditedId() const { return m_editedId; }
  void SetEditedId(std::uint32_t id) { m_editedId = id; }
  bool IsEdited() const { return m_editedId != gnInvalid; }
  std::uint32_t GetNumber() const { return IsEdited() ? m_editedId : m_seqId; }
  // It is in the present blank.
  bool GetFound() const { return m_found; }
  void SetFound(bool found) { m_found = found; }

  std::string const& GetRobustId1() const { return m_robustId1; }
  std::string const& GetRobustId2() const { return m_robustId2; }
  // Its feature is one of the folded part, not of the flat-pattern part.
  bool IsFromBend() const { return IsFromBend(m_robustId1); }
  static bool IsFromBend(std::string const& robustId);
  // Of the feature that the id names; 0 when it names none.
  static std::uint32_t GetNodeId(std::string const& robustId);
  OzeRef<GYxNode> GetFeature(OzeRef<GYxFragment> const& fragment) const;

private:
  void Fields(OzeFields&);

  std::vector<TJxEDGE> m_edges;
  std::string m_robustId1, m_robustId2;
  std::set<std::uint32_t> m_bendIds;
  std::uint32_t m_defaultId = gnInvalid, m_seqId = gnInvalid, m_editedId = gnInvalid;
  bool m_found = true;
};

using PKxBendOrderStates = std::vector<OzeRef<PKxBendOrderState>>;
