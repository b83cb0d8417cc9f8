/*
 * Checks that a name made for a face, edge or vertex of one body finds the same part in another
 * body built with other dimensions, saved, copied, cut or united. BentPlate builds the main model
 * and can also tell its corners by position alone, so the judgement doesn't lean on the names
 * under test. ExpectAllFoundAgain takes names from one body through storage into an index of the
 * other and compares the corners. The later tests use plain boxes for split, merged and vanished
 * parts and for the stored form of a name.
 */
#include "host/oze/OzeFields.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxMatchingManager.h"
#include "host/wd/WDxNameIndex.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrBend.h"
#include "tests/wd/NamedSolids.h"

#include <gmock/gmock.h>

#include <numbers>

using solids::EdgeAt;
using solids::FaceAt;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {

enum Features : std::uint32_t { kPlate = 5, kBend, kWall, kGroove, kHoles, kOther };

//                          | wall
//    o        groove       |
//    o  ======__=========_/ bend
//    o holes
struct BentPlate {
  // Tests set these by designated initialisers, which must follow the order of the fields, so
  // moving a field breaks them.
  double length = 10, width = 5, thickness = 0.1, radius = 0.1, height = 3;
  double grooveAt = 4, grooveWidth = 0.5, holesAt = 1, holeRadius = 0.2;
  std::uint32_t holes = 3;

  double Outer() const { return radius + thickness; }
  // The holes are spread evenly over the width: three of them in 5 lie at 1.25, 2.5 and 3.75.
  // Another number of holes therefore moves all of them.
  KyGePoint3d HoleFoot(std::uint32_t i) const { return {holesAt, width * (i + 1) / (holes + 1), -1}; }

  // Sweeps the plate's end section a quarter turn about an axis along -y at height Outer(). The
  // section's top is then radius away from the axis, and the sweep ends at z = Outer(), where the
  // wall begins.
  TJxBODY Bend() const
  {
    TJxBODY section = TaggedPolygon(
        {{length, 0, 0}, {length, width, 0}, {length, width, thickness}, {length, 0, thickness}}, kBend);
    WDxTagMgrBend names(WDxScope::kBendBody, Feature(kBend), {}, {});
    EXPECT_TRUE(TJxBendBody(&names, section, {0, -1, 0}, {length, 0, Outer()}, std::numbers::pi / 2)
                    .CreateToolBody()
                    .IsOk());
    return section;
  }

  // Cuts down to half the thickness and beyond both sides, so the top face is parted in two while
  // the bottom stays whole.
  TJxBODY Groove(double at, std::uint32_t feature) const
  {
    return NamedBox({at, -1, thickness / 2}, {at + grooveWidth, width + 1, 1}, feature);
  }

  TJxBODY Build() const
  {
    TJxBODY body = NamedBox({0, 0, 0}, {length, width, thickness}, kPlate);
    EXPECT_TRUE(tjx::unite(Bend(), body).IsOk());
    EXPECT_TRUE(
        tjx::unite(
            NamedBox({length + radius, 0, Outer()}, {length + Outer(), width, Outer() + height}, kWall), body)
            .IsOk());
    EXPECT_TRUE(tjx::subtract(Groove(grooveAt, kGroove), body).IsOk());
    // A hole's tag carries its number from 1 on, so the first three keep their tags when there are
    // five.
    for (std::uint32_t i = 0; i < holes; ++i)
      EXPECT_TRUE(tjx::subtract(NamedCylinder(HoleFoot(i), holeRadius, 2, kHoles, i + 1), body).IsOk());
    return body;
  }

  // Which of the model's corners this is, whatever the dimensions: the judge that knows nothing of names.
  std::string Corner(KyGePoint3d const& point) const
  {
    // Gives the position of the value in the list, or the size of the list if nothing is within
    // 1e-6.
    auto const level = [](double value, std::vector<double> const& levels) {
      auto const found = std::ranges::find_if(levels, [&](double at) { return std::abs(at - value) < 1e-6; });
      return std::to_string(found - levels.begin());
    };
    std::string const z = level(point.z, {0, thickness / 2, thickness, Outer(), Outer() + height});
    for (std::uint32_t i = 0; i < holes; ++i)
      if (std::hypot(point.x - holesAt, point.y - HoleFoot(i).y) < holeRadius * 1.01)
        return "hole" + std::to_string(i) + z;
    // With the default dimensions (10, 5, 0.1) gives "312": fourth level in x, second in y, third
    // in z. The holes are asked first, and the upper rim of the first one gives "hole02".
    return level(point.x, {0, grooveAt, grooveAt + grooveWidth, length, length + radius, length + Outer()}) +
           level(point.y, {0, width}) + z;
  }

  // Of a plane face without its holes, whose number changes.
  std::set<std::string> Corners(TJxENTITY const& entity) const
  {
    std::set<std::string> corners;
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(entity))
      corners.insert(Corner(tjx::get_position(vertex)));
    if (tjx::is_PlanarFace(entity))
      std::erase_if(corners, [](std::string const& corner) { return corner.starts_with("hole"); });
    return corners;
  }
};

std::vector<TJxENTITY> Namables(TJxBODY const& body)
{
  // Converting an entity to a kind it doesn't have gives a null handle, so just faces, edges and
  // vertices remain.
  std::vector<TJxENTITY> entities = tjx::get_all_entities(body);
  std::erase_if(entities, [](TJxENTITY const& entity) {
    return !TJxFACE(entity) && !TJxEDGE(entity) && !TJxVERTEX(entity);
  });
  return entities;
}

// Reads back from the bytes alone, so nothing that the value held outside its stored form can
// help.
template <class Value>
Value SavedAndLoaded(Value const& value)
{
  OzeStream out;
  out.Write(value);
  OzeStream in(out.Bytes());
  Value loaded;
  in.Read(loaded);
  return loaded;
}

void ExpectAllFoundAgain(BentPlate const& before, TJxBODY const& first, BentPlate const& after,
                         TJxBODY const& second)
{
  std::vector<TJxENTITY> const entities = Namables(first);
  // The profile has twelve sides. That makes 12 + 2 faces and 3 hole walls, 12 * 3 edges and 6
  // rims, 24 corners and a vertex on each rim. The first body must therefore have three holes; the
  // second may have more.
  ASSERT_EQ(entities.size(), 17U + 42U + 30U);

  WDxNameIndex const names(first), matcher(second);
  for (TJxENTITY const& entity : entities) {
    WDxName const name = SavedAndLoaded(names.NameOf(entity));
    std::vector<TJxENTITY> const found = matcher.Match(name);
    ASSERT_EQ(found.size(), 1U) << name.Text();
    // Each body is judged with its own dimensions, so equal sets of corners mean the same part
    // even where everything has moved. The short id has to come out the same from the other body
    // too.
    EXPECT_EQ(after.Corners(found[0]), before.Corners(entity)) << name.Text();
    EXPECT_EQ(matcher.NameOf(found[0]).Id(), name.Id()) << name.Text();
  }
}

std::vector<TJxENTITY> Match(WDxName const& name, TJxBODY const& body)
{
  return WDxNameIndex(body).Match(name);
}

using NameMatching = KernelTest;

TEST_F(NameMatching, AllNamesOutlastEveryChangeOfDimensions)
{
  BentPlate const original;
  TJxBODY const body = original.Build();
  // The first entry has the same dimensions but is built anew. With five holes the two extra ones
  // must not answer to a name, since exactly one match is asked for.
  for (BentPlate const& changed : {
           BentPlate{},
           BentPlate{.length = 14,
           .width = 7,
           .radius = 0.2,
           .height = 1,
           .grooveAt = 8,
           .grooveWidth = 1,
           .holesAt = 2,
           .holeRadius = 0.3},
           BentPlate{.grooveAt = 9},  // the other piece of the top face is the larger one now
           BentPlate{.grooveAt = 2},
           BentPlate{.thickness = 0.2, .radius = 0.3},
           BentPlate{.holes = 5},
       })
    ExpectAllFoundAgain(original, body, changed, changed.Build());
}

TEST_F(NameMatching, AllNamesOutlastSavingCopyingAndMoving)
{
  BentPlate const plate;
  TJxBODY const body = plate.Build();
  ExpectAllFoundAgain(plate, body, plate, SavedAndLoaded(body));
  BentPlate const changed{
      .length = 14, .width = 7, .thickness = 0.2, .radius = 0.3, .height = 1, .grooveAt = 9, .holes = 5};
  ExpectAllFoundAgain(plate, SavedAndLoaded(body), changed, SavedAndLoaded(changed.Build()));

  TJxBODY copy;
  ASSERT_TRUE(tjx::copy_body(body, copy).IsOk());
  ASSERT_TRUE(tjx::translate_body(copy, {0, 0, 7}).IsOk());
  // The copy was moved by 7 in z after the name's own body was left behind, so the match can't
  // rest on coordinates.
  EXPECT_THAT(Match(WDxNameUtil::MakeName(EdgeAt(body, {0, 2, 0})), copy),
              ElementsAre(EdgeAt(copy, {0, 2, 7})));
}

TEST_F(NameMatching, NeighboursAndOrderTellApartFacesWithOneTag)
{
  // Gives all lateral faces the same tag before a name is made, so that only their neighbours and
  // their order are left to tell them apart.
  auto const build = [](BentPlate const& plate) {
    TJxBODY body = plate.Build();
    WDxGenTag side;
    side.SetLateralFaceTag(0, 0);
    for (TJxFACE const& face : tjx::get_all_faces(body))
      if (WDxNameUtil::GetGenTag(WDxNameUtil::FindNameTagAttrib(face)).Has(WDxGenTag::kLateral))
        WDxNameUtil::SetGenTag(WDxNameUtil::FindNameTagAttrib(face), side);
    return body;
  };
  BentPlate const original, changed{.length = 12, .width = 6, .thickness = 0.2, .height = 2};
  ExpectAllFoundAgain(original, build(original), changed, build(changed));
}

TEST_F(NameMatching, ASplitFaceAnswersWithItsOwnPiecesOnly)
{
  BentPlate const plate;
  TJxBODY const body = plate.Build();
  // The groove from 4 to 4.5 parts the top, and these are the names of its two pieces. The third
  // name comes from a plate without a groove, so it stands for the undivided face.
  WDxName const left = WDxNameUtil::MakeName(FaceAt(body, {3, 1, 0.1}));
  WDxName const right = WDxNameUtil::MakeName(FaceAt(body, {9, 1, 0.1}));
  WDxName const whole = WDxNameUtil::MakeName(FaceAt(NamedBox({0, 0, 0}, {10, 5, 0.1}, kPlate), {3, 1, 0.1}));

  // This groove cuts the right piece from 7 to 7.5. Its name must now give both parts, but not the
  // left piece.
  ASSERT_TRUE(tjx::subtract(plate.Groove(7, kOther), body).IsOk());
  TJxFACE const first = FaceAt(body, {3, 1, 0.1}), second = FaceAt(body, {6, 1, 0.1}),
                third = FaceAt(body, {9, 1, 0.1});
  EXPECT_THAT(Match(left, body), ElementsAre(first));
  EXPECT_THAT(Match(right, body), UnorderedElementsAre(second, third));
  EXPECT_THAT(Match(whole, body), UnorderedElementsAre(first, second, third));
}

TEST_F(NameMatching, WhatIsGoneFindsNothing)
{
  TJxBODY const withFive = BentPlate{.holes = 5}.Build();
  // A point on the wall of the last hole: 0.2 beside its axis at x = 1 and halfway through the
  // thickness.
  WDxName const fifthHole = WDxNameUtil::MakeName(FaceAt(withFive, {1.2, 5.0 * 5 / 6, 0.05}));
  EXPECT_THAT(Match(fifthHole, BentPlate().Build()), IsEmpty());
  EXPECT_THAT(Match(WDxName(), withFive), IsEmpty());
  EXPECT_THAT(Match(fifthHole, TJxBODY()), IsEmpty());
  EXPECT_TRUE(WDxNameUtil::MakeName(TJxFACE()).IsNull());
  // The face belongs to another body than the index, so it gets a null name.
  EXPECT_TRUE(WDxNameIndex(BentPlate().Build()).NameOf(FaceAt(withFive, {5, 1, 0})).IsNull());
}

TEST_F(NameMatching, AMergedFaceAnswersToBothNamesAndTheJointIsGone)
{
  TJxBODY const body = NamedBox({0, 0, 0}, {10, 5, 1}, kPlate);
  TJxBODY const added = NamedBox({10, 0, 0}, {14, 5, 1}, kOther);
  // The names are made before the boxes are united, while the second one still has its own top
  // face and the edge at the joint.
  WDxName const top = WDxNameUtil::MakeName(FaceAt(added, {12, 2, 1}));
  WDxName const farEdge = WDxNameUtil::MakeName(EdgeAt(added, {14, 2, 1}));
  WDxName const jointEdge = WDxNameUtil::MakeName(EdgeAt(added, {10, 2, 1}));
  ASSERT_TRUE(tjx::unite(added, body).IsOk());

  WDxMatchingManager matcher;
  matcher.SetOverrideBody(7, body);
  EXPECT_THAT(matcher.MatchFaceName(top).faces, ElementsAre(FaceAt(body, {1, 2, 1})));
  EXPECT_THAT(matcher.MatchEdgeName(farEdge).edges, ElementsAre(EdgeAt(body, {14, 2, 1})));
  EXPECT_FALSE(matcher.MatchEdgeName(jointEdge).GetEdge(0));
  // A face's name gives no edge, although the face itself is there.
  EXPECT_FALSE(matcher.MatchEdgeName(top).GetEdge(0));
}

TEST_F(NameMatching, AnEdgeOfAMergedFaceIsFoundAgainWhenTheFacesPart)
{
  // At height 1 the tops are flush and merge into one face; at height 2 they are apart. Names are
  // tried both ways, and doubling z takes a point from one body to the other.
  auto const build = [](double height) {
    TJxBODY const body = NamedBox({0, 0, 0}, {10, 5, 1}, kPlate);
    EXPECT_TRUE(tjx::unite(NamedBox({10, 0, 0}, {14, 5, height}, kOther), body).IsOk());
    return body;
  };
  TJxBODY const flush = build(1), stepped = build(2);
  for (KyGePoint3d const& point : {KyGePoint3d(14, 2, 0), {14, 2, 1}}) {
    KyGePoint3d const later{point.x, point.y, point.z * 2};
    WDxName const name = SavedAndLoaded(WDxNameUtil::MakeName(EdgeAt(flush, point)));
    EXPECT_THAT(Match(name, stepped), ElementsAre(EdgeAt(stepped, later))) << name.Text();
    WDxName const laterName = SavedAndLoaded(WDxNameUtil::MakeName(EdgeAt(stepped, later)));
    EXPECT_THAT(Match(laterName, flush), ElementsAre(EdgeAt(flush, point))) << laterName.Text();
  }
}

TEST_F(NameMatching, APieceThatIsGoneDoesntBecomeTheOther)
{
  // The notch parts the front edge into 0 to 4 and 5 to 10. The second cut is shallower than the
  // notch but reaches into it, so it takes one piece away entirely and leaves the other alone.
  // With equal limits there is no second cut.
  auto const build = [](double cutFrom, double cutTo) {
    TJxBODY const body = NamedBox({0, 0, 0}, {10, 5, 1}, kPlate);
    EXPECT_TRUE(tjx::subtract(NamedBox({4, -1, -1}, {5, 1, 2}, kGroove), body).IsOk());
    if (cutFrom < cutTo) {
      EXPECT_TRUE(tjx::subtract(NamedBox({cutFrom, -1, -1}, {cutTo, 0.5, 2}, kOther), body).IsOk());
    }
    return body;
  };
  TJxBODY const notched = build(0, 0), withoutLeft = build(-1, 4.5), withoutRight = build(4.5, 11);
  WDxName const left = WDxNameUtil::MakeNameOfPick(EdgeAt(notched, {2, 0, 1})),
                right = WDxNameUtil::MakeNameOfPick(EdgeAt(notched, {8, 0, 1}));
  EXPECT_THAT(Match(left, withoutRight), ElementsAre(EdgeAt(withoutRight, {2, 0, 1})));
  EXPECT_THAT(Match(right, withoutLeft), ElementsAre(EdgeAt(withoutLeft, {8, 0, 1})));
  // The other piece lies on the same two faces, and it still must not stand in for the one that is
  // gone.
  EXPECT_THAT(Match(left, withoutLeft), IsEmpty());
  EXPECT_THAT(Match(right, withoutRight), IsEmpty());
}

// The bits beside the kind tell which of the last fields follow.
TEST_F(NameMatching, ANameOfAPieceIsStoredAsItHasAlwaysBeen)
{
  std::uint32_t kind = WDxName::Edge | 1 << 8 | 1 << 10 | 1 << 11, rank = 1, ordinal = 2, number = 1;
  std::vector<std::string> keys{"front", "top"}, neighbours{"notch"}, firstKeys{"front@1", "top"};
  std::vector<std::vector<std::string>> mergedKeys{{"other"}, {}};
  WDxPieceRow row({{0, {"start"}}, {10, {"notch"}}, {15, {"notch's end"}}, {30, {"end"}}});
  bool alone = false;
  std::string place = "@2";
  OzeStream stored;
  // The order of the fields is the stored form, written here by hand and not by the name itself.
  // Changing either would make names in saved models unreadable.
  OzeFields{stored}(kind, keys, neighbours, rank, ordinal, alone, mergedKeys, number, row, firstKeys, place);

  WDxName const name({WDxName::Edge, keys, neighbours, rank, ordinal, alone, mergedKeys, false,
                      WDxName::Piece{number, row, firstKeys, place}});
  WDxName loaded;
  OzeStream(stored.Bytes()).Read(loaded);
  EXPECT_EQ(loaded, name);
  // Reading the old bytes isn't enough: writing has to give the same bytes again.
  OzeStream again;
  again.Write(name);
  EXPECT_EQ(again.Bytes(), stored.Bytes());
}

TEST_F(NameMatching, TheShortNamesOfAnEdgesPiecesDontDependOnTheirLengthsOrOnHoles)
{
  // The pieces are 2 and 7 long with the notch at 2, and 7 and 2 with it at 7. The points at 0.5
  // and 9.5 lie on the left and right piece in both cases.
  auto const idsOfPieces = [](double notchAt, bool withHole) {
    TJxBODY const body = NamedBox({0, 0, 0}, {10, 5, 1}, kPlate);
    EXPECT_TRUE(tjx::subtract(NamedBox({notchAt, -1, -1}, {notchAt + 1, 1, 2}, kGroove), body).IsOk());
    if (withHole) {
      EXPECT_TRUE(tjx::subtract(NamedCylinder({5, 3, -1}, 0.5, 3, kHoles, 1), body).IsOk());
    }
    return std::pair(WDxNameUtil::MakeName(EdgeAt(body, {0.5, 0, 1})).Id(),
                     WDxNameUtil::MakeName(EdgeAt(body, {9.5, 0, 1})).Id());
  };
  auto const ids = idsOfPieces(2, false);
  EXPECT_NE(ids.first, ids.second);
  EXPECT_EQ(idsOfPieces(7, true), ids);
}

TEST_F(NameMatching, EdgesOfWiresGoByTheirOwnTags)
{
  TJxBODY const small = TaggedPolygon({{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, kPlate);
  TJxBODY const large = TaggedPolygon({{0, 0, 0}, {4, 0, 0}, {0, 4, 0}}, kPlate);
  // The middle of the slanting edge: scaling the triangle by 4 takes (0.5, 0.5) to (2, 2).
  EXPECT_THAT(Match(WDxNameUtil::MakeName(EdgeAt(small, {0.5, 0.5, 0})), large),
              ElementsAre(EdgeAt(large, {2, 2, 0})));
}

TEST_F(NameMatching, ADamagedNameIsRefused)
{
  OzeStream out;
  // A name of an edge without any keys can be written, but reading it throws instead of giving a
  // name that means nothing.
  out.Write(WDxName({WDxName::Edge, {}}));
  OzeStream in(out.Bytes());
  WDxName name;
  EXPECT_THROW(in.Read(name), OzeStreamError);
}

}  // namespace
