#include "tests/oze/Workshop.h"

#include "host/oze/OzeSegmentMigrator.h"

OZE_CLASS(Note, OzeVMeta, 0, 0xE88, "{00000000-0000-0000-0000-000000000001}")
OZE_CLASS(Machine, OzeIDed, 0, 0xF18, "{00000000-0000-0000-0000-000000000002}")
OZE_CLASS(Tool, OzeIDed, 1, 0xF18, "{00000000-0000-0000-0000-000000000003}")
OZE_CLASS(RushJob, Job, 0, 0xF98, "{00000000-0000-0000-0000-000000000005}")
OZE_CLASS(Job, OzeIDed, 1, 0xF98, "{00000000-0000-0000-0000-000000000004}", Note)

void OzeSaveData(Grain const& grain, OzeStream& stream)
{
  stream.Write(grain.angle);
}

void OzeLoadData(Grain& grain, OzeStream& stream)
{
  stream.Read(grain.angle);
}

void Tool::Save(OzeStream& stream) const
{
  stream.Write(stream.Version() == 0 ? 2 * radius : radius);
  stream.Write(owner);
}

void Tool::Load(OzeStream& stream)
{
  stream.Read(radius);
  stream.Read(owner);
}

// Leaves the owner unread: the next record must be found all the same.
void Tool::LoadMigrate(OzeStream& stream)
{
  stream.Read(radius);
  radius /= 2;
}

void Job::Fields(OzeFields& fields)
{
  fields(count, stage, order, grain, checks, note, next, tool, queues);
  fields.Shared(machine);
  fields.OnlyStored(serial);
  fields.OnlyCloned(scratch);
  if (fields.Version() >= 1)
    fields(thickness);
}

BLxResult Job::PostRestore(OzeMetaContext&)
{
  steps += L"restored;";
  return {};
}

BLxResult Job::PostRestoreMigrate(OzeMetaContext& context)
{
  steps += L"old " + std::to_wstring(context.GetMT()->GetVersion()) + L";";
  Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), 0)->Add(this);
  return {};
}

BLxResult Job::PostClone(Job& clone, OzeCloneCommander&) const
{
  clone.steps += L"cloned before " + std::to_wstring(clone.next ? clone.next->count : 0) + L";";
  return {};
}

BLxResult RushJob::PostRestore(OzeMetaContext&)
{
  steps += L"rushed;";
  return count < 0 ? BLxResultCode{kTooLate} : BLxResult();
}

std::unique_ptr<OzeDatabase> MakeWorkshop()
{
  auto document = std::make_unique<OzeDatabase>();
  OzeSegment* const main = document->GetMainSegment();
  Oze::Delete(OzeNew<Machine>(main));  // leaves a gap in the ids
  auto const first = OzeNew<Job>(main);
  auto const second = OzeNew<RushJob>(main);
  auto const brake = OzeNew<Machine>(document->MakeSegment(L"Hall"), "brake");
  auto const shear = OzeNew<Machine>(brake, "shear");

  first->count = 12;
  first->stage = Job::Stage::kBent;
  first->order = BLxGUID("{BF1B1095-EF94-4577-B0D2-AF5A1558D28F}");
  first->grain = Grain{0.1};
  first->checks = {true, false, true};
  first->note.text = L"\u03B2 \u2264 90\u00B0 \U0001F527";
  first->note.about = second;
  first->next = second;
  first->tool = OzeNew<Tool>(first);
  first->tool->radius = 0.3;
  first->tool->owner = first;
  first->machine = brake;
  first->queues = {{shear, {second, first}}, {brake, {}}};
  first->thickness = 0.15;
  first->serial = 77;
  first->scratch = 5;
  second->count = 3;
  second->next = first;
  main->SetRoot(0, first);
  return document;
}

OzeRef<Job> FirstJob(OzeDatabase const& document)
{
  return OzeCast<Job>(document.GetMainSegment()->GetRoot());
}

std::unique_ptr<OzeDatabase> Reloaded(OzeDatabase const& document, OzeDatabase::Versions const& older)
{
  return DocumentFrom(BytesOf(document, older));
}
