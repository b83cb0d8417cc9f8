// Booleans. The blank changes behind its handle; the tool is used up, and its faces, edges and marks live on
// in the blank. After a failure both are as they were.
//
//   tool             blank               unite               subtract            intersect
//   solid            solid               perhaps lumps       difference          common part
//   one-sided sheet  solid, sheet, wire  sheets join         what lies before    what lies behind
//   solid            one-sided sheet                         what lies outside   the solid behind it
//   sheet            sheet, one surface  one face            difference          common area
//   two-sided sheet  solid               only gives names    nothing             the part inside
//   wire             wire                cut at crossings    difference          common stretch
//
// Flush and coincident faces, equal bodies, and bodies that only touch or miss are ordinary cases. Afterwards
// neighbours on one surface grow together, as by `regularise_body`; the edges of wires stay as they are. A
// one-sided sheet that ends inside a solid blank fails. A wire as tool changes no solid. Cylinders
// that touch tangentially may fail too.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/tjx/entities/TJxENTITY.h"

class KyGeCurve3d;

/// An area where two solids lie against each other, so that a union makes them one piece there.
struct TJxContact {
  std::vector<TJxFACE> ofTool, ofBlank;
  std::vector<std::unique_ptr<KyGeCurve3d>> outline;
};

namespace tjx {

enum Bool_type : std::int32_t { Bool_unite = 0, Bool_intersect = 1, Bool_subtract = 2 };

BLxResult boolean(TJxBODY const& tool, TJxBODY const& blank, Bool_type type);
BLxResult unite(TJxBODY const& tool, TJxBODY const& blank);
BLxResult subtract(TJxBODY const& tool, TJxBODY const& blank);
BLxResult intersect(TJxBODY const& tool, TJxBODY const& blank);

/// `changed`: the blank's shape is another than before. When it is false, every handle of the blank is as it
/// was.
BLxResult unite(TJxBODY const& tool, TJxBODY const& blank, bool& changed);
BLxResult subtract(TJxBODY const& tool, TJxBODY const& blank, bool& changed);
BLxResult intersect(TJxBODY const& tool, TJxBODY const& blank, bool& changed);

/// A subtraction would need no boolean: the tool runs square through the sheet, ends flush with its skins and
/// comes near nothing else. Such holes stand behind the others of their faces, all others before them.
bool makes_openings(TJxBODY const& tool, TJxBODY const& blank);

using ContactListener = std::function<void(std::vector<TJxContact>)>;

/// A union of solids. `intersected`: the two shared volume, which flush joints and contact do not; then the
/// edges of what they shared are appended to the curves. If they don't, `beforeJoining` hears where they
/// touch, while both are still as they were.
BLxResult compute_union_and_intersection_curves(TJxBODY const& tool, TJxBODY const& blank, bool& intersected,
                                                std::vector<std::unique_ptr<KyGeCurve3d>>& curves,
                                                ContactListener const& beforeJoining = {});

/// Faces on one surface become one, and so do edges on one curve at a vertex where only two edges meet. Kept
/// apart: faces marked no-combine, edges marked no-merge or detail, vertices under corner tracking.
BLxResult regularise_body(TJxBODY const& body);

}  // namespace tjx
