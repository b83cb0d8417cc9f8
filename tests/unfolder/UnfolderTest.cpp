// The library by itself, on models that are written by hand. Centimetres.

#include <gmock/gmock.h>

#include <fstream>
#include <iomanip>

#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "unfolder/Model.h"

namespace unfolder {

// With C linkage both entry points are found by their plain names, although they are declared
// inside the namespace.
extern "C" FirstStep manicap_abwickeln_3D;
extern "C" SecondStep manicap_process_contour;

namespace {

using std::numbers::pi;
using namespace testing;

constexpr double kThickness = 0.1, kKFactor = 0.44;

std::ostream& operator<<(std::ostream& out, KyGeVector3d const& v)
{
  return out << v.x << ' ' << v.y << ' ' << v.z;
}

// Runs both steps of the library through files in the temporary directory: the model gives the
// faces, the faces give the result, and the first body of that lands in m_result. A test may
// change m_setup and m_block before it calls Unfold; they stay changed until the test ends.
class Unfolder : public Test {
protected:
  static std::string Path(char const* name)
  {
    return BLx::MakeNarrowString(BLxUtil::GetTempDirEnvVar()) + '/' + name;
  }

  std::int32_t Unfold(std::string const& model)
  {
    // The stream is a temporary, so the file is written and closed before the library opens it.
    std::ofstream(Path("model")) << model;
    std::int32_t const first = manicap_abwickeln_3D(Path("model").c_str(), Path("faces").c_str(), &m_block);
    // A model without a bend still goes on to the second step. After any other code m_result keeps
    // what it held before.
    if (first != kDone && first != kNoBend)
      return first;
    ContourBlock contour;
    std::int32_t const second =
        manicap_process_contour(Path("faces").c_str(), Path("result").c_str(), &contour);
    m_result = ReadFile(Path("result").c_str()).at(0);
    return second == kDone ? first : second;
  }

  // The order of these members matters: the name points into this string, the setup points to the
  // name, and the block points to the setup.
  std::string m_errorFile = Path("errors");
  char const* m_errorFileName = m_errorFile.c_str();
  SetupBlock m_setup{.kFactor = kKFactor, .errorFile = &m_errorFileName};
  UnfoldBlock m_block{
      .mode = UnfoldBlock::kFaceSet, .thickness = kThickness, .tolerance = 1e-4, .setup = &m_setup};
  Body m_result;
};

// A square plate, and from its edge a quarter of a cone about z whose neutral layer has its apex at the
// origin and reaches from 4 to 8. `sense` chooses the outer or the inner skin.
std::string Cone(int sense, int axis)
{
  // The distance of the skin from the neutral layer along the normal: 0.056 outwards for the outer
  // skin, 0.044 inwards for the inner one.
  double const half = pi / 6, offset = (sense > 0 ? 1 - kKFactor : -kKFactor) * kThickness;
  auto const normalAt = [&](double turn) {
    return KyGeVector3d(std::cos(half) * std::cos(turn), std::cos(half) * std::sin(turn), -std::sin(half));
  };
  auto const at = [&](double turn, double slant) {
    return KyGeVector3d(std::sin(half) * std::cos(turn), std::sin(half) * std::sin(turn), std::cos(half)) *
               slant +
           normalAt(turn) * offset;
  };
  // At turn 0 the cone's tangent runs along y, so a plate laid out this way continues the cone
  // without a kink.
  KyGeVector3d const aside(0, -4, 0);
  std::ostringstream text;
  text << std::fixed << std::setprecision(10) << "A 0\nB 0 F\n";
  int id = 0;
  for (KyGeVector3d const& point : {at(0, 4),
                                    at(0, 8),
                                    at(0, 8) + aside,
                                    at(0, 4) + aside,
                                    at(pi / 2, 8),
                                    at(pi / 2, 4),
                                    {0, 0, at(0, 4).z},
                                    {0, 0, at(0, 8).z}})
    text << "P " << id++ << ' ' << point << '\n';
  // The loops name their edges out of running order, and the second one is broken over two lines.
  // The skin's own apex lies at -offset / sin(half) on the axis, which is z = -0.112 for the outer
  // skin.
  text << "E 0 0 1 0 0 0 L\nE 1 1 2 0 0 0 L\nE 2 3 2 0 0 0 L\nE 3 3 0 0 0 0 L\nE 4 4 5 0 0 0 L\n"
       << "E 5 5 0 0 0 -1 C 6 " << at(0, 4).x << "\na CAD_DATA 0 pEDGE 77\nE 6 1 4 0 0 1 C 7 " << at(0, 8).x
       << '\n'
       << "F 0 P " << normalAt(0) * sense << "\nL 0 N 0 2 0 1 3\n"
       << "F 1 X " << sense << " 0 0\na EXSP_FACE 0 C 0 0 " << -offset / std::sin(half) << " 0 0 " << axis
       << " 0 " << half << "\na CAD_DATA 0 pFACE 9\nL 1 N 0 4 0\n6 5\n";
  return text.str();
}

TEST_F(Unfolder, AConeBecomesASectorOfItsNeutralLayer)
{
  for (auto const& [sense, axis] : {std::pair(1, 1), {1, -1}, {-1, 1}}) {
    ASSERT_EQ(Unfold(Cone(sense, axis)), kDone);
    std::vector<Edge> arcs;
    std::ranges::copy_if(m_result.edges, std::back_inserter(arcs),
                         [](Edge const& edge) { return edge.kind == Edge::kArc; });
    ASSERT_EQ(arcs.size(), 2u);
    std::ranges::sort(arcs, {}, &Edge::radius);
    EXPECT_THAT(arcs[0].notes, ElementsAre("a CAD_DATA 0 pEDGE 77"));
    KyGePoint3d const apex = m_result.points[arcs[1].centre];
    double const angle =
        (m_result.points[arcs[1].start] - apex).angleTo(m_result.points[arcs[1].end] - apex, arcs[1].normal);
    // The quarter turn shrinks by the sine of the half angle: π / 2 * 0.5.
    EXPECT_NEAR(angle, pi / 4, 1e-9);
    // π / 8 * (64 - 16) = 6 π square centimetres, times 100 for square millimetres.
    EXPECT_NEAR(100 * angle / 2 * (std::pow(arcs[1].radius, 2) - std::pow(arcs[0].radius, 2)), 1884.955592,
                1e-6);

    ASSERT_EQ(m_result.faces.size(), 1u);
    // Plate and sector become one face: the edge they shared is gone, and three edges of each
    // remain.
    EXPECT_THAT(m_result.faces[0].loops, ElementsAre(SizeIs(6)));
    Edge const& middle = m_result.edges.at(m_result.faces[0].middleLines.at(0));
    EXPECT_THAT(middle.notes, ElementsAre("a CAD_DATA 0 pFACE 9"));
    EXPECT_NEAR((m_result.points[middle.end] - apex).angleTo(m_result.points[arcs[1].start] - apex), pi / 8,
                1e-9);
    EXPECT_NEAR(m_result.points[middle.start].distanceTo(m_result.points[middle.end]), 4, 1e-9);
  }
}

// A plate of 5 by 1 at z = 0, and from its edge x = 5 the inside of a right angle of radius 0.1.
constexpr char kBend[] = R"(A 0
B 0 F
P 0 0 0 0
P 1 5 0 0
P 2 5 1 0
P 3 0 1 0
P 4 5.1 0 0.1
P 5 5.1 1 0.1
P 6 5 0 0.1
P 7 5 1 0.1
E 0 0 1 0 0 0 L
E 1 1 2 0 0 0 L
E 2 2 3 0 0 0 L
E 3 3 0 0 0 0 L
E 4 1 4 0 -1 0 C 6 0.1
E 5 4 5 0 0 0 L
E 6 2 5 0 -1 0 C 7 0.1
F 0 P 0 0 1
L 0 N 0 0 1 2 3
F 1 C -1 0 0
a CYL_FACE 0 5 0 0.1 0 1 0 0.1
L 1 N 0 1 4 5 6
)";

// Replaces the first occurrence. If the text isn't there, replace() throws, so an edit that no
// longer fits the model can't pass unnoticed.
std::string Edited(std::string text, std::string_view from, std::string_view to)
{
  return text.replace(text.find(from), from.size(), to);
}

TEST_F(Unfolder, WhatATableLacksIsToldAndGuessed)
{
  struct Case {
    char const *table, *errors;
    double allowance;
  };
  // The length of the neutral layer round the right angle, at radius 0.1 + 0.044.
  double const guess = pi / 2 * (0.1 + kKFactor * kThickness);
  std::string const path = Path("my table");
  m_setup.method = SetupBlock::kByTable;
  m_setup.bendTable = path.c_str();
  // An allowance from a table is twice the outer radius, 0.4, less the table's value. In the first
  // table radius 1 mm lies a third of the way from 0.5 to 2: that gives 1 at 60 degrees and 3 at
  // 120, so 2 mm at 90. The tables with an error fall back on the guess, and the error line starts
  // with the kind of lack.
  for (Case const& each : {Case{"/U mm\n/S 1\n/R 0,5 2\n/A 60 1 1\n/A 120 2 5\n", "", 0.4 - 0.2},
                           {"/U mm\n/T2 0.2\n/S 1\n/R 1.1\n/A 120 9\n/A 90 1.5\n", "", 0.4 - 0.15},
                           {"", "1 0\n", guess},
                           {"/S 0.1\n/R 0.1 0.2\n/A 90 0.1\n", "1 0\n", guess},
                           {"/S 0.1\n/R 0.1\n/A 120 0.1\n", "2 90\n", guess},
                           {"/S 0.2\n/R 0.1\n/A 90 0.1\n", "3 0.1\n", guess},
                           {"/S 0.1\n/R 0.2\n/A 90 0.1\n", "4 0.1\n", guess},
                           {"/S 0.1\n/R 0.1\n/A 90 0.4\n", "5 90\n", guess}}) {
    SCOPED_TRACE(each.table);
    std::ofstream(path) << each.table;
    // The error file and its flag are cleared so that nothing is left over from the case before.
    std::ofstream(m_errorFile).close();
    m_setup.wroteErrorFile = 0;
    ASSERT_EQ(Unfold(kBend), kDone);
    EXPECT_NEAR(std::ranges::max(m_result.points, {}, &KyGePoint3d::x).x, 5 + each.allowance, 1e-9);
    std::ifstream errors(m_errorFile);
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(errors), {}), each.errors);
    EXPECT_EQ(m_setup.wroteErrorFile, *each.errors != 0);
  }
}

TEST_F(Unfolder, EachFailureHasItsCode)
{
  // Without its second face the model keeps the bend's points and edges, which no loop uses; they
  // do no harm.
  std::string const bend = kBend, plate = bend.substr(0, bend.find("F 1"));
  EXPECT_EQ(Unfold(plate), kNoBend);
  EXPECT_EQ(Unfold(Edited(bend, "F 0 P 0 0 1", "F 0 X 0 0 0")), kNoStart);
  EXPECT_EQ(Unfold(Edited(bend, "a CYL_FACE 0 5 0 0.1 0 1 0 0.1", "a EXSP_FACE 0 X")), kNotDevelopable);
  EXPECT_EQ(Unfold(Edited(bend, "E 6 2 5", "E 6 2 2")), kRing);
  EXPECT_EQ(Unfold(Edited(plate, "E 1 1 2 0 0 0 L", "E 1 1 2 0 0 1 P\na POLY_EDGE 0 1 4") +
                   "F 1 P 0 0 1\nL 1 N 0 1\n"),
            kNotDevelopable);
  // In turn: a point that doesn't exist, a number given twice, a coordinate that is not finite, no
  // body, an edge that doesn't exist, and a last line without its end.
  for (auto const& [from, to] : {std::pair("E 0 0 1", "E 0 0 8"),
                                 {"P 1 5", "P 2 5"},
                                 {"5.1 0", "nan 0"},
                                 {"B 0 F\n", ""},
                                 {"1 4 5 6\n", "1 4 5 7\n"},
                                 {"1 4 5 6\n", "1 4 5 6"}})
    EXPECT_EQ(Unfold(Edited(bend, from, to)), kBadFile) << to;

  m_block.thickness = 0;
  EXPECT_EQ(Unfold(bend), kNoStart);
  // The thickness is still 0 here, yet the code is kBadFile: an open solid is reported ahead of
  // that.
  m_block.mode = UnfoldBlock::kSolid;
  EXPECT_EQ(Unfold(bend), kBadFile);  // it is not closed
}

}  // namespace
}  // namespace unfolder
