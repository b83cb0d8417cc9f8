// Areas and volumes. Nearly all faces of a sheet are planes and cylinders between lines and arcs: theirs
// follow from their edges in closed form. Only the others are integrated, to about 1e-10 of what they span.
#pragma once

#include <TopoDS_Face.hxx>
#include <gp_Dir.hxx>

namespace tjx::occ {

/// To which the halves of a stretch agree, in the square of the length unit. The sum is far better.
inline constexpr double kExact = 1e-12;

double AreaOf(TopoDS_Face const& face, double exactness = kExact);

/// Whether the wire of a planar face runs counter-clockwise about its normal, as only the outline does. False
/// also where that would have to be integrated.
bool IsPlainOutline(TopoDS_Shape const& wire, TopoDS_Face const& face);

double VolumeOf(TopoDS_Shape const& solid);

/// Of the face's projection along the direction; negative when it looks the other way.
double ProjectedArea(TopoDS_Face const& face, gp_Dir const& direction);

}  // namespace tjx::occ
