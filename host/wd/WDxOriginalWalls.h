#pragma once

#include <set>
#include <string>

#include "host/tjx/entities/TJxENTITY.h"

// Tells whether the copy of a cut is as large as it should be.
//
// A tool often reaches no further than the sheet did where it cut first: it ends at the skins, and one that
// follows the sheet across bends ends at the rims too. No wall is left there. Where a copy of such an end
// does leave one, the sheet is thicker or goes on, and the copy stops short in it.
//
//       original            copy
//     ___     ___        ___     ___
//        |   |              |___|      <- this wall
//     ___|   |___        ___________
//
// It goes by names alone, so it doesn't matter how the copies were cut, one by one or all at once.
class WDxOriginalWalls {
public:
  WDxOriginalWalls() = default;
  // Those in the body as it is before it is given the copies.
  explicit WDxOriginalWalls(TJxBODY const& body) { Add(body); }
  void Add(TJxBODY const& body);

  // `wall`: made by a repeated cut, with its patterns in front of the maker.
  bool LackOriginalOf(TJxFACE const& wall) const;

private:
  std::set<std::string> m_keys;
};
