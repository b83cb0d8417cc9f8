// Faces and sheets.
//
// A new sheet is one-sided: it stands for the material behind its normal. A two-sided sheet is an area.
#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"

class TJxsurface;

namespace tjx {

/// Covers the closed planar wires of the body in place; loops within loops are holes, and the edges keep
/// records and marks. A face turns counter-clockwise with its wire. An open wire gives no face, a crossing
/// one several.
BLxResult cover_wires(TJxBODY const& wires, std::vector<TJxFACE>* made = nullptr);
/// Takes a face of a sheet away and leaves its loops as wires.
BLxResult uncover_face(TJxFACE const& face);

/// A copy with the same normal and marks.
BLxResult make_sheet_from_face(TJxFACE const& face, TJxBODY& sheet,
                               OzeRef<TJxPartition> const& partition = {});
/// Larger than any part. The face's normal is the plane's, or against it when `reversed`: subtracting it
/// keeps the side to which the face's normal points.
BLxResult make_unbounded_planar_face(KyGePlane const& plane, bool reversed, TJxFACE& face, TJxBODY& sheet,
                                     OzeRef<TJxPartition> const& partition = {});

/// The parallelogram at `corner`. It turns counter-clockwise from there over `first`.
BLxResult make_bounded_planar_face(KyGePoint3d const& corner, KyGePoint3d const& first,
                                   KyGePoint3d const& second, TJxBODY& sheet);

/// Fails for a body without faces.
BLxResult make_body_2d(TJxBODY const& sheet);
/// Turns the normals of a sheet.
BLxResult reverse_body(TJxBODY const& sheet);

/// A face through the points, given row by row; `face` is that of `sheet`.
BLxResult fit_face_grid(std::vector<KyGePoint3d> const& grid, std::int32_t rows, std::int32_t columns,
                        OzeRef<TJxPartition> const& partition, TJxFACE& face, TJxBODY& sheet);
/// Straight lines between two coedges, start to start; a true plane where it is one.
BLxResult create_ruled_net_surface(TJxCOEDGE const& first, TJxCOEDGE const& second, TJxBODY& sheet);

}  // namespace tjx
