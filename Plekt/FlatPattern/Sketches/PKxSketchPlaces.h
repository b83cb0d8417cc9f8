// Where the sketches of the folded part land on the blank. In the order in which the flat pattern calls them.
#pragma once

#include <vector>

#include "host/oze/OzeRef.h"

class GYxFeature;
class GYxPart;
class GYxPlanarSketch;
class TJxBODY;
class TJxFACE;
struct KyGeMatrix3d;

using PKxSketches = std::vector<OzeRef<GYxPlanarSketch>>;

// The sketches that are marked to be shown on the blank, and lie on the sheet that has this face.
PKxSketches CollectTransposedSketchSources(OzeRef<GYxPart> const& folded, TJxFACE const& stationary);

// For those that have no copy yet, in the part of the flat-pattern feature.
void CreateTransposedSketches(PKxSketches const& sources, OzeRef<GYxFeature> const& feature);

// Before an unfolding: no copy has a place until it is given one.
void ForgetPlacesOfSketches(OzeRef<GYxFeature> const& feature);
// Each copy is to lie at the motion of its face times the placement of its source. The tracking ends.
// One that would then not lie on that face gets no place.
void UpdateTransposedSketchTransforms(PKxSketches const& sources, TJxBODY const& unfolded);
// The blank has moved.
void MoveTransposedSketches(OzeRef<GYxFeature> const& feature, KyGeMatrix3d const& motion);
