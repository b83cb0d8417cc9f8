// Where naming listens to the kernel: at new entities, and at faces that grow together.
#pragma once

#include <cstdint>

#include "host/tjx/entities/TJxENTITY.h"

/// Which kind of operation a tag manager names the faces of.
using TJxTaggingScope = std::int32_t;

/// Operators report to it what they made; a null manager is always allowed.
class TJxTagManager {
public:
  enum EMade {
    Lateral,    ///< side of a sweep: a face from a profile edge, an edge from a profile vertex
    StartCap,   ///< the face where a sweep begins; its edges and vertices are the profile's own
    EndCap,     ///< the face where a sweep ends; its edges and vertices, from their twins in the profile
    Successor,  ///< what replaces `from`
    Offset      ///< the parallel twin of `from`
  };
  virtual ~TJxTagManager() = default;
  /// Comes once the operation is installed, so the body is finished and the handles live. `from` may be
  /// empty.
  virtual void OnMade(TJxENTITY const& made, TJxENTITY const& from, EMade how) = 0;
};

/// A merged face keeps the record of the blank's face, so that callers' handles live. Its name comes from the
/// one that computes prior to the other, else from the older one. Both calls come while the two faces still
/// lie on their old bodies.
class TJxMergeListener {
public:
  virtual ~TJxMergeListener() = default;
  /// Asked both ways.
  virtual bool ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const = 0;
  /// The name of `stays` stays.
  virtual void OnMerged(TJxFACE const& stays, TJxFACE const& goes) = 0;
};

namespace tjx {

/// Answers the one before.
TJxMergeListener* set_merge_listener(TJxMergeListener* listener);
/// The manager for sweeps that take none. Answers the one before.
TJxTagManager* set_sweep_listener(TJxTagManager* listener);

}  // namespace tjx
