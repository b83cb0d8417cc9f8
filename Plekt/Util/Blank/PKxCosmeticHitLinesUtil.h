#pragma once

#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/entities/TJxENTITY.h"

// The extents of a cosmetic centre line: copies of it to both sides, on both skins. Where the centre line
// ends on the outline of the blank, they are made longer or shorter to end there too.
//
//      ----.
//        |  '.
//        |  | '.
//        |  |  | '.
//      --+--+--+----
namespace PKxCosmeticHitLinesUtil {

struct ExtentLine {
  TJxBODY wire;  // its edge is marked as an extent
  bool near;
  bool plusSide;
};

// Appends near plus, far plus, near minus and far minus; stops at the first that can't be built.
BLxResult build_extent_lines(TJxBODY const& blank, KyGeLineSeg3d const& centreLine,
                             KyGeVector3d const& normal, KyGeVector3d const& toFar,
                             KyGeVector3d const& toPlus, std::vector<ExtentLine>& lines);

// Whether there is sheet anywhere along a line on one of its skins. `toFar` leads to the other.
bool is_on_sheet(TJxBODY const& blank, KyGeLineSeg3d const& line, KyGeVector3d const& toFar);

// When an end lies on an edge of the body, appends the planar faces that are square to the direction.
void analyze_centerline(TJxBODY const& body, KyGePoint3d const& start, KyGePoint3d const& end,
                        KyGeVector3d const& direction, bool& startOnOutline, bool& endOnOutline,
                        std::vector<TJxFACE>& faces);
// Moves the ends along the line to the border of the faces. One that would never meet it stays.
void adjust_extent_edge(KyGeLineSeg3d& line, std::vector<TJxFACE> const& faces, bool adjustStart,
                        bool adjustEnd);

BLxResult build_line_wire(KyGeLineSeg3d const& line, TJxBODY& wire);

}  // namespace PKxCosmeticHitLinesUtil
