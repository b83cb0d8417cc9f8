// The sheet around a corner, as plates and bends that meet in junctions. From each of the two main plates,
// those of the picked edges, a chain leads away at both ends of that edge:
//
//      far plate  |  bend  |   main plate   |  bend  |  base, or a far plate
//                 |        |                |        |
//       ----------o--------o==== picked ====o--------o----------          | direction
//                 :        :                :        :                    v
//                 x        x      wall      x        x
//
// Each junction has its vertex (o), where the sheet ends now, and its corner point (x), where it is to end.
// "Front" is the skin on which the first edge was picked; all points lie on it.
#pragma once

#include <array>
#include <vector>

#include "host/kyge/KyGeLine3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class PKxPlateGraphNode;

// The line on which a plate meets a bend. An end junction is one where nothing follows: the line along which
// the free side of a plate goes on.
class PKxJunction {
public:
  PKxJunction() = default;
  PKxJunction(PKxJunction const&) = delete;

  // It follows the changes of the body.
  TJxEDGE GetEdge() const;
  void SetEdge(TJxEDGE const& edge);
  // The corner point starts there too.
  void SetVertex(TJxVERTEX const& at);

  KyGeLine3d Line() const { return {behindVertex, direction}; }
  // How far the second point lies ahead of the first.
  double Advance(KyGePoint3d const& from, KyGePoint3d const& to) const
  {
    return (to - from).dotProduct(direction);
  }
  PKxPlateGraphNode* Across(PKxPlateGraphNode const& plate) const
  {
    return &plate == nearPlate ? farPlate : nearPlate;
  }
  KyGeVector3d AwayFrom(PKxPlateGraphNode const& plate) const
  {
    return &plate == nearPlate ? across : -across;
  }

  PKxPlateGraphNode* nearPlate = nullptr;  // seen from the main plate
  PKxPlateGraphNode* farPlate = nullptr;   // null at an end junction
  TJxVERTEX vertex;
  KyGePoint3d vertexPoint, cornerPoint;
  KyGePoint3d behindVertex;  // on the line, where the sheet is
  KyGeVector3d direction;    // along the line, towards the corner
  KyGeVector3d across;       // in the skin, square to the line, away from the near plate
  KyGeVector3d normal;       // of the front skin
};

// A plate or a bend.
class PKxPlateGraphNode {
public:
  enum Kind { kBend = 0, kPlate = 1, kFarPlate = 5 };

  PKxPlateGraphNode(Kind ofKind, TJxFACE const& front, TJxFACE const& back);
  PKxPlateGraphNode(PKxPlateGraphNode const&) = delete;

  // They follow the changes of the body, and are empty once the face has gone.
  TJxFACE GetFrontFace() const;
  TJxFACE GetBackFace() const;
  TJxFACE GetFace(bool front) const { return front ? GetFrontFace() : GetBackFace(); }
  // The face of the extended sheet on that skin.
  TJxFACE GetExtendedFace(bool front) const;
  // The two skins change places.
  void Flip();

  Kind const kind;
  // Of a bend the near one first. Of a main plate, where a bend leads on to the other, that one second.
  std::array<PKxJunction*, 2> junctions{};

  // Of a main plate, as it was picked.
  TJxEDGE frontEdge, backEdge;
  KyGeVector3d sideNormal;

  TJxBODY extendedFront, extendedBack;  // the skins between the junction lines, far beyond the corner
  TJxBODY extension;                    // the wall on which it is to end
  std::vector<TJxBODY> caps;            // where it ends elsewhere than its neighbour, across the junction

private:
  bool m_flipped = false;
};
