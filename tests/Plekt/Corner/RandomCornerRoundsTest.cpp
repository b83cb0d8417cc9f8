// Rounds and chamfers on the corners of random parts, against what a corner of that angle must give up.
#include <gtest/gtest.h>

#include "commands/CornerRound.h"
#include "host/gy/features/GYxBlends.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/RandomPart.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

// A sharp edge through the sheet, between two flat side faces that stand square on flat skins.
bool IsPlainCorner(TJxEDGE const& edge, double thickness)
{
  if (!tjx::is_LinearEdge(edge) || std::abs(tjx::edge_length(edge) - thickness) > tjx::get_resabs() ||
      tjx::is_blend_smooth(edge))
    return false;
  return std::ranges::all_of(tjx::get_all_vertices(edge), [&](TJxVERTEX const& end) {
    std::vector<TJxFACE> const faces = tjx::get_all_faces(end);
    return faces.size() == 3 && std::ranges::all_of(faces, tjx::is_PlanarFace) &&
           std::ranges::any_of(faces, [&](TJxFACE const& face) {
             return tjx::plane_normal(face).isParallelTo(tjx::edge_mid_direction(edge));
           });
  });
}

TEST(RandomCornerRounds, TakeWhatTheirAngleSaysOrSayThatTheyDoNotFit)
{
  int built = 0;
  for (unsigned seed = 1; seed <= 24; ++seed) {
    SCOPED_TRACE(seed);
    random_part::Dice dice(seed);
    random_part::Recipe recipe = random_part::DrawPlate(dice);
    SheetMetalPart part = random_part::Build(recipe);
    random_part::Apply(random_part::DrawStep(dice, recipe, part), part);
    std::vector<TJxEDGE> corners = tjx::get_all_edges(part.Body());
    std::erase_if(corners, [&](TJxEDGE const& edge) {
      return !IsPlainCorner(edge, recipe.thickness * part.CentimetresPerUnit());
    });
    if (!IsHealthy(part) || corners.empty())
      continue;

    TJxEDGE const corner = dice.OneOf(corners);
    std::vector<TJxFACE> const sides = tjx::get_all_faces(corner);
    double const turn = tjx::plane_normal(sides[0]).angleTo(tjx::plane_normal(sides[1]));
    double const size = recipe.thickness * dice.Between(0.3, 6), before = part.Volume();
    bool const round = dice.Percent(50);
    double const section = size * size * (round ? std::tan(turn / 2) - turn / 2 : std::sin(turn) / 2);
    double const after = before + (tjx::is_edge_convex(corner) ? -1 : 1) * section * recipe.thickness;
    if (round)
      AddCornerRound(part, {.groups = {{.edges = {corner}, .radius = size}}});
    else
      AddCornerChamfer(part, {.edges = {corner}, .distance = size});

    if (Complains(part, round ? GYxBlendCodes::kRadiusTooLarge : GYxBlendCodes::kBevelTooLarge)) {
      EXPECT_NEAR(part.Volume(), before, 1e-9 * before);
    } else {
      EXPECT_TRUE(IsHealthy(part));
      EXPECT_NEAR(part.Volume(), after, 1e-8 * after);
      ++built;
    }
  }
  EXPECT_GE(built, 12);
}

}  // namespace
