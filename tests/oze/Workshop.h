#pragma once

#include <gtest/gtest.h>

#include <map>
#include <optional>
#include <set>

#include "host/oze/OzeClass.h"
#include "host/oze/OzeDatabase.h"
#include "tests/oze/Documents.h"

// A few persistent classes with every kind of field, for the tests of the object model.

struct Grain {
  double angle = 0;
  friend bool operator==(Grain const&, Grain const&) = default;
};
void OzeSaveData(Grain const& grain, OzeStream& stream);
void OzeLoadData(Grain& grain, OzeStream& stream);

// Embedded in a job.
class Note : public OzeVMeta {
  OZE_PERSISTENT(Note)
public:
  std::wstring text;
  OzeRef<OzeIDed> about;

private:
  void Fields(OzeFields& fields) { fields(text, about); }
};

class Machine : public OzeIDed {
  OZE_PERSISTENT(Machine)
public:
  explicit Machine(std::string machineName = {}) : name(std::move(machineName)) {}
  std::string name;

private:
  void Fields(OzeFields& fields) { fields(name); }
};

// A part of its job, which writes itself by hand.
class Tool : public OzeIDed {
  OZE_PERSISTENT(Tool)
public:
  bool ClonesWithOwner() const override { return true; }
  double radius = 0;
  OzeRef<OzeIDed> owner;

private:
  void Save(OzeStream& stream) const;
  void Load(OzeStream& stream);
  void LoadMigrate(OzeStream& stream);  // version 0 stored the diameter
};

class Job : public OzeIDed {
  OZE_PERSISTENT(Job)
public:
  enum class Stage { kCut, kBent };

  Job() = default;
  ~Job() override { Oze::Delete(tool); }

  std::int32_t count = 0;
  Stage stage = Stage::kCut;
  BLxGUID order;
  std::optional<Grain> grain;
  std::vector<bool> checks;
  Note note;
  OzeRef<Job> next;
  OzeRef<Tool> tool;
  OzeRef<Machine> machine;  // shared by clones
  std::map<OzeRef<Machine>, std::set<OzeRef<Job>>> queues;
  double thickness = 0;      // since version 1
  std::int32_t serial = 0;   // not cloned
  std::int32_t scratch = 0;  // not stored
  std::wstring steps;        // which later steps have run

private:
  void Fields(OzeFields& fields);
  BLxResult PostRestore(OzeMetaContext& context);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);
  BLxResult PostClone(Job& clone, OzeCloneCommander& commander) const;
};

// Declares no Fields: those of its base must run once, not twice.
class RushJob : public Job {
  OZE_PERSISTENT(RushJob)
public:
  static constexpr std::uint32_t kTooLate = 0xA0020101;

private:
  BLxResult PostRestore(OzeMetaContext& context);
};

// Two jobs in a cycle, across two segments, with every field filled. The root is the first job.
std::unique_ptr<OzeDatabase> MakeWorkshop();
OzeRef<Job> FirstJob(OzeDatabase const& document);
// By way of its bytes.
std::unique_ptr<OzeDatabase> Reloaded(OzeDatabase const& document, OzeDatabase::Versions const& older = {});
