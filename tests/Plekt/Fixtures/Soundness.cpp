/*
 * Decides whether a part is sound by measuring it, and whether two parts are equal by comparing
 * such measures. IsSound sends the part through a file, compares the copy with the original, and
 * then tests the blank on the copy alone. EqualsBuiltAnew gathers named numbers from both parts
 * and compares them name by name. The modeler's measures are in centimetres, whatever unit the
 * part has.
 */
#include "tests/Plekt/Fixtures/Soundness.h"

#include <cmath>

#include "commands/ProjectedFlatPattern.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/tjx/queries/TJxQueries.h"

namespace sheets {
namespace {

using namespace commands;
using testing::AssertionFailure;
using testing::AssertionResult;
using testing::AssertionSuccess;

// Of a measure, as a share of itself; near 0, in centimetres.
constexpr double kClose = 5e-7;

using Measures = std::map<std::string, double>;

bool Close(double a, double b)
{
  // The margin grows with a only above 1: for 200 it is 1e-4, while for 0.3 it stays 5e-7. Without
  // that floor, a coordinate of 0 would have to match exactly.
  return std::abs(a - b) <= kClose * std::max(std::abs(a), 1.0);
}

void Measure(std::string const& name, TJxBODY const& body, Measures& measures)
{
  auto const [low, high] = tjx::get_entity_box(body);
  measures.insert({{name + " volume", tjx::get_volume(body)},
                   {name + " area", tjx::get_area(body)},
                   {name + " least x", low.x},
                   {name + " least y", low.y},
                   {name + " least z", low.z},
                   {name + " most x", high.x},
                   {name + " most y", high.y},
                   {name + " most z", high.z}});
}

// Where a blank lies, and which way it is turned, may depend on the part's past.
Measures MeasuresOf(SheetMetalPart const& part, bool withBlank)
{
  Measures measures;
  int number = 0;
  for (OzeRef<GYxBody> const& solid : part.Part()->GetSolidBodies()) {
    // Bodies without a modeler body take no number. The others are numbered in the part's order,
    // so two parts match only if their solids come in the same order.
    if (solid->GetModelerBody())
      Measure("solid " + std::to_string(++number), solid->GetModelerBody(), measures);
  }
  if (std::optional<Blank> const blank = withBlank ? ReadBlank(part) : std::nullopt)
    measures.insert({{"blank volume", tjx::get_volume(blank->body)},
                     {"blank area", tjx::get_area(blank->body)},
                     {"bends", blank->bends.size()}});
  return measures;
}

AssertionResult HasTrueBlank(SheetMetalPart const& part, bool isPrism)
{
  if (AssertionResult healthy = IsHealthy(part); !healthy)
    return healthy;
  std::optional<Blank> const blank = FlatPattern(part).Read();
  if (!blank)
    return AssertionFailure() << "there is no blank";
  std::vector<TJxENTITY> faulty;
  if (!tjx::check_entity(blank->body, faulty).IsOk() || !faulty.empty())
    return AssertionFailure() << "the blank is damaged";
  if (std::size_t const pieces = tjx::get_all_lumps(blank->body).size(); pieces != 1)
    return AssertionFailure() << "the blank has " << pieces << " pieces";
  // Area times thickness is in cubic units of the part, while the modeler's volume is in cm3. In
  // millimetres, 5000 by 1 times 0.1 cubed gives 5 cm3.
  double const prism = blank->area * blank->thickness * std::pow(part.CentimetresPerUnit(), 3);
  if (double const volume = tjx::get_volume(blank->body); isPrism && !Close(volume, prism))
    return AssertionFailure() << "the blank has " << volume << " cm3, its area times its thickness " << prism;
  return AssertionSuccess();
}

// A bend with an unfold style of its own keeps its K-factor, and then nothing can be said.
AssertionResult KeepsVolumeAtHalfK(SheetMetalPart& part)
{
  // At 0.5 the unfolded length is taken at mid-thickness, where a bend's strip has the volume of
  // the bend itself. With radius 1, thickness 1 and 90 degrees, both sections are 1.5 times pi /
  // 2, about 2.356. This changes the part, so the caller passes a copy.
  part.SetKFactor(0.5);
  std::optional<Blank> const blank = FlatPattern(part).Read();
  if (!blank)
    return AssertionFailure() << "at K 0.5: " << testing::PrintToString(part.Problems());
  // This also holds for a blank without bends, whose volume is then compared too.
  bool const allHalf =
      std::ranges::all_of(blank->bends, [](BlankBend const& bend) { return Close(bend.kFactor, 0.5); });
  double const flat = tjx::get_volume(blank->body), folded = tjx::get_volume(part.Body());
  if (allHalf && !Close(flat, folded))
    return AssertionFailure() << "at K 0.5 the blank has " << flat << " cm3, the folded part " << folded;
  return AssertionSuccess();
}

}  // namespace

AssertionResult IsSound(SheetMetalPart const& part, BlankIs blank)
{
  if (AssertionResult healthy = IsHealthy(part); !healthy)
    return healthy;
  // The later steps add a flat pattern and change the K-factor, so they work on this copy. It is
  // compared first, while it should still equal the original.
  SheetMetalPart copy = SavedAndLoaded(part);
  if (AssertionResult same = EqualsBuiltAnew(copy, part); !same)
    return same << " after saving and loading";
  if (!HasFlatPattern(copy))
    AddFlatPattern(copy);
  AssertionResult const flat = HasTrueBlank(copy, blank != BlankIs::kEmbossed);
  // A failed blank returns its own message here. The K-factor test comes last because it leaves
  // the copy altered, and only for a blank that is purely unfolded.
  return flat && blank == BlankIs::kAsUnfolded ? KeepsVolumeAtHalfK(copy) : flat;
}

AssertionResult EqualsBuiltAnew(SheetMetalPart const& edited, SheetMetalPart const& anew)
{
  if (edited.Problems() != anew.Problems())
    return AssertionFailure() << testing::PrintToString(edited.Problems()) << " in place of "
                              << testing::PrintToString(anew.Problems());
  bool const withBlank = HasFlatPattern(edited) && HasFlatPattern(anew);
  Measures const found = MeasuresOf(edited, withBlank), wanted = MeasuresOf(anew, withBlank);
  // Each solid adds eight measures and a blank three, so equal counts mean the same names on both
  // sides, and the lookup below finds each of them.
  if (found.size() != wanted.size())
    return AssertionFailure() << "only one of them has a solid, or a blank";
  for (auto const& [name, value] : found) {
    if (!Close(value, wanted.at(name)))
      return AssertionFailure() << name << " is " << value << " in place of " << wanted.at(name) << " (cm)";
  }
  return AssertionSuccess();
}

}  // namespace sheets
