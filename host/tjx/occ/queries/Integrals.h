// Areas and volumes. Nearly all faces of a sheet are planes and cylinders between lines and arcs: theirs
// follow from their edges in closed form. Only the others are integrated, to about 1e-10 of what they span.
#pragma once

#include <TopoDS_Face.hxx>
#include <TopoDS_Wire.hxx>
#include <gp_Dir.hxx>

namespace tjx::occ {

/// To which the halves of a stretch agree, in the square of the length unit. The sum is far better.
inline constexpr double kExact = 1e-12;

double AreaOf(TopoDS_Face const& face, double exactness = kExact);

/// What the library answers too, but that projects every edge of every hole into the face.
TopoDS_Wire OuterWireOf(TopoDS_Face const& face);

double VolumeOf(TopoDS_Shape const& solid);

/// Of the face's projection along the direction; negative when it looks the other way.
double ProjectedArea(TopoDS_Face const& face, gp_Dir const& direction);

}  // namespace tjx::occ
