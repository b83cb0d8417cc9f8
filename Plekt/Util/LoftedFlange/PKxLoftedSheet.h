// Marks on the sheet of a lofted flange, and what is read from it.
#pragma once

#include <set>
#include <vector>

#include "host/oze/OzeRef.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"

class GYxFeatureDimInfoState;
class GYxReal;

// A die-formed bend is not made on a line, so the blank shows none for its curved faces.
void MarkNoCenterlineFaces(TJxBODY const& sheet);

// Coaxial cones and cylinders that touch stay separate faces and separate bends. With `allFaces` no face of
// the sheet grows together with another.
void MarkCoaxialBendFaces(TJxBODY const& sheet, bool allFaces);

// They don't grow together with the side faces of the plates. The skins are known by their names: to search
// spline faces for their twins costs several times as much as the whole flange.
void MarkSidesOfBends(TJxBODY const& solid);

// Whether a region fans out from a point of one section to a curve of the other, and to which sides such
// regions bulge. Adds the edges of their faces.
bool CollectCurvedFanEdges(std::vector<TJxLoftedFlangeRegion> const& regions, bool& convexFound,
                           bool& concaveFound, std::set<TJxEDGE>& edges);

// On the first edge between two side faces of the thickened sheet; nothing when it has none.
void AddThicknessDimInfo(GYxFeatureDimInfoState& dimensions, TJxBODY const& solid,
                         OzeRef<GYxReal> const& thickness);
