// Small bodies for the kernel's tests, and the fixture that every such test stands on.
#pragma once

#include <gtest/gtest.h>

#include <numbers>
#include <vector>

#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

/// Keeps a test's messages to itself.
class KernelTest : public testing::Test {
protected:
  // Messages that a test has provoked and not read are thrown away here, while m_messages still
  // exists.
  ~KernelTest() override { m_messages.AbortMessages(); }

  BLxResultMessageParent m_messages;
};

// Compares with a default-made result instead of asking IsOk(), so a result that carries some
// other code does not pass unnoticed.
#define EXPECT_OK(result) EXPECT_EQ(BLxResult(result), BLxResult())
#define ASSERT_OK(result) ASSERT_EQ(BLxResult(result), BLxResult())

namespace solids {

inline constexpr double kPi = std::numbers::pi;

inline TJxBODY Polyline(std::vector<KyGePoint3d> const& points, bool closed = false)
{
  TJxBODY wire;
  EXPECT_OK(tjx::build_wire(closed, points, {}, wire));
  return wire;
}

inline TJxBODY Polygon(std::vector<KyGePoint3d> const& corners)
{
  return Polyline(corners, true);
}

/// Counter-clockwise about z.
inline TJxBODY Rectangle(double x0, double y0, double x1, double y1, double z = 0)
{
  return Polygon({{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}});
}

inline TJxBODY Circle(KyGePoint3d const& centre, KyGeVector3d const& normal, double radius)
{
  KyGeCircArc3d const circle(centre, normal, radius);
  TJxBODY wire;
  // A single point and a single curve: the full circle starts and ends at its parameter 0, which
  // makes one closed edge.
  EXPECT_OK(tjx::build_wire(true, {circle.evalPoint(0)}, {&circle}, wire));
  return wire;
}

inline TJxBODY Covered(TJxBODY const& wire)
{
  EXPECT_OK(tjx::cover_wires(wire));
  return wire;
}

// Works in place: the returned handle and the profile passed in are the same body, so a caller
// that still needs the wire must copy it first.
inline TJxBODY Swept(TJxBODY const& profile, KyGeVector3d const& way)
{
  EXPECT_OK(tjx::sweep_profile_vec(profile, way));
  return profile;
}

inline TJxBODY Box(KyGePoint3d const& min, KyGePoint3d const& max)
{
  return Swept(Rectangle(min.x, min.y, max.x, max.y, min.z), {0, 0, max.z - min.z});
}

inline TJxBODY Cylinder(KyGePoint3d const& foot, KyGeVector3d const& way, double radius)
{
  // The unit vector only orients the circle; the length of way becomes the height.
  return Swept(Circle(foot, way.normal(), radius), way);
}

inline TJxBODY CopyOf(TJxBODY const& body)
{
  TJxBODY copy;
  EXPECT_OK(tjx::copy_body(body, copy));
  return copy;
}

/// A plate from the origin; at its far end in x a bend turns up, and a wall goes on from it.
struct BentPlate {
  double length = 10, width = 5, thickness = 0.1, radius = 0.1, angle = kPi / 2, wall = 2.9;

  // The bend's axis lies one inner radius above the upper face, at z = 0.2 with the default sizes.
  KyGePoint3d OnAxis() const { return {length, 0, thickness + radius}; }
  /// Takes what lies flat beyond the plate's end to the far end of the bend.
  KyGeMatrix3d Turn() const { return KyGeMatrix3d::rotation(angle, -KyGeVector3d::kYAxis, OnAxis()); }
  // The bend counts with the length of its middle layer. By default that is 10 + 1.5708 * 0.15 +
  // 2.9 = 13.1356, times the section 5 * 0.1, so about 6.568.
  double Volume() const { return (length + angle * (radius + thickness / 2) + wall) * width * thickness; }

  TJxBODY Plate() const { return Box({0, 0, 0}, {length, width, thickness}); }
  TJxBODY Bend() const
  {
    // The plate's end face, which is then turned about the axis and becomes the bend itself.
    TJxBODY section =
        Polygon({{length, 0, 0}, {length, width, 0}, {length, width, thickness}, {length, 0, thickness}});
    EXPECT_OK(TJxBendBody(nullptr, section, -KyGeVector3d::kYAxis, OnAxis(), angle).CreateToolBody());
    return section;
  }
  TJxBODY Wall() const
  {
    // Built flat where the plate ends, then carried to the end of the bend by the same turn that
    // made the bend.
    TJxBODY flat = Box({length, 0, 0}, {length + wall, width, thickness});
    EXPECT_OK(tjx::transform_body(flat, Turn()));
    return flat;
  }
  TJxBODY Body() const
  {
    TJxBODY body = Plate();
    // The second argument receives the union. The bend goes first, since the wall joins on to its
    // far end.
    EXPECT_OK(tjx::unite(Bend(), body));
    EXPECT_OK(tjx::unite(Wall(), body));
    return body;
  }
};

inline TJxFACE FaceAt(TJxBODY const& body, KyGePoint3d const& point)
{
  return tjx::find_face_at_point(body, point, 10 * tjx::get_resabs());
}

inline TJxEDGE EdgeAt(TJxBODY const& body, KyGePoint3d const& point)
{
  return tjx::find_edge_at_point(body, point, 10 * tjx::get_resabs());
}

inline bool IsSound(TJxBODY const& body)
{
  std::vector<TJxENTITY> faulty;
  // Both are needed: the check must have run, and it must have listed nothing.
  return tjx::check_entity(body, faulty).IsOk() && faulty.empty();
}

/// The entity's tracking number; 0 when it has none.
inline std::int32_t NumberOn(TJxENTITY const& entity)
{
  // The outcome of the lookup is ignored, so this zero is what an entity without a number returns.
  std::int32_t number = 0;
  tjx::get_trackface_attrib_data(entity, number);
  return number;
}

}  // namespace solids
