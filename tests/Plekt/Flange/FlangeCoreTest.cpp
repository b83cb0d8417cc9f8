// The flange core by itself, with profiles and versions that no command makes yet. The sheet is 1 thick and
// the inner radius 1. Tests count in millimetres, the core in centimetres.

#include <cmath>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Util/Flange/PKxMultipleFlanges.h"
#include "Plekt/diagnoses/PKxMiteredFlangeCodes.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/features/GYxFeatureVersionUtil.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;
using Corners = std::vector<KyGePoint2d>;

constexpr double kMm = 0.1;
constexpr double kBend = BendSection();
constexpr double kHalfGap = 1 / std::numbers::sqrt2;  // of a gap of 1 at a square corner, along the edge
constexpr std::int32_t kOld = GYxFeatureVersionUtil::VorbekFeatureBehavioralVersion();

Corners const kRectangle{{0, 0}, {20, 0}, {20, 14}, {0, 14}};
Corners const kFrontAndRight{{10, 0}, {20, 7}};

// Paths in y and z, from the plane of the upper skin, for the front edge at y = 0.
Corners const kWallAtEdge{{-1, 1}, {-1, 9}};
Corners const kWallOffEdge{{-4, 1}, {-4, 9}};  // its bend begins 3 from the edge

KyGePoint3d At(double x, double y, double z)
{
  return {x * kMm, y * kMm, z * kMm};
}

double VolumeOf(TJxBODY const& body)
{
  return tjx::get_volume(body) / std::pow(kMm, 3);
}

// Flanges on a plate whose first edge runs along x at y = 0.
struct Flanges {
  Flanges(SheetMetalPart plate, Corners const& path, Corners const& onEdges) : part(std::move(plate))
  {
    settings.version = GYxFeatureVersionUtil::GetFeatureBehavioralVersion();
    settings.thickness = settings.reliefWidth = settings.clearance = kMm;
    settings.reliefDepth = 0.5 * kMm;
    settings.minimumRemnant = 2 * kMm;
    settings.defaultCorner = {.cornerReliefType = PKxReliefType::kCornerTrimToBend, .gap = kMm};
    settings.bendConnectionState = part.New<PKxBendConnectionState>(
        nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr);
    settings.bendConnectionState->SetTransition(PKxBendTransitionType::kArc, 2 * kMm);

    for (KyGePoint2d const& place : onEdges)
      layout.edges.push_back(part.EdgeAt({place.x, place.y, 1}));
    layout.coedge = tjx::find_coedge(layout.edges.front(), part.FaceAt({onEdges.front().x, 1, 1}));
    layout.extent = {.startPoint = tjx::coedge_start_position(layout.coedge),
                     .endPoint = tjx::coedge_end_position(layout.coedge)};
    Draw(path);
  }

  Flanges(Corners const& outline, Corners const& path, Corners const& onEdges = {{10, 0}})
      : Flanges(PlateOf(outline), path, onEdges)
  {
  }

  void Draw(Corners const& path)
  {
    std::vector<KyGePoint3d> points;
    for (KyGePoint2d const& corner : path)
      points.push_back(At(0, corner.x, corner.y));
    bool const setsOutOverPlate = path[1].x > path[0].x && path[1].y == path[0].y;
    layout.profileNormal = KyGeVector3d::kXAxis * (setsOutOverPlate ? 1 : -1);
    Require(tjx::build_wire(false, points, {}, layout.profile));
    Require(PKxFlangeUtil::BuildProfileWireAndSheet(layout.coedge, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis,
                                                    kMm, kMm, layout.profileNormal, 0, layout.profile, {},
                                                    !setsOutOverPlate, false, false, false, false));
  }

  void Span(double from, double to)
  {
    layout.extent = {PKxExtentTypes::kWidthExtent, At(from, 0, 1), At(to, 0, 1)};
  }

  void ExtendAligned() { settings.bendConnectionState->SetBendExtendAligned(part.New<GYxBool>(true)); }

  BLxResult Build() { return BuildMultipleFlanges(settings, layout, corners, results, acrossBend); }

  // Of the plate with all tools applied and all flanges joined, which must not run into each other.
  double Volume()
  {
    EXPECT_EQ(Build(), BLxResult());
    TJxBODY body;
    Require(tjx::copy_body(part.Body(), body));
    for (PKxMiteredFlangeBodies const& one : results) {
      EXPECT_EQ(one.reliefFailure, BLxResult());
      if (one.trimExtension)
        Require(tjx::boolean(one.trimExtension, body, one.trimCuts ? tjx::Bool_subtract : tjx::Bool_unite));
      for (TJxBODY const& tool :
           {one.startSideExtrusion, one.endSideExtrusion, one.startRelief, one.endRelief})
        Require(tool ? tjx::subtract(tool, body) : BLxResult());
    }
    double volume = VolumeOf(body);
    for (PKxMiteredFlangeBodies const& one : results) {
      volume += VolumeOf(one.flange);
      Require(tjx::unite(one.flange, body));
    }
    std::vector<TJxENTITY> faulty;
    EXPECT_TRUE(tjx::check_entity(body, faulty).IsOk() && faulty.empty());
    EXPECT_EQ(tjx::get_all_lumps(body).size(), 1U);
    EXPECT_NEAR(VolumeOf(body), volume, kExact);
    return volume;
  }

  SheetMetalPart part;
  PKxFlangeSettings settings;
  PKxFlangeLayout layout;
  PKxCornerTable corners;
  std::vector<PKxMiteredFlangeBodies> results;
  bool acrossBend = false;
};

TEST(FlangeCore, WithoutAConnectionItBuildsBareFlanges)
{
  Flanges narrow(kRectangle, {{1, 1}, {1, 9}});
  narrow.settings.bendConnectionState = nullptr;
  narrow.Span(5, 15);
  ASSERT_TRUE(narrow.Build().IsOk());
  ASSERT_EQ(narrow.results.size(), 1U);
  PKxMiteredFlangeBodies const& built = narrow.results.front();
  EXPECT_NEAR(VolumeOf(built.flange), 10 * (kBend + 7), kExact);
  EXPECT_FALSE(built.trimExtension || built.startRelief || built.endRelief);

  // Without corner relief the bends run into the mitre, where the inner skin gains sin(f) at the angle f.
  Flanges mitred(kRectangle, kWallAtEdge, kFrontAndRight);
  mitred.settings.bendConnectionState = nullptr;
  EXPECT_NEAR(mitred.Volume(), 280 + kBend * (34 + 2 * (2 / kPi - kHalfGap)) + 7 * (34 + 2 * (1 - kHalfGap)),
              kExact);
}

TEST(FlangeCore, WithoutAModelEdgeTheProfileStaysWhereItIs)
{
  Flanges loose(kRectangle, {{0, 1}, {-4, 1}, {-4, 9}});
  loose.layout.coedge = {};
  loose.layout.edges = {};
  loose.layout.direction = KyGeVector3d::kXAxis;
  loose.Span(-5, 30);
  ASSERT_TRUE(loose.Build().IsOk());
  ASSERT_EQ(loose.results.size(), 1U);

  TJxBODY const flange = loose.results.front().flange;
  EXPECT_FALSE(loose.results.front().baseBody);
  EXPECT_NEAR(VolumeOf(flange), 35 * (3 + kBend + 7), kExact);
  EXPECT_TRUE(tjx::get_entity_box(flange).minPoint.isEqualTo(At(-5, -5, 0)));
  EXPECT_TRUE(tjx::get_entity_box(flange).maxPoint.isEqualTo(At(30, 0, 9)));
}

TEST(FlangeCore, AProfileThatSetsOutOverThePlateIsOneFlangeLyingOnIt)
{
  Flanges doubled(kRectangle, {{3, 2}, {8, 2}, {8, 8}}, kFrontAndRight);
  EXPECT_NEAR(doubled.Volume(), 280 + 20 * (4 + kBend + 5), kExact);
  ASSERT_EQ(doubled.results.size(), 1U);
  EXPECT_EQ(doubled.results.front().baseBody, doubled.part.Body());
}

TEST(FlangeCore, ProfilesOfSeveralBendsAloneAndMitred)
{
  // In the mitre each stretch is longer by its mean distance from the edge, on the skin that is nearer to it.
  struct Case {
    char const* name;
    Corners path;
    double section, mitreGain;
  };
  Case const cases[] = {
      {"a lip outwards",
       {{-1, 1}, {-1, 9}, {-7, 9}},
       2 * kBend + 5 + 4,
       5 * (1 - kHalfGap) + kBend * (3 - 4 / kPi - kHalfGap) + 4 * (5 - kHalfGap)},
      {"a lip inwards",
       {{-1, 1}, {-1, 9}, {4, 9}},
       2 * kBend + 6 + 4,
       6 * (1 - kHalfGap) + kBend * (2 / kPi - kHalfGap) + 4 * (-2 - kHalfGap)},
      {"straight on first",
       {{0, 1}, {-4, 1}, {-4, 9}},
       3 + kBend + 7,
       3 * (1.5 - kHalfGap) + kBend * (3 + 2 / kPi - kHalfGap) + 7 * (4 - kHalfGap)},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    EXPECT_NEAR(Flanges(kRectangle, each.path).Volume(), 280 + 20 * each.section, kExact);

    // Only a bend and one wall can overlap: these are mitred all the same.
    for (auto const seam : {PKxCornerTypeEnum::kAutoMiter, PKxCornerTypeEnum::kFlangeOverlap}) {
      Flanges corner(kRectangle, each.path, kFrontAndRight);
      CornerInfo& own = corner.corners[{corner.layout.edges[1], corner.layout.edges[0]}];
      own = corner.settings.defaultCorner;
      own.seamType = seam;
      EXPECT_NEAR(corner.Volume(), 280 + 34 * each.section + 2 * each.mitreGain, kExact);
    }
  }
}

TEST(FlangeCore, ABendOffItsEdgeStandsOnAnExtensionOfThePlate)
{
  // The sides of these plates slant by 1 in 2: they would be 23 or 17 apart where the bend begins.
  Corners const widening{{0, 0}, {20, 0}, {13, 14}, {7, 14}};
  Corners const narrowing{{0, 0}, {20, 0}, {27, 14}, {-7, 14}};
  constexpr double kNotches = 2 * 1 * 0.5;
  struct Case {
    char const* name;
    Corners outline;
    bool aligned;
    double width;  // centred; 0: the whole edge
    double strip, bend, wall;
  };
  Case const cases[] = {
      {"square to the edge", widening, false, 0, 60, 20, 140},
      {"in line with the sides", widening, true, 0, 64.5, 23, 161},
      {"in line, narrowing", narrowing, true, 0, 55.5, 17, 119},
      {"narrow, on a tongue", widening, false, 10, 30, 10, 70},
      {"narrow, between reliefs", widening, true, 10, 64.5 - kNotches, 10, 70},
      {"overhanging", widening, false, 30, 60, 20, 210 - kNotches},
      {"overhanging, in line", widening, true, 30, 64.5, 23, 210 - kNotches},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    Flanges flange(each.outline, kWallOffEdge);
    if (each.aligned)
      flange.ExtendAligned();
    if (each.width > 0)
      flange.Span(10 - each.width / 2, 10 + each.width / 2);
    EXPECT_NEAR(flange.Volume() - flange.part.Volume(), each.strip + each.bend * kBend + each.wall, kExact);
  }

  // Two extensions meet in the mitre.
  EXPECT_NEAR(Flanges(kRectangle, kWallOffEdge, kFrontAndRight).Volume(),
              23 * 17 + 40 * kBend + 7 * (40 + 2 * (1 - kHalfGap)), kExact);
}

TEST(FlangeCore, ARoundedCornerHasNoSideToExtendAlong)
{
  for (auto const& [from, to] : {std::pair(5, 15), std::pair(5, 30)}) {
    SheetMetalPart part({.thickness = 1});
    Sketch outline = AddSketch(part);
    outline.AddOutline({{{0, 0}}, {{20, 0}, KyGePoint2d{20, 7}}, {{20, 14}}, {{0, 14}}});
    AddFace(part, outline);

    Flanges flange(std::move(part), kWallOffEdge, {{10, 0}});
    flange.ExtendAligned();
    flange.Span(from, to);
    double const reach = std::min(to, 20);
    double const notches = to > 20 ? 1 : 0.5;
    EXPECT_NEAR(flange.Volume() - flange.part.Volume(),
                3 * reach + (reach - from) * kBend + 7 * (to - from) - notches, kExact);
  }
}

TEST(FlangeCore, PassesOverCurvedEdges)
{
  SheetMetalPart part = PlateOf(kRectangle);
  SketchOf(part, L"Face1").AddCircle({10, 7}, 2);
  part.Update();
  Flanges flanges(std::move(part), kWallAtEdge, {{10, 0}, {12, 7}, {10, 14}});
  EXPECT_NEAR(flanges.Volume(), 280 - 4 * kPi + 40 * (kBend + 7), kExact);

  flanges.results.clear();
  flanges.layout.edges = {flanges.layout.edges[1]};
  EXPECT_TRUE(flanges.Build().IsOk());
  EXPECT_TRUE(flanges.results.empty());
}

TEST(FlangeCore, AFailureHandsBackNothing)
{
  Flanges pastThePlate(kRectangle, {{30, 1}, {30, 9}});
  EXPECT_EQ(pastThePlate.Build(), PKxCode::kBendMissesFace);

  // The first flange can be built; the second edge runs through the thickness.
  Flanges second(kRectangle, kWallAtEdge);
  second.layout.edges.push_back(second.part.EdgeAt({20, 14, 0.5}));
  EXPECT_FALSE(second.Build().IsOk());
  EXPECT_TRUE(second.results.empty());

  Flanges tooThick(PlateOf(kRectangle), {{-1, 1}, {-1, 9}, {-7, 9}}, {{10, 0}});
  tooThick.layout.coedge = {};
  tooThick.layout.direction = KyGeVector3d::kXAxis;
  tooThick.settings.thickness = 2 * kMm;
  EXPECT_EQ(tooThick.Build(), PKxCode::kProfileNotRounded);
}

// ---- Flanges of older documents

TEST(OldFlanges, OnlyNeighboursInOneLoopMeet)
{
  for (std::int32_t const version : {35, 36}) {
    Flanges apart({{0, 0}, {18, 0}, {20, 2}, {20, 14}, {0, 14}}, {{-2, 1}, {5, 8}}, kFrontAndRight);
    apart.settings.version = version;
    ASSERT_TRUE(apart.Build().IsOk());
    EXPECT_EQ(tjx::is_body_intersecting_body(apart.results.at(0).flange, apart.results.at(1).flange),
              version == 35);
  }
}

TEST(OldFlanges, EndSquareInAnInnerCorner)
{
  // Their extents keep the relief width from the corner; a mitre takes the inner skins half a gap from it.
  for (std::int32_t const version : {kOld, kOld + 1}) {
    Flanges inner({{0, 0}, {20, 0}, {20, -10}, {30, -10}, {30, 14}, {0, 14}}, kWallAtEdge,
                  {{10, 0}, {20, -5}});
    inner.settings.version = version;
    ASSERT_TRUE(inner.Build().IsOk());
    TJxFACE const wall =
        tjx::find_face_at_point(inner.results.at(0).flange, At(10, -1, 5), tjx::get_resfit());
    EXPECT_NEAR(tjx::get_entity_box(wall).maxPoint.x / kMm, version == kOld ? 19 : 18 - kHalfGap, kExact);
  }
}

TEST(OldFlanges, LeaveTheirEdgeUnmarked)
{
  for (std::int32_t const version : {kOld, kOld + 1}) {
    Flanges flange(kRectangle, kWallAtEdge);
    flange.settings.version = version;
    ASSERT_TRUE(flange.Build().IsOk());
    EXPECT_EQ(bool(tjx::get_attrib(flange.layout.edges.front(), tjx::get_ATTRIB_TJX_TrimEdge_TYPE())),
              version > kOld);
  }
}

TEST(OldFlanges, MeetAcrossABendOnlyOnOneSideFace)
{
  // A flange's bend has a side face of its own, so these two edges don't lie on one.
  for (std::int32_t const version : {35, 40, 41}) {
    SheetMetalPart part = PlateOf(kRectangle);
    AddFlange(part, {.edges = {part.EdgeAt({0, 7, 1})}, .distance = 8});
    Flanges across(std::move(part), {{-1, 1}, {-1, 4}}, {{10, 0}});
    across.layout.edges.push_back(across.part.EdgeAt({-1, 0, 6}));
    across.settings.version = version;
    ASSERT_TRUE(across.Build().IsOk());
    EXPECT_EQ(across.acrossBend, version == 41) << version;
  }
}

// ---- Sketched profiles

// Lines through the points (y, z) in the plane x = 5.
OzeRef<GYxLoop> Path(SheetMetalPart& part, Corners const& corners)
{
  auto const sketch =
      AddSketch(part, KyGePlane({5, 0, 0}, KyGeVector3d::kYAxis, KyGeVector3d::kZAxis)).Node();
  part.Update();
  std::vector<OzeRef<GYxPoint2>> points;
  std::vector<OzeRef<GYxCurve2>> lines;
  for (KyGePoint2d const& corner : corners) {
    points.push_back(GYxSketchUtil::AddPoint(sketch, {corner.x * kMm, corner.y * kMm}));
    if (points.size() > 1)
      lines.emplace_back(GYxSketchUtil::AddLine(sketch, points[points.size() - 2], points.back()));
  }
  return GYxSketchUtil::MakeLoop(lines);
}

TEST(SketchedProfile, IsAChainOfCurvesWithLength)
{
  SheetMetalPart part = PlateOf(kRectangle);
  EXPECT_TRUE(PKxFlangeUtil::LoopValidForFlange(Path(part, {{0, 1}, {0, 9}, {4, 9}})));
  EXPECT_FALSE(PKxFlangeUtil::LoopValidForFlange(Path(part, {{0, 1}, {0, 9}, {0, 9}})));
  EXPECT_FALSE(PKxFlangeUtil::LoopValidForFlange({}));
}

TEST(SketchedProfile, StandsOnTheEdgeThatOneOfItsEndsTouches)
{
  SheetMetalPart part = PlateOf(kRectangle);
  TJxEDGE const front = part.EdgeAt({10, 0, 1});
  TJxEDGE const back = part.EdgeAt({10, 14, 1});
  TJxEDGE const side = part.EdgeAt({20, 7, 1});
  Corners const inTheAir{{-3, 4}, {-3, 9}};
  struct Case {
    char const* name;
    Corners path;
    std::vector<TJxEDGE> picked;
    TJxEDGE related;
    bool isFallback = false;
  };
  Case const cases[] = {
      {"its start", {{0, 1}, {0, 9}}, {back, front}, front},
      {"its end", {{20, 9}, {14, 9}, {14, 1}}, {front, back}, back},
      {"any edge of the body", {{14, 0}, {14, -5}}, {}, part.EdgeAt({10, 14, 0})},
      {"the only one picked", inTheAir, {back}, back, true},
      {"none of two", inTheAir, {front, back}, {}},
      {"none that lies along the sketch", inTheAir, {side}, {}},
  };
  for (Case const& each : cases) {
    SCOPED_TRACE(each.name);
    TJxEDGE related;
    bool isFallback = !each.isFallback;
    PKxFlangeUtil::FindFlangeRelatedEdge(each.picked, Path(part, each.path), related, isFallback,
                                         part.Body());
    EXPECT_EQ(related, each.related);
    EXPECT_EQ(isFallback, each.isFallback);
  }
}

}  // namespace
