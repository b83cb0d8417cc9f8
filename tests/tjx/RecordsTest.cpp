// The life of records: handles, copies, moves, lumps, kept states, tracking, and bodies in streams.
#include <random>

#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "tests/tjx/Solids.h"

using namespace solids;

namespace {

using RecordsTest = KernelTest;

// Each call makes a new body of volume 50, with its top at z = 1.
TJxBODY Plate()
{
  return Box({0, 0, 0}, {10, 5, 1});
}

// It parts the plate at x = 2 to 3.
TJxBODY Saw()
{
  // It stands out by 1 on all sides that it saws through, so none of its faces is flush with the
  // plate. Pieces of volume 10 and 35 remain.
  return Box({2, -1, -1}, {3, 6, 2});
}

TEST_F(RecordsTest, AFaceKeepsItsBodyAliveAndADeadHandleItsPlaceInOrder)
{
  // The plates are temporaries, so from here on the face handles alone hold them.
  TJxFACE const face = FaceAt(Plate(), {5, 2, 1}), later = FaceAt(Plate(), {5, 2, 1});
  EXPECT_NEAR(tjx::get_volume(tjx::get_body(face)), 50, 1e-9);
  EXPECT_EQ(TJxENTITY::FromId(face.Id()), face);
  EXPECT_FALSE(TJxEDGE(face));

  ASSERT_OK(tjx::delete_entity(face));
  EXPECT_TRUE(face) << "a face of a solid stays with it";
  TJxBODY const body = tjx::get_body(face);
  ASSERT_OK(tjx::delete_entity(body));
  // Deleting a body that is already dead succeeds too.
  ASSERT_OK(tjx::delete_entity(body));
  EXPECT_FALSE(face || body || TJxENTITY::FromId(face.Id()));
  // Dead handles keep their rank and their identity, so one that is a key in a sorted container
  // doesn't upset it. A dead handle also differs from an empty one.
  EXPECT_LT(face, later);
  EXPECT_NE(face, TJxFACE());
}

TEST_F(RecordsTest, ACopyHasTheMarksAndTheOrderButALifeOfItsOwn)
{
  TJxBODY const original = BentPlate().Body();
  TJxEDGE const edge = EdgeAt(original, {5, 0, 0});
  tjx::set_corner_attrib(edge, 100, 0.4, 7);
  TJxBODY const copy = CopyOf(original);
  TJxEDGE const twin = EdgeAt(copy, {5, 0, 0});
  EXPECT_EQ(TJxEntityTag(twin).id, TJxEntityTag(edge).id);
  EXPECT_EQ(tjx::find_mapping_face(FaceAt(original, {5, 2, 0}), copy), FaceAt(copy, {5, 2, 0}));

  // Stripping the face takes the mark off the edge that bounds it. The twin in the copy must keep
  // its own.
  tjx::strip_attribs(FaceAt(original, {5, 2, 0}), tjx::get_ATTRIB_TJX_CornerEdge_TYPE());
  EXPECT_FALSE(tjx::has_corner_repl_attribs(edge));
  std::int32_t type = 0, version = 0;
  double size = 0;
  ASSERT_TRUE(tjx::get_corner_attrib_data(twin, type, size, version));
  EXPECT_EQ(std::tuple(type, size, version), std::tuple(100, 0.4, 7));

  // The cut goes into the copy, and the original has to keep its volume and stay sound.
  ASSERT_OK(tjx::subtract(Saw(), copy));
  EXPECT_NEAR(tjx::get_volume(original), BentPlate().Volume(), 1e-9);
  EXPECT_TRUE(IsSound(original));
}

TEST_F(RecordsTest, MovesKeepRecordsAndAreCounted)
{
  TJxBODY const body = BentPlate().Body();
  KyGePoint3d const point{5, 2, 0.1};
  TJxFACE const top = FaceAt(body, point);
  tjx::set_position_tracking(top, {4, {}});
  ASSERT_OK(tjx::tag_contour_roll_arc({top}, KyGeCircArc3d(point, KyGeVector3d::kZAxis, 1)));

  KyGeMatrix3d net;
  // Three kinds of motion that keep lengths. The mirroring is the hard one: it swaps left and
  // right, yet the normal must still point out of the solid and the volume stay positive.
  for (KyGeMatrix3d const& motion :
       {KyGeMatrix3d::rotation(0.7, KyGeVector3d{1, 2, 3}, KyGePoint3d{1, 1, 1}),
        KyGeMatrix3d().setToMirroring(KyGePlane({3, 0, 0}, KyGeVector3d{1, 1, 0})),
        KyGeMatrix3d().setToTranslation({0, 0, 9})}) {
    ASSERT_OK(tjx::transform_body(body, motion));
    // The newest motion goes on the left, because it acts on points that the earlier ones have
    // already moved.
    net = motion * net;
    EXPECT_EQ(FaceAt(body, net * point), top);
    EXPECT_TRUE(tjx::plane_normal(top).isEqualTo(net * KyGeVector3d::kZAxis));
    EXPECT_NEAR(tjx::get_volume(body), BentPlate().Volume(), 1e-9);
    EXPECT_TRUE(tjx::get_tracked_nettransforms(top).at(0).second.isEqualTo(net));
  }
  std::vector<KyGeCircArc3d> arcs;
  std::vector<std::vector<TJxFACE>> faces;
  tjx::get_contour_roll_entities_arc(body, arcs, faces);
  // The arc kept in the mark has to travel with the body.
  EXPECT_TRUE(arcs.at(0).center().isEqualTo(net * point));

  KyGeMatrix3d shear;
  // x gains a tenth of y, which changes lengths and angles. Such a matrix must be refused.
  shear.entry[0][1] = 0.1;
  EXPECT_EQ(tjx::transform_body(body, shear), tjx::code::kNotRigid);
}

TEST_F(RecordsTest, AMotionAndItsInverseLeaveTheGeometryBitForBit)
{
  TJxBODY const body = Plate();
  TJxVERTEX const corner = tjx::find_vertex(body, {10, 5, 1});
  KyGeMatrix3d const motion = KyGeMatrix3d::rotation(0.7, KyGeVector3d{1, 2, 3}, KyGePoint3d{1, 1, 1});
  ASSERT_OK(tjx::transform_body(body, motion));
  ASSERT_OK(tjx::transform_body(body, motion.inverse()));
  // Exactly 0 and not nearly: coordinates turned there and back would as a rule differ in their
  // last bits, so this fails if the points themselves are recomputed at each motion.
  EXPECT_EQ(tjx::get_position(corner).distanceTo({10, 5, 1}), 0);
}

TEST_F(RecordsTest, HandlesAndLumpMarksSurviveApartAndTogether)
{
  TJxBODY const body = Plate();
  // Set while the plate is one lump; after the cut both pieces must carry it.
  tjx::set_face_track_attrib(tjx::get_lump(body), 1);
  ASSERT_OK(tjx::subtract(Saw(), body));
  // The end faces at x = 0 and x = 10 aren't touched by the saw, so their handles tell which piece
  // is which later on.
  TJxFACE const left = FaceAt(body, {0, 2, 0.5}), right = FaceAt(body, {10, 2, 0.5});

  std::vector<TJxBODY> pieces;
  ASSERT_OK(tjx::separate(body, pieces));
  ASSERT_EQ(pieces.size(), 2);
  // The first piece keeps the record of the body, the other gets a new one.
  EXPECT_EQ(pieces[0], body);
  EXPECT_NEAR(tjx::get_volume(tjx::get_body(left)), 10, 1e-9);
  EXPECT_NEAR(tjx::get_volume(tjx::get_body(right)), 35, 1e-9);
  EXPECT_EQ(NumberOn(tjx::get_lump(left)), 1);
  EXPECT_EQ(NumberOn(tjx::get_lump(right)), 1);

  pieces.push_back(CopyOf(tjx::get_body(left)));
  ASSERT_OK(tjx::combine_bodies(pieces, body));
  // 10 + 35 + 10. Combining only gathers lumps, so the two that fill the same place both count; a
  // union would give 45.
  EXPECT_NEAR(tjx::get_volume(body), 55, 1e-9) << "a copy in the same place is a lump of its own";
  ASSERT_OK(tjx::remove_lump(body, tjx::get_lump(right)));
  EXPECT_TRUE(left && !right);
  // The left piece and its copy remain, 10 each.
  EXPECT_NEAR(tjx::get_volume(body), 20, 1e-9);
}

TEST_F(RecordsTest, PuttingBackRevivesWhatDiedAndKillsWhatWasMade)
{
  TJxBODY const blank = Plate(), tool = Box({9, 1, 0}, {12, 2, 3});
  std::vector<TJxENTITY> const ofBlank = tjx::get_all_entities(blank), ofTool = tjx::get_all_entities(tool);
  TJxFACE const top = FaceAt(blank, {5, 2, 1});
  tjx::set_face_track_attrib(top, 1);
  std::uint64_t const stamp = tjx::get_stamp(blank);
  // Both are kept, since the union below uses up the tool as well as changing the blank. Keeping
  // twice without a change between gives equal states.
  std::vector<std::pair<TJxBODY, TJxKept>> const before{{blank, tjx::keep(blank)}, {tool, tjx::keep(tool)}};
  EXPECT_EQ(tjx::keep(blank), before[0].second);

  // A change of a mark alone also gives a new stamp. Putting back must bring the 1 again, so marks
  // belong to the kept state.
  tjx::set_face_track_attrib(top, 2);
  EXPECT_NE(tjx::get_stamp(blank), stamp);
  ASSERT_OK(tjx::unite(tool, blank));
  // This edge exists only through the union, so its handle must die on the way back and live again
  // on the way forward.
  TJxEDGE const crossing = EdgeAt(blank, {9, 1.5, 1});
  TJxKept const united = tjx::keep(blank);

  tjx::put_back(before);
  EXPECT_EQ(tjx::get_all_entities(blank), ofBlank);
  EXPECT_EQ(tjx::get_all_entities(tool), ofTool);
  EXPECT_EQ(tjx::get_stamp(blank), stamp);
  EXPECT_EQ(NumberOn(top), 1);
  EXPECT_FALSE(crossing);

  // Forwards again, and without the tool: that stays whole, with twins of the entities that it gives up.
  tjx::put_back({{blank, united}});
  EXPECT_TRUE(crossing);
  // 50 for the plate and 9 for the tool, less the 1 where they overlap.
  EXPECT_NEAR(tjx::get_volume(blank), 58, 1e-9);
  // The united blank takes back entities that had returned to the tool. Each one that the tool now
  // lists must still name the tool as its body.
  for (TJxENTITY const& entity : tjx::get_all_entities(tool))
    EXPECT_EQ(tjx::get_body(entity), tool);
}

TEST_F(RecordsTest, KeysFindTheLargestPieceAndNoCopy)
{
  TJxBODY const body = Plate();
  // The key is a face of another plate: it serves as a name and needn't belong to the marked body.
  TJxFACE const key = FaceAt(Plate(), {5, 2, 0});
  int const corner = 0;
  tjx::set_face_tracking_attrib(FaceAt(body, {5, 2, 1}), key);
  tjx::set_tracked_corner_entity(EdgeAt(body, {5, 5, 1}), &corner, 1);
  // Both edges get the same key, here the address of corner with the number 1. The one at y = 0
  // gets it last, and a piece of that one is expected below.
  tjx::set_tracked_corner_entity(EdgeAt(body, {5, 0, 1}), &corner, 1);
  // Held to the end on purpose, so that its marked faces exist while the searches run and must not
  // turn up.
  TJxBODY const copy = CopyOf(body);
  ASSERT_OK(tjx::subtract(Saw(), body));
  // Takes out x = 3 to 9 after the saw took 2 to 3. The top is left in pieces of area 10 and 5,
  // and the larger one, from 0 to 2, is to be found.
  ASSERT_OK(tjx::subtract(Box({3, -1, -1}, {9, 6, 2}), body));

  EXPECT_EQ(tjx::find_tracked_faces(key).size(), 2);
  EXPECT_EQ(tjx::find_tracked_face(key), FaceAt(body, {1, 2, 1}));
  EXPECT_EQ(tjx::get_tracked_corner_entity(&corner, 1), EdgeAt(body, {1, 0, 1}));
  EXPECT_FALSE(tjx::get_tracked_corner_entity(&corner, 2));
  ATTRIB_TJX_FaceTrack_QT_handler::strip(body);
  EXPECT_FALSE(tjx::find_tracked_face(key));
}

TEST_F(RecordsTest, ACellHearsOfSplitsMergesCopiesAndItsEnd)
{
  struct Cell {
    int splits = 0, merges = 0, copies = 0, frees = 0;
  } cell;
  {
    // The tool adjoins the plate with its top in the same plane, so the union joins the marked
    // face with the plate's.
    TJxBODY const body = Plate(), tool = Box({10, 0, 0}, {12, 5, 1});
    tjx::set_tracking_attrib(
        &cell, FaceAt(tool, {11, 2, 1}),
        [](void* own, TJxENTITY const&) { ++static_cast<Cell*>(own)->splits; },
        [](void* own, TJxENTITY const&) { ++static_cast<Cell*>(own)->merges; },
        [](void* own) { ++static_cast<Cell*>(own)->frees; },
        [](void* own) { return ++static_cast<Cell*>(own)->copies, own; });
    ASSERT_OK(tjx::unite(tool, body));
    // The copy is dropped at once, which accounts for one copy and the first of the two frees.
    CopyOf(body);
    ASSERT_OK(tjx::subtract(Saw(), body));
    EXPECT_EQ(tjx::find_tracking_entities().size(), 2);
    EXPECT_EQ(tjx::get_qt_attrib_data(
                  tjx::get_qt_attrib(FaceAt(body, {1, 2, 1}), tjx::get_ATTRIB_TJX_EdgeTrack_TYPE())),
              &cell);
  }
  // Checked after the block, because the second free comes with the end of the body. After the
  // split two faces share the cell, yet it is freed once for the body and not once for each face.
  EXPECT_EQ(std::tuple(cell.splits, cell.merges, cell.copies, cell.frees), std::tuple(1, 1, 1, 2));
}

TEST_F(RecordsTest, AJoinedFaceHasTheEntriesOfBoth)
{
  TJxBODY const body = Plate(), tool = Box({10, 0, 0}, {12, 5, 1});
  TJxFACE const top = FaceAt(body, {5, 2, 1}), other = FaceAt(tool, {11, 2, 1}),
                source = FaceAt(body, {0, 2, 0.5});
  tjx::set_generic_info_attrib(top, "both", 1);
  tjx::set_generic_info_attrib(other, "both", 2);
  tjx::set_generic_info_attrib(other, "tool", 3);
  tjx::set_progenitor_attrib(top, true, top);
  tjx::set_progenitor_attrib(other, false, source);
  tjx::set_robust_position_tracking(other, {}, "7");
  ASSERT_OK(tjx::tag_contour_roll_data(top, tjx::RollEnd, "a", 2, 1));
  ASSERT_OK(tjx::tag_contour_roll_data(other, tjx::RollStart, "b", 3, 1));
  // The tops lie in one plane and become one face, the record of the blank. Where both have an
  // entry of the same name the blank's stays, so "both" is 1; "tool" comes over as 3.
  ASSERT_OK(tjx::unite(tool, body));

  std::int32_t both = 0, ofTool = 0;
  EXPECT_TRUE(tjx::get_generic_info_attrib(top, "both", &both) &&
              tjx::get_generic_info_attrib(top, "tool", &ofTool));
  EXPECT_EQ(std::pair(both, ofTool), std::pair(1, 3));
  bool side = false;
  std::vector<TJxFACE> sources;
  EXPECT_TRUE(tjx::get_progenitor_attrib_data(top, side, sources) && side);
  // The sources of both are joined, those of the blank first.
  EXPECT_EQ(sources, (std::vector{top, source}));
  EXPECT_TRUE(tjx::has_contour_roll_start_face_data(top) && tjx::has_contour_roll_end_face_data(top));
  tjx::PrependStringToRobustIds(body, "4:");
  EXPECT_EQ(tjx::get_robust_punch_ids(body), std::set<std::string>{"4:7"});
}

TEST_F(RecordsTest, ABodyOutlivesItsSegment)
{
  TJxBODY body;
  {
    OzeSegment segment;
    // Bodies made while this lives belong to the segment. It is declared after the segment and so
    // ends before it.
    TJxSetActivePartition const active(tjx::PartitionOfOzeSegmented(&segment));
    body = Plate();
    EXPECT_EQ(tjx::GetEntityOzeSegment(FaceAt(body, {5, 2, 1})), &segment);

    OzeCloneCommander commander;
    auto const clone = commander.CloneRef(OzeNew<OzeKernelEntityWrapper>(&segment, body));
    // The reference is asked for first, and the clone is looked at only after this call.
    commander.CloneObjects();
    EXPECT_NE(clone->GetEntity(), body);
    EXPECT_NEAR(tjx::get_volume(clone->GetEntity()), 50, 1e-9);
  }
  // The segment is gone, and the body that was still held has moved to the scratch partition.
  EXPECT_EQ(tjx::PartitionOf(body), TJxScratchPartition::GetScratchPartition());
}

// Gathers what a stream has to carry: bends, a round hole, an open wire beside the solid, a
// motion, a number on each entity and text beyond ASCII.
TJxBODY MarkedBody()
{
  TJxBODY body = BentPlate().Body();
  EXPECT_OK(tjx::subtract(Cylinder({5, 2, 0}, {0, 0, 1}, 1), body));
  EXPECT_OK(tjx::combine_bodies(Polyline({{0, 9, 0}, {1, 9, 0}, {1, 8, 0}}), body));
  EXPECT_OK(tjx::translate_body(body, {1, 2, 3}));
  std::int32_t number = 0;
  // The numbers follow the order of the list, so a loaded body whose entities changed places shows
  // it.
  for (TJxENTITY const& entity : tjx::get_all_entities(body))
    tjx::set_face_track_attrib(entity, ++number);
  tjx::set_unfoldinfo_attrib(body, true, L"id", L"Stähle");
  return body;
}

std::vector<std::uint8_t> Saved(TJxBODY const& body)
{
  OzeStream stream;
  stream.Write(body);
  return stream.Bytes();
}

TJxBODY Loaded(std::vector<std::uint8_t> bytes)
{
  TJxBODY body;
  OzeStream(std::move(bytes)).Read(body);
  return body;
}

TEST_F(RecordsTest, ALoadedBodyHasItsEntitiesInOrderWithTheirMarks)
{
  TJxBODY const body = MarkedBody(), loaded = Loaded(Saved(body));
  std::vector<TJxENTITY> const before = tjx::get_all_entities(body), after = tjx::get_all_entities(loaded);
  ASSERT_EQ(after.size(), before.size());
  for (std::size_t i = 0; i < before.size(); ++i) {
    EXPECT_EQ(NumberOn(after[i]), NumberOn(before[i]));
    EXPECT_EQ(TJxEntityTag(after[i]).id, TJxEntityTag(before[i]).id);
    EXPECT_TRUE(tjx::get_entity_box(after[i]).minPoint.isEqualTo(tjx::get_entity_box(before[i]).minPoint));
    EXPECT_TRUE(tjx::get_entity_box(after[i]).maxPoint.isEqualTo(tjx::get_entity_box(before[i]).maxPoint));
  }
  bool own = false;
  std::wstring id, name;
  EXPECT_TRUE(tjx::get_unfoldinfo_attrib_data(loaded, own, id, name));
  EXPECT_EQ(name, L"Stähle");
  // An empty handle comes back empty, but a body without any shape comes back as a body.
  EXPECT_FALSE(Loaded(Saved({})));
  EXPECT_TRUE(Loaded(Saved(tjx::make_body())));
}

TEST_F(RecordsTest, ADamagedStreamIsRefusedOrGivesTheSameShape)
{
  TJxBODY const body = MarkedBody();
  std::vector<std::uint8_t> const bytes = Saved(body);
  std::mt19937 random(1);
  for (int round = 0; round < 300; ++round) {
    // From 1 to the last index, so the cut stream is never empty and never whole.
    std::size_t const place = 1 + random() % (bytes.size() - 1);
    EXPECT_THROW(Loaded({bytes.data(), bytes.data() + place}), OzeStreamError);
    std::vector<std::uint8_t> damaged = bytes;
    // The mask is never 0, so the byte does change.
    damaged[place] ^= static_cast<std::uint8_t>(1 + random() % 255);
    try {
      TJxBODY const loaded = Loaded(damaged);
      // Damage may go unnoticed where it doesn't touch the shape, such as in a mark. Any exception
      // but OzeStreamError fails the test.
      EXPECT_NEAR(tjx::get_volume(loaded), tjx::get_volume(body), 1e-12);
    } catch (OzeStreamError const&) {
      continue;
    }
  }
}

}  // namespace
