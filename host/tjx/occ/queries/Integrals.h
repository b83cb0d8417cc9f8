// Areas and volumes. Nearly all faces of a sheet are planes and cylinders between lines and arcs: theirs
// follow from their edges in closed form. Only the others are left to the library's numerical integration.
#pragma once

#include <TopoDS_Face.hxx>
#include <optional>

namespace tjx::occ {

/// None for a face that has to be integrated.
std::optional<double> AreaFromEdges(TopoDS_Face const& face);

/// Whether the wire of a planar face runs counter-clockwise about its normal, as only the outline does. False
/// also where that would have to be integrated.
bool IsPlainOutline(TopoDS_Shape const& wire, TopoDS_Face const& face);

/// `accuracy` is relative. Without one the library takes a quick fixed rule, which may be off by 1e-4.
double VolumeOf(TopoDS_Shape const& solid, std::optional<double> accuracy);

/// Of the face's projection along the direction; negative when it looks the other way.
double ProjectedArea(TopoDS_Face const& face, gp_XYZ const& direction, double accuracy);

}  // namespace tjx::occ
