// Which of the user's overrides belongs to which region of the kernel's loft.
#pragma once

#include "Plekt/Main/LoftedFlange/PKxLoftedFlangeRegion.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"

// Those of the path that feeds the section; none without one.
PKxTraversals GetPathTraversals(OzeRef<GYxNode> const& section);

// The span was made from exactly this geometry, in this order.
bool SpanMatchesRecord(TJxLoftedFlangeSpan const& span, PKxSketchSpan const& recorded,
                       PKxTraversals const& traversals);

// The first that matches on both sections. Empty when none does, and for a flat region.
OzeRef<PKxLoftedFlangeRegion> FindRegionState(TJxLoftedFlangeRegion const& region,
                                              std::vector<OzeRef<PKxLoftedFlangeRegion>> const& overrides,
                                              PKxTraversals const& first, PKxTraversals const& second);
