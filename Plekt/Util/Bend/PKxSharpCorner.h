// A sharp corner of the sheet, which a bend is to replace.
//
//               |   |
//               +---+ - -     The piece between the two lines where the bend will begin is cut away. Along
//      -----+---'   |         the inner faces it is r cot(a / 2) long on each side, a being the angle between
//           |       |         the plates; along the outer ones (r + t) cot(a / 2).
//      -----+-------'
#pragma once

#include <array>
#include <optional>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"

struct PKxJointTrim;

// An acute corner of a plate on which two walls stand sharp. Their bends end in the point V, where the lines
// cross in which they begin, and all past that goes, with the feet of both walls. The next bend may not be
// there yet, and is taken to be as wide as this one.
//
//         plate     /  next
//                  /   bend  /
//     ------------V.        /
//      this bend  |  `.    /
//     ------------+----`--+
struct PKxAcuteCorner {
  BLxResult CutOff(TJxBODY const& piece) const;

  KyGePoint3d crossing;                   // on the plate's inner skin
  KyGeVector3d outOfThis, outOfNext, up;  // square to the two lines, and along the wall
  double toOutside = 0, height = 0, thickness = 0;
};

// The corner at its inner or its outer edge, for a bend of a given inner radius.
struct PKxSharpCorner {
  // A status unless the edge lies between two planar faces that meet at an angle.
  BLxResult Read(TJxEDGE const& edge, double sheetThickness, double bendRadius);
  // Where the bend begins on one of the two faces, beside the start of the edge.
  KyGePoint3d TangentPoint(std::size_t face) const { return start + intoPlate.at(face) * setBack; }
  // Of the inner edge, beside that start.
  KyGePoint3d InnerCorner() const
  {
    return TangentPoint(0) + (convex ? intoSheet : KyGeVector3d()) - intoPlate[0] * innerSetBack;
  }
  // Beside a rip or a relief the outer edge may run on where one of the plates has ended.
  void EndWithInnerEdge(TJxBODY const& sheet);
  // Ends in the acute corners of both plates, and answers those that are to be cut off.
  std::vector<PKxAcuteCorner> EndInAcuteCorners();
  // The end of the first plate there.
  BLxResult BuildSection(OzeRef<TJxPartition> const& partition, TJxBODY& wire) const;
  // The piece that the bend replaces, and the two lines, on the edge's skin, where the bend begins.
  BLxResult BuildPiece(OzeRef<TJxPartition> const& partition, TJxBODY& piece,
                       std::array<KyGeLineSeg3d, 2>& tangentLines) const;

  std::array<TJxFACE, 2> faces, innerFaces;
  std::array<KyGeVector3d, 2> intoPlate;  // from the edge along each face
  KyGePoint3d start;                      // of the edge, as it runs in the first face
  KyGeVector3d span;
  KyGeVector3d intoSheet;  // through the first plate, one thickness long
  bool convex = false;
  double angle = 0;         // between the plates
  double setBack = 0;       // from the edge to where the bend begins
  double innerSetBack = 0;  // the same from the inner edge
  double thickness = 0;
  bool isInObliqueCorner = false;  // of a plate, with another sharp wall
  bool endsAtGap = false;          // before the bends would meet in an acute one

private:
  std::optional<PKxAcuteCorner> FindObliqueCorner(std::size_t plate, KyGeVector3d const& along) const;
};

// The same from an edge alone.
BLxResult BuildEdgeSweepBody(OzeRef<TJxPartition> const& partition, TJxEDGE const& edge, double thickness,
                             double radius, TJxBODY& piece, std::array<KyGeLineSeg3d, 2>& tangentLines);

// Adds that piece, without names, and the two new ends to the trim. Nothing for an edge of a plate's end.
BLxResult TrimSharpCorner(PKxJointTrim& trim, TJxEDGE const& edge, std::uint32_t bend, TJxBODY& piece);

// What lies across the sheet from an edge, on the bisector of its faces: a parallel edge, a vertex of one or,
// with `acceptFaces`, a face. An error when that is not one sheet away; `found` is then what lies there
// instead, if anything.
BLxResult FindOppositeSheetEdge(TJxEDGE const& edge, double thickness, bool acceptFaces, TJxENTITY& found);
