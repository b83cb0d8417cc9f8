// The toolkit's chains, on a plate with a flange at x = 100 and one of a larger radius at y = 50. Kernel
// points are centimetres.

#include "Plekt/Util/Seam/PKxIntCornerUtil.h"

#include <cmath>

#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace commands {
namespace {

using namespace sheets;
using Rail = PKxIntCornerUtil::Rail;

class CornerChains : public testing::Test {
protected:
  CornerChains()
  {
    AddFlange(m_part, {.edges = {m_part.EdgeAt({100, 25, 1})}});
    AddFlange(m_part, {.edges = {m_part.EdgeAt({50, 50, 1})}, .radius = 2});
    auto const onBend = [](double radius) { return radius * std::sqrt(0.5); };
    m_narrow = m_part.FaceAt({100 + onBend(1), 25, 2 - onBend(1)});
    m_wide = m_part.FaceAt({50, 50 + onBend(2), 3 - onBend(2)});
    m_wideOutside = m_part.FaceAt({50, 50 + onBend(3), 3 - onBend(3)});
    m_toolkit.build_Intersection_Geometry(
        {{m_narrow, m_part.FaceAt({101, 25, 10})},
         {m_part.FaceAt({100 + onBend(2), 25, 2 - onBend(2)}), m_part.FaceAt({102, 25, 10})}},
        {{m_wide, m_part.FaceAt({50, 52, 10})}, {m_wideOutside, m_part.FaceAt({50, 53, 10})}});
  }

  static bool HasEnd(TJxEDGE const& edge, KyGePoint3d const& point)
  {
    return std::min(tjx::edge_start_position(edge).distanceTo(point),
                    tjx::edge_end_position(edge).distanceTo(point)) < 1e-5;
  }

  SheetMetalPart m_part = Plate();
  PKxIntCornerUtil m_toolkit{0.1, 20};
  TJxFACE m_narrow, m_wide, m_wideOutside;
  KyGeLine3d const m_wallJunction{KyGePoint3d(0, 5.2, 0.3), KyGeVector3d::kXAxis};
};

// From its wall down, the wide bend meets the other wall and then, from the height of 2 mm, the other bend.
TEST_F(CornerChains, CrossingsAreOrderedFromTheLineAndKeptApartBySkin)
{
  Rail const chain = m_toolkit.GetOrderedIntersectionGeoms(m_wide, m_wallJunction);
  ASSERT_EQ(chain.size(), 2u);
  KyGePoint3d const change(10.1, 5 + 0.1 * std::sqrt(3), 0.2);
  EXPECT_TRUE(HasEnd(chain[0], {10.1, 5.2, 0.3}) && HasEnd(chain[0], change));
  EXPECT_TRUE(HasEnd(chain[1], change) && HasEnd(chain[1], {10, 5, 0.1}));

  EXPECT_TRUE(m_toolkit.GetOrderedIntersectionGeoms(m_wide, {KyGePoint3d(), KyGeVector3d::kXAxis}).empty());
  EXPECT_TRUE(m_toolkit.GetIntersectionGeometryBack(m_wide).empty());
  EXPECT_TRUE(m_toolkit.GetIntersectionGeometryFront(m_wideOutside).empty());
  EXPECT_EQ(m_toolkit.GetIntersectionGeometryBack(m_wideOutside).size(), 2u);
}

TEST_F(CornerChains, RailsFollowACrossingToOtherPlaces)
{
  Rail const warped =
      m_toolkit.BuildCornerLinearWarpedEdge(m_wide, m_wallJunction, {10.05, 5.2, 0.3}, {9.95, 5, 0.1});
  ASSERT_EQ(warped.size(), 2u);
  EXPECT_TRUE(HasEnd(warped[0], {10.05, 5.2, 0.3}) &&
              HasEnd(warped[0], {10.05, 5 + 0.1 * std::sqrt(3), 0.2}));
  EXPECT_TRUE(HasEnd(warped[1], {9.95, 5, 0.1}));

  // At the height of 1.5 mm the crossing of the bends has y = 50 + √1.75.
  TJxEDGE const crossing = m_toolkit.GetIntersectionGeometryFront(m_narrow).at(0);
  Rail const moved = PKxIntCornerUtil::build_rail_through_position(
      crossing, m_narrow, {10 + 0.1 * std::sqrt(0.75), 4 + 0.1 * std::sqrt(1.75), 0.15});
  ASSERT_EQ(moved.size(), 1u);
  EXPECT_TRUE(HasEnd(moved[0], {10, 4, 0.1}) && HasEnd(moved[0], {10.1, 4 + 0.1 * std::sqrt(3), 0.2}));
}

}  // namespace
}  // namespace commands
