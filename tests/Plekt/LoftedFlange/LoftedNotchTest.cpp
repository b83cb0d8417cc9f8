// The kernel's own notches are finished as they lie, so these tests set the layout themselves.
#include <gmock/gmock.h>

#include "Plekt/FlatPattern/Replacement/PKxLoftedFlangeNotchReplace.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxFeatureIdentifier.h"
#include "samples/Samples.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace sheets;

constexpr double kThickness = 0.1;

// The apex lies this far into the material from the middle between the notch's ends.
class SetNotch : public PKxLoftedFlangeNotchReplace {
public:
  SetNotch(TJxUnfold& unfolder, int kind, double depth, double radius)
      : PKxLoftedFlangeNotchReplace(unfolder), m_setKind(kind), m_depth(depth)
  {
    m_filletRadius = radius;
  }
  double width = 0;

private:
  BLxResult compute(TJxEDGE const& edge) override
  {
    BLxResult const result = TJxLoftedFlangeNotchReplace::compute(edge);
    KyGeVector3d const chord = tjx::get_position(m_end) - tjx::get_position(m_start);
    m_kind = static_cast<EKind>(m_setKind);
    m_apex = tjx::get_position(m_start) + chord / 2 + m_front.normal().crossProduct(chord).normal() * m_depth;
    width = chord.length();
    return result;
  }

  int m_setKind;
  double m_depth;
};

struct Outcome {
  BLxResult result;
  double area = 0, width = 0, lineLength = 0;
};

// Of the sample's blank, with the notch at a corner of the square redrawn.
Outcome Redrawn(int kind, double depth = 0, double radius = 0)
{
  commands::SheetMetalPart const part = samples::MakeSquareToRound();
  TJxBODY blank, lines;
  tjx::copy_body(part.Body(), blank);
  TJxFACE const stationary = TJxUnfold::get_align_face(blank, kThickness, {});
  TJxEDGE const rim = tjx::get_all_edges(stationary).front();
  TJxUnfold unfolder;
  unfolder.set_body(blank);
  unfolder.set_thickness(kThickness);
  unfolder.set_alignment(stationary, tjx::edge_mid_position(rim), tjx::edge_mid_direction(rim));

  std::vector<TJxEDGE> atSquare = tjx::get_all_edges(blank);
  std::erase_if(atSquare, [](TJxEDGE const& edge) {
    return tjx::edge_mid_position(edge).distanceTo({10, 10, 0}) > 3;
  });
  EXPECT_TRUE(unfolder.compute().IsOk());
  for (TJxEDGE const& edge : atSquare)
    if (tjx::get_attrib(edge, tjx::get_ATTRIB_TJX_UF_ReplaceEdge_TYPE()))
      TJxLoftedFlangeNotchReplace::Initialize(unfolder, edge);
  std::vector<TJxEDGE> notches, centreLines;
  unfolder.GetLoftedFlangeNotchEdges(notches);
  EXPECT_EQ(notches.size(), 1U);
  unfolder.get_bend_centerlines_front(centreLines);
  unfolder.get_bend_centerlines_back(centreLines);
  std::vector<TJxBODY> wires;
  for (TJxEDGE const& line : centreLines)
    wires.push_back(tjx::get_body(line));
  lines = wires.at(0);
  EXPECT_TRUE(tjx::heal_make_single_body(wires, lines).IsOk());

  BLxResultMessageParent messages;
  SetNotch notch(unfolder, kind, depth, radius);
  Outcome outcome{notch.ComputeNotch(notches.at(0), {}, lines), tjx::get_volume(blank) / kThickness,
                  notch.width};
  messages.AbortMessages();
  std::vector<TJxENTITY> faulty;
  EXPECT_TRUE(tjx::check_entity(blank, faulty).IsOk() && faulty.empty());
  for (TJxEDGE const& line : tjx::get_all_edges(lines))
    outcome.lineLength += tjx::edge_length(line);
  return outcome;
}

TEST(LoftedNotch, LegsFillAndCutTheBlankAndTheCentreLinesFollow)
{
  Outcome const kept = Redrawn(0), closed = Redrawn(1);
  EXPECT_TRUE(kept.result.IsOk() && closed.result.IsOk());
  EXPECT_GT(closed.area, kept.area + 0.1);

  // Shallower than the notch was, and deeper.
  for (double const depth : {0.2, 3.0}) {
    Outcome const pointed = Redrawn(2, depth);
    EXPECT_EQ(pointed.result, BLxResult());
    EXPECT_NEAR(pointed.area, closed.area - closed.width * depth / 2, kExact);
    EXPECT_EQ(pointed.lineLength > kept.lineLength, depth < 1);
  }
}

TEST(LoftedNotch, ARoundedApexGivesBackWhatLiesOutsideItsArc)
{
  constexpr double kDepth = 0.5, kRadius = 0.1;
  Outcome const pointed = Redrawn(2, kDepth), rounded = Redrawn(3, kDepth, kRadius);
  double const half = std::atan(pointed.width / 2 / kDepth);
  EXPECT_EQ(rounded.result, BLxResult());
  EXPECT_NEAR(rounded.area - pointed.area, kRadius * kRadius * (1 / std::tan(half) - kPi / 2 + half), kExact);

  Outcome const failed = Redrawn(3, kDepth, 50), kept = Redrawn(0);
  EXPECT_TRUE(failed.result.IsError());
  EXPECT_NEAR(failed.area, kept.area, kExact);
  EXPECT_NEAR(failed.lineLength, kept.lineLength, kExact);
}

}  // namespace
