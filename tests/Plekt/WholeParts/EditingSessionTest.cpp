// Long runs of mixed edits. The part computes only what each of them touches, and must yet be at all times
// what its dimensions say.

#include <gtest/gtest.h>

#include <array>
#include <random>

#include "commands/FlatPattern.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "tests/Plekt/Fixtures/Sheets.h"

namespace {

using namespace commands;
using namespace sheets;

// A channel with a lip on its right wall, and what its volume and its blank must be.
class Session {
public:
  explicit Session(unsigned seed) : m_random(seed)
  {
    AddFlange(m_part, {.edges = {m_part.EdgeAt({100, 25, 1})}, .distance = 30});
    AddFlange(m_part, {.edges = {m_part.EdgeAt({0, 25, 1})}, .distance = 30});
    AddFlange(m_part, {.edges = {m_part.EdgeAt({102, 25, 31})}, .distance = 30});
    AddFlatPattern(m_part, {.stationary = m_part.FaceAt({50, 25, 1})});
  }

  // Answers what it did.
  char const* EditSomething()
  {
    int const which = Below(kFlanges);
    Flange const flange(m_part.Entry(Label(which)));
    switch (Below(8)) {
      case 0:
      case 1:
        m_part.Set(flange.Distance(), m_heights[which] = Below(4) == 0 ? kTooLow : 10 + Below(30));
        return "height";
      case 2:
        m_part.Suppress(flange.Feature(), m_suppressed[which] = !m_suppressed[which] && Below(2) == 0);
        return "suppress";
      case 3:
        m_active = Below(2) == 0 ? kFlanges : Below(kFlanges);
        m_part.RollBackTo(m_part.Entry(Label(m_active - 1)));
        return "roll";
      case 4:
        m_part.Set(L"Thickness", m_thickness = 1 + Below(4) / 2.0);
        return "thickness";
      case 5:
        m_part.Set(L"BendRadius", m_radius = 1 + Below(3));
        return "radius";
      case 6:
        SketchOf(m_part, L"Face1").Move({{m_length, 0}, {m_length, 50}}, {5, 0});
        m_length += 5;
        m_part.Update();
        return "outline";
      default:
        m_part = SavedAndLoaded(m_part);
        return "reload";
    }
  }

  void Check() const
  {
    double walls = m_length;
    int bends = 0;
    bool broken = false;
    for (int i = 0; i < kFlanges; ++i) {
      walls += Stands(i) ? m_heights[i] - m_radius : 0;
      bends += Stands(i);
      broken = broken || (IsWanted(i) && !Stands(i));
    }
    EXPECT_NEAR(m_part.Volume(), 50 * (walls * m_thickness + bends * BendSection(90, m_radius, m_thickness)),
                kExact);
    EXPECT_NEAR(FlatPattern(m_part).Read().value_or(Blank()).length,
                walls + bends * kPi / 2 * (m_radius + 0.44 * m_thickness), kExact);
    EXPECT_EQ(!m_part.Problems().empty(), broken) << testing::PrintToString(m_part.Problems());
  }

private:
  static constexpr int kFlanges = 3, kRightWall = 0, kLip = 2;
  static constexpr double kTooLow = 0.5;

  static std::wstring Label(int i) { return i < 0 ? L"Face1" : L"Flange" + std::to_wstring(i + 1); }
  int Below(int count) { return static_cast<int>(m_random() % count); }
  bool IsWanted(int i) const
  {
    return i < m_active && !m_suppressed[i] && (i != kLip || IsWanted(kRightWall));
  }
  bool Stands(int i) const
  {
    return IsWanted(i) && m_heights[i] != kTooLow && (i != kLip || Stands(kRightWall));
  }

  std::mt19937 m_random;
  SheetMetalPart m_part = Plate();
  double m_length = 100, m_thickness = 1, m_radius = 1;
  std::array<double, kFlanges> m_heights{30, 30, 30};
  std::array<bool, kFlanges> m_suppressed{};
  int m_active = kFlanges;
};

TEST(EditingSession, ThePartIsAlwaysWhatItsDimensionsSay)
{
  std::size_t const records = tjx::count_records();
  for (unsigned seed = 1; seed <= 4 && !HasFailure(); ++seed) {
    Session session(seed);
    std::string edits;
    for (int step = 0; step < 40 && !HasFailure(); ++step) {
      SCOPED_TRACE(edits += std::string(" ") + session.EditSomething());
      session.Check();
    }
  }
  EXPECT_EQ(tjx::count_records(), records) << "the closed documents have left kernel records";
}

}  // namespace
