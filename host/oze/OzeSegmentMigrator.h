#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_set>
#include <vector>

#include "host/oze/OzeIDed.h"

// What an old record lacks is made up in three steps: Fields reads what is there, PostRestoreMigrate adds
// what needs other objects, and a migrator what needs the whole segment. Objects enrol for it while they are
// restored:
//
//   Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), 3)->Add(this);

// The objects that wait for a migrator, each once, in the order of Add.
class OzeSegmentMigrationContextOzeRef {
public:
  explicit OzeSegmentMigrationContextOzeRef(OzeSegment& segment) : m_segment(&segment) {}
  virtual ~OzeSegmentMigrationContextOzeRef() = default;

  OzeSegment* Segment() const { return m_segment; }
  virtual void Add(OzeRefBase const& object);
  // May grow during a walk.
  std::uint32_t Objects() const { return static_cast<std::uint32_t>(m_objects.size()); }
  // Empty when the object has been deleted meanwhile.
  OzeRef<OzeIDed> Object(std::uint32_t index) const;
  // A migrator whose context is empty does not run.
  virtual bool IsEmpty() const { return m_objects.empty(); }

private:
  OzeSegment* m_segment;
  std::vector<OzeRefBase> m_objects;
  std::unordered_set<OzeRefBase> m_added;
};

// Step n of a class holds what was stored before its version n + 1.
struct OzeMigrationStep {
  std::wstring_view className;
  std::uint32_t step;
};

// Brings the old objects of a segment forward after a load. A migrator is registered as long as it exists,
// and they run by rising rank; those of one rank in the order in which they were constructed.
class OzeSegmentMigrator {
public:
  explicit OzeSegmentMigrator(std::wstring name, std::vector<OzeMigrationStep> steps = {}, int rank = 0);
  OzeSegmentMigrator(OzeSegmentMigrator const&) = delete;
  OzeSegmentMigrator& operator=(OzeSegmentMigrator const&) = delete;
  virtual ~OzeSegmentMigrator();

  virtual void Migrate(OzeSegmentMigrationContextOzeRef* context) = 0;
  // A migrator that needs more than a list of objects answers a context of its own class.
  virtual std::unique_ptr<OzeSegmentMigrationContextOzeRef> AllocateContext(OzeSegment& segment);

  std::wstring const& GetName() const { return m_name; }
  bool Serves(std::wstring_view className, std::uint32_t step) const;

  // Null when there is none.
  static OzeSegmentMigrator* Get(std::wstring_view name);
  static std::vector<OzeSegmentMigrator*> const& All();

private:
  std::wstring m_name;
  std::vector<OzeMigrationStep> m_steps;
  int m_rank;
};

namespace Oze {

// Never null; a context that no migrator serves, or without a segment, is dropped unread. A step with one
// migrator answers that migrator's own context, a step with several one that passes each Add on to all of
// theirs.
OzeSegmentMigrationContextOzeRef* SegmentMigrationContextOzeRef(OzeSegment* segment,
                                                                OzeMetaType const* stored,
                                                                std::uint32_t step);
OzeSegmentMigrationContextOzeRef* SegmentMigrationContextOzeRef(OzeSegment* segment,
                                                                OzeSegmentMigrator* migrator);

// For what migrators rely on: runs once all objects are restored, before the first migrator.
void RunBeforeMigrators(OzeSegment& segment, std::function<void()> step);

// Runs every migrator that has something to do in the segment, and drops the contexts. A load ends with it.
void RunMigrators(OzeSegment& segment);

}  // namespace Oze
