// A contour flange of an old document is extruded with sharp corners, and its bend rounds them. In
// millimetres.

#include <gmock/gmock.h>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "commands/ContourFlange.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "tests/Plekt/Fixtures/LoosePlates.h"

namespace {

using namespace commands;
using namespace loose;
using sheets::EmptyPart, sheets::IsSound, sheets::kExact, sheets::kPi;

// The path is drawn in the plane of x and z; the flange reaches from y = 0 to 10.
ContourFlange AddOldContourFlange(SheetMetalPart& part, std::vector<KyGePoint2d> const& corners,
                                  ContourFlangeOptions options, std::int32_t birthday,
                                  std::int32_t profileBirthday = 0)
{
  options.path =
      AddSketch(part, KyGePlane({0, 10, 0}, KyGeVector3d::kXAxis, KyGeVector3d::kZAxis)).AddPolyline(corners);
  if (options.edges.empty())
    options.distance = 10;
  ContourFlange const flange = AddContourFlange(part, options);
  OzeRef<GYxFeature> const plate = flange.Feature()->GetPlate(), bend = flange.Feature()->GetBend();
  auto const former = plate->GetState<PKxBendConnectionState>(PKxPlate::kConnection);
  auto const state = part.New<PKxCFlangeConnectionState>(
      former->GetThickness(), former->GetRadius(), former->GetReliefWidth(), former->GetMinTol(),
      part.New<PKxBendType>(), part.New<PKxBendType>(), part.New<GYxVector3>(), part.New<GYxBool>(false),
      part.New<GYxBool>(false), part.New<GYxVector3>());
  part.New<PKxBendConnectionConstraint>(state->GetThickness(), state->GetRadius(), state->GetReliefWidth(),
                                        state->GetMinTol(), state, birthday);
  auto const trimmed = part.New<GYxEdgeSet>();
  plate->SetState(PKxPlate::kConnection, state);
  plate->SetState(PKxPlate::kTrimmedEdges, trimmed);
  bend->SetState(PKxBend::kConnection, state);
  bend->SetState(PKxBend::kEdges, trimmed);
  flange.Feature()->GetFlangeProfile()->SetBirthday(profileBirthday);
  part.Set(flange.Radius(), 0.35);
  part.Set(flange.Radius(), 0.3);
  return flange;
}

TEST(OldContourFlange, HasItsCornersRounded)
{
  struct Case {
    char const* name;
    std::vector<KyGePoint2d> path;
    PKxOffsetDirectionType::Value side;
    double volume;
  };
  using enum PKxOffsetDirectionType::Value;
  Case const cases[] = {
      {"along the outside", {{0, 0}, {5, 0}, {5, 3}}, kReversed, 15.256637},
      {"along the inside", {{0, 0.2}, {4.8, 0.2}, {4.8, 3}}, kAlong, 15.256637},
      {"a step", {{0, 0}, {5, 0}, {5, 3}, {9, 3}}, kAlong, 2 * (10.4 + 0.4 * kPi)},
      // The bends stop short of a right angle, and a straight piece of 0.2 lies between them.
      {"a step too low",
       {{0, 0}, {5, 0}, {5, 0.6}, {9, 0.6}},
       kAlong,
       2 * (8.2 + 0.2 + 0.8 * (std::atan2(-0.2, 0.8) + std::asin(0.8 / std::sqrt(0.68))))},
  };
  for (Case const& each : cases) {
    for (std::int32_t const birthday : {3, PKxBendConnectionConstraint::kCurrentBirthday}) {
      SCOPED_TRACE(testing::Message() << each.name << ", born " << birthday);
      SheetMetalPart part = EmptyPart(0.2, 0.3);
      AddOldContourFlange(part, each.path, {.side = each.side}, birthday);
      EXPECT_TRUE(IsSound(part));
      EXPECT_NEAR(part.Volume(), each.volume, kExact);
    }
  }
}

TEST(OldContourFlange, OfTheFirstLayoutFindsItsCornersOnThePlate)
{
  SheetMetalPart made = EmptyPart(0.2, 0.3);
  AddOldContourFlange(made, {{0, 0}, {5, 0}, {5, 3}, {9, 3}}, {}, 0);
  SheetMetalPart part = sheets::SavedAndLoaded(made, {{L"PKxCFlangeConnectionState", 0}});
  ContourFlange const flange(part.Entry(L"Contour Flange1"));
  ASSERT_TRUE(
      flange.Feature()->GetPlate()->GetState<PKxCFlangeConnectionState>(PKxPlate::kConnection)->IsLegacy());
  part.Set(flange.Radius(), 0.5);
  EXPECT_TRUE(IsSound(part));
  EXPECT_NEAR(part.Volume(), 2 * (9.6 + 0.6 * kPi), kExact);
}

TEST(OldContourFlange, ItsFirstProfileRecordsKeepTheSideOfTheSheet)
{
  SheetMetalPart made = EmptyPart(0.2, 0.3);
  AddOldContourFlange(made, {{0, 0.2}, {4.8, 0.2}, {4.8, 3}}, {}, 3);
  for (std::uint16_t const version : {0, 1}) {
    SCOPED_TRACE(version);
    SheetMetalPart part = sheets::SavedAndLoaded(made, {{L"PKxContourFlangeProfile", version}});
    part.Set(L"Thickness", 0.1);
    EXPECT_TRUE(IsSound(part));
    EXPECT_NEAR(part.Volume(), 7 + 0.175 * kPi, kExact);
  }
}

TEST(OldContourFlange, IsJoinedToTheSheetByABend)
{
  // A profile born at 1 has rounded its own corners.
  for (auto const& [birthday, ofProfile] : {std::pair(3, 0), {6, 0}, {9, 1}}) {
    SCOPED_TRACE(birthday);
    SheetMetalPart part = EmptyPart(0.2, 0.3);
    Add(part, kFoot);
    AddOldContourFlange(part, {{5, 0.1}, {5, 3}, {9, 3}}, {.edges = {part.EdgeAt({5, 5, 0.1})}}, birthday,
                        ofProfile);
    EXPECT_TRUE(IsSound(part));
    EXPECT_NEAR(part.Volume(), 2 * (4.7 + 2.1 + 3.5 + 0.4 * kPi), kExact);
  }
}

}  // namespace
