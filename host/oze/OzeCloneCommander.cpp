#include "host/oze/OzeCloneCommander.h"

#include <algorithm>

#include "host/oze/OzeFields.h"

namespace {

// Cloning a class level is saving it from the source and loading it into the clone, with the references
// passed through the commander on the way.
class CloneStream final : public OzeStream {
public:
  explicit CloneStream(OzeCloneCommander& commander) { m_commander = &commander; }

  void Copy(OzeVMeta& source, OzeVMeta& clone, OzeMetaType const& level)
  {
    TransferLevel(source, level);
    Rewind();
    TransferLevel(clone, level);
  }

private:
  void WriteReference(OzeRefBase const& reference) override
  {
    WriteCount(m_references.size());
    m_references.push_back(reference);
  }

  OzeVMeta* ReadReference() override
  {
    std::uint32_t index = 0;
    Read(index);
    OzeRefBase const& original = m_references.at(index);
    return (m_sharingTargets ? original : m_commander->Counterpart(original)).GetTarget();
  }

  std::vector<OzeRefBase> m_references;
};

}  // namespace

void OzeCloneCommander::MapSegment(OzeSegment* from, OzeSegment* to)
{
  m_segments[from] = to;
}

void OzeCloneCommander::Map(OzeRefBase const& source, OzeRefBase const& counterpart)
{
  m_entries[source] = {counterpart, State::kMapped};
}

void OzeCloneCommander::Add(OzeRefBase const& source)
{
  if (source && m_entries.emplace(source, Entry{{}, State::kAdded}).second)
    m_queue.push_back(source);
}

std::uint32_t OzeCloneCommander::CloneObjects()
{
  // Every step may add objects, so all walks go by index, and PostClone may start another round.
  for (std::size_t done = 0; done < m_queue.size();) {
    for (std::size_t next = done; next < m_queue.size(); ++next)
      Make(OzeRefBase(m_queue[next]));
    for (std::size_t next = done; next < m_queue.size(); ++next)
      Fill(OzeRefBase(m_queue[next]));
    for (std::size_t const filled = m_queue.size(); done < filled; ++done)
      Finish(OzeRefBase(m_queue[done]));
  }

  std::vector<OzeRefBase> const sources = std::exchange(m_queue, {});
  return std::count_if(sources.begin(), sources.end(),
                       [&](OzeRefBase const& source) { return EntryOf(source).state == State::kCloned; });
}

OzeRefBase OzeCloneCommander::Counterpart(OzeRefBase const& source)
{
  if (!source)
    return {};
  if (source.GetTarget()->ClonesWithOwner())
    Add(source);
  if (!m_entries.contains(source))
    return source;
  Make(source);
  return EntryOf(source).counterpart;
}

OzeCloneCommander::Entry OzeCloneCommander::EntryOf(OzeRefBase const& source) const
{
  auto const entry = m_entries.find(source);
  return entry != m_entries.end() ? entry->second : Entry();
}

void OzeCloneCommander::Make(OzeRefBase const& source)
{
  if (EntryOf(source).state != State::kAdded)
    return;
  OzeSegment* segment = source.GetTargetSegment();
  if (auto const mapped = m_segments.find(segment); mapped != m_segments.end())
    segment = mapped->second;
  OzeRef<OzeVMeta> const clone =
      source && segment ? source.GetTarget()->GetMeta()->Construct(segment) : nullptr;
  m_entries[source] = {clone, clone ? State::kMade : State::kFailed};
}

void OzeCloneCommander::Fill(OzeRefBase const& source)
{
  Make(source);
  Entry const entry = EntryOf(source);
  if (entry.state != State::kMade || !source || !entry.counterpart)
    return;

  OzeVMeta& original = *source.GetTarget();
  OzeVMeta& clone = *entry.counterpart.GetTarget();
  BLxResult result;
  for (OzeMetaType const* level : original.GetMeta()->Levels()) {
    if (auto const byHand = level->GetOperations().clone)
      result.KeepFirst(byHand(original, clone, *this));
    else
      CloneStream(*this).Copy(original, clone, *level);
  }
  m_entries[source].state = result.IsOk() ? State::kCloned : State::kFailed;
}

void OzeCloneCommander::Finish(OzeRefBase const& source)
{
  Entry const entry = EntryOf(source);
  if (entry.state != State::kCloned || !source)
    return;
  for (OzeMetaType const* level : source.GetTarget()->GetMeta()->Levels()) {
    auto const postClone = level->GetOperations().postClone;
    if (postClone && source && entry.counterpart &&
        !postClone(*source.GetTarget(), *entry.counterpart.GetTarget(), *this).IsOk())
      m_entries[source].state = State::kFailed;
  }
}
