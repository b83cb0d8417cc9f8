#pragma once

#include "host/gy/core/GYxDirectedConstraint.h"

#include <functional>

// The links of one fragment, for the core's own use.
//
// They come from the constraints' lists and are kept in the nodes: each knows its makers and its readers. A
// constructor can't be asked for its lists, so changes only queue up, and the next search or run works them
// off.
//
// A constraint is *settled* when it is known to need no compute without looking at it: it is passive, was not
// stale when last visited, and everything behind it is settled too. A change unsettles all that lies below
// it. A run looks at unsettled constraints alone, which is why its time follows the change and not the graph.
class GYxLinks {
public:
  using Constraints = std::vector<OzeRef<GYxDirectedConstraint>>;

  // The node has come into the fragment.
  void Notice(GYxNode&);
  // Its makers must compute, as soon as they are known.
  void MarkMakersBehind(GYxNode&);
  void AskAgain(GYxDirectedConstraint&);
  // Takes the constraint out of all links.
  static void Unlink(GYxDirectedConstraint&);

  // Works off the queue. Called while lists are being asked it answers from what is known, and the constraint
  // that searched is asked once more.
  void Refresh();
  // The same for a search from this node: a constraint is asked again first.
  void RefreshAround(GYxNode&);
  // The same after queueing every constraint that may have changed its lists without telling.
  void RefreshAll();

  Constraints Unsettled() const;
  static void Unsettle(GYxDirectedConstraint&);
  static void UnsettleReaders(GYxNode const&);
  // After a visit that has left it up to date.
  void TrySettle(GYxDirectedConstraint&);

  // The nodes that are GYxBodyHolders, the oldest first.
  GYxNodes BodyHolders();
  // One step, from what is known.
  static GYxNodeSet MakersOf(GYxNode const&);
  static GYxNodeSet ReadersOf(GYxNode const&);
  static void AddPredecessors(GYxNode const&, GYxNodeSet& out);
  static void AddSuccessors(GYxNode const&, GYxNodeSet& out);
  // The constraints of its own fragment that directly make the node, the bodies it stands for, or what it
  // reads.
  static GYxNodes ConstraintsBehind(GYxNode const&);

  // Visits every node that is reached from the roots and not in `reached` yet, each after those before it.
  // It uses no recursion: chains may be as long as the graph.
  static void VisitInOrder(GYxNodes const& roots, GYxNodeSet& reached,
                           std::function<GYxNodes(GYxNode const&)> const& before,
                           std::function<void(OzeRef<GYxNode> const&)> const& visit);

private:
  void SortOutNoticed();
  // True when its lists have changed.
  bool Ask(OzeRef<GYxDirectedConstraint> const&);
  static void PassOnMarkBehind(GYxNode&);
  static void Relink(GYxDirectedConstraint&, GYxNodeSet inputs, GYxNodeSet outputs);
  static void UnsettleBelow(GYxDirectedConstraint const&);
  static bool Enlist(GYxDirectedConstraint&);

  GYxNodes m_noticed;
  GYxNodes m_markedBehind;
  GYxNodeSet m_toAsk;
  // Made since the last run: their setters don't tell, so each search asks them again.
  Constraints m_beingBuilt;
  GYxConstraintsByAge m_unsettled;
  GYxNodeSet m_bodyHolders;
  bool m_asking = false;
  bool m_searchedWhileAsking = false;
};
