// What the nodes of both kinds of flat pattern tell the user about their health.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/oze/OzeRef.h"

class GYxComputeContext;
class GYxNode;
class PKxFlatPatternPatient;

// At the entry in the browser and in the status of the flat-pattern part: 0, GYxFlag::kSick or kComatose.
void PKxShowFlatPatternHealth(PKxFlatPatternPatient const& pattern, std::uint32_t health);

// Makes the node sick, and leaves the record that fits the warning: no solid, several, one with a rule of its
// own, or a lost A-side. Answers the warning.
BLxResult PKxRefuseFlatPattern(OzeRef<GYxNode> const& node, BLxResult const& warning,
                               GYxComputeContext* context);
