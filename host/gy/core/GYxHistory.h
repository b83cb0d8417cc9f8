#pragma once

#include "host/gy/core/GYxKeptBodies.h"

#include <memory>

// Takes the bodies of a part back and forth in its history, for the core's own use.
//
// The history is walked, not patched. Each node that changes bodies is a step from one *state* of all bodies
// to the next, and remembers both. A walk starts before the first feature; a step that finds the state it
// found last time, and is not stale, just hands on the state that it left. Only when something really
// computes are the kernel's bodies brought to the state reached, so passing over a step costs no work in the
// kernel.
class GYxHistory {
public:
  // Null: before the first feature.
  using State = std::shared_ptr<GYxKeptBodies>;

  explicit GYxHistory(GYxFragment& fragment) : m_fragment(fragment) {}

  // Before a walk. What was done to the bodies since the last one becomes part of the state they are in,
  // which is the answer.
  State TakeOverPresentState();
  // Gives the bodies the stamps of this state; their content follows with Install.
  void GoTo(State const&);
  void Install();

  // True when the step was last taken from the present state: the history then goes to the state that it
  // left.
  bool Replay(OzeRef<GYxNode> const& step);
  // The bodies that a compute of the node may change: all of the fragment, and the node's own caches.
  GYxKeptBodies::Holders HoldersFor(GYxObject const&) const;
  // The step has computed on the installed bodies, which were `before`.
  void Record(OzeRef<GYxNode> const& step, State const& from, GYxKeptBodies const& before);
  State const& Reached() const { return m_reached; }

private:
  struct Step {
    State from;
    State to;
  };

  GYxKeptBodies::Holders Bodies() const;

  GYxFragment& m_fragment;
  std::map<OzeRef<GYxNode>, Step> m_steps;
  GYxKeptBodies::Holders m_bodies;  // as they were before the walk or after its last compute
  State m_reached;
  State m_installed;
  bool m_walkedSinceLoad = false;
  GYxStamp m_stampBeforeAll = 0;  // of every body before the first feature
};
