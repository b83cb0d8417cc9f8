// Solids that give a bend another end.
//
//          end       relief                         relief      end
//   ========|::::::::::|- - - -  ring     =============|/////////|- - - -      --> u
//     bend    addition                         bend      removal
//
// The ring is the zone that the bend would fill if it went on. `end` and `relief` are one-sided sheets that
// each part it, with their normals against u. All three stay as they are; the faces of what is made carry
// their names and marks.
#pragma once

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

namespace tjx {

/// The zone of a cylindrical bend face and its twin, between the planes across the axis through the two
/// points. It lies on their own surfaces, so what is cut from it grows together with the bend. No marks.
BLxResult make_bend_ring(TJxFACE const& bend, double thickness, KyGePoint3d const& from,
                         KyGePoint3d const& to, TJxBODY& ring);
/// A copy of the whole bend as it is, with its holes.
BLxResult ExtractBendFromCylinder(TJxFACE const& bend, double thickness, TJxBODY& solid);

/// The ring up to the relief.
BLxResult getBendToolBody(TJxBODY const& ring, TJxBODY const& relief, TJxBODY& bend);
/// What lies between the two sheets. A tool without volume is an empty handle.
BLxResult BuildBendToolbodies(TJxBODY const& ring, TJxBODY const& end, TJxBODY const& relief,
                              KyGeVector3d const& u, TJxBODY& addition, TJxBODY& removal);

/// A one-sided sheet.
BLxResult make_planar_disk(KyGePoint3d const& centre, KyGeVector3d const& normal, double radius,
                           TJxBODY& disk);
/// Turns the sheet unless the normal in the middle of its first face points along the direction.
void adjust_face_normal(TJxBODY const& sheet, KyGeVector3d const& direction);

}  // namespace tjx
