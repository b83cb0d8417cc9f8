// Making faces within edges that are there already, so that neighbours share them and nothing is sewn.
//
// A loop is its edges in running order, each oriented as it runs; the face's normal is the one about which
// the loop turns counter-clockwise.
#pragma once

#include <TopoDS_Shell.hxx>
#include <TopoDS_Solid.hxx>
#include <functional>

#include "host/tjx/occ/building/Wires.h"

namespace tjx::occ {

/// The plane has the face's normal.
TopoDS_Face MakePlaneFace(gp_Pln const& plane, Shapes const& loop);

/// Where an edge of a loop lies in the parameters of a surface, at a share of the edge's own range.
using Trace = std::function<gp_XY(std::size_t edge, double share)>;
/// An edge that comes twice is a seam.
TopoDS_Face MakeCurvedFace(Handle(Geom_Surface) const& surface, Shapes const& loop, Trace const& trace);

/// Straight rulings between two rims. Its normal is (along the rims) x (from the first to the second).
///
///        +---- second --->+
///        ^                ^
///      start             end
///        |                |
///        +---- first ---->+
struct Band {
  TopoDS_Shape first, second, start, end;  ///< oriented as drawn; between closed rims start and end are one
  /// Where the ruling from a share of the one rim meets the other.
  std::function<double(double)> onSecond = std::identity(), onFirst = std::identity();
  bool light = false;  ///< a spline is fitted less closely, if that saves poles
};
/// A true plane, cylinder or cone where it is one; else a spline that is straight in v.
TopoDS_Face MakeBand(Band const& band);

TopoDS_Wire MakeLoop(Shapes const& edges);
TopoDS_Shell MakeShell(Shapes const& faces);
/// Within faces that enclose it.
TopoDS_Solid MakeSolid(Shapes const& faces);
/// Of faces that share their edges, the first of each shell oriented rightly. None where an edge has another
/// count of faces than two, nor where a shell is a hollow in another.
Shapes SolidsWithin(Shapes const& faces);

/// In the parameters of the face's surface.
gp_Pnt2d MiddleOf(TopoDS_Face const& face);
/// From the parameters of one cylinder or cone to those of another in the same place, which may count from
/// another start and the other way round. `here` gets an angle within half a turn of `near`.
gp_Trsf2d BetweenFrames(Handle(Geom_Surface) const& from, gp_Pnt2d const& here,
                        Handle(Geom_Surface) const& to, double near);
/// The round face on the surface of another. Its edges get traces there, and its middle an angle within half
/// a turn of `near`.
TopoDS_Face OnSurfaceOf(TopoDS_Face const& other, double near, TopoDS_Face const& face);

/// Widens the tolerances of the edge and its ends to the gap between its curve and its trace on the face.
void AdaptTolerances(TopoDS_Edge const& edge, TopoDS_Face const& face);
bool IsSeamOf(TopoDS_Edge const& edge, TopoDS_Face const& face);

}  // namespace tjx::occ
