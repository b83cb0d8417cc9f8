// Parts drawn by lot, as recipes that can be built again with other dimensions.
#pragma once

#include <iosfwd>
#include <random>
#include <variant>
#include <vector>

#include "commands/CornerSeam.h"
#include "commands/Cut.h"
#include "commands/Fold.h"
#include "commands/Hem.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace random_part {

// The same numbers for a seed with every standard library.
class Dice {
public:
  explicit Dice(unsigned seed) : m_engine(seed) {}

  double Between(double low, double high) { return low + (high - low) * m_engine() / 0x1p32; }
  std::size_t Below(std::size_t count) { return m_engine() % count; }
  bool Percent(std::size_t chance) { return Below(100) < chance; }
  template <class T>
  T OneOf(std::vector<T> const& choices)
  {
    return choices[Below(choices.size())];
  }

private:
  std::mt19937 m_engine;
};

// From 1 to `last`, or those that PLEKT_SEEDS names.
inline auto Seeds(unsigned last)
{
  unsigned first = 1;
  if (char const* const given = std::getenv("PLEKT_SEEDS");
      given && std::sscanf(given, "%u-%u", &first, &last) == 1)
    last = first;
  return testing::Range(first, last + 1);
}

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
  bool asFace = false;  // else a solid of its own at first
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
  bool isRound = true, acrossBends = true;  // else normal to the sheet
};

using Step =
    std::variant<FlangeStep, TabStep, SeamStep, BlendStep, HemStep, FoldStep, BendStep, ContourStep, CutStep>;

// A circle when both centres are the same.
struct Slot {
  KyGePoint2d centre, otherCentre;
  double radius = 0;
};

// All lengths are in the document's unit.
struct Recipe {
  bool inches = false;
  double thickness = 0, radius = 0, kFactor = 0;
  KyGePlane plane;
  bool behindPlane = false;
  std::vector<commands::Sketch::Corner> outline;
  std::vector<Slot> slots;
  std::vector<Step> steps;
};

// Without steps.
Recipe DrawPlate(Dice& dice);
// One that a shop could make, unless it runs into the part. The part is what the recipe has given so far.
Step DrawStep(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// The same, but as well a hem, a fold, a bend to another plate, a contour flange or a cut.
Step DrawAnyStep(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
commands::HemOptions DrawHem(Dice& dice, Recipe const& recipe);
// Gives a bare plate and its recipe two flanges, perhaps with lips, that stop short of a corner of two or
// three bends. Answers a seam for it; none when the flanges are in each other's way.
std::optional<SeamStep> AddOpenCorner(Dice& dice, Recipe& recipe, commands::SheetMetalPart& part);
// None when the part has no sharp corner between two flat side faces.
std::optional<BlendStep> DrawBlend(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
TJxEDGE CornerOf(BlendStep const& step, commands::SheetMetalPart const& part);

commands::SheetMetalPart Build(Recipe const& recipe);
OzeRef<GYxNode> Apply(Step const& step, commands::SheetMetalPart& part);

std::ostream& operator<<(std::ostream& out, Recipe const& recipe);

}  // namespace random_part
