#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

// The occasion of a cloning. The host itself reads neither flag.
class OzeCloneContext {
public:
  virtual ~OzeCloneContext() = default;

  bool first = true;
  bool second = true;
};

// Clones a group of objects so that references within the group lead from clone to clone.
//
//   OzeCloneCommander commander;
//   commander.MapSegment(style->GetSegment(), document);
//   commander.Add(style);
//   commander.CloneObjects();
//   commander.CloneOf(style, copy);
class OzeCloneCommander {
public:
  OzeCloneCommander() = default;
  explicit OzeCloneCommander(OzeCloneContext&) {}

  // Clones of objects in `from` lie in `to`; all others lie beside their source.
  void MapSegment(OzeSegment* from, OzeSegment* to);
  // `source` is not cloned: clones refer to `counterpart` in its place, which may be `source` itself.
  void Map(OzeRefBase const& source, OzeRefBase const& counterpart);
  // Also while cloning. An object that is mapped or added already stays as it is.
  void Add(OzeRefBase const& source);

  // Makes the added objects by their load constructors, then fills each, then runs PostClone of each. Answers
  // the number of those that were cloned without failure.
  std::uint32_t CloneObjects();

  // What a clone refers to in place of `source`: its clone or counterpart; else, when it clones with its
  // owner, a clone made on the spot; else `source` itself.
  template <class T>
  OzeRef<T> CloneRef(OzeRef<T> const& source)
  {
    return OzeCast<T>(Counterpart(source));
  }
  OzeRefBase Counterpart(OzeRefBase const& source);

  // True only for a clone made here without failure. A mapped counterpart is handed out with false.
  template <class T>
  bool CloneOf(OzeRef<T> const& source, OzeRef<T>& clone) const
  {
    Entry const entry = EntryOf(source);
    clone = OzeCast<T>(entry.counterpart);
    return clone && entry.state == State::kCloned;
  }

private:
  enum class State { kMapped, kAdded, kMade, kCloned, kFailed };
  struct Entry {
    OzeRefBase counterpart;
    State state = State::kMapped;
  };

  Entry EntryOf(OzeRefBase const& source) const;
  void Make(OzeRefBase const& source);
  void Fill(OzeRefBase const& source);
  void Finish(OzeRefBase const& source);

  std::unordered_map<OzeSegment*, OzeSegment*> m_segments;
  std::unordered_map<OzeRefBase, Entry> m_entries;
  std::vector<OzeRefBase> m_queue;
};
