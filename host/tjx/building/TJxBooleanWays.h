#pragma once

#include <functional>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// `subtractMany` changes the blank by subtractions only. The checks that go through all of it are made once,
/// at the end. If they fail, or the work does, the blank is put back and all is done again with a check after
/// each subtraction: so the culprit is found where it is.
BLxResult check_once(TJxBODY const& blank, std::function<BLxResult()> const& subtractMany);

/// A boolean of solids goes the local way where it can, and else works on the whole bodies; the results are
/// the same. While one of these lives it counts both ways, and can close the local one: so tests compare
/// them.
class BooleanWays {
public:
  enum Choice {
    kEither,
    kWholeOnly,    ///< also while others live within this one
    kGlueOrWhole,  ///< for the union of many pieces that touch each other: no local way would leave much out
  };

  explicit BooleanWays(Choice choice = kEither);
  BooleanWays(BooleanWays const&) = delete;
  BooleanWays& operator=(BooleanWays const&) = delete;
  ~BooleanWays();

  /// The youngest of this thread; null when there is none.
  static BooleanWays* Current();

  Choice const choice;
  int local = 0, whole = 0;

private:
  BooleanWays* m_outer;
};

}  // namespace tjx
