#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePlane.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxLoop;
class TJxPartition;
class WDxFeatureIdentifier;
struct PKxFlangeOptions;
struct PKxFlangePreview;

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

  // From where the distance is measured. With kPlaneThroughEdge, that plane stands for the wall's inner face,
  // and the one a thickness to the side of its normal for the outer face, whichever they are.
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

  // The same wall by a positive angle, on the other side of the sheet: a negative one can miss its location.
  static PKxFlangeOptions ByPositiveAngle(PKxFlangeOptions options);

  // The start side of that face on the first edge, as a wire and as two points, in the plane across the edge.
  // `direction` runs along the edge so that the material lies on the side line x direction.
  static BLxResult BuildFlangeLineWire(OzeRef<TJxPartition> const& partition,
                                       std::vector<TJxEDGE> const& edges, double thickness, double radius,
                                       KyGePoint3d start, KyGePoint3d end, PKxFlangeOptions const& options,
                                       KyGePlane& plane, std::vector<KyGePoint3d>& points,
                                       KyGeVector3d& direction, TJxBODY& wire,
                                       std::vector<KyGePoint3d>& dimensionPoints);

  // ---- The profile of the sheet (PKxFlangeUtilProfile.cpp)

  static constexpr std::int32_t kOffsetByHalf = 2;  // any other offset kind: by the whole thickness

  // Turns an open planar path with sharp corners into one skin of the sheet, in place: its corners are
  // rounded, and the material lies on the side tangent x `offsetDirection`, which is turned when the wire is
  // reversed or offset. The sheet that it starts from lies in the plane through the coedge's middle with
  // `normal`, to the side normal x `along`.
  //   orient      start at the coedge, which may be empty, and join the sheet there by a bend
  //   tag         carry the path's tags over, and tag the bends
  //   decideSide  offset the path if its first direction says that the material lies on its other side
  //   joggle      a path that starts parallel to the sheet, at most a thickness off, joins it by two arcs
  //   updateTags  exchange the tags of entities that have a name, instead of naming them anew
  static BLxResult BuildProfileWireAndSheet(TJxCOEDGE const& coedge, KyGeVector3d const& along,
                                            KyGeVector3d const& normal, double thickness, double radius,
                                            KyGeVector3d& offsetDirection, std::int32_t offsetKind,
                                            TJxBODY& wire, WDxFeatureIdentifier const& feature, bool orient,
                                            bool tag, bool decideSide, bool joggle, bool updateTags);

  // The same for the side line of a flange's wall, which starts at the sheet however near to that it ends. A
  // wall that runs back over the sheet or under it has no corner to round: a half circle joins the two, and
  // the wall must lie as far from the sheet as that takes it.
  static BLxResult BuildWallProfile(TJxCOEDGE const& coedge, double thickness, double radius,
                                    PKxFlangeOptions const& options, std::int32_t offsetKind,
                                    KyGeVector3d& offsetDirection, TJxBODY& wire, bool joggle,
                                    bool updateTags);

  // The bend takes more than the whole height. A negative distance lets the wall run the other way.
  static bool EndsWithinBend(TJxEDGE const& edge, double thickness, double radius,
                             PKxFlangeOptions const& options);

  // A path's end is nearer than its start to the plane with `normal` through the coedge's middle or, both
  // being as near, to the coedge's line.
  static bool EndsNearerToSheet(KyGePoint3d const& start, KyGePoint3d const& end, TJxCOEDGE const& coedge,
                                KyGeVector3d const& normal);

  // ---- Sketched profiles (PKxMultipleFlangesQueries.cpp)

  // A profile is a valid chain of lines and arcs.
  static bool LoopValidForFlange(OzeRef<GYxLoop> const& loop);
  // The straight edge across the sketch on which the loop starts or ends: one of `edges`, or without any one
  // of the body's. A single given edge that the loop doesn't touch is answered with `isFallback`.
  static void FindFlangeRelatedEdge(std::vector<TJxEDGE> const& edges, OzeRef<GYxLoop> const& loop,
                                    TJxEDGE& related, bool& isFallback, TJxBODY const& body);

  // ---- Previews (PKxFlangePreview.cpp)
  //
  // The flanges that a feature would fold, as the lumps of one scratch body; the document is not touched.
  // Where there is nothing to show (no edge, loop, broad face or settings) they succeed and leave `preview`.

  static BLxResult CreateFlangesForPreview(PKxFlangePreview& flange, PKxFlangeOptions const& options,
                                           TJxBODY& preview);
  // Of a contour flange. `profileDirection` is the normal of the loop's sketch; `model` is searched for the
  // edge that the loop ends on when none is given.
  static BLxResult CreateFlangesForPreview(PKxFlangePreview& flange, OzeRef<GYxLoop> const& loop,
                                           std::int32_t offsetDirection, KyGeVector3d const& profileDirection,
                                           TJxBODY const& model, TJxBODY& preview);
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
