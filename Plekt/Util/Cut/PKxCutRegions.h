// Neighbours, samples and solids that the cuts across bends work with.
#pragma once

#include <vector>

#include "Plekt/Util/Cut/PKxSheetPatch.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeExtents3d.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// The origin for an empty box.
KyGePoint3d GetBoxCenter(BBox const& box);
// Touching counts; an empty box overlaps nothing.
bool BoxesOverlap(BBox const& a, BBox const& b);

// Appends each face that the face runs into smoothly and that is not listed yet, with the first edge between
// the two.
void collect_smooth_adjacent_faces(TJxFACE const& face, std::vector<TJxFACE>& faces,
                                   std::vector<TJxEDGE>& edges, bool skipInnerLoops, bool skipOuterLoops);

// Enough points to fit the curve again once it is wrapped about a line: 3 on a segment along that line, 15 to
// 100 on another segment, 30 to 100 on a curve.
void sample_profile_curve(KyGeCurve3d const& curve, KyGeLinearEnt3d const& line,
                          KyArray<KyGePoint3d>& points);

// The tube between two radii, from `origin` for `length` along the unit vector.
BLxResult sweep_ring_around_axis(KyGePoint3d const& origin, KyGeVector3d const& axis, double innerOffset,
                                 double outerOffset, double length, TJxBODY& body);

// A copy of the material of a plate or bend, parted from the rest of the sheet at its bend lines. Without any
// that is the whole lump.
BLxResult isolate_face_region(PKxSheetPatch const& patch, double thickness, TJxBODY& region);

// Copies without names and marks, which a tool would hand on to the part.
BLxResult CopyBare(TJxBODY const& body, TJxBODY& copy);
BLxResult CopyBare(TJxFACE const& face, TJxBODY& sheet);
