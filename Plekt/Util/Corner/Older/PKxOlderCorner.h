// The geometry of an older corner: where its flanges are to end, and by which bends they hang together.
// Nothing here changes a body.
#pragma once

#include <optional>

#include "Plekt/Util/Corner/Older/PKxOlderSeam.h"
#include "host/kyge/KyGe.h"

namespace PKxOlderCorner {

inline constexpr char kSource[] = "Util/PKxCornerUtil";

// One of the two flanges.
struct Side {
  TJxBODY body;
  TJxEDGE edge;                     // the picked one
  TJxFACE sheetFace, oppositeFace;  // the skin at that edge, and the other
  TJxFACE sideFace;
  KyGeVector3d outward;          // of the side face
  KyGePlane plane, secondPlane;  // of the skins; where the flanges make an angle, first the inner one
  KyGeLine3d line;               // on which it is to end, in `plane`
  KyGeLineSeg3d segment;         // the edge, moved outward onto that line

  KyGeLineSeg3d GetProjectedCornerEdge() const;
};

// The end of a bend at the corner, seen from the plate on its other side than the flange.
//
//          flange
//   ------------------  share 1
//           bend            ^ across
//   -----------------+  share 0       --> along
//     plate    edge   vertex
struct Bend {
  Bend() = default;
  // The flange's face lies on the same skin as the other two.
  Bend(TJxFACE const& plateFace, TJxEDGE const& edgeOfPlate, TJxVERTEX const& end, TJxFACE const& flangeFace,
       double sheetThickness);

  // How far the point lies beyond the vertex.
  double Advance(KyGePoint3d const& point) const { return (point - start).dotProduct(along); }
  KyGePoint3d At(double advance) const { return start + along * advance; }
  // Of the place where the flange's new end leaves the bend.
  double AdvanceOf(Side const& side) const;
  // Turns the plate's directions into the flange's.
  KyGeMatrix3d Turn() const;

  // In the flat, which is the plane of the plate. These need MeasureFlat.
  BLxResult MeasureFlat(SheetMetalVariableData const* ruleData);
  double NeutralRadius() const { return flatLength / angle; }
  KyGeLine3d LineAt(double share) const { return {start + across * (flatLength * share), along}; }
  KyGePoint3d FarPoint(double advance) const { return At(advance) + across * flatLength; }
  KyGePlane Flat() const { return {start, along, across}; }

  TJxFACE plate, face, flange;
  TJxEDGE edge;
  TJxVERTEX vertex;
  KyGePoint3d start;  // of the vertex
  KyGeVector3d along, across, normal;
  KyGeVector3d inward;  // from the plate to the axis
  KyGeLine3d axis;
  double thickness = 0, innerRadius = 0, angle = 0;
  double flatLength = 0;
};

// Two flanges whose bends stand on one plate.
struct Base {
  std::array<Bend, 2> bends;
  KyGePoint3d corner;                          // where the bends' edges would cross
  KyGePoint3d reliefCentre;                    // of a round or square one
  std::array<KyGePoint3d, 2> warpedEdgeStart;  // where the bends of a tear leave the base
};

struct Corner {
  Corner(std::array<TJxEDGE, 2> const& edges, Settings const& given);

  // ---- PKxOlderCornerPlanes.cpp

  // Fills the sides.
  BLxResult SetPlanesFromEdges();

  // ---- PKxOlderCornerBase.cpp

  // Finds the paths, and with them the base or the three bends, if there are any.
  BLxResult RunCommonBaseFaceCheck();
  // Whether the relief parts the two bends, which must be measured. Places its centre.
  bool FitBaseCornerRelief();

  // Gap and mitre, as against the overlaps.
  bool IsSymmetric() const;

  Settings settings;
  std::array<Side, 2> sides;
  std::array<std::vector<TJxFACE>, 2> paths;  // from flange to flange, on each skin
  std::optional<Base> base;
  bool hasThreeBends = false;
};

// One of the bends that a flange has at the ends of its picked edge.
struct CornerEnd {
  Bend bend;
  TJxEDGE flangeEdge;       // between the bend and the flange
  TJxVERTEX plateEnd;       // where the plate's outline leaves the line of the bend
  TJxEDGE leavingEdge;      // the side of the plate towards the corner, beyond any notch
  KyGePoint3d cornerPoint;  // how far the plate reaches along the bend
};

// At that end of the picked edge. None where the flange is free there, or the bend leads to no plate.
std::optional<CornerEnd> FindCornerBendTopology(Side const& side, TJxVERTEX const& end, double thickness);

}  // namespace PKxOlderCorner
