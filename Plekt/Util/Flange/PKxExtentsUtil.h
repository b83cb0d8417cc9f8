#pragma once

#include <cstdint>
#include <vector>

#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeRef.h"

class GYxBody;
class GYxFlangeExtentAttribute;
class PKxFlangeExtent;
class TJxEDGE;

// Where a flange starts and ends along its straight edge, one function for each kind of extent. Each appends
// two points, or none when the flange cannot be placed. With the current `version` of the extent the points
// run like the edge's coedge in the broad face.
class PKxExtentsUtil {
public:
  using Points = std::vector<KyGePoint3d>;
  // From this version on a width starts on the edge, and its points keep their order when it is reversed.
  static constexpr std::int32_t kWidthProjectsAndOrders = 3;

  // The whole edge, less the gap at each end where the sheet goes on beside it. Always gives two points.
  static void GetExtents(TJxEDGE const& edge, double thickness, double gap, Points& points, bool useEdgeEnds,
                         std::int32_t version);
  // Between two points, each moved towards the other by its offset. `reversed`: the second one's end comes
  // first.
  static void GetExtents(TJxEDGE const& edge, KyGePoint3d const& point1, KyGePoint3d const& point2,
                         double offset1, double offset2, double thickness, bool& reversed, Points& points,
                         std::int32_t version);
  // The same for the oldest documents, which do not look at the edge.
  static void GetExtents_R5(KyGePoint3d const& point1, KyGePoint3d const& point2, double offset1,
                            double offset2, Points& points);
  // A width that begins at an offset from a point. No points for a width of 0 or less.
  static void GetExtents(TJxEDGE const& edge, KyGePoint3d const& point, double width, double offset,
                         double thickness, bool reverse, Points& points, std::int32_t version);
  static void GetExtentsCentered(TJxEDGE const& edge, double width, double thickness, Points& points);
  // A distance from a point, or half of it each way. The edge may be empty; it only orders the points.
  static void GetExtents(TJxEDGE const& edge, double thickness, bool orientAlongEdge,
                         KyGeVector3d const& direction, KyGePoint3d const& start, double distance,
                         bool midPlane, Points& points);

  // Both append the bodies on which the extent's reference points were picked, unless they are listed.
  static void GetInputBodies(OzeRef<PKxFlangeExtent> const& extent, std::vector<OzeRef<GYxBody>>& bodies);
  static void GetInputBodies(OzeRef<GYxFlangeExtentAttribute> const& attribute,
                             std::vector<OzeRef<GYxBody>>& bodies);
};
