#pragma once

#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"

// What a failure leaves behind for the user: a result, perhaps a diagnosis, and the messages that led to it.
class BLxMessage {
public:
  using List = std::vector<std::shared_ptr<BLxMessage const>>;

  explicit BLxMessage(BLxResult result, List children = {});

  BLxResult const& GetResult() const { return m_result; }
  // Null when there is none, or when it has been deleted since.
  BLxDiagnosis* GetDiagnosis() const { return m_result.GetDiagnosis(); }
  List const& Children() const { return m_children; }

private:
  BLxResult m_result;
  List m_children;
};

namespace BLx {

// Adds a message to the innermost BLxResultMessageParent of this thread, or without one to the messages of
// the process. A message with a diagnosis comes from BLxDiagnosis::RecordMessage.
void PostMessage(BLxResult const& result);

// Empties the list of messages that no scope dropped, and answers it. The list keeps only the latest
// thousand.
BLxMessage::List TakeProcessMessages();

}  // namespace BLx
