// What of a contour roll no command reaches: previews, projected paths, and unrolling by arcs.

#include "Plekt/Util/Contour/PKxContourRollUtil.h"

#include <gmock/gmock.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Contour/PKxContourRollProfile.h"
#include "Plekt/diagnoses/PKxContourCodes.h"
#include "commands/FeatureParts.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/sketches/GYxSketchUtil3d.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/wd/WDxNameUtil.h"
#include "tests/Plekt/Contour/Contours.h"

namespace {

using namespace commands;
using namespace contours;
using namespace sheets;

Points const kAngle{{5, 0}, {8, 0}, {8, 2}};

PKxRollMotion QuarterAboutY(Side::Value direction)
{
  return {.profileNormal = KyGeVector3d::kZAxis,
          .axis = {KyGePoint3d(), KyGeVector3d::kYAxis},
          .angle = kPi / 2,
          .direction = direction,
          .radius = 7,
          .neutralPoint = {7, 0, 0},
          .rollVector = -KyGeVector3d::kXAxis};
}

TEST(ContourRollPreview, IsTheRollWithoutNamesOrMarks)
{
  SheetMetalPart part = EmptyPart(0.1, 0.1);
  PKxRollPath path{4,      AddSketch(part).AddPolyline({{50, 0}, {80, 0}, {80, 20}})->GetLoops().front(),
                   0.1,    0.2,
                   kRight, KyGeVector3d::kZAxis};
  TJxBODY preview;
  ASSERT_EQ(PKxContourRollUtil::CreateContourRollForPreview(path, QuarterAboutY(Side::kReversed), preview),
            BLxResult());
  EXPECT_NEAR(tjx::get_volume(preview), 5.582042, kExact);
  EXPECT_NEAR(tjx::get_entity_box(preview).minPoint.z, -8.1, kExact);
  for (TJxENTITY const& entity : tjx::get_all_entities(preview))
    EXPECT_FALSE(WDxNameUtil::FindNameTagAttrib(entity) || tjx::has_contour_roll_data(entity));

  BLxResultMessageParent messages;
  path.bendRadius = 5;
  EXPECT_TRUE(
      PKxContourRollUtil::CreateContourRollForPreview(path, QuarterAboutY(Side::kAlong), preview).IsError());
  EXPECT_FALSE(messages.HasPendingMessages());
}

TEST(ContourRollPreview, TheNeutralSurfaceLiesWhereTheRollDoes)
{
  for (auto const& [direction, lowest] :
       {std::pair(Side::kAlong, 0.0), {Side::kReversed, -7.0}, {Side::kSymmetric, -7 * std::sqrt(0.5)}}) {
    TJxBODY preview;
    ASSERT_EQ(PKxContourRollUtil::CreateNeutralSurfacePreview(KyGeLineSeg3d({7, 0, 0}, KyGePoint3d{7, 2, 0}),
                                                              QuarterAboutY(direction), preview),
              BLxResult());
    EXPECT_NEAR(tjx::get_area(preview), 7 * kPi, kExact);
    EXPECT_NEAR(tjx::get_entity_box(preview).minPoint.z, lowest, kExact);
  }
  TJxBODY none;
  EXPECT_EQ(PKxContourRollUtil::CreateNeutralSurfacePreview(KyGeLine3d(), QuarterAboutY(Side::kAlong), none),
            BLxResult());
  EXPECT_FALSE(none);
}

// The plate's end y = 0 has the sketch's normal, and the plate lies below the projected edge.
TEST(ContourRollProfile, APathAlongAProjectedEdgeTakesTheSideOfItsFace)
{
  struct Case {
    Points path;
    std::int32_t birthday;
    double top;
  };
  for (auto const& [points, birthday, top] :
       {Case{{{0, 0.1}, {5, 0.1}}, 4, 0.1}, Case{{{5, 0.1}, {0, 0.1}}, 4, 0.1},
        Case{{{5, 0.1}, {0, 0.1}}, 3, 0.2}}) {
    SheetMetalPart part = SmallPlate();
    Sketch sketch = Upright(part);
    auto const path = sketch.AddPolyline(points);
    OzeNew<GYxProjectedEdgeAttribute>(
        path, path->GetLoops().front()->GetTraversals().front()->GetCurve().GetGeometry(),
        NewEdgeId(part, part.EdgeAt({2, 0, 0.1}))->GetEdge());
    auto const section = part.New<GYxWire3d>();
    auto const profile =
        part.New<PKxContourRollProfile>(path, part.Parameter(L"Thickness"), nullptr,
                                        part.New<PKxOffsetDirectionType>(kRight), section, birthday);
    profile->SetBodySet(NewBodySet(part, part.Part()->GetStoredSolidBody()));
    part.Update();
    EXPECT_NEAR(10 * tjx::get_entity_box(section->GetModelerBody()).maxPoint.z, top, kExact);
  }
}

TEST(ContourRollProfile, OnlyOneLineCanBeAPlainBend)
{
  SheetMetalPart part = EmptyPart(0.1, 0.1);
  Sketch sketch = AddSketch(part);
  AddContourRoll(part, {.path = sketch.AddPolyline(kAngle), .axis = sketch.AddLine({0, 0}, {0, 1})})
      .Feature()
      ->GetState<PKxContourRollType>(PKxContourRoll::kType)
      ->EditValue(PKxContourRollType::kSingleSegment);
  part.Update();
  EXPECT_TRUE(Complains(part, PKxCode::kNotASingleLine));
}

TEST(ContourRollBlank, IsTheSameWhenItIsUnrolledByItsArc)
{
  std::filesystem::path const file = std::filesystem::path(BLxUtil::GetTempDirEnvVar()) / "arcs.ini";
  std::ofstream(file) << "[System/Preferences/SheetMetal]\nUseArcUnrollAPI = 1\n";
  setenv("PLEKT_PREFERENCES", file.c_str(), 1);
  SheetMetalPart part = EmptyPart(0.1, 0.2);
  Sketch sketch = AddSketch(part);
  AddContourRoll(part,
                 {.path = sketch.AddPolyline(kAngle), .axis = sketch.AddLine({0, 0}, {0, 1}), .angle = 270});
  AddContourRoll(part, {.path = sketch.AddPolyline(kAngle),
                        .axis = sketch.AddLine({16, 0}, {16, 1}),
                        .direction = Side::kReversed,
                        .neutral = OfLength{5}});
  EXPECT_TRUE(HasBlank(part, 3 * 11.1804104 + 5, 4.983274));
  EXPECT_EQ(BlankOf(part).rollCentreLines.size(), 2u);
  unsetenv("PLEKT_PREFERENCES");
}

}  // namespace
