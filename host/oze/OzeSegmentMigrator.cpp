/*
 * Gathers the old objects of a segment while it is loaded and hands them to the migrators
 * afterwards. Migrators enter a process-wide list, sorted by rank, when they are constructed.
 * Enrolling objects finds or makes a context in the segment's companion, and RunMigrators later
 * walks the list and serves the contexts that are not empty.
 */
#include "host/oze/OzeSegmentMigrator.h"

#include <algorithm>
#include <map>

#include "host/oze/OzeLifetime.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeSegment.h"

namespace {

using Context = OzeSegmentMigrationContextOzeRef;

struct Registry {
  std::vector<OzeSegmentMigrator*> migrators;
};

// Stands for a step that no migrator serves, or several.
class PassingContext final : public Context {
public:
  PassingContext(OzeSegment& segment, std::vector<Context*> receivers)
      : Context(segment), m_receivers(std::move(receivers))
  {
  }

  // Only passes on: its own list stays empty, and each receiver drops duplicates for itself.
  void Add(OzeRefBase const& object) override
  {
    for (Context* receiver : m_receivers)
      receiver->Add(object);
  }

private:
  std::vector<Context*> m_receivers;
};

// The companion of a segment that is being loaded.
struct Contexts {
  std::vector<std::function<void()>> stepsBefore;
  std::map<OzeSegmentMigrator const*, std::unique_ptr<Context>> ofMigrators;
  // Passing contexts, for the steps that have no migrator or several. Their receivers are owned by
  // ofMigrators, so both maps must be dropped together.
  std::map<std::pair<OzeMetaType const*, std::uint32_t>, std::unique_ptr<Context>> ofSharedSteps;
};

Context* UnreadContext()
{
  // One for the whole process; without receivers, its Add does nothing.
  static PassingContext unread(*Oze::TransientSegment(), {});
  return &unread;
}

}  // namespace

void OzeSegmentMigrationContextOzeRef::Add(OzeRefBase const& object)
{
  // The set tells whether the object is new, the vector keeps the order. The hash comes from the
  // handle's age, so it stays the same when the target is deleted later.
  if (object && m_added.insert(object).second)
    m_objects.push_back(object);
}

OzeRef<OzeIDed> OzeSegmentMigrationContextOzeRef::Object(std::uint32_t index) const
{
  // An index beyond Objects() throws std::out_of_range.
  return OzeCast<OzeIDed>(m_objects.at(index));
}

OzeSegmentMigrator::OzeSegmentMigrator(std::wstring name, std::vector<OzeMigrationStep> steps, int rank)
    : m_name(std::move(name)), m_steps(std::move(steps)), m_rank(rank)
{
  auto& all = OzeImmortal<Registry>().migrators;
  // Goes before the first migrator of a higher rank: in a list of ranks 0, 0, 5 a new 0 takes the
  // third place, behind its equals.
  all.insert(std::find_if(all.begin(), all.end(),
                          [&](OzeSegmentMigrator const* other) { return other->m_rank > rank; }),
             this);
}

OzeSegmentMigrator::~OzeSegmentMigrator()
{
  std::erase(OzeImmortal<Registry>().migrators, this);
}

std::unique_ptr<Context> OzeSegmentMigrator::AllocateContext(OzeSegment& segment)
{
  return std::make_unique<Context>(segment);
}

bool OzeSegmentMigrator::Serves(std::wstring_view className, std::uint32_t step) const
{
  return std::any_of(m_steps.begin(), m_steps.end(), [&](OzeMigrationStep const& served) {
    return served.step == step && served.className == className;
  });
}

OzeSegmentMigrator* OzeSegmentMigrator::Get(std::wstring_view name)
{
  for (OzeSegmentMigrator* migrator : All()) {
    if (migrator->GetName() == name)
      return migrator;
  }
  return nullptr;
}

std::vector<OzeSegmentMigrator*> const& OzeSegmentMigrator::All()
{
  return OzeImmortal<Registry>().migrators;
}

Context* Oze::SegmentMigrationContextOzeRef(OzeSegment* segment, OzeSegmentMigrator* migrator)
{
  if (!segment || !migrator)
    return UnreadContext();
  std::unique_ptr<Context>& context = segment->Companion<Contexts>().ofMigrators[migrator];
  if (!context)
    context = migrator->AllocateContext(*segment);
  return context.get();
}

Context* Oze::SegmentMigrationContextOzeRef(OzeSegment* segment, OzeMetaType const* stored,
                                            std::uint32_t step)
{
  if (!segment || !stored)
    return UnreadContext();
  std::vector<Context*> receivers;
  for (OzeSegmentMigrator* migrator : OzeSegmentMigrator::All()) {
    if (migrator->Serves(stored->GetName(), step))
      receivers.push_back(SegmentMigrationContextOzeRef(segment, migrator));
  }
  if (receivers.size() == 1)
    return receivers.front();

  // The receivers are fixed by the first call for a class and step; later calls collect them again
  // but get the context already made.
  std::unique_ptr<Context>& passing =
      segment->Companion<Contexts>().ofSharedSteps[{stored->GetClassMT(), step}];
  if (!passing)
    passing = std::make_unique<PassingContext>(*segment, std::move(receivers));
  return passing.get();
}

void Oze::RunBeforeMigrators(OzeSegment& segment, std::function<void()> step)
{
  segment.Companion<Contexts>().stepsBefore.push_back(std::move(step));
}

void Oze::RunMigrators(OzeSegment& segment)
{
  Contexts& contexts = segment.Companion<Contexts>();
  // The steps are moved out first, so one that calls RunBeforeMigrators cannot upset this walk.
  for (auto const& step : std::exchange(contexts.stepsBefore, {}))
    step();
  for (OzeSegmentMigrator* migrator : OzeSegmentMigrator::All()) {
    // Looked up only when its turn comes, so a migrator also gets the objects that one before it
    // has enrolled.
    auto const waiting = contexts.ofMigrators.find(migrator);
    if (waiting != contexts.ofMigrators.end() && !waiting->second->IsEmpty())
      migrator->Migrate(waiting->second.get());
  }
  contexts = {};
}
