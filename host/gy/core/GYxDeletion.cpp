/*
 * Works out which nodes have to go along with the given ones, then deletes them all. Closure
 * refreshes the links of the parts concerned, grows one set until a whole pass adds nothing, and
 * lets the containers add their remains last. Delete takes that set, tells the constraints while
 * the nodes in it still exist, and only then deletes.
 */
#include "host/gy/core/GYxDeletion.h"

#include <algorithm>
#include <set>
#include <unordered_map>

#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxLinks.h"
#include "host/oze/OzeDatabase.h"

namespace {

bool AddNominees(OzeRef<GYxNode> const& node, GYxNodeSet& going, GYxNodeSet& readersAsked)
{
  bool added = false;
  for (OzeRef<GYxNode> const& nominee : node->GetDeleteNominees()) {
    if (going.contains(nominee))
      continue;
    // A nominee that nothing reads passes too, since all_of holds for an empty list. With readers
    // A and B and only A going it stays for now, and is tried again on the next pass.
    if (std::ranges::all_of(GYxLinks::ReadersOf(*nominee),
                            [&](auto const& reader) { return going.contains(reader); })) {
      going.insert(nominee);
      readersAsked.insert(nominee);
      added = true;
    }
  }
  return added;
}

// How many nodes were going when a constraint was asked last. Its answer holds until there are more, which
// spares one with thousands of outputs being asked for each of them.
using AskedAt = std::unordered_map<OzeRef<GYxNode>, std::size_t>;

bool AddPurgeable(GYxNodeSet const& constraints, GYxNodeSet& going, AskedAt& askedAt)
{
  bool added = false;
  // A new entry starts at 0 while the set already holds a node, so the first question is always
  // put. Asked at a size of 5, a constraint is skipped until the set has grown to 6 or more.
  for (OzeRef<GYxNode> const& constraint : constraints)
    if (!going.contains(constraint) && std::exchange(askedAt[constraint], going.size()) != going.size() &&
        constraint->IsPurgeable(going))
      added |= going.insert(constraint);
  return added;
}

// A constraint of one part may care about nodes of another, so all of the document hear of it.
void TellConstraints(GYxNodeSet const& going)
{
  GYxNodeSet constraints;
  std::vector<OzeSegment*> searched;
  auto const search = [&](OzeSegment* segment) {
    if (!segment || std::ranges::count(searched, segment) > 0)
      return;
    searched.push_back(segment);
    for (OzeRef<OzeVMeta> const& object : segment->Objects())
      constraints.insert(OzeCast<GYxConstraint>(object));
  };
  for (OzeRef<GYxNode> const& node : going) {
    search(node->GetSegment());
    if (OzeDatabase const* document = Oze::DatabaseOf(node))
      search(document->GetMainSegment());
  }
  for (OzeRef<GYxNode> const& constraint : constraints)
    if (constraint)
      constraint->PreDeleteNotify(going);
}

}  // namespace

GYxNodeSet GYxDeletion::Closure(GYxNodeSet const& given)
{
  GYxNodeSet going;
  going.insert(given);
  std::set<OzeRef<GYxFragment>> fragments;
  for (OzeRef<GYxNode> const& node : going)
    if (OzeRef<GYxFragment> const fragment = node->GetFragment();
        fragment && fragments.insert(fragment).second)
      fragment->Links().RefreshAll();

  GYxNodeSet readersAsked = going;
  AskedAt askedAt;
  for (bool added = true; added;) {
    added = false;
    // Runs over a copy because the calls insert into the set itself; what they add gets its turn
    // on the next pass.
    for (OzeRef<GYxNode> const& node : GYxNodes(going.Nodes())) {
      added |= AddNominees(node, going, readersAsked);
      added |= AddPurgeable(GYxLinks::MakersOf(*node), going, askedAt);
      if (readersAsked.contains(node))
        added |= AddPurgeable(GYxLinks::ReadersOf(*node), going, askedAt);
    }
  }
  // Remains join after the loop, so they are not asked for nominees, makers or readers of their
  // own.
  for (OzeRef<GYxFragment> const& fragment : fragments)
    if (GYxFragmentContainer const* const container = fragment->Host())
      going.insert(container->GetRemains(going));
  return going;
}

void GYxDeletion::Delete(GYxNodeSet const& given, bool notify)
{
  GYxNodeSet const going = Closure(given);
  if (notify)
    TellConstraints(going);
  for (OzeRef<GYxNode> const& node : going)
    Oze::Delete(node);
}
