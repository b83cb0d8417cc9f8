#pragma once

#include "host/gy/core/GYxAttribute.h"

#include <map>
#include <vector>

class GYxDirectedConstraint;
class GYxFragment;
class GYxNode;
class GYxNodeSet;
class WDxNameTable;

using GYxNodes = std::vector<OzeRef<GYxNode>>;
using GYxDependencies = GYxNodeSet;
// Changes with the content of a node and is never given out twice. 0: as loaded.
using GYxStamp = std::uint64_t;
// By age, so that no order depends on an address.
using GYxConstraintsByAge = std::map<std::uint64_t, GYxDirectedConstraint*>;

class IFragmentObject {
public:
  virtual OzeRef<GYxFragment> GetFragment() const = 0;

protected:
  ~IFragmentObject() = default;
};

// A node of the feature graph: a state holds a value, a constraint computes states from states.
//
// Constructed with its fragment, a node is in the graph; destroyed, it is out of it at once.
// Every change of its content gives it a new stamp, and a constraint is stale when one of its inputs has not
// the stamp it saw last. Nothing else decides what computes.
class GYxNode : public GYxObject, public IFragmentObject {
  OZE_PERSISTENT(GYxNode)
public:
  // Without a fragment it is a free-standing value.
  explicit GYxNode(OzeRef<GYxFragment> const& = {});
  explicit GYxNode(OzeStream const*);
  ~GYxNode() override;

  OzeRef<GYxFragment> GetFragment() const override;
  // Unique in the fragment, from 5 up, never reused. 0 without a fragment.
  std::uint32_t GetNodeId() const { return m_id; }
  // Its place in the part's history, counted from 1; 0 when it has none.
  std::uint32_t GetChronoId() const;
  BLxGUID GetContainerGuid() const;

  GYxStamp GetStamp() const { return m_stamp; }
  // What reads this node must compute, and a constraint itself too. With false only observers hear of it.
  void MarkEdited(bool compute = true);
  // What makes this node must compute, and a constraint itself too. It is no edit.
  void MarkBehind();

  // Each is told to the container's observers.
  void SetSick() override;
  void SetComatose() override;
  void SetHealthy() override;
  // One of the three above, for 0, GYxFlag::kSick or GYxFlag::kComatose.
  void SetHealth(std::uint32_t healthFlags);
  bool IsSick() const { return (Flags() & GYxFlag::kSick) != 0; }
  bool IsComatose() const { return (Flags() & GYxFlag::kComatose) != 0; }

  bool IsUnsuppressed() const { return !m_directlySuppressed && !m_indirectlySuppressed; }
  bool IsDirectlySuppressed() const { return m_directlySuppressed; }
  bool IsIndirectlySuppressed() const { return m_indirectlySuppressed; }
  void SetDirectlySuppressed(bool);
  void SetIndirectlySuppressed(bool = true);

  std::wstring const& GetBrowserLabel() const { return m_label; }
  void SetBrowserLabel(std::wstring const&);
  std::wstring const& GetBrowserTooltip() const override;
  bool IsBrowserVisible() const override;
  void SetVisible(bool visible = true) { m_visible = visible; }

  // Asked while nodes are deleted, see GYxDeletion. Base: it writes nodes, and all of them go.
  virtual bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing = nullptr) const;
  // Nodes that go with this one, unless something that stays reads them.
  virtual GYxNodeSet GetDeleteNominees() const;
  // Told to every constraint of the document while all of them still exist.
  virtual void PreDeleteNotify(GYxNodeSet const& deleted);

  // Around trial computes; the calls nest.
  virtual void CacheValue();
  virtual void RestoreValue();

  // Has a GYxComputeFirstAttr.
  virtual bool IsComputeFirst() const;
  // Has a place in the history: it is computed by the walk alone, and searches end at it.
  virtual bool IsFeature() const;
  // For a state that stands for body nodes of the part (a body set, a matched body): appends them and answers
  // true, also when there are none. Its readers then follow those bodies through the history.
  virtual bool GetBodyNodes(GYxNodes& out) const;

  void Dump_Attributes(OzeDumpAttrs&) const override;

protected:
  // For setters: the content has changed.
  void Touch();
  // The body of a setter: stores the value, and takes a new stamp when it is another one.
  template <class V>
  void Change(V& field, V const& value)
  {
    if (field == value)
      return;
    field = value;
    Touch();
  }

private:
  friend class GYxComputeCycle;
  friend class GYxDirectedConstraint;
  friend class GYxFragment;
  friend class GYxHistory;
  friend class GYxKeptBodies;
  friend class GYxLinks;

  void Fields(OzeFields&);
  BLxResult PostClone(GYxNode& clone, OzeCloneCommander&) const;
  void Announce(std::uint32_t eventCode) const;
  static GYxStamp NewStamp();

  OzeRef<GYxFragment> m_fragment;
  std::uint32_t m_id = 0;
  std::wstring m_label;
  bool m_visible = false;
  bool m_directlySuppressed = false;
  bool m_indirectlySuppressed = false;

  std::uint64_t const m_age = NewStamp();
  GYxStamp m_stamp = 0;
  GYxStamp m_historyStamp = 0;  // of a body: tells its state at this point of the history
  GYxConstraintsByAge m_makers;
  GYxConstraintsByAge m_readers;
};

#include "host/gy/core/GYxNodeSet.h"
