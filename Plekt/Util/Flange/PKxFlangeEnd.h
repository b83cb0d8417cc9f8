#pragma once

#include <cstddef>
#include <limits>
#include <optional>
#include <vector>

#include "Plekt/Util/Bend/PKxOutline.h"
#include "Plekt/Util/Flange/PKxFlangeSettings.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/sheet/TJxFlange.h"

// One of the two ends of a flange along its edge: where it lies, whom it meets there, and how it is shaped.
// The start is where the edge's coedge in the base face starts.
struct PKxFlangeEnd {
  enum class ExtentRelation { kAtEdgeEnd, kShortOfEdgeEnd, kBeyondEdgeEnd };

  enum class CornerRelation {
    kNone,
    kSameFace,    // the neighbour stands on the same base face
    kAcrossBend,  // it stands beyond an existing bend, and both turn to that bend's inside
    kBesideBend,  // the same, but they don't fit the bend's axis
  };

  enum class PassMode {
    kNeighbour,  // this end is shaped against a neighbour
    kPiece,      // the pass makes only the corner piece of this end
    kFree,
  };

  // Where the strip between the model edge and the start of the bend ends.
  enum class TrimMode {
    kSquare,          // at the extent point
    kAtMiter,         // in the mitre plane
    kRunOut,          // well beyond the border of the face
    kAlongNeighbour,  // in line with the next edge of the face
    kAtEdgeEnd,       // at the end of the edge, where the flange reaches further
  };

  enum class ReliefKind {
    kNone,
    kTransition,   // no cut: the bend runs from the border of the face to the wall
    kStep,         // no cut: the bend ends square, and the wall steps out
    kThroughBend,  // a slice is cut from the neighbouring bend
    kInBase,       // a notch in the base face
    kInBaseOpen,   // the same, run out to the border, since too little would remain
    kInFlange,     // a notch in the wall, which reaches beyond the edge
    kInFlangeOpen,
  };

  bool isStart = true;

  // On the base.
  KyGeVector3d outward;  // along the edge, away from the flange
  KyGePoint3d edgePoint;
  TJxVERTEX vertex;
  PKxQueryUtil::SheetCorner vertexKind = PKxQueryUtil::kNoCorner;
  TJxCOEDGE loopCoedge;  // the coedge of the base face that goes on from here
  KyGePoint3d extentPoint;
  KyGePoint3d innerPoint;  // the extent point, moved across the edge to where the bend begins
  ExtentRelation extentRelation = ExtentRelation::kAtEdgeEnd;

  // The neighbours, by their base coedges, as the pairing found them.
  TJxCOEDGE candidate;        // joined at a seam
  TJxCOEDGE secondCandidate;  // runs into this flange: a corner piece cuts it back
  TJxCOEDGE fallbackCoedge;   // not joined, but near enough to bound a relief
  KyGePlane fallbackEnd;      // where that one ends; the normal points away from it
  std::optional<double> neighbourDistance;
  double toNextBend = std::numeric_limits<double>::infinity();  // of the feature, in line with this one
  CornerRelation cornerRelation = CornerRelation::kNone;

  // The pass in hand.
  TJxCOEDGE neighbourCoedge;
  PassMode passMode = PassMode::kFree;
  CornerInfo corner{.cornerReliefType = PKxReliefType::kCornerNone,
                    .seamType = PKxCornerTypeEnum::kNoMiter,
                    .thirdMethodReliefType = PKxReliefType::kThreeBendNoReplacement};
  KyGePlane miterPlane;  // halves the corner; its normal points to this flange
  KyGeVector3d cornerAxis;
  KyGePlane cutPlane;  // where the flange really ends
  TJxBODY cornerPiece;

  // What the bend needs at this end.
  ReliefKind reliefKind = ReliefKind::kNone;
  TrimMode trimMode = TrimMode::kSquare;
  KyGePoint3d reliefPoint;  // where the line on which the bend begins leaves the base
  TJxEDGE reliefEdge;       // the edge of the base face that it crosses there

  // The end laid flat, from the base outwards, and its tools.
  PKxOutline workEdges;
  std::optional<std::size_t> firstStraightWorkEdge;  // where the wall begins
  std::vector<TJxFlange::Bend> bends;
  TJxBODY sideBody;  // corner relief
  TJxBODY sideReliefBody;
  KyGePoint3d sideReliefPoint;
  std::optional<KyGePoint3d> extraBendPoint;

  bool HasOverlapSeam() const
  {
    return corner.seamType == PKxCornerTypeEnum::kFlangeOverlap ||
           corner.seamType == PKxCornerTypeEnum::kFlangeReverseOverlap;
  }

  // The line that touches a neighbouring coedge where it comes to this end, in the sense of the face's loop.
  KyGeLine3d TangentOf(TJxCOEDGE const& neighbour) const;

  // Whether `point` lies further out along the edge than `mark`.
  bool LiesBeyond(KyGePoint3d const& point, KyGePoint3d const& mark) const;
  // Whether a bend and a wall reach further than the base that they stand on.
  bool OverhangsReliefPoint() const;

  // The tag of an edge at this end, with the numbers of the entity that it comes from.
  WDxGenTag TagLike(WDxGenTag const& source) const;

  // Puts other edges in the place of the first `count`.
  void ReplaceWorkEdges(std::size_t count, PKxOutline const& replacement);
};

// Where the lines of two edges cross. They may pass each other, as at the end of a tapered channel or on
// walls of unequal height; then it is halfway between them.
std::optional<KyGePoint3d> FindCrossing(KyGeLine3d const& first, KyGeLine3d const& second);
