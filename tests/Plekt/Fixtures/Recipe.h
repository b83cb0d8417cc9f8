// Parts as recipes, which can be built again with other dimensions.
#pragma once

#include <iosfwd>
#include <variant>
#include <vector>

#include "commands/Bend.h"
#include "commands/CornerSeam.h"
#include "commands/Cut.h"
#include "commands/Fold.h"
#include "commands/Hem.h"
#include "tests/Plekt/Fixtures/Bases.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace recipes {

// A straight edge of a skin, told by where it lies, not by its name. In a part of other dimensions it is the
// nearest one with the same directions.
struct Place {
  KyGePoint3d middle;
  KyGeVector3d normal, along;
  double length = 0;
};

struct FlangePlace : Place {
  enum Extent { kWhole, kCentred, kWidthFromStart, kBetweenEnds } extent = kWhole;
  double first = 0, second = 0;  // the numbers of that extent, in their order
};

struct FlangeStep {
  std::vector<FlangePlace> places;
  double distance = 0, angle = 0;
  commands::FlangeOptions options;  // all else
};

// A rectangle that is sketched on a skin and reaches over its edge.
struct TabStep {
  Place place;
  double width = 0, reach = 0;
};

struct SeamStep {
  Place first, second;
  commands::CornerSeamOptions options;  // all else
};

// A round or a chamfer on the edge through the sheet that begins where the place ends.
struct BlendStep {
  Place place;
  bool isRound = true;
  double size = 0;
  std::optional<double> otherSize;  // of a chamfer, off the face that the place does not border
};

struct HemStep {
  FlangePlace place;
  commands::HemOptions options;  // all else
};

// Turns the strip between the place and a line on its skin.
struct FoldStep {
  Place place;
  KyGePoint3d start, end;
  double angle = 0;
  commands::FoldOptions options;  // all else
};

// A rectangle that begins some way off the place, on a plane of its own, and is joined to it by a bend.
struct BendStep {
  Place place;
  KyGePoint3d near;
  double angle = 0, width = 0, reach = 0;
  bool asFace = false;                                               // else a solid of its own at first
  commands::DoubleBend doubleBend = commands::DoubleBend::kGeneral;  // for angles of 0 and 180
};

// A path of two legs that starts on the place, out from the edge and up from the skin.
struct ContourStep {
  FlangePlace place;
  std::vector<KyGePoint2d> path;
};

// A circle or a square on the place's skin.
struct CutStep {
  Place place;
  KyGePoint3d centre;
  double size = 0;
  bool isRound = true;
  enum Way { kAcrossBends, kNormalToSheet, kPlain, kThroughAll } way = kAcrossBends;
};

// A boss, or a row of three round holes, so far from the edge.
struct StampStep {
  Place place;
  double inward = 0, size = 0;
  bool isBoss = true;
};

// A round hole or a rib across the bend beside the place's skin.
struct BendPunchStep {
  Place place;
  KyGePoint3d centre;  // in the plane of the skin
  double size = 0, angle = 0;
  bool isRib = true;
};

// Two holes, one the mirror image of the other as seen from the middle of the edge.
struct MirrorStep {
  Place place;
  double along = 0, inward = 0, size = 0;
};

// Lays the part flat about the place's skin, cuts a round hole into the sheet, and folds it again.
struct RefoldStep {
  Place place;
  KyGePoint3d centre;  // in the flat
  double size = 0;
  enum Bends { kAllAtOnce, kOneByOne, kOnlyNearest } bends = kAllAtOnce;
};

// The sheet goes on from the place and turns about an axis above the skin.
struct RollStep {
  Place place;
  double radius = 0, angle = 0;
};

// The sheet goes on from the place as a channel. Its walls stand inside the skin, and may end round.
struct LoftStep {
  Place place;
  double depth = 0;
  struct Section {
    double halfWidth = 0, height = 0, cornerRadius = 0;
  } first, second;
  std::optional<double> facetAngle;  // else die formed
};

using Step = std::variant<FlangeStep, TabStep, SeamStep, BlendStep, HemStep, FoldStep, BendStep, ContourStep,
                          CutStep, StampStep, BendPunchStep, MirrorStep, RefoldStep, RollStep, LoftStep,
                          SectionStep, TurnedStep, DuctStep, BoxStep>;

// A circle when both centres are the same.
struct Slot {
  KyGePoint2d centre, otherCentre;
  double radius = 0;
};

// By which the part relieves what says nothing of its own.
struct Reliefs {
  PKxReliefType::Value ofBends = PKxReliefType::kStraight, ofCorners = PKxReliefType::kCornerTrimToBend;
  PKxBendTransitionType::Value transition = PKxBendTransitionType::kNone;
};

// All lengths are in the document's unit.
struct Recipe {
  bool inches = false;
  double thickness = 0, radius = 0, kFactor = 0;
  KyGePlane plane;
  bool behindPlane = false;
  std::vector<commands::Sketch::Corner> outline;  // none: the first step makes the sheet
  std::vector<Slot> slots;
  std::vector<Step> steps;
  std::optional<Reliefs> reliefs;
};

commands::SheetMetalPart Build(Recipe const& recipe);
OzeRef<GYxNode> Apply(Step const& step, commands::SheetMetalPart& part);
void Apply(Reliefs const& reliefs, commands::SheetMetalPart& part);

std::ostream& operator<<(std::ostream& out, Recipe const& recipe);

// ---- To draw a step for a part

// The outer radius of a bend, by which everything is measured.
double ZoneOf(Recipe const& recipe);

struct SkinEdge : Place {
  TJxCOEDGE coedge;
};

// Of the edges between two planes at a right angle, those whose other plane ends one thickness down.
std::vector<SkinEdge> SkinEdgesOf(commands::SheetMetalPart const& part);
bool HaveSameDirections(Place const& a, Place const& b);
// Among those with the same directions, if there are any.
SkinEdge NearestTo(Place const& place, std::vector<SkinEdge> const& edges);
// None unless a line so far behind the edge, and the sheet as far as a bend may reach, ends at free edges on
// both sides.
std::optional<FoldStep> FoldBehind(Place const& place, double inward, double zone,
                                   commands::SheetMetalPart const& part);
// In the coordinates of the sketch.
KyGePoint2d Projected(KyGePoint3d const& point, commands::Sketch const& sketch,
                      commands::SheetMetalPart const& part);
// In the plane of the skin, away from the sheet.
KyGeVector3d OutwardOf(Place const& place);
// In that direction, turned up from the skin.
KyGeVector3d AwayFrom(Place const& place, double degrees);
// The edge through the sheet in which the skin's edge ends. Empty unless it is sharp, and two flat side faces
// meet in it that stand square on flat skins.
TJxEDGE CornerAtEndOf(TJxCOEDGE const& coedge);
TJxEDGE CornerOf(BlendStep const& step, commands::SheetMetalPart const& part);

}  // namespace recipes
