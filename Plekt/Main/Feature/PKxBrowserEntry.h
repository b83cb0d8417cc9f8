#pragma once

#include <cstdint>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxNode.h"

class GYxComputeContext;

// What the collectors of the module's features have in common.
namespace PKxBrowserEntry {

// The text, and the next number of the entry's class.
void Label(GYxNode& entry, std::uint32_t textId);

// The end of an entry's compute, once it has its health: when it is ill, it takes the diagnoses of these
// children, and the answer says so.
BLxResult SpeakFor(GYxNodes const& children, OzeRef<GYxNode> const& entry, GYxComputeContext* context);

}  // namespace PKxBrowserEntry
