// The bracket as a graph: it follows its dimensions, computes no more than it must, and keeps its names.

#include <gmock/gmock.h>
#include <unistd.h>

#include <cstdlib>
#include <filesystem>
#include <set>

#include "commands/FlatPattern.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/oze/OzeNotifier.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameIndex.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/OlderFeatures.h"
#include "tests/Plekt/Fixtures/Sheets.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace {

using namespace commands;
using namespace sheets;
using testing::ElementsAre;
using testing::IsEmpty;

// The expected bracket in closed form, starting from the same dimensions as the sample. A test
// changes a field here along with the part, then compares volumes.
struct Sizes {
  double length = 100, width = 50, thickness = 1, radius = 1, left = 30, right = 30;

  // The 25 * kPi is the hole, of radius 5, so the plate holds 4921.46 at thickness 1.
  double Plate() const { return (length * width - 25 * kPi) * thickness; }
  // Height counts from the top of the plate, so the bend takes up the first `radius` of it and the
  // rest is flat wall. For 30 with radius and thickness 1 that is 50 * (2.356 + 29) = 1567.81.
  double Flange(double height) const
  {
    return width * (BendSection(90, radius, thickness) + (height - radius) * thickness);
  }
  double Volume() const { return Plate() + Flange(left) + Flange(right); }
};

// The labels of the entries whose plates compute during its life.
class Recomputed : public OzeObjectObserver {
public:
  explicit Recomputed(SheetMetalPart const& part)
  {
    // Computes that ran before this registration are not recorded, so building the sample leaves
    // the list empty.
    OzeNotifier::NotifyOnEventTo(part.Part(), OzeNotifier::After(GYxNodeEvent::kRecomputed), this);
  }

  // Hands over the labels in order of computing and empties the list, so each call covers only
  // what happened since the last one.
  std::vector<std::wstring> Take() { return std::exchange(m_labels, {}); }

private:
  bool Notify(OzeEvent const& event) override
  {
    auto const* const news = dynamic_cast<GYxNodeEvent const*>(&event);
    // Events of other types leave `news` null and are passed over.
    auto const entry =
        news ? OzeCast<PKxBaseFlangeFeature>(GYxBrowserCollector::ParentOf(*news->Node())) : nullptr;
    // Only the first child counts; otherwise an entry with several recomputed nodes would be
    // listed several times for one change.
    if (entry && entry->GetChildren().front() == news->Node())
      m_labels.push_back(entry->GetBrowserLabel());
    return true;
  }

  std::vector<std::wstring> m_labels;
};

// Equal names collapse in the set, so its size matches the number of faces and edges only if no
// two share a name.
std::set<std::string> AllNames(SheetMetalPart const& part)
{
  WDxNameIndex const index(part.Body());
  std::set<std::string> names;
  for (TJxFACE const& face : tjx::get_all_faces(part.Body()))
    names.insert(index.NameOf(face).Text());
  for (TJxEDGE const& edge : tjx::get_all_edges(part.Body()))
    names.insert(index.NameOf(edge).Text());
  return names;
}

std::string NameAt(SheetMetalPart const& part, KyGePoint3d const& point)
{
  return WDxNameIndex(part.Body()).NameOf(part.FaceAt(point)).Text();
}

void Lengthen(SheetMetalPart& part, double from, double to)
{
  // Moves both corners of the right edge, so `from` must be the present length of the plate. From
  // 100 to 70 shifts them by -30.
  SketchOf(part, L"Face1").Move({{from, 0}, {from, 50}}, {to - from, 0});
  part.Update();
}

// A lip of 10, outwards from the top of the right flange.
Flange AddLip(SheetMetalPart& part)
{
  return AddFlange(part, {.edges = {part.EdgeAt({102, 25, 31})}, .distance = 10});
}

TEST(Bracket, HasItsVolumeAndNothingIsIll)
{
  SheetMetalPart const part = samples::MakeBracket();
  EXPECT_TRUE(IsHealthy(part));
  // Written out as a number to check the part independently of Sizes: 4921.46 for the plate and 2
  // * 1567.81 for the flanges.
  EXPECT_NEAR(part.Volume(), 8057.0796327, kExact);
  EXPECT_TRUE(HasBox(part, {-2, 0, 0}, {102, 50, 31}));
  // Ten skins, two tips, the hole, and five faces along either side.
  EXPECT_EQ(tjx::get_all_faces(part.Body()).size(), 23U);
}

TEST(Bracket, AChangeComputesItsFeatureAndWhatFollows)
{
  SheetMetalPart part = samples::MakeBracket();
  Flange const left(part.Entry(L"Flange1")), right(part.Entry(L"Flange2"));
  Recomputed recomputed(part);

  // Neither an update with nothing changed nor setting the value already there may compute
  // anything.
  part.Update();
  part.Set(right.Distance(), 30);
  EXPECT_THAT(recomputed.Take(), IsEmpty());

  part.Set(right.Distance(), 40);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Flange2"));
  EXPECT_NEAR(part.Volume(), Sizes{.right = 40}.Volume(), kExact);

  // Flange2 comes after Flange1 and builds on its body, so it computes too, though its own
  // dimensions are unchanged.
  part.Set(left.Distance(), 20);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Flange1", L"Flange2"));

  part.Set(right.Radius(), 3);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Flange2"));
  part.Set(left.Radius(), 3);
  // Discards the labels of this change, which would otherwise show up in the check on the
  // thickness.
  recomputed.Take();

  part.Set(L"Thickness", 2);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Face1", L"Flange1", L"Flange2"));
  // The extra parentheses keep the preprocessor from splitting the macro's arguments at the commas
  // inside the braces.
  EXPECT_NEAR(part.Volume(), (Sizes{.thickness = 2, .radius = 3, .left = 20, .right = 40}.Volume()), kExact);
  EXPECT_TRUE(IsHealthy(part));
}

TEST(Bracket, EveryFaceAndEdgeKeepsItsNameThroughAnyChange)
{
  SheetMetalPart part = samples::MakeBracket();
  AddLip(part);
  std::set<std::string> const names = AllNames(part);
  // Establishes that the names are distinct; without it, comparing the sets later could miss two
  // faces that share one.
  ASSERT_EQ(names.size(), tjx::get_all_faces(part.Body()).size() + tjx::get_all_edges(part.Body()).size());
  std::string const lipTop = NameAt(part, {108, 25, 33});

  Sizes sizes;
  auto const expectSameBracket = [&] {
    EXPECT_TRUE(IsHealthy(part));
    EXPECT_NEAR(part.Volume(), sizes.Volume() + sizes.Flange(10), kExact);
    EXPECT_EQ(AllNames(part), names);
    double const outside = sizes.radius + sizes.thickness;
    // The point moves with the dimensions: at first x is 100 + 2 + 9 = 111 and z is 1 + 30 + 2 =
    // 33. The 9 lies past the lip's bend and short of its end at 10, for radius 4 as well.
    EXPECT_EQ(NameAt(part, {sizes.length + outside + 9, 25, sizes.thickness + sizes.right + outside}),
              lipTop);
  };
  // Assigning inside the call gives the part and the expected sizes the same value.
  part.Set(L"Thickness", sizes.thickness = 2.5);
  expectSameBracket();
  part.Set(L"BendRadius", sizes.radius = 4);
  expectSameBracket();
  Lengthen(part, 100, sizes.length = 70);
  expectSameBracket();
  part.Set(Flange(part.Entry(L"Flange2")).Distance(), sizes.right = 12);
  expectSameBracket();
}

TEST(Bracket, FlangesStayOnTheirEdgesWhenTheOutlineIsSkewedOrPierced)
{
  SheetMetalPart part = samples::MakeBracket();
  Sketch outline = SketchOf(part, L"Face1");
  // The edge now runs from (100, 0) to (137.5, 50), and the square root of 37.5² + 50² is 62.5.
  outline.Move({{100, 50}}, {37.5, 0});  // the right edge is now 62.5 long
  outline.AddCircle({20, 20}, 2);
  part.Update();

  Sizes const sizes;
  EXPECT_TRUE(IsHealthy(part));
  // The skew adds a triangle of 37.5 * 50 / 2, the new hole takes away 4 * kPi, and the right
  // flange grows to 62.5 / 50 of its width. Thickness is 1, so areas stand for volumes.
  EXPECT_NEAR(part.Volume(), sizes.Plate() + 37.5 * 25 - 4 * kPi + sizes.Flange(30) * (1 + 62.5 / 50),
              kExact);
}

TEST(Bracket, ASuppressedFlangeTakesAlongOnlyWhatStandsOnIt)
{
  SheetMetalPart part = samples::MakeBracket();
  Flange const left(part.Entry(L"Flange1")), right(part.Entry(L"Flange2")), lip = AddLip(part);
  std::set<std::string> const names = AllNames(part);
  std::string const rightWall = NameAt(part, {102, 25, 20});
  Sizes sizes;

  part.Suppress(left.Feature());
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), sizes.Plate() + sizes.Flange(30) + sizes.Flange(10), kExact);
  EXPECT_EQ(NameAt(part, {102, 25, 20}), rightWall);

  part.Suppress(left.Feature(), false);
  part.Suppress(right.Feature());
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_TRUE(lip.Feature()->IsIndirectlySuppressed());
  // The box ends at x = 100, the bare edge of the plate, so both the right flange and its lip are
  // gone while the left flange is back.
  EXPECT_TRUE(HasBox(part, {-2, 0, 0}, {100, 50, 31}));

  // The thickness changes while the flange and lip are suppressed; once restored they must have
  // the new value and their old names.
  part.Set(L"Thickness", sizes.thickness = 2);
  part.Suppress(right.Feature(), false);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), sizes.Volume() + sizes.Flange(10), kExact);
  EXPECT_EQ(AllNames(part), names);
}

TEST(Bracket, AFlangeCanBePutInAboveOthers)
{
  SheetMetalPart part = samples::MakeBracket();
  Sizes const sizes;
  part.RollBackTo(part.Entry(L"Flange1"));
  // The rolled-back state still includes Flange1 itself, hence one flange in the volume.
  EXPECT_NEAR(part.Volume(), sizes.Plate() + sizes.Flange(30), kExact);

  AddFlange(part, {.edges = {part.EdgeAt({-2, 25, 31})}, .distance = 10});
  part.RollForward();
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), sizes.Volume() + sizes.Flange(10), kExact);
  // The new flange gets the next free label but stands before Flange2 in the order of features.
  EXPECT_LT(part.Entry(L"Flange3")->GetChronoId(), part.Entry(L"Flange2")->GetChronoId());
}

TEST(Bracket, OneFeatureOnBothEdgesGivesTheSameBodyAndTellsItsBendsApart)
{
  SheetMetalPart part = Plate();
  SketchOf(part, L"Face1").AddCircle({50, 25}, 5);
  part.Update();
  AddFlange(part, {.edges = {part.EdgeAt({0, 25, 1}), part.EdgeAt({100, 25, 1})}, .distance = 30});
  SheetMetalPart const two = samples::MakeBracket();

  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), two.Volume(), kExact);
  EXPECT_EQ(tjx::get_all_faces(part.Body()).size(), tjx::get_all_faces(two.Body()).size());
  // The point midway round the outer face of a bend: its axis is at z = 2 and the outer radius is
  // 2, so at 45 degrees it lies sqrt(2) outwards and sqrt(2) below the axis.
  double const out = std::numbers::sqrt2;
  EXPECT_NE(NameAt(part, {-out, 25, 2 - out}), NameAt(part, {100 + out, 25, 2 - out}));
}

// ---- In a file

constexpr char kFileVariable[] = "PLEKT_SAVED_BRACKET";

// Runs in the child process, where the bracket exists only as read from the file.
void ChangeSavedBracket(std::filesystem::path const& file)
{
  SheetMetalPart part = SheetMetalPart::Load(file);
  Sizes sizes;
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), sizes.Volume(), kExact);
  std::set<std::string> const names = AllNames(part);
  EXPECT_EQ(names, AllNames(samples::MakeBracket()));

  // The bodies between the features are not in the file: the first change builds them.
  Recomputed recomputed(part);
  OzeRef<GYxReal> const height = Flange(part.Entry(L"Flange2")).Distance();
  part.Set(height, 35);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Face1", L"Flange1", L"Flange2"));
  part.Set(height, sizes.right = 40);
  EXPECT_THAT(recomputed.Take(), ElementsAre(L"Flange2"));
  // Ten more of height adds 10 * 50 * 1 = 500 to 8057.08.
  EXPECT_NEAR(part.Volume(), 8557.0796327, kExact);
  // The blank is 100 of plate, walls of 29 and 39, and about 2.262 for each bend.
  EXPECT_NEAR(FlatPattern(part).Read().value().length, 172.5238934, kExact);

  Lengthen(part, 100, sizes.length = 120);
  EXPECT_NEAR(part.Volume(), sizes.Volume(), kExact);
  part.Set(L"Thickness", sizes.thickness = 1.5);
  EXPECT_NEAR(part.Volume(), sizes.Volume(), kExact);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_EQ(AllNames(part), names);
}

TEST(SavedBracket, FollowsItsDimensionsInAFreshProcess)
{
  // Set only for the child. This branch must come first, or the child would save a file and start
  // another child in turn.
  if (char const* const saved = std::getenv(kFileVariable))
    return ChangeSavedBracket(saved);

  // The process id keeps test runs going on at the same time from sharing a file.
  std::filesystem::path const file = testing::TempDir() + "bracket-" + std::to_string(getpid());
  SheetMetalPart part = samples::MakeBracket();
  AddFlatPattern(part);
  part.Save(file);
  setenv(kFileVariable, file.c_str(), 1);
  std::string const program = std::filesystem::read_symlink("/proc/self/exe");
  // The child inherits the variable and runs this test alone. Its exit status is 0 only if its
  // checks pass, which is how its failures reach this process.
  EXPECT_EQ(
      std::system(("'" + program + "' --gtest_brief=1 --gtest_filter=SavedBracket.FollowsIts*").c_str()), 0);
  // Without this, a repeat of the test in the same process would take the child's branch.
  unsetenv(kFileVariable);
  std::filesystem::remove(file);
}

TEST(SavedBracket, KeepsWhatIsSuppressedOrBrokenAndRecovers)
{
  SheetMetalPart part = samples::MakeBracket();
  AddLip(part);
  part.Suppress(Flange(part.Entry(L"Flange2")).Feature());
  // A height of 0.5 is less than the bend radius of 1, so Flange1 fails. With Flange2 suppressed
  // and the lip standing on it, only the plate is left.
  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 0.5);
  std::vector<std::wstring> const problems = part.Problems();

  part = SavedAndLoaded(part);
  Sizes const sizes;
  EXPECT_THAT(problems, testing::SizeIs(1));
  EXPECT_EQ(part.Problems(), problems);
  EXPECT_NEAR(part.Volume(), sizes.Plate(), kExact);

  // The flanges are looked up by label again because `part` now holds the loaded document.
  part.Suppress(Flange(part.Entry(L"Flange2")).Feature(), false);
  part.Set(Flange(part.Entry(L"Flange1")).Distance(), 30);
  EXPECT_TRUE(IsHealthy(part));
  EXPECT_NEAR(part.Volume(), sizes.Volume() + sizes.Flange(10), kExact);
  // The lip was Flange3, so the numbering must carry on after loading and not start over or reuse
  // a label.
  EXPECT_EQ(AddFlange(part, {.edges = {part.EdgeAt({-2, 25, 31})}}).Feature()->GetBrowserLabel(), L"Flange4");
}

TEST(SavedBracket, OfAnyAgeIsTheSameBracketAndFollows)
{
  SheetMetalPart made = samples::MakeBracket();
  AddFlatPattern(made);
  for (std::uint16_t const version : {92, 146, 158}) {
    SCOPED_TRACE(version);
    SheetMetalPart part = older::Loaded(made, version, {{L"PKxFaceFeature", 0}});
    EXPECT_TRUE(IsHealthy(part));
    EXPECT_NEAR(part.Volume(), 8057.079633, kExact);
    Blank const blank = FlatPattern(part).Read().value();
    EXPECT_NEAR(blank.length, 162.523893, kExact);
    EXPECT_NEAR(blank.width, 50, kExact);

    std::size_t const nodes = part.Fragment()->GetNodes().size();
    part = SavedAndLoaded(part);
    // Saving the migrated part and loading it again must add no nodes.
    EXPECT_EQ(part.Fragment()->GetNodes().size(), nodes) << "it has been migrated twice";

    part.Set(L"Thickness", 2);
    EXPECT_TRUE(IsHealthy(part));
    EXPECT_NEAR(part.Volume(), Sizes{.thickness = 2}.Volume(), kExact);
  }
}

TEST(Bracket, IsSound)
{
  EXPECT_TRUE(sheets::IsSound(samples::MakeBracket()));
}

}  // namespace
