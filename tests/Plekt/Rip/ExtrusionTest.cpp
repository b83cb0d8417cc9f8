#include "host/gy/features/GYxFeatureCodes.h"

#include <cmath>

#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Rip/ClosedShapes.h"

namespace {

using namespace shapes;
using namespace sheets;

TEST(Extrusion, MakesTheFirstSolidAndFollowsItsDistance)
{
  SheetMetalPart part = SavedAndLoaded(Duct());
  EXPECT_NEAR(part.Volume(), 78684.955592, 1e-5);
  part.Set(Extrusion(part.Entry(L"Extrusion1")).Distance(), 100);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_TRUE(HasBox(part, {-50, -50, 0}, {50, 50, 100}));
}

TEST(Extrusion, CutsOnlyWhatIsThere)
{
  EXPECT_NEAR(Pot(0).Volume(), 100 * 60 * 30 - 98 * 58 * 29, 1e-6);

  SheetMetalPart part = EmptyPart();
  Sketch disc = AddSketch(part);
  disc.AddCircle({0, 0}, 5);
  EXPECT_EQ(RefusalOf([&] { AddExtrusion(part, disc, {.distance = 1, .operation = kCut}); }).GetStringId(),
            kNoParticipatingBody);
  EXPECT_FALSE(RefusalOf([&] { AddExtrusion(part, disc, {}); }).IsOk());
}

TEST(Extrusion, ItsRimsAreSmoothChains)
{
  SheetMetalPart const part = Pot();
  TJxEDGE const side = part.EdgeAt({50, 0, 0}), arc = part.EdgeAt({47.6, 28.8, 0});
  EXPECT_EQ(tjx::find_smooth_edge_seq(side).size(), 8u);
  EXPECT_EQ(tjx::find_smooth_edge_seq(part.EdgeAt({50, 24, 9})).size(), 1u);

  KyGePoint3d const onArc = part.InCentimetres({47.6, 28.8, 0});
  EXPECT_TRUE(tjx::edge_param_curvature(arc, tjx::edge_param(arc, onArc)).isEqualTo({-1, -0.8 / 0.6, 0}));
  EXPECT_TRUE(tjx::edge_rel_param_position(arc, tjx::edge_rel_param(arc, onArc)).isEqualTo(onArc));

  std::vector<TJxFACE> faces = tjx::get_ordered_faces_on_vertex(part.VertexAt({50, 24, 0}));
  std::ranges::rotate(faces, std::ranges::find(faces, part.FaceAt({0, 0, 0})));
  EXPECT_EQ(faces,
            (std::vector{part.FaceAt({0, 0, 0}), part.FaceAt({47.6, 28.8, 9}), part.FaceAt({50, 0, 9})}));
}

}  // namespace
