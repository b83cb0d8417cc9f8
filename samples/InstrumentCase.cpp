#include "samples/InstrumentCase.h"

#include <numbers>

#include "commands/BendOrder.h"
#include "commands/BlankSketches.h"
#include "commands/CornerRound.h"
#include "commands/CornerSeam.h"
#include "commands/Cut.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "commands/Hem.h"
#include "commands/Pattern.h"
#include "commands/Punch.h"
#include "samples/Samples.h"
#include "samples/Tools.h"

namespace samples {
namespace {

using namespace commands;

// Seen from above; the hems lie inside the long walls. Only the flat floor, between the bends, has a fixed
// corner.
//
//             ,-------------------------.
//     foot   =|   vents                 |
//             |                         |
//            y|   window      number    |
//             '-------------------------'
//            (0, 0)  x
class CaseBuilder {
public:
  explicit CaseBuilder(CaseSize const& size)
      : m_thickness(size.thickness),
        m_height(size.height),
        m_bend(size.thickness + kRadius),
        m_length(size.length - 2 * m_bend),
        m_width(size.width - 2 * m_bend),
        m_part({.name = L"InstrumentCase", .thickness = size.thickness, .bendRadius = kRadius})
  {
    m_part.AddParameter(L"Length", size.length);
    m_part.AddParameter(L"Width", size.width);
    m_part.AddParameter(L"Height", size.height);
    m_part.AddParameter(L"FloorLength", L"Length - 2 * (Thickness + BendRadius)");
    m_part.AddParameter(L"FloorWidth", L"Width - 2 * (Thickness + BendRadius)");
  }

  SheetMetalPart Build()
  {
    AddFloor();
    AddWalls();
    AddHems();
    AddFoot();
    AddOpenings();
    AddBosses();
    AddBlank();
    return std::move(m_part);
  }

private:
  static constexpr double kRadius = 1.5;

  void AddFloor()
  {
    Sketch floor = AddSketch(m_part);
    floor.AddRectangle({0, 0}, {m_length, m_width});
    floor.AddDimensionX({0, 0}, {{m_length, 0}, {m_length, m_width}}, L"FloorLength");
    floor.AddDimensionY({0, 0}, {{0, m_width}, {m_length, m_width}}, L"FloorWidth");
    AddFace(m_part, floor);
  }

  // The short walls cover the ends of the long ones.
  void AddWalls()
  {
    for (KyGePoint2d const edge :
         {KyGePoint2d(m_length / 2, 0), {m_length / 2, m_width}, {0, m_width / 2}, {m_length, m_width / 2}})
      AddFlange(m_part, {.edges = {m_part.EdgeAt({edge.x, edge.y, m_thickness})},
                         .distance = L"Height",
                         .heightType = PKxFlangeUtil::kFromOuterFaces});

    for (KyGePoint2d const corner : {KyGePoint2d(0, 0), {m_length, 0}, {m_length, m_width}, {0, m_width}}) {
      double const outX = corner.x > 0 ? m_bend : -m_bend, outY = corner.y > 0 ? m_bend : -m_bend;
      AddCornerSeam(m_part, {.first = m_part.EdgeAt({corner.x + outX, corner.y, m_height / 2}),
                             .second = m_part.EdgeAt({corner.x, corner.y + outY, m_height / 2}),
                             .seam = PKxCornerTypeEnum::kOverlap,
                             .gap = 0.2,
                             .reliefType = PKxReliefType::kCornerRoundAtVertex,
                             .reliefSize = 6});
    }
  }

  void AddHems()
  {
    for (double const inside : {-kRadius, m_width + kRadius})
      AddHem(m_part, {.edge = m_part.EdgeAt({m_length / 2, inside, m_height}), .length = 10, .gap = 0.5});
  }

  // A joggle of 45 degrees leads it away from the top of the left wall. So far out and up nothing else lies.
  void AddFoot()
  {
    constexpr double kWidth = 60;
    KyGePoint3d const wall(-m_bend, m_width / 2, m_height);
    AddFlange(m_part, {.edges = {{m_part.EdgeAt(wall), Centred{kWidth}}}, .distance = 14, .angle = 45});
    KyGeExtents3d const slope = m_part.Box();
    KyGePoint3d const end(slope.minPoint.x + m_thickness / std::numbers::sqrt2, wall.y, slope.maxPoint.z);
    AddFlange(m_part, {.edges = {m_part.EdgeAt(end)}, .distance = 20, .angle = 45});

    KyGeExtents3d const foot = m_part.Box();
    auto const corner = [&](double side) {
      return m_part.EdgeAt({foot.minPoint.x + m_thickness / 2, wall.y + side * kWidth / 2, foot.maxPoint.z});
    };
    AddCornerRound(m_part, {.groups = {{.edges = {corner(-1), corner(1)}, .radius = 8}}});
  }

  void AddOpenings()
  {
    Sketch window = AddSketch(m_part, m_part.FaceAt({m_length / 2, m_width / 2, m_thickness}));
    window.AddRoundedRectangle({60, -40}, {110, 12}, 4);
    AddCut(m_part, window, {.acrossBends = true});

    Sketch slot = AddSketch(m_part, m_part.FaceAt({m_length / 2, m_width + kRadius, m_height / 2}));
    slot.AddSlot({40, 25}, {40, 50}, 2.5);
    Cut const vent = AddCut(m_part, slot);
    AddPattern(m_part, {.features = {vent.Node()}, .step = {10, 0, 0}, .count = 12});
  }

  // Punched from below, in the corners of the floor. That sketch sees the x axis run to the left.
  void AddBosses()
  {
    constexpr double kInset = 25;
    Sketch below = AddSketch(m_part, m_part.FaceAt({m_length / 2, m_width / 2, 0}));
    Punch const boss = AddPunch(
        m_part,
        {.tool = Boss(m_part), .sketch = below, .points = {below.AddPoint({-kInset, kInset})}, .depth = 4});
    Pattern const all = AddPattern(m_part, {.features = {boss.Node()},
                                            .step = {m_length - 2 * kInset, 0, 0},
                                            .secondStep = {{0, m_width - 2 * kInset, 0}}});
    Require(m_part.Set(all.Spacing(), L"FloorLength - 50 mm"));
    Require(m_part.Set(all.SecondSpacing(), L"FloorWidth - 50 mm"));
  }

  // With the outside up, which bears the number. What is folded onto the walls is bent before these.
  void AddBlank()
  {
    constexpr std::ptrdiff_t kWalls = 4;
    FlatPattern const pattern =
        AddFlatPattern(m_part, {.stationary = m_part.FaceAt({m_length / 2, m_width / 2, 0}),
                                .punches = PKxPunchRepType::kSketchAndCentreMark});
    std::vector<BlankBend> const bends = pattern.Read().value().bends;
    pattern.BendOrder().Reorder({bends.begin() + kWalls, bends.end()});

    Sketch number = AddSketch(m_part, m_part.FaceAt({m_length / 2, -m_bend, m_height / 2}));
    number.AddRectangle({160, 30}, {215, 50});
    number.AddText({165, 36}, L"IC-300", 8);
    ShowOnBlank(m_part, number);
  }

  double const m_thickness, m_height;
  double const m_bend;             // what one takes of an outside measure
  double const m_length, m_width;  // of the floor between them
  SheetMetalPart m_part;
};

}  // namespace

SheetMetalPart MakeInstrumentCase(CaseSize const& size)
{
  return CaseBuilder(size).Build();
}

// A case of 300 x 200 x 80 x 1.5 mm: overlapping corners with round reliefs, hems on the long walls, a
// joggled foot with round corners, vents, a window over a bend, four bosses, and its number on the outside.
SheetMetalPart MakeInstrumentCase()
{
  return MakeInstrumentCase(CaseSize());
}

}  // namespace samples
