// Drawing on a skin of the sheet, and carrying what was drawn through the thickness.
#pragma once

#include <functional>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint2d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class TJxsurface;

namespace tjx {

/// A new piece of the cylindrical face's own surface, with its normal and without marks. Two opposite corners
/// are given in the parameters of `param_surface`.
BLxResult make_sheet_on_cylinder(TJxFACE const& face, KyGePoint2d const& corner, KyGePoint2d const& opposite,
                                 TJxBODY& sheet);

/// A strip of a skin goes on over its surface, by these lengths past either end as seen from one point on it
/// to another. It ends square there. On a plane or cylinder it runs anywhere, on a cone along a generator.
BLxResult make_longer_strip(TJxFACE const& strip, KyGePoint3d const& from, KyGePoint3d const& to,
                            double before, double beyond, TJxBODY& longer);

/// One edge along a smooth function from 0 to 1 into the parameters of `param_surface`, within 1e-8. A true
/// line or arc where it is one.
BLxResult make_wire_on_surface(std::function<KyGePoint2d(double)> const& trace, TJxsurface const& surface,
                               TJxBODY& wire);

/// The wall under an edge that lies on the surface of `host`: everywhere square to it, against its normal,
/// and exactly `thickness` deep. Its edges across the sheet are true lines, and it is a true plane or
/// cylinder where it is one. It is one-sided, looks to the left of the coedge as seen from above the host,
/// and has no marks.
BLxResult construct_detail_face(TJxCOEDGE const& onHost, TJxFACE const& host, double thickness,
                                TJxBODY& wall);

}  // namespace tjx
