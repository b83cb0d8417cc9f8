#pragma once

#include <vector>

// For the sets of edges and of faces. Appends the kernel entities of each pick that the query finds; true
// when it found all.
template <class Pick, class Entity, class Query>
bool GYxResolvePicks(std::vector<Pick> const& picks, std::vector<std::vector<Entity>>& lists, Query query)
{
  bool allFound = true;
  for (Pick const& pick : picks) {
    std::vector<Entity> pieces;
    if (pick && query(*pick, pieces))
      lists.push_back(std::move(pieces));
    else
      allFound = false;
  }
  return allFound && !picks.empty();
}
