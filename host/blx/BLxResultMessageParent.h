#pragma once

#include "host/blx/BLxMessage.h"

// A scope on the stack that gathers the messages posted while it is the innermost one. What is still pending
// at its end goes to the enclosing scope, so whoever swallows a failure must abort its messages:
//
//   BLxResultMessageParent attempt;
//   if (!TryExactOffset().IsOk())
//     attempt.AbortMessages();
class BLxResultMessageParent {
public:
  static constexpr int kStatus = 1, kWarning = 2, kError = 3;

  BLxResultMessageParent();
  BLxResultMessageParent(BLxResultMessageParent const&) = delete;
  BLxResultMessageParent& operator=(BLxResultMessageParent const&) = delete;
  ~BLxResultMessageParent();

  bool HasPendingMessages() const { return !m_pending.empty(); }
  // Looks at the pending messages themselves, not at their details.
  bool HasPending(int severity, bool orWorse = true) const;
  BLxMessage::List const& PendingMessages() const { return m_pending; }

  void AbortMessages() { m_pending.clear(); }
  // Leaves one pending message for `head`, with all that was pending as its details. An OK head changes
  // nothing.
  void AdoptMessages(BLxResult const& head);

private:
  friend void BLx::PostMessage(BLxResult const& result);
  static void Deliver(std::shared_ptr<BLxMessage const> message);

  BLxResultMessageParent* m_outer;
  BLxMessage::List m_pending;
};
