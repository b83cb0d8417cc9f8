// A lump of a tool that runs square through a sheet, if need be round its bends. It touches the blank's skins
// alone, and those in whole faces of its own, the ends:
//
//                  | |
//                  |#| end         #  the opening
//      end         |#|             :  bend lines; what the opening takes of one is a gap
//     --####:------:/#/
//     --####:--####--
//                  end
#pragma once

#include <TopoDS_Vertex.hxx>
#include <map>
#include <optional>

#include "host/tjx/occ/entities/Topology.h"

namespace tjx::occ {

struct Opening {
  struct Gap {
    int edge;         ///< of the blank, straight
    double from, to;  ///< in its parameters
    TopoDS_Vertex start, end;
  };

  /// Faces of the tool, each with the skin on which it lies flush.
  std::map<int, int> ends;
  std::vector<int> walls;
  std::vector<Gap> gaps;
};

/// By lump of the tool; none for one that is no such opening, or comes near another lump or anything else of
/// the blank.
std::vector<std::optional<Opening>> FindOpenings(Topology const& tool, Topology const& blank);

}  // namespace tjx::occ
