// Keeping bodies as they are, to put them back later: what the history and the undoing of a failed compute
// rest on.
#pragma once

#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "host/tjx/entities/TJxENTITY.h"

/// Immutable: shape, records and marks of a body at one moment.
class TJxBodyState;
using TJxKept = std::shared_ptr<TJxBodyState const>;

namespace tjx {

/// Copies no geometry, and only a pointer when the body has not changed since it was last kept. Null for an
/// empty or dead handle.
TJxKept keep(TJxBODY const& body);

/// Revives the records that died since, the bodies too, and kills those made since. Give it all bodies of a
/// compute at once, since a union moves records from one to the other. A null state, or another body's, is
/// passed over.
void put_back(std::vector<std::pair<TJxBODY, TJxKept>> const& states);

/// Changes with every change of the body or of a mark on it, and comes back with a state. 0 for an empty
/// handle.
std::uint64_t get_stamp(TJxBODY const& body);

}  // namespace tjx
