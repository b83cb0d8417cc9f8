#pragma once

#include <map>

#include "commands/SheetMetalPart.h"
#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeRef.h"

class GYxBody;

// The nodes that every command builds its feature from.
namespace commands {

// An instance of the template with these states by position; the others are null.
OzeRef<GYxFeature> NewPrimitive(SheetMetalPart const& part, BLxGUID const& templateGuid,
                                std::map<std::size_t, OzeRef<GYxState>> const& states);

OzeRef<GYxBodyStateSet> NewBodySet(SheetMetalPart const& part, OzeRef<GYxBody> const& body);

// A set with the collector that keeps it filled with these members.
template <class Set>
OzeRef<Set> NewCollectedSet(SheetMetalPart const& part, GYxStates const& members)
{
  OzeRef<Set> const set = part.New<Set>();
  auto const collector = OzeNew<GYxStateCollector>(set, set, part.Fragment());
  for (OzeRef<GYxState> const& member : members) {
    collector->Add(member);
    set->Add(member);
  }
  return set;
}

}  // namespace commands
