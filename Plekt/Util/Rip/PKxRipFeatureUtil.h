// Where a rip's points lie on their face, and the way into its computing.
#pragma once

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/wd/WDxFeatureIdentifier.h"

struct PKxRipInput {
  TJxFACE face;
  KyGePoint3d startPoint, endPoint;  // a rip from a single point finds its end itself
  double thickness = 0, gap = 0;
  PKxRipType::Value type = PKxRipType::kTwoPoints;
  // kAlong: to the right of the line, seen from outside the face; on a bend, from outside its inner face.
  PKxOffsetDirectionType::Value side = PKxOffsetDirectionType::kAlong;
};

// The finders answer an empty handle when there is none.
namespace PKxRipFeatureUtil {

// The strip of the skin that the slot takes, as a new sheet with named edges. It is empty for a type without
// points. Where the face's other side reaches farther, at a slanted end, it goes on past the face, and other
// sheet may lie in its way. The part is only read.
BLxResult ComputeRip(WDxFeatureIdentifier const& feature, PKxRipInput const& input, TJxBODY& sheet,
                     bool& goesPastEnds);

bool IsPointOnEdge(KyGePoint3d const& point, TJxEDGE const& edge);
// An edge at the point that is not smooth; of a curved face only a curved one.
TJxEDGE GetConvexEdge(KyGePoint3d const& point, TJxFACE const& face);
TJxEDGE FindSmoothEdgeAtPoint(KyGePoint3d const& point, TJxFACE const& face);
// A vertex at the point whose edges, of whichever face, are not all smooth.
TJxVERTEX GetVertex(KyGePoint3d const& point, TJxFACE const& face);
// The place on these edges that lies nearest to the way from there; without a way, to the point.
KyGePoint3d PlaceOnRims(std::vector<TJxEDGE> const& rims, KyGePoint3d const& from, KyGeVector3d const& way);
// Along a cylinder or cone; no direction on other faces.
KyGeVector3d GeneratorAt(TJxFACE const& face, KyGePoint3d const& point);
// Asks the edge, and without one the vertex.
bool IsExternalLoop(TJxEDGE const& edge, TJxVERTEX const& vertex, TJxFACE const& face);

}  // namespace PKxRipFeatureUtil
