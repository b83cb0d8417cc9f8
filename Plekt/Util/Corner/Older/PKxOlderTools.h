// The solids that an older seam cuts and joins, and the sheets that shape them. All come named.
#pragma once

#include "Plekt/Util/Corner/Older/PKxOlderCorner.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/wd/WDxTagMgrCorner.h"

namespace PKxOlderCorner {

// How near to a point an entity is looked for.
inline constexpr double kSamePlace = 5e-5;

// Either may be empty.
struct Tools {
  TJxBODY removal, addition;
};

// What all builders of one compute share.
struct Workshop {
  Workshop(WDxFeatureIdentifier const& seam, OzeRef<GYxToolBodyCacheAttribute> const& toolCache)
      : feature(seam), tags(seam), cache(toolCache)
  {
  }

  void TagLateral(TJxFACE const& face, std::uint32_t number, std::uint32_t index) const;
  // Each face by its place in the body, under the next number.
  void TagAllLateral(TJxBODY const& body);
  void TagExtruded(TJxBODY const& body, KyGeVector3d const& way);
  BLxResult PushToolBodyToCache(TJxBODY const& tool, GYxOperationEnumValue operation) const;

  WDxFeatureIdentifier feature;
  WDxTagMgrCorner tags;
  OzeRef<GYxToolBodyCacheAttribute> cache;
  std::uint32_t counter = 0;  // numbers the tools that have no number of their own, in the order of making
};

// Notes on the tool's faces that it was turned about the bend's axis.
void NoteTurn(TJxBODY const& tool, Bend const& bend);

// The solid under the outer loop of a face, as far as `way`.
BLxResult SweepOutline(TJxFACE const& face, KyGeVector3d const& way, TJxBODY& solid);

// ---- The flanges (PKxOlderProfiles.cpp)

// Between the side's edge and its line; both tools where those cross. For a flange that ends there already,
// the addition is a sheet that only names its end. `number` tells the two sides apart.
BLxResult BuildSideProfileBody(Side const& side, Settings const& settings, std::uint32_t number,
                               Workshop& shop, Tools& tools);

// ---- The plate that a bend stands on (PKxOlderExtension.cpp)

struct Extension {
  Tools tools;
  std::optional<KyGePoint3d> reached;  // how far the plate lets the bend go on; none: no further
};

// Clears the way for the bend to go on: the notch at its end is filled, and what lies beyond its line goes.
// `end` is as in CornerEnd. The first form is for the base, which ends at the other bend's vertex.
BLxResult BuildFlangeExtensionToolBody(Corner const& corner, Bend const& bend, TJxVERTEX const& otherVertex,
                                       std::uint32_t number, Workshop& shop, Extension& extension);
// Also takes the piece of a further bend that stands on what goes, and marks a corner of three bends.
BLxResult BuildFlangeExtensionToolBody(Corner const& corner, CornerEnd const& end, std::uint32_t number,
                                       Workshop& shop, Extension& extension);

// ---- Outlines: the one-sided sheets on which bends are to end (PKxOlderOutlines.cpp)

// Square to the axis: where the plate or the flange ends, whichever comes first.
BLxResult BuildSquareEnd(Bend const& bend, double advance, TJxBODY& sheet);
// The outline of one of the base's bends, fitted through 15 points. `cornerPoint`: where the base ends.
BLxResult BuildCornerReliefBody(Corner const& corner, std::size_t side, KyGePoint3d const& cornerPoint,
                                TJxBODY& sheet);
// The outlines of both, exact. A circle that doesn't cross both bends makes the relief kCornerTrimToBend.
BLxResult BuildBendToBendCorner(Corner& corner, std::array<KyGePoint3d, 2> const& cornerPoints,
                                std::array<TJxBODY, 2>& sheets);
// A smooth passage from the flange's new end to the side of the plate; empty unless those two cross within
// the bend.
BLxResult BuildCornerNetSurfaceBody(Side const& side, CornerEnd const& end, Settings const& settings,
                                    OzeRefBase const& owner, TJxBODY& patch);

// ---- The bends (PKxOlderBendTools.cpp)

// What it takes to make the bend end on the outline. `number` tells the ends apart.
BLxResult BuildBendReliefToolBodies(Bend const& bend, TJxBODY const& outline, std::int32_t birthday,
                                    std::uint32_t number, Workshop& shop, Tools& tools);

// Before version 11 a bend gets one tool at most. `side` is that of the base whose relief it follows; with
// none it ends square.
BLxResult BuildCornerReliefToolBody(Corner const& corner, Bend const& bend, Side const& flange,
                                    KyGePoint3d const& cornerPoint, std::optional<std::size_t> side,
                                    Workshop& shop, Tools& tools);
// Makes that one tool end on the patch.
BLxResult BuildCornerCapBody(Bend const& bend, TJxBODY const& patch, Settings const& settings, Workshop& shop,
                             Tools& tools);
// What of the patch lies within the bend; empty when that can't be told.
TJxBODY TrimCornerPatch(Bend const& bend, TJxBODY const& patch);

// ---- The relief in base and flanges, and marks for the flat pattern (PKxOlderReliefCut.cpp)

// Edges by their two ends, which outlast the booleans.
using EdgeEnds = std::vector<std::pair<KyGePoint3d, KyGePoint3d>>;

// Lets the cut find the flanges again, until the tracking marks are stripped.
void TrackFlanges(Base const& base);
// Cuts a round, square or torn relief out of the part whose bends have their outlines; others have nothing to
// cut. Appends the edges that it leaves.
BLxResult ApplyCornerRelief(Corner const& corner, KyGePoint3d const& cornerPoint, Workshop& shop,
                            EdgeEnds& edges);
// The curved edges of the tool's ends that look that way.
void CollectFacingEdgePoints(TJxBODY const& tool, KyGeVector3d const& direction, EdgeEnds& edges);
// The end of the bend as it is, on both skins.
void CollectBaseCornerPoints(Bend const& bend, EdgeEnds& edges);
// `isCut`: the relief fits, and has been cut.
void MarkReliefEdgesBetweenPoints(TJxBODY const& body, EdgeEnds const& edges, Settings::Relief const& relief,
                                  std::int32_t birthday, bool isCut);
void SetCornerAttribOnIntcurveEdges(TJxBODY const& body, Settings::Relief const& relief,
                                    std::int32_t birthday);
void SetSmoothBendEdgeOnIntcurveEdges(TJxBODY const& body, Settings::Transition const& transition);

}  // namespace PKxOlderCorner
