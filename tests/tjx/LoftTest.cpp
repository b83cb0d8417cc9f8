// Lofted sheets, thickened and laid flat. At a K-factor of one half the blank has the volume of the solid.
#include "host/tjx/building/TJxThicken.h"

#include <algorithm>
#include <cmath>

#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/sheet/TJxLoftedFlange.h"
#include "tests/tjx/BentSheets.h"

namespace {

using namespace bent;
using Type = TJxLoftedFlange::EPressBrakeType;

// The arc starts on the positive x side of its centre and turns counterclockwise seen from above,
// giving an open wire of one edge. Channel starts on the same side and runs the same way round, so
// start lies over start when the two are lofted.
TJxBODY Arc(double radius, double z, double turn = kPi / 2, double x = 0)
{
  KyGeCircArc3d const arc({x, 0, z}, KyGeVector3d::kZAxis, KyGeVector3d::kXAxis, radius, 0, turn);
  TJxBODY wire;
  EXPECT_OK(tjx::build_wire(false, {arc.evalPoint(0), arc.evalPoint(turn)}, {&arc}, wire));
  return wire;
}

// The wire handed in is itself moved, in spite of the const, and the same handle comes back. The
// pivot is at height 15, so sections to be tilted are drawn at z = 15. About the x axis a half
// circle keeps its two ends where they were; about the y axis one end rises and the other sinks.
TJxBODY Tilted(TJxBODY const& wire, double angle, KyGeVector3d const& axis = KyGeVector3d::kXAxis)
{
  EXPECT_OK(tjx::transform_body(wire, KyGeMatrix3d::rotation(angle, axis, {0, 0, 15})));
  return wire;
}

// Three sides of a square, open towards negative y, with its ends on y = 0 like those of a half
// circle.
TJxBODY Channel(double half, double z)
{
  return Polyline({{half, 0, z}, {half, half, z}, {-half, half, z}, {-half, 0, z}});
}

// Two level runs joined by a riser. With a slant the riser leans, so it is no longer parallel to
// that of an upright Zed and the two bends turn by less than a right angle.
TJxBODY Zed(double height, double z, double slant = 0)
{
  return Polyline({{0, 0, z}, {4, 0, z}, {4 + slant, height, z}, {9, height, z}});
}

struct Loft {
  TJxBODY first, second;
  double facetAngle = 0;  // 0: die formed
  double radius = 0.3;

  // A refused forming method skips compute, so the sheet stays as it was handed in. The reason is
  // read after success and failure alike.
  BLxResult Make(TJxBODY& sheet, std::uint32_t* reason = nullptr) const
  {
    TJxLoftedFlange loft({}, tjx::get_wire(first), tjx::get_wire(second), radius);
    BLxResult result = facetAngle > 0 ? loft.SetPressBrake(Type::FacetAngle, facetAngle) : loft.SetDieForm();
    if (result.IsOk())
      result = loft.compute(sheet);
    if (reason)
      *reason = loft.GetReason();
    return result;
  }
  // The sheet becomes the middle of the solid, with half the thickness on either side. The volume
  // checks rest on this: what the outer half of a bend gains, the inner half loses.
  TJxBODY Solid() const
  {
    TJxBODY sheet;
    EXPECT_OK(Make(sheet));
    EXPECT_TRUE(IsSound(sheet));
    EXPECT_OK(TJxThicken(true, true).compute(kThickness, sheet));
    EXPECT_TRUE(IsSound(sheet));
    return sheet;
  }
};

// From the first face, which is a skin.
BLxResult Flatten(TJxBODY const& body, TJxUnfold& unfold, double kFactor = 0.5)
{
  // The face and its edge stay as the fixed reference for the blank. Unfolding works on the body
  // handed in, so after a success the caller's handle holds the flat blank and no longer the bent
  // solid.
  TJxFACE const face = tjx::get_all_faces(body).at(0);
  TJxEDGE const edge = tjx::get_all_edges(face).at(0);
  unfold.set_flatpattern_compute();
  unfold.set_body(body);
  unfold.set_thickness(kThickness);
  unfold.set_alignment(face, tjx::edge_mid_position(edge), tjx::edge_mid_direction(edge));
  unfold.set_default_deformation_method(std::make_shared<ConstantKFactor>(kFactor));
  return unfold.compute();
}

// A front face that is still curved fails the test here, as its area would say nothing about the
// blank.
double FrontArea(TJxUnfold const& unfold)
{
  std::vector<TJxFACE> faces;
  unfold.get_front_faces(faces);
  double area = 0;
  for (TJxFACE const& face : faces) {
    EXPECT_TRUE(tjx::is_PlanarFace(face));
    area += tjx::get_area(face);
  }
  return area;
}

using LoftTest = KernelTest;

TEST_F(LoftTest, OpenSheetsLieFlatWithTheirAreaWhicheverWayTheyAreFormed)
{
  struct Case {
    char const* name;
    Loft loft;
    bool dieCanForm = true;
  };
  // The sections of "against each other" run in opposite directions, and those of "oblique
  // cylinder" have the second below the first; neither may twist the sheet. Cases that end in
  // false are made with facets alone.
  std::vector<Case> const cases{
      {"cylinder", {Arc(2, 0), Arc(2, 3)}},
      {"cone", {Arc(4, 0, 1.9 * kPi), Arc(2, 3, 1.9 * kPi)}},
      {"oblique cone", {Arc(4, 0, 1.5 * kPi), Arc(2, 5, 1.5 * kPi, 3)}},
      {"oblique cylinder", {Arc(2, 0, kPi), Arc(2, -5, kPi, 3)}},
      {"square to round", {Channel(10, 0), Arc(8, 15, kPi)}},
      {"round to square", {Arc(8, 15, kPi), Channel(10, 0)}},
      {"hopper", {Channel(10, 0), Channel(4, 8)}},
      {"zed", {Zed(3, 0), Zed(5, 6)}},
      {"against each other", {Channel(10, 0), Polyline({{-4, 0, 8}, {-4, 4, 8}, {4, 4, 8}, {4, 0, 8}})}},
      {"square to tilted round", {Channel(10, 0), Tilted(Arc(8, 15, kPi), 0.3)}, false},
      {"tilted about the ends", {Arc(6, 0, kPi), Tilted(Arc(4, 15, kPi), 0.3, KyGeVector3d::kYAxis)}},
      {"tilted a little", {Arc(10, 0, kPi), Tilted(Arc(10, 15, kPi), 0.01, KyGeVector3d::kYAxis)}},
      {"tilted a little off the ends",
       {Arc(10, 0, 2), Tilted(Arc(10, 15, 2), 0.02, KyGeVector3d::kYAxis)},
       false},
      {"line to arc", {Polyline({{9, 2, 0}, {-9, 2, 0}}), Arc(8, 15, kPi)}, false},
      {"skew lines", {Polyline({{0, 0, 0}, {9, 0, 0}}), Polyline({{0, 0, 5}, {8, 3, 5}})}, false},
  };
  // The case is taken by value because the facet angle is set on it. Zero stands for die forming,
  // and a sixth of pi for facets of at most 30 degrees.
  for (auto [name, loft, dieCanForm] : cases)
    for (double const facetAngle : {0.0, kPi / 6}) {
      if (facetAngle == 0 && !dieCanForm)
        continue;
      SCOPED_TRACE(testing::Message() << name << " " << facetAngle);
      loft.facetAngle = facetAngle;
      TJxBODY sheet;
      EXPECT_OK(loft.Make(sheet));
      // Without a sheet there is nothing to measure, but the remaining cases still run.
      if (!sheet)
        continue;
      double area = 0;
      for (TJxFACE const& face : tjx::get_all_faces(sheet))
        area += tjx::get_area(face);

      TJxBODY const body = loft.Solid();
      // For the cylinder the area is 2 * pi/2 * 3 = 3 pi. The solid is a quarter ring between 2 -
      // t/2 and 2 + t/2, thus pi/4 * 4t * 3 = 3 pi t, the same as area times thickness.
      EXPECT_NEAR(tjx::get_volume(body), area * kThickness, 1e-6);
      TJxUnfold unfold;
      EXPECT_OK(Flatten(body, unfold));
      // From here on the body is the blank. With the neutral layer in the middle, its front has
      // the area of the sheet before thickening.
      EXPECT_TRUE(IsSound(body));
      EXPECT_NEAR(FrontArea(unfold), area, 1e-6);
      EXPECT_NEAR(tjx::get_volume(body), area * kThickness, 1e-6);
    }
}

TEST_F(LoftTest, ClosedSheetsFaceOutwardsAndAreRings)
{
  auto const circle = [](double radius, double z, double up = 1) {
    return Circle({0, 0, z}, {0, 0, up}, radius);
  };
  auto const ell = [](double size, double z) {
    return Polygon({{-4, -4, z}, {size, -4, z}, {size, 1, z}, {1, 1, z}, {1, size, z}, {-4, size, z}});
  };
  // Some circles have their axis turned down, and some second sections lie below the first, so the
  // outward side cannot simply be read off the direction or order of the sections.
  std::vector<Loft> const lofts{
      {circle(3, 0), circle(3, 5, -1)},
      {circle(5, 0, -1), circle(3, 5)},
      {Rectangle(-10, -10, 10, 10), circle(8, -15)},
      {circle(8, 15), Rectangle(-10, -6, 10, 6)},
      {circle(6, 0), Tilted(circle(4, 15), 0.4)},
      {Rectangle(-5, -5, 5, 5), Polygon({{6, 0, 9}, {0, -6, 9}, {-6, 0, 9}, {0, 6, 9}})},
      {ell(8, 0), ell(6, 5)}};
  for (Loft loft : lofts)
    for (double const facetAngle : {0.0, kPi / 6}) {
      SCOPED_TRACE(testing::Message() << tjx::get_all_edges(loft.first).size() << " " << facetAngle);
      loft.facetAngle = facetAngle;
      TJxBODY outside, inside;
      ASSERT_OK(loft.Make(outside));
      // Thickening changes its sheet, so the second side needs a copy taken beforehand.
      inside = CopyOf(outside);
      EXPECT_OK(TJxThicken(false, true).compute(kThickness, outside));
      EXPECT_OK(TJxThicken(false, false).compute(kThickness, inside));
      EXPECT_TRUE(IsSound(outside) && IsSound(inside));
      // This tells which way the sheet faces. For the tube of radius 3 and height 5, outwards
      // gives 5 pi (6t + t²) and inwards 5 pi (6t - t²); a sheet facing inwards would swap them.
      EXPECT_GT(tjx::get_volume(outside), tjx::get_volume(inside));
      TJxUnfold unfold;
      // A ring cannot be laid flat without a cut, so the unfolding has to refuse it by name.
      EXPECT_EQ(Flatten(outside, unfold), tjx::code::kClosedRing);
    }
}

TEST_F(LoftTest, AConeLiesFlatBetweenTrueArcsAboutItsNeutralLayer)
{
  // The neutral layer lies 0.3 t inside the middle; square to the slant, which falls by 1 in 3.
  double const shift = 0.3 * kThickness * 3 / std::sqrt(10);
  TJxBODY const body = Loft{Arc(2, 0), Arc(1, 3)}.Solid();
  TJxUnfold unfold;
  ASSERT_OK(Flatten(body, unfold, 0.2));
  std::vector<double> rims;
  for (TJxEDGE const& edge : tjx::get_all_edges(body))
    if (tjx::is_CircularEdge(edge))
      rims.push_back(tjx::edge_length(edge));
  // Two rims on each of the two skins of the blank.
  ASSERT_EQ(rims.size(), 4U);
  // A quarter turn of the neutral radius keeps its length when flattened, so the shortest rim
  // comes from the section of radius 1 and the longest from that of radius 2.
  EXPECT_NEAR(std::ranges::min(rims), (1 - shift) * kPi / 2, 1e-8);
  EXPECT_NEAR(std::ranges::max(rims), (2 - shift) * kPi / 2, 1e-8);
  // The walls along the two rims are true cylinders, so the arcs have not become splines.
  EXPECT_EQ(std::ranges::count_if(tjx::get_all_faces(body), tjx::is_CylindricalFace), 2);
}

TEST_F(LoftTest, RuledBendsCarryHolesAndHaveCentreLinesBetweenTheirPlates)
{
  TJxBODY const body = Loft{Channel(10, 0), Arc(8, 15, kPi)}.Solid();
  // The drill starts on the axis and leaves along the diagonal at height 11, straight through one
  // of the two ruled bends.
  ASSERT_OK(tjx::subtract(Cylinder({0, 0, 11}, {12, 12, 0}, 0.5), body));
  double const volume = tjx::get_volume(body);
  TJxUnfold unfold;
  ASSERT_OK(Flatten(body, unfold));
  EXPECT_TRUE(IsSound(body));
  EXPECT_NEAR(tjx::get_volume(body), volume, 1e-4);

  std::vector<TJxEDGE> lines;
  unfold.get_bend_centerlines_front(lines);
  unfold.get_bend_centerlines_back(lines);
  // One line for each corner of the channel, from both sides together.
  ASSERT_EQ(lines.size(), 2U);
  // The ruling on the diagonal, by symmetry.
  double const across = std::sqrt(2) * 9.7 + 0.3 - 8;
  for (TJxEDGE const& line : lines)
    EXPECT_NEAR(tjx::edge_length(line), std::hypot(across, 15), 1e-6);
}

TEST_F(LoftTest, EachKindOfSizeGivesTheFewestEqualFacets)
{
  struct Case {
    Type type;
    double size;
    std::size_t facets;
  };
  // Three facets on the radius 2 are 1.035276 wide and 0.068148 from the arc.
  for (auto const [type, size, facets] :
       {Case{Type::FacetLength, 1.04, 3}, Case{Type::FacetLength, 1.03, 4},
        Case{Type::ChordDeviation, 0.069, 3}, Case{Type::ChordDeviation, 0.068, 4},
        Case{Type::FacetAngle, 0.5, 4}, Case{Type::FacetCount, 5, 5}, Case{Type::FacetLength, 0, 6},
        Case{Type::FacetLength, 50, 1}}) {
    TJxBODY const first = Arc(1, 0), second = Arc(2, 3);
    TJxLoftedFlange loft({}, tjx::get_wire(first), tjx::get_wire(second), 0.1);
    ASSERT_OK(loft.SetPressBrake(type, size));
    std::vector<TJxLoftedFlangeRegion> regions;
    ASSERT_OK(loft.GetRegions(regions));
    // Bends lie between neighbouring facets, so there is one fewer than facets, and none for a
    // single plate.
    EXPECT_EQ(regions.at(0).GetBends().size(), facets - 1) << type << " " << size;
  }
}

TEST_F(LoftTest, SectionsWithoutASheetSayWhy)
{
  using namespace tjx::code;
  struct Case {
    Loft loft;
    // The reason stays zero where the result code already says everything.
    std::uint32_t result, reason = 0;
  };
  // The tilted arc of radius 20 dips to 15 - 19.95 = -4.95, through the plane of the first
  // section. The riser of 0.5 is too short for two right-angled bends of radius 0.3, which take
  // 0.6 of it. Facets of 30 degrees on the radius 0.2 are 0.104 wide, while the bends at both
  // sides of the middle one need 0.161.
  std::vector<Case> const cases{
      {{Arc(2, 0), Arc(3, 0)}, kNoSurface, kSectionsInOnePlane},
      {{Arc(2, 0), Rectangle(0, 0, 1, 1, 3)}, kNoSurface, kOpenAndClosed},
      {{Arc(20, 0, kPi), Tilted(Arc(20, 15, kPi), -1.5)}, kNoSurface, kSectionMeetsOtherPlane},
      {{Zed(3, 0), Zed(3, 5, 1)}, kNoSurface, kSectionsTurnApart},
      {{Arc(2, 0), Arc(2, 3, 1)}, kNoSurface, kSectionsEndApart},
      {{Polyline({{0, 0, 0}, {2, 2, 0}, {2, 0, 0}, {0, 2, 0}}), Arc(2, 3)}, kNoSurface, kBadSection},
      {{Zed(0.5, 0), Zed(3, 5)}, kCornerTooTight},
      {{Arc(0.2, 0), Arc(2, 3), kPi / 6}, kFacetsTooNarrow},
      {{Arc(2, 0), Arc(2, 3), 1e-4}, kBadFacetSize},
  };
  for (Case const& bad : cases) {
    TJxBODY sheet;
    std::uint32_t reason = 0;
    EXPECT_EQ(bad.loft.Make(sheet, &reason), bad.result);
    EXPECT_EQ(reason, bad.reason);
    // A failure must not leave half a sheet behind.
    EXPECT_FALSE(sheet);
  }
}

TEST_F(LoftTest, ThickeningKeepsHolesAndSeamsAndRefusesWhatItCannotOffset)
{
  TJxBODY ring = Covered(Rectangle(0, 0, 4, 4));
  ASSERT_OK(tjx::subtract(Cylinder({2, 2, -1}, {0, 0, 2}, 1), ring));
  ASSERT_OK(TJxThicken(false, false).compute(0.5, ring));
  EXPECT_TRUE(IsSound(ring));
  EXPECT_NEAR(tjx::get_volume(ring), (16 - kPi) * 0.5, 1e-9);

  TJxBODY tube = Circle({}, {0, 0, 1}, 2);
  ASSERT_OK(tjx::sweep_profile_vec_to_single_sided_sheet(tube, {0, 0, 3}));
  TJxThicken inwards(false, false);
  // Going inwards by the full radius of 2 would shrink the inner skin to a line. The refusal names
  // the faces at fault and leaves the tube as it was, so the same tube can be thickened by 1
  // afterwards.
  EXPECT_EQ(inwards.compute(2, tube), tjx::code::kTooCurved);
  EXPECT_EQ(inwards.GetErrorProgenitorFaces(), tjx::get_all_faces(tube));
  ASSERT_OK(inwards.compute(1, tube));
  EXPECT_TRUE(IsSound(tube));
  // Between the radii 1 and 2 over a height of 3: pi * (4 - 1) * 3.
  EXPECT_NEAR(tjx::get_volume(tube), 9 * kPi, 1e-9);

  TJxBODY creased = Swept(Channel(2, 0), {0, 0, 1});
  // The channel's corners are sharp here, with no bend between the faces, and are refused. The
  // three faces must still be there afterwards.
  EXPECT_EQ(inwards.compute(0.1, creased), tjx::code::kNoSurface);
  EXPECT_EQ(tjx::get_all_faces(creased).size(), 3U);
}

}  // namespace
