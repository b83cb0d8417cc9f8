// An unfold leaves cones folded, and says so. In centimetres.
#include <gmock/gmock.h>

#include "Plekt/diagnoses/PKxUnfoldCodes.h"
#include "commands/LoftedFlange.h"
#include "commands/Unfold.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Contour/Contours.h"

namespace {

using namespace commands;
using namespace sheets;

KyGePoint3d const kOnFirstWall(9.5, 1, 3.75);

// Half of a die-formed square-to-round duct, with a flange at each end.
SheetMetalPart FlangedDuct()
{
  SheetMetalPart part = contours::EmptyPart(0.1, 0.25);
  AddLoftedFlange(
      part, {.first = AddSketch(part).AddPolyline({{10, 0}, {10, 10}, {-10, 10}, {-10, 0}}),
             .second = AddSketch(part, KyGePlane({0, 0, 15}, KyGeVector3d::kXAxis, KyGeVector3d::kYAxis))
                           .AddPath({{{8, 0}, KyGePoint2d(0, 0)}, {{-8, 0}}})});
  for (double const x : {9, -9})
    AddFlange(part, {.edges = {part.EdgeAt({x, 0, 7.5})}, .distance = 2});
  return part;
}

TEST(UnfoldCones, AmongOtherBendsTheyMakeItSickAndTheOthersComeBack)
{
  SheetMetalPart part = FlangedDuct();
  double const volume = part.Volume();
  Unfold const unfold = AddUnfold(part, {.stationary = part.FaceAt(kOnFirstWall)});
  EXPECT_TRUE(unfold.Feature()->IsSick());
  EXPECT_TRUE(Complains(part, PKxCode::kBendsStayFolded));
  EXPECT_LT(part.Volume(), volume - 1e-3);

  AddRefold(part, {.stationary = part.FaceAt(kOnFirstWall)});
  EXPECT_THAT(part.Problems(), testing::SizeIs(1));
  EXPECT_NEAR(part.Volume(), volume, kExact);
}

TEST(UnfoldCones, AloneTheyAreRefusedAsCones)
{
  SheetMetalPart part = FlangedDuct();
  double const volume = part.Volume();
  TJxFACE const wall = part.FaceAt(kOnFirstWall);
  std::vector<TJxFACE> cones = tjx::get_all_adjacent_faces(wall);
  std::erase_if(
      cones, [](TJxFACE const& face) { return tjx::is_PlanarFace(face) || tjx::is_CylindricalFace(face); });
  AddUnfold(part, {.stationary = wall, .bends = cones});
  EXPECT_TRUE(Complains(part, PKxCode::kOnlyConesChosen));
  EXPECT_THAT(part.Problems(), testing::SizeIs(1));
  EXPECT_NEAR(part.Volume(), volume, kExact);
}

}  // namespace
