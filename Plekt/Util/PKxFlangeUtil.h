#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/TJxENTITY.h"

class GYxLoop;
class TJxPartition;
struct PKxFlangeOptions;

// Where the wall of a flange stands: its face as if the corner were sharp, before any bend is made.
class PKxFlangeUtil {
public:
  // Where the wall stands to the old edge of the sheet.
  enum PKxBendLocationType : std::int32_t {
    kPlaneThroughEdge = 0,  // the wall lies on either side of it, as the offset direction says
    kInnerFaceAtEdge = 1,
    kOuterFaceAtEdge = 2,
    kBendStartsAtEdge = 3,
    kBendTangentToEdge = 4,
  };

  // From where the distance is measured.
  enum PKxHeightType : std::int32_t {
    kFromBaseLine = 0,     // the line on which the wall's face starts
    kFromInnerFaces = 1,   // where the inner faces of base and wall would meet
    kFromOuterFaces = 2,   // where the outer ones would
    kFromBendTangent = 3,  // the outermost line of the bend; for angles from 90 up to 180 degrees
    kToPoint = 4,          // not at all: the wall ends level with a point
  };

  // For the stretch start..end of a straight sheet edge: the wall's plane, with the material on the side of
  // its normal. Appends base start, base end, top end and top start to `points`, and, unless the wall goes to
  // a point, foot and top of the height dimension to `dimensionPoints`. A failure changes no output.
  static BLxResult BuildFlangeWire(TJxEDGE const& edge, double thickness, double radius, KyGePoint3d start,
                                   KyGePoint3d end, PKxFlangeOptions const& options, KyGePlane& plane,
                                   std::vector<KyGePoint3d>& points,
                                   std::vector<KyGePoint3d>& dimensionPoints);

  // The start side of that face on the first edge, as a wire and as two points, in the plane across the edge.
  // `direction` runs along the edge so that the material lies on the side line x direction.
  static BLxResult BuildFlangeLineWire(OzeRef<TJxPartition> const& partition,
                                       std::vector<TJxEDGE> const& edges, double thickness, double radius,
                                       KyGePoint3d start, KyGePoint3d end, PKxFlangeOptions const& options,
                                       KyGePlane& plane, std::vector<KyGePoint3d>& points,
                                       KyGeVector3d& direction, TJxBODY& wire,
                                       std::vector<KyGePoint3d>& dimensionPoints);

  // ---- Sketched profiles (PKxMultipleFlangesQueries.cpp)

  // A profile is a valid chain of lines and arcs.
  static bool LoopValidForFlange(OzeRef<GYxLoop> const& loop);
  // The straight edge across the sketch on which the loop starts or ends: one of `edges`, or without any one
  // of the body's. A single given edge that the loop doesn't touch is answered with `isFallback`.
  static void FindFlangeRelatedEdge(std::vector<TJxEDGE> const& edges, OzeRef<GYxLoop> const& loop,
                                    TJxEDGE& related, bool& isFallback, TJxBODY const& body);
};

struct PKxFlangeOptions {
  double angle = 0;  // by which the sheet turns; positive towards the normal of the edge's broad face
  double distance = 0;
  bool reverse = false;  // to the other side of the sheet
  PKxFlangeUtil::PKxBendLocationType bendLocation = PKxFlangeUtil::kPlaneThroughEdge;
  PKxFlangeUtil::PKxHeightType heightType = PKxFlangeUtil::kFromBaseLine;
  bool heightDistanceAligned = true;  // measured along the wall, else square to the base
  KyGePoint3d toPoint;
  double toOffset = 0;  // by so much the wall stops short of the point
  bool relief = false;  // a flange over the whole edge keeps the relief width from the sheet beside it
  double reliefWidth = 0;
  bool offsetDirection = false;
};
