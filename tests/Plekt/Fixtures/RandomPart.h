// Parts drawn by lot, as recipes that can be built again with other dimensions.
#pragma once

#include <random>

#include "tests/Plekt/Fixtures/Recipe.h"

namespace random_part {

using namespace recipes;

// The same numbers for a seed with every standard library.
class Dice {
public:
  // A number that is drawn from a range hits no other one. Where two things are equal, or picks come in an
  // order of their own, parts have failed that were sound a hair beside it. With `meets` both happen now and
  // then; all else stays as the seed gives it without.
  explicit Dice(unsigned seed, bool meets = false) : m_engine(seed), m_meetings(~seed), m_meets(meets) {}

  double Between(double low, double high) { return low + (high - low) * m_engine() / 0x1p32; }
  std::size_t Below(std::size_t count) { return m_engine() % count; }
  bool Percent(std::size_t chance) { return Below(100) < chance; }
  template <class T>
  T OneOf(std::vector<T> const& choices)
  {
    return choices[Below(choices.size())];
  }

  // The value, or one of those that it may meet.
  double OrOneOf(double value, std::vector<double> const& met)
  {
    return Meets() ? met[m_meetings() % met.size()] : value;
  }
  template <class T>
  void Disorder(std::vector<T>& things)
  {
    for (std::size_t left = Meets() ? things.size() : 0; left > 1; --left)
      std::swap(things[left - 1], things[m_meetings() % left]);
  }

private:
  bool Meets() { return m_meets && m_meetings() % 4 == 0; }

  std::mt19937 m_engine, m_meetings;
  bool m_meets;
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

// Without steps.
Recipe DrawPlate(Dice& dice);
// One that a shop could make, unless it runs into the part. The part is what the recipe has given so far.
Step DrawStep(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// Where that would put a flange.
FlangePlace DrawFlangePlace(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// The same as DrawStep, but as well a hem, a fold, a bend to another plate, a contour flange or a cut.
Step DrawAnyStep(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// Another beginning than a plate: a channel, or a closed shape that is ripped open.
Step DrawBase(Dice& dice, Recipe const& recipe);
// The same as DrawAnyStep, but as well a loft, or two bends to a parallel plate.
Step DrawStepOfAnyKind(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// What is often done to a part that has its bends: a punch, a row of holes, a hole in the unfolded sheet, a
// rolled end, or a rounded or chamfered corner.
Step DrawFinish(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// The same, but as well a punch across a bend, or a hole and its mirror image.
Step DrawFinishOfAnyKind(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
// Less common ways to begin, to go on, and to relieve bends by default.
Step DrawRareBase(Dice& dice, Recipe const& recipe);
Step DrawRareStep(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);
Reliefs DrawDefaultReliefs(Dice& dice);
commands::HemOptions DrawHem(Dice& dice, Recipe const& recipe);
// Gives a bare plate and its recipe two flanges, perhaps with lips, that stop short of a corner of two or
// three bends. Answers a seam for it; none when the flanges are in each other's way.
std::optional<SeamStep> AddOpenCorner(Dice& dice, Recipe& recipe, commands::SheetMetalPart& part);
// None when the part has no sharp corner between two flat side faces.
std::optional<BlendStep> DrawBlend(Dice& dice, Recipe const& recipe, commands::SheetMetalPart const& part);

}  // namespace random_part
