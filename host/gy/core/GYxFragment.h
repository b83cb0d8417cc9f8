#pragma once

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"

#include <memory>
#include <unordered_map>

class BLxDiagnosis;
class GYxComputeContext;
class GYxComputeCycle;
class GYxFragmentContainer;
class GYxHistory;
class GYxLinks;
class GYxScalar;

// Owns nodes, their ids, the names of parameters and the diagnoses. A part has one; a fragment without
// container is private. Deleting a fragment deletes its nodes.
class GYxFragment : public GYxObject {
  OZE_PERSISTENT(GYxFragment)
public:
  static constexpr std::uint32_t kFirstNodeId = 5;
  // Nodes that the host adds by itself (equations) count from here, so that they use up no ids of names.
  static constexpr std::uint32_t kFirstHostNodeId = 0x80000000;

  GYxFragment();
  explicit GYxFragment(OzeStream const*);
  ~GYxFragment() override;

  OzeRef<GYxObject> GetContainer() const { return m_container; }
  void SetContainer(OzeRef<GYxObject> const&);

  // ---- Nodes

  // In order of creation, the same after a reload. Walk over a copy when nodes may come or go meanwhile.
  GYxNodes const& GetNodes() const;
  // The first node of this class or a derived one.
  template <class T>
  OzeRef<T> FirstNode() const
  {
    for (OzeRef<GYxNode> const& node : GetNodes())
      if (OzeRef<T> found = OzeCast<T>(node))
        return found;
    return {};
  }
  // Empty when it is gone.
  OzeRef<GYxNode> GetNode(std::uint32_t id) const;
  // Moves a node here; it keeps its id when that is free. Removing does not delete.
  void Add(OzeRef<GYxNode> const&);
  void Remove(OzeRef<GYxNode> const&);
  std::uint32_t QueryNextNodeId() const;
  // Holds for the next node made or added, when the id is free; then numbering goes on above all ids given.
  void SetNextNodeId(std::uint32_t);
  // The next node made gets one of the host's own ids.
  void UseHostIdForNextNode();
  // 1, 2, 3 ... for each class, one more with every call.
  std::uint32_t GetCounter(BLxGUID const& classGuid);
  // Every node after all that it depends on.
  BLxResult GetAllNodesSorted(GYxNodes& out) const;
  GYxNodes SortNodesComputeOrder(GYxNodes const&) const;

  // ---- Names and document variables

  OzeRef<GYxScalar> FindVariable(std::wstring const& exactName) const;
  // The next free one of d0, d1 ...
  std::wstring GetDimensionName() const;
  void RegisterDocumentVariable(BLxGUID const&, OzeRef<GYxScalar> const&);
  OzeRef<GYxScalar> FindDocumentVariable(BLxGUID const&) const;
  // Nil when it is no document variable.
  BLxGUID FindDocumentVariableGUID(OzeRef<GYxScalar> const&) const;

  // ---- Links
  //
  // One step up from a node: what it reads, in its order, then what writes it. One step down: what it writes,
  // then what reads it. Nodes of other fragments may be among them. Derived classes count everywhere, so
  // "type" and "kind of" are one search. Searches are legal at any time, also inside computes and lists.

  // They fail only for a missing node.
  BLxResult GetImmediateDependencies(OzeRef<GYxNode> const&, GYxNodeSet& out) const;
  BLxResult GetImmediateDependents(OzeRef<GYxNode> const&, GYxNodeSet& out) const;
  bool GetImmediateTypePredecessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;
  bool GetImmediateTypeSuccessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;
  bool GetImmediateKindOfPredecessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;
  bool GetImmediateKindOfSuccessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;
  void GetImmediateKindOfPredecessors(OzeRef<GYxNode> const&, OzeMetaType const*, GYxNodeSet& out) const;
  void GetImmediateKindOfSuccessors(OzeRef<GYxNode> const&, OzeMetaType const*, GYxNodeSet& out) const;

  // Any distance, the nearest first. The search finds features, solid bodies and body sets, but does not pass
  // them: else a flange's wire would answer the sketch of the plate under it.
  bool GetFirstTypePredecessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;
  bool GetFirstTypeSuccessor(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>& out) const;

  // The same searches, typed:  fragment->ImmediatePredecessor<GYxEquation>(real)
  template <class T>
  OzeRef<T> ImmediatePredecessor(OzeRef<GYxNode> const& node) const
  {
    return Typed<T>(&GYxFragment::GetImmediateTypePredecessor, node);
  }
  template <class T>
  OzeRef<T> ImmediateSuccessor(OzeRef<GYxNode> const& node) const
  {
    return Typed<T>(&GYxFragment::GetImmediateTypeSuccessor, node);
  }
  template <class T>
  OzeRef<T> FirstPredecessor(OzeRef<GYxNode> const& node) const
  {
    return Typed<T>(&GYxFragment::GetFirstTypePredecessor, node);
  }
  template <class T>
  OzeRef<T> FirstSuccessor(OzeRef<GYxNode> const& node) const
  {
    return Typed<T>(&GYxFragment::GetFirstTypeSuccessor, node);
  }

  // The lists of this constraint are to be asked again.
  void DependencyChange(OzeRef<GYxNode> const&);

  // ---- Diagnoses

  // The fragment holds the record beside the hospital. It goes before the node whose compute added it
  // computes again, or else its patient. Records are saved as they were at the end of the last update.
  void AddDiagnosis(OzeRef<GYxNode> const& patient, BLxDiagnosis*);
  // The first, or null.
  BLxDiagnosis* FindDiagnosis(OzeRef<GYxNode> const& patient) const;
  std::vector<BLxDiagnosis*> FindDiagnoses(OzeRef<GYxNode> const& patient) const;
  // Takes it from its patients. Added to another, it still goes when its first author computes again.
  void RemoveDiagnosis(BLxDiagnosis*);

  // ---- Computing

  // One whole run: brings every stale node up to date, the features in the order of the history, and calls
  // the hooks of the context's attributes around it. The answer is the first error. Asked for during a run of
  // this same fragment, it runs after that one.
  BLxResult Update(GYxComputeContext&);
  // Computes the stale constraints behind a node, or all of them, but never a feature. With the context of a
  // running update it belongs to that run, else it calls no hook. Legal inside any compute.
  BLxResult ComputeMinimum(GYxComputeContext&, OzeRef<GYxNode> const& forNode = {});
  // Exactly these, in this order, stale or not. In a surrogate context it is a trial: values, the part's own
  // bodies, health and stamps are afterwards as before. The answer is the first error.
  BLxResult ComputeSetNoSort(GYxNodes const&, GYxComputeContext*);
  // The constraint whose Compute is running, the innermost one.
  OzeRef<GYxNode> GetComputingNode() const { return m_computingNode; }

  void Dump_Children(std::uint32_t type, OzeDumpChildren&) const override;

private:
  friend class GYxComputeCycle;
  friend struct GYxDeletion;
  friend class GYxDirectedConstraint;
  friend class GYxHistory;
  friend class GYxLinks;
  friend class GYxNode;
  friend class GYxScalar;

  struct Diagnosis {
    OzeRef<GYxNode> patient;
    OzeRef<GYxNode> author;       // whose compute added it
    OzeRef<BLxDiagnosis> record;  // transient, unless it was loaded
    OzeRef<BLxDiagnosis> stored;  // its copy in the document
    void Fields(OzeFields&);
  };
  using Search = bool (GYxFragment::*)(OzeRef<GYxNode> const&, OzeMetaType const*, OzeRef<GYxNode>&) const;
  template <class T>
  OzeRef<T> Typed(Search search, OzeRef<GYxNode> const& node) const
  {
    OzeRef<GYxNode> found;
    (this->*search)(node, OzeMeta<T>::Get(), found);
    return OzeCast<T>(found);
  }

  void Fields(OzeFields&);
  BLxResult PostRestore(OzeMetaContext&);
  void IndexLoadedNodes() const;
  void Enter(GYxNode&);
  void Leave(GYxNode&);
  std::uint32_t TakeNodeId(std::uint32_t wanted);
  void EnterName(GYxScalar&) const;
  void EnterUnderFreeName(GYxScalar&) const;
  void LeaveName(GYxScalar const&);
  void DropDiagnosesOf(OzeRef<GYxNode> const&);
  void StoreDiagnoses();
  GYxLinks& Links() const;
  void RefreshLinksAround(OzeRef<GYxNode> const&) const;
  GYxFragmentContainer* Host() const;

  OzeRef<GYxObject> m_container;
  mutable GYxNodes m_nodes;  // deleted ones are dropped when it is next asked for
  std::uint32_t m_nextId = kFirstNodeId;
  std::uint32_t m_nextHostId = kFirstHostNodeId;
  std::map<BLxGUID, std::uint32_t> m_counters;
  std::map<BLxGUID, OzeRef<GYxScalar>> m_documentVariables;
  GYxNodes m_walkedFeatures;  // the history as it was walked last

  std::uint32_t m_idForNextNode = 0;
  mutable bool m_indexed = true;
  mutable bool m_hasGaps = false;
  mutable std::uint32_t m_nextDimension = 0;
  mutable std::unordered_map<std::uint32_t, OzeRef<GYxNode>> m_nodesById;
  mutable std::multimap<std::wstring, OzeRef<GYxScalar>> m_parametersByName;
  std::vector<Diagnosis> m_diagnoses;
  std::unique_ptr<GYxLinks> m_links;
  std::unique_ptr<GYxHistory> m_history;
  GYxComputeCycle* m_cycle = nullptr;
  OzeRef<GYxNode> m_computingNode;
};
