/*
 * Finds the user's override for a region of the kernel's loft by turning each of the region's two
 * spans back into sketch geometry and comparing that with what the override's collector remembers.
 */
#include "Plekt/Main/LoftedFlange/PKxLoftedFlangeMatching.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxPath.h"

PKxTraversals GetPathTraversals(OzeRef<GYxNode> const& section)
{
  // Only the first loop of the path counts. A section without a path, or one whose path has no
  // loop, gives an empty list, and then no coedge finds its curve.
  auto const path = section->GetFragment()->FirstPredecessor<GYxPath>(section);
  if (!path || path->GetLoops().empty() || !path->GetLoops().front())
    return {};
  return path->GetLoops().front()->GetTraversals();
}

bool SpanMatchesRecord(TJxLoftedFlangeSpan const& span, PKxSketchSpan const& recorded,
                       PKxTraversals const& traversals)
{
  PKxSketchSpan drawn;
  PKxLoftedFlangeRegion::GetSketchOccSpan(span, traversals, drawn);
  return drawn == recorded;
}

OzeRef<PKxLoftedFlangeRegion> FindRegionState(TJxLoftedFlangeRegion const& region,
                                              std::vector<OzeRef<PKxLoftedFlangeRegion>> const& overrides,
                                              PKxTraversals const& first, PKxTraversals const& second)
{
  if (region.GetConvexity() == TJxLoftedFlangeRegion::Flat)
    return {};
  for (OzeRef<PKxLoftedFlangeRegion> const& candidate : overrides) {
    if (!candidate)
      continue;
    // Fresh for each candidate, because GetSpans appends to what it is given.
    PKxSketchSpan onFirst, onSecond;
    candidate->GetSpans(onFirst, onSecond);
    if (SpanMatchesRecord(region.GetSpan1(), onFirst, first) &&
        SpanMatchesRecord(region.GetSpan2(), onSecond, second))
      return candidate;
  }
  return {};
}
