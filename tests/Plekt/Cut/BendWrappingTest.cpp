// The ways between the flat and a bend that others may use. In centimetres: the bend of the L has its axis at
// x = 5, z = 0.2, and the radii 0.1 and 0.2.

#include "Plekt/Util/Cut/PKxCutRegions.h"

#include <cmath>

#include "Plekt/Util/Cut/PKxCutXBendUtil.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Cut/CutParts.h"

namespace {

using namespace commands;
using namespace sheets;

KyGePoint3d OnBend(double radius, double turn, double y)
{
  return {5 + radius * std::sin(turn), y, 0.2 - radius * std::cos(turn)};
}

TJxFACE SkinOf(SheetMetalPart const& part, double radius)
{
  return tjx::find_face_at_point(part.Body(), OnBend(radius, 1, 5), 1e-6);
}

TEST(BendWrapping, AFlatCurveLiesAtTheSameTurnOnBothSkins)
{
  constexpr double kNeutralRadius = 0.144;
  SheetMetalPart const part = TheL();
  for (auto const& [near, far] : {std::pair(0.1, 0.2), std::pair(0.2, 0.1)}) {
    // The plane's normal is that of the skin, and its second axis runs into the bend.
    KyGeVector3d const along(0, near < far ? -1 : 1, 0);
    KyGePoint3d const origin = OnBend(near, 0, 5);
    KyGeNurbCurve2d const flat(1, {0, 0, 1, 1}, {{0, 0}, {2, 1.2 * kNeutralRadius}});

    KyGeNurbCurve2d onNear, onFar;
    KyGePoint3d middle;
    KyGeVector3d direction = along;
    ASSERT_EQ(PKxCutXBendUtil::MapProfileOntoBendFaces(
                  SkinOf(part, near), SkinOf(part, far), {origin, origin + along}, 0.1, kNeutralRadius, flat,
                  KyGePlane(origin, along, KyGeVector3d::kXAxis), onNear, onFar, middle, direction),
              BLxResult());
    EXPECT_TRUE(middle.isEqualTo(OnBend(near, 0.6, 5 + along.y)));
    EXPECT_TRUE(direction.isEqualTo(along));
    EXPECT_TRUE(tjx::eval_surface(tjx::get_geometry(SkinOf(part, far)), onFar.evalPoint(1))
                    .isEqualTo(OnBend(far, 1.2, 5 + 2 * along.y)));
  }
}

TEST(BendWrapping, ABendIsPartedFromItsPlatesAndIsAQuarterOfItsRing)
{
  SheetMetalPart const part = TheL();
  TJxBODY bend, ring;
  ASSERT_EQ(isolate_face_region(PKxSheetPatch({SkinOf(part, 0.1)}), 0.1, bend), BLxResult());
  ASSERT_EQ(sweep_ring_around_axis({5, 0, 0.2}, KyGeVector3d::kYAxis, 0.1, 0.2, 10, ring), BLxResult());
  EXPECT_NEAR(tjx::get_volume(bend), BendSection() / 10, 1e-9);
  EXPECT_NEAR(tjx::get_volume(ring), 4 * BendSection() / 10, 1e-9);
}

}  // namespace
