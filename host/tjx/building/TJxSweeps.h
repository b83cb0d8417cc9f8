// Sweeps, in place: the profile behind the handle becomes the result.
//
// Closed wires, or a face, become a solid with its normals outward whatever the senses; nested loops are
// holes. An open wire becomes a sheet, one face an edge in order, with the normal tangent × way. The
// profile's edges and vertices become those of the start cap, with records and marks. Lines and arcs give
// true planes, cylinders and cones. What is made is reported to the sweep listener. A profile that crosses
// itself, or a way that lies in it, fails.
#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/entities/TJxTagManager.h"

namespace tjx {

/// Sheet metal has no draft: any other angle than 0 fails.
BLxResult sweep_profile_vec(TJxBODY const& profile, KyGeVector3d const& way, double draft = 0.0);
/// Right-handed about the axis, which may have any length and may touch the profile. 2π gives a ring without
/// caps.
BLxResult sweep_profile_axis(TJxBODY const& profile, KyGePoint3d const& onAxis, KyGeVector3d const& axis,
                             double angle);

/// Leads a rectangle along an open planar path of lines and arcs, which stays. The rectangle stands square to
/// the path at its start, with two sides square to the path's plane. Corners are mitred. Of a bent path all
/// entities are new.
BLxResult sweep_profile_wire(TJxBODY const& profile, TJxBODY const& path);

/// An outline that touches itself is refused. `kSlits` is for a caller who knows that no outline crosses
/// itself or another: where they touch, each side keeps walls of its own.
enum class TouchingOutlines { kRefused, kSlits };

/// What lies in an outline and in no hole, all wires in one plane, as one face swept once: far cheaper than
/// cutting the holes one by one. The wires stay; the start cap's edges carry copies of their marks.
BLxResult sweep_region_vec(std::vector<TJxBODY> const& outlines, std::vector<TJxBODY> const& holes,
                           KyGeVector3d const& way, double draft, TJxBODY& solid,
                           OzeRef<TJxPartition> const& partition = {}, TJxTagManager* tags = nullptr,
                           TouchingOutlines touching = TouchingOutlines::kRefused);

/// Walls without caps, of closed wires too.
BLxResult sweep_profile_vec_to_single_sided_sheet(TJxBODY const& wire, KyGeVector3d const& way);
/// The edge stays.
BLxResult sweep_profile_vec_to_single_sided_sheet(TJxEDGE const& edge, KyGeVector3d const& way,
                                                  TJxBODY& sheet);

}  // namespace tjx
