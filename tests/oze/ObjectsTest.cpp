// References, lifetime, class records, cloning, interfaces and events.

#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeInterface.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeStaticInterface.h"
#include "tests/oze/Workshop.h"

// Makes a companion beside itself while it is constructed, and then perhaps fails.
class Crew : public OzeIDed {
  OZE_PERSISTENT(Crew)
public:
  explicit Crew(OzeRef<OzeIDed>* self = nullptr)
  {
    foreman = OzeNew<Machine>(this);
    if (self) {
      *self = this;
      throw std::runtime_error("no crew today");
    }
  }
  ~Crew() override { Oze::Delete(partner); }

  OzeRef<Machine> foreman;
  OzeRef<Crew> partner;
};
OZE_CLASS(Crew, OzeIDed, 0, 0xF18, "{00000000-0000-0000-0000-000000000011}")

namespace {

TEST(References, TellNothingFromDeletedFromAlive)
{
  OzeRef<Job> job;
  EXPECT_TRUE(job.IsNull());
  {
    OzeSegment segment;
    job = OzeNew<RushJob>(&segment);
    EXPECT_TRUE(job);
    EXPECT_TRUE(OzeCast<RushJob>(job));
    EXPECT_TRUE(OzeCast<Machine>(job).IsNull());
  }
  EXPECT_FALSE(job);
  EXPECT_FALSE(job.IsNull());
  EXPECT_EQ(job.GetTargetSegment(), nullptr);
  EXPECT_THROW(job->count = 1, std::logic_error);
  EXPECT_THROW(OzeNew<Job>(job), std::logic_error);
}

TEST(References, AreOrderedByAgeAndIdsAreNeverReused)
{
  OzeSegment segment;
  std::vector<OzeRef<Machine>> kept;
  for (int made = 0; made < 1000; ++made) {
    auto const machine = OzeNew<Machine>(&segment);
    made % 7 == 0 ? kept.push_back(machine) : Oze::Delete(machine);
  }
  EXPECT_TRUE(std::is_sorted(kept.begin(), kept.end()));
  EXPECT_EQ(segment.Objects().size(), kept.size());
  for (std::uint32_t index = 0; index < kept.size(); ++index)
    EXPECT_EQ(segment.GetObject(7 * index + 1), kept[index]);
  EXPECT_FALSE(segment.GetObject(2));
}

TEST(Lifetime, AConstructorKnowsItsSegmentAndMayFail)
{
  OzeSegment segment;
  auto const crew = OzeNew<Crew>(&segment);
  EXPECT_EQ(crew->foreman->GetSegment(), &segment);
  EXPECT_LT(crew, crew->foreman);

  OzeRef<OzeIDed> failed;
  EXPECT_THROW(OzeNew<Crew>(&segment, &failed), std::runtime_error);
  EXPECT_FALSE(failed.IsNull());
  EXPECT_FALSE(failed);
}

TEST(Lifetime, AnEmbeddedMemberDoesNotTakeItsOwnersPlace)
{
  OzeSegment segment;
  auto const job = OzeNew<Job>(&segment);
  OzeRef<Note> const note = &job->note;
  EXPECT_EQ(note->GetSegment(), nullptr);
  Oze::Delete(note);
  EXPECT_TRUE(note);
  Oze::Delete(job);
  EXPECT_FALSE(note);
}

TEST(Lifetime, OwnersOfEachOtherGoOnceAndNotBeforeTheComputeEnds)
{
  OzeSegment segment;
  auto const one = OzeNew<Crew>(&segment);
  auto const other = OzeNew<Crew>(&segment);
  one->partner = other;
  other->partner = one;
  {
    OzeDeferDeletions const compute;
    {
      OzeDeferDeletions const inner;
      Oze::DeleteASAP(one);
    }
    EXPECT_TRUE(one);
  }
  EXPECT_FALSE(one);
  EXPECT_FALSE(other);
}

TEST(Lifetime, WhatALoadConstructorMakesGetsAFreshId)
{
  OzeDatabase document;
  std::uint32_t const id = OzeNew<Crew>(document.GetMainSegment())->GetId();
  auto const loaded = Reloaded(document);
  auto const crew = OzeCast<Crew>(loaded->GetMainSegment()->GetObject(id));
  ASSERT_TRUE(crew);
  EXPECT_EQ(crew->foreman->GetId(), document.GetMainSegment()->GetObjectIds());
}

TEST(ClassRecords, KnowTheirBasesAndMakeObjectsAsTheirFlagsAllow)
{
  OzeMetaType const* const job = OzeMeta<Job>::Get();
  OzeMetaType const* const rush = OzeMetaType::Find(L"RushJob");
  EXPECT_TRUE(job->IsMetaBaseOf(rush));
  EXPECT_TRUE(job->IsMetaBaseOf(job));
  EXPECT_FALSE(rush->IsMetaBaseOf(job));
  EXPECT_FALSE(OzeMeta<Machine>::Get()->IsMetaBaseOf(rush));
  EXPECT_EQ(job->GetContainedTypes(), (std::vector{OzeMeta<OzeIDed>::Get(), OzeMeta<Note>::Get()}));

  OzeSegment segment;
  EXPECT_EQ(rush->New(&segment)->GetMeta(), rush);
  EXPECT_FALSE(OzeMeta<Machine>::Get()->New(&segment));
  EXPECT_FALSE(OzeMeta<OzeIDed>::Get()->Construct(&segment));
  EXPECT_EQ(job->Construct(&segment, 3).size(), 3u);

  auto const stored = job->MakeStoredVersionMT(0);
  EXPECT_EQ(stored->GetClassMT(), job);
  EXPECT_EQ(stored->GetFlags(), job->GetFlags() | OzeMetaType::kStoredVersion);
  EXPECT_TRUE(stored->IsMetaBaseOf(rush));
}

TEST(Cloning, LeadsFromCloneToCloneAndTakesPartsAlong)
{
  auto const document = MakeWorkshop();
  OzeRef<Job> const first = FirstJob(*document);
  OzeSegment elsewhere;
  OzeCloneCommander commander;
  commander.MapSegment(document->GetMainSegment(), &elsewhere);
  commander.Add(first);
  commander.Add(first->next);
  commander.Add(first->machine);
  EXPECT_EQ(commander.CloneObjects(), 4u);

  OzeRef<Job> clone;
  ASSERT_TRUE(commander.CloneOf(first, clone));
  EXPECT_EQ(clone->GetSegment(), &elsewhere);
  EXPECT_NE(clone->next, first->next);
  EXPECT_EQ(clone->next->next, clone);
  EXPECT_EQ(clone->note.about, clone->next);
  EXPECT_EQ(clone->note.text, first->note.text);
  EXPECT_EQ(clone->grain, first->grain);
  EXPECT_NE(clone->tool, first->tool);
  EXPECT_EQ(clone->tool->owner, clone);
  EXPECT_EQ(clone->tool->radius, 0.3);
  EXPECT_EQ(clone->machine, first->machine) << "shared, though it was cloned too";
  EXPECT_TRUE(clone->queues.contains(commander.CloneRef(first->machine)));
  EXPECT_FALSE(clone->queues.contains(first->machine));
  EXPECT_EQ(clone->serial, 0);
  EXPECT_EQ(clone->scratch, 5);
  EXPECT_EQ(clone->steps, L"cloned before 3;") << "once, and after all clones were filled";
}

TEST(Cloning, SharesWhatIsNotAddedAndPutsCounterpartsInPlace)
{
  auto const document = MakeWorkshop();
  OzeRef<Job> const first = FirstJob(*document);
  auto const spare = OzeNew<Tool>(first);
  OzeCloneCommander commander;
  commander.Map(first->tool, spare);
  commander.Add(first);
  EXPECT_EQ(commander.CloneObjects(), 1u);

  OzeRef<Job> const clone = commander.CloneRef(first);
  EXPECT_EQ(clone->next, first->next);
  EXPECT_EQ(clone->tool, spare);
  OzeRef<Tool> counterpart;
  EXPECT_FALSE(commander.CloneOf(first->tool, counterpart));
  EXPECT_EQ(counterpart, spare);
}

constexpr BLxGUID kClockGuid("{00000000-0000-0000-0000-000000000021}");
struct IFxClock : IFxInterface {};

TEST(Interfaces, AreOfferedAsLongAsTheyExist)
{
  struct Clock : OzePerDocument<IFxClock> {
    Clock() : OzePerDocument(kClockGuid) {}
  };
  OzeDatabase before;
  {
    OzeStatic<IFxClock> ofProcess(kClockGuid);
    EXPECT_EQ(Oze::StaticInterfaceSet()->Find<IFxClock>(kClockGuid), &ofProcess);

    OzeInterfaceMaker<Clock> const maker;
    auto const document = MakeWorkshop();
    Clock const* const own = Oze::InterfaceSet(FirstJob(*document))->Find<Clock>(kClockGuid);
    ASSERT_NE(own, nullptr);
    EXPECT_EQ(own->GetDatabase(), document.get());
    EXPECT_EQ(before.GetInterfaceSet()->Find<IFxClock>(kClockGuid), nullptr);
  }
  EXPECT_EQ(Oze::StaticInterfaceSet()->Find<IFxClock>(kClockGuid), nullptr);
  EXPECT_EQ(Oze::InterfaceSet({})->Find<IFxClock>(kClockGuid), nullptr);
}

struct Listener final : OzeObjectObserver {
  bool Notify(OzeEvent const& event) override
  {
    heard.push_back(event.Event());
    victim.reset();
    return true;
  }

  std::vector<std::uint32_t> heard;
  std::unique_ptr<Listener> victim;
};

TEST(Events, ReachOnlyThoseWhoAskedForThatSubjectCodeAndTiming)
{
  Machine subject;
  Machine other;
  Listener afterChange;
  Listener everything;
  OzeNotifier::NotifyOnEventTo(&subject, 0x800000, &afterChange);
  OzeNotifier::NotifyOnEventTo(&subject, OzeNotifier::kAll, &everything);

  OzeNotifyOf{OzeEvent(&subject, OzeEvent::kPartChanged)};
  OzeNotifier::NotifyOf({&subject, OzeEvent::kRecomputed});
  OzeNotifier::NotifyOf({&subject, OzeEvent::kFlatPatternGone});
  OzeNotifier::NotifyOf({&other, OzeEvent::kPartChanged});
  OzeNotifier::EraseObserverOf(&subject, &afterChange);
  OzeNotifier::NotifyOf({&subject, OzeEvent::kPartChanged});

  EXPECT_EQ(afterChange.heard, std::vector{11u});
  EXPECT_EQ(everything.heard, (std::vector{11u, 11u, 2u, 81u, 11u}));
}

TEST(Events, SkipAnObserverThatWentDuringTheDelivery)
{
  Machine subject;
  Listener first;
  Listener last;
  first.victim = std::make_unique<Listener>();
  for (Listener* listener : {&first, first.victim.get(), &last})
    OzeNotifier::NotifyOnEventTo(&subject, OzeNotifier::kAll, listener);
  OzeNotifier::NotifyOf({&subject, OzeEvent::kOther});
  EXPECT_EQ(last.heard.size(), 1u);
}

}  // namespace
