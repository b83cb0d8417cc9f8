#include <numbers>

#include "commands/Extrusion.h"
#include "commands/Rip.h"
#include "samples/Samples.h"

namespace samples {
namespace {

using namespace commands;

// The pan's section along one axis, drawn out past both ends: a U of walls and floor, or all that it
// encloses.
void AddSection(SheetMetalPart& part, KyGeVector3d const& across, double half,
                GYxOperationEnumValue operation)
{
  KyGeVector3d const up = KyGeVector3d::kZAxis;
  Sketch section =
      AddSketch(part, KyGePlane(KyGePoint3d::kOrigin - across.crossProduct(up) * 60, across, up));
  KyGePoint2d const left(2 - half, 2), right(half - 2, 2);
  std::vector<Sketch::Corner> outline{{{-half, 30}},          {{-half, 2}, left}, {{2 - half, 0}},
                                      {{half - 2, 0}, right}, {{half, 2}},        {{half, 30}}};
  if (operation == kJoin)
    outline.insert(outline.end(), {{{half - 1, 30}},
                                   {{half - 1, 2}, right, true},
                                   {{half - 2, 1}},
                                   {{2 - half, 1}, left, true},
                                   {{1 - half, 2}},
                                   {{1 - half, 30}}});
  section.AddOutline(outline);
  AddExtrusion(part, section, {.distance = 120, .operation = operation});
}

}  // namespace

// A pan of 100 x 60 x 30 mm and 1 mm thick, with an inner radius of 1 mm round its floor. It is drawn closed,
// and each corner is ripped along its upright edge and the mitre of the bends below it, with a gap of 0.5 mm.
commands::SheetMetalPart MakePan()
{
  SheetMetalPart part({.name = L"Pan", .thickness = 1, .bendRadius = 1});
  for (GYxOperationEnumValue const operation : {kJoin, kIntersect}) {
    AddSection(part, KyGeVector3d::kXAxis, 50, operation);
    AddSection(part, KyGeVector3d::kYAxis, 30, operation);
  }

  constexpr double kHalfway = std::numbers::sqrt2;  // round the outside of a bend
  std::vector<TJxEDGE> edges;
  for (KyGePoint2d const sign : {KyGePoint2d(1, 1), {-1, 1}, {-1, -1}, {1, -1}}) {
    edges.push_back(part.EdgeAt({sign.x * 50, sign.y * 30, 15}));
    edges.push_back(part.EdgeAt({sign.x * (48 + kHalfway), sign.y * (28 + kHalfway), 2 - kHalfway}));
  }
  AddCornerRip(part, {.edges = edges, .gap = 0.5});
  return part;
}

}  // namespace samples
