#include "host/blx/BLxMessage.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <utility>

#include "host/blx/BLxResultMessageParent.h"

namespace {

constexpr std::size_t kProcessMessagesKept = 1000;

thread_local BLxResultMessageParent* innermostScope = nullptr;

struct ProcessMessages {
  std::mutex mutex;
  std::deque<std::shared_ptr<BLxMessage const>> latest;
};

ProcessMessages& TheProcessMessages()
{
  static ProcessMessages messages;
  return messages;
}

}  // namespace

BLxMessage::BLxMessage(BLxResult result, List children)
    : m_result(std::move(result)), m_children(std::move(children))
{
}

void BLx::PostMessage(BLxResult const& result)
{
  BLxResultMessageParent::Deliver(std::make_shared<BLxMessage>(result));
}

BLxMessage::List BLx::TakeProcessMessages()
{
  ProcessMessages& messages = TheProcessMessages();
  std::scoped_lock const lock(messages.mutex);
  auto const taken = std::exchange(messages.latest, {});
  return {taken.begin(), taken.end()};
}

BLxResultMessageParent::BLxResultMessageParent() : m_outer(std::exchange(innermostScope, this)) {}

BLxResultMessageParent::~BLxResultMessageParent()
{
  innermostScope = m_outer;
  for (auto& message : m_pending)
    Deliver(std::move(message));
}

bool BLxResultMessageParent::HasPending(int severity, bool orWorse) const
{
  return std::any_of(m_pending.begin(), m_pending.end(), [&](auto const& message) {
    int const found = message->GetResult().Severity();
    return orWorse ? found >= severity : found == severity;
  });
}

void BLxResultMessageParent::AdoptMessages(BLxResult const& head)
{
  if (!head.IsOk())
    m_pending = {std::make_shared<BLxMessage>(head, std::move(m_pending))};
}

void BLxResultMessageParent::Deliver(std::shared_ptr<BLxMessage const> message)
{
  if (innermostScope)
    return innermostScope->m_pending.push_back(std::move(message));

  ProcessMessages& messages = TheProcessMessages();
  std::scoped_lock const lock(messages.mutex);
  messages.latest.push_back(std::move(message));
  if (messages.latest.size() > kProcessMessagesKept)
    messages.latest.pop_front();
}
