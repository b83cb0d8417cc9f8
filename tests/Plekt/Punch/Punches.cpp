#include "tests/Plekt/Punch/Punches.h"

#include <map>

#include "commands/Face.h"
#include "commands/Flange.h"
#include "commands/FlatPattern.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/kyge/KyGePoint2d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/oze/OzeMetaType.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/queries/TJxQueries.h"

namespace sheets {

using namespace commands;

namespace {

using Drawing = std::function<void(Sketch&)>;

Sketch Drawn(Sketch sketch, Drawing const& draw)
{
  draw(sketch);
  return sketch;
}

PunchTool Cutter(SheetMetalPart& part, std::wstring const& name, Drawing const& outline)
{
  PunchTool tool = AddPunchTool(part, {.name = name, .punchId = name.substr(0, 2)});
  tool.Cut(Drawn(tool.AddSketch(), outline), L"Thickness");
  Drawn(tool.AddPlan({0, 0}), outline);
  return tool;
}

PunchTool Former(SheetMetalPart& part, std::wstring const& name, Drawing const& outside,
                 Drawing const& inside)
{
  PunchTool tool = AddPunchTool(part, {.name = name, .punchId = name.substr(0, 2)});
  tool.Join(Drawn(tool.AddSketch(), outside), L"Thickness + Depth");
  tool.Cut(Drawn(tool.AddSketch(), inside), L"Depth");
  Drawn(tool.AddPlan({0, 0}), outside);
  return tool;
}

Drawing Circle(double diameter)
{
  return [=](Sketch& sketch) { sketch.AddCircle({0, 0}, diameter / 2); };
}

Drawing Rectangle(double length, double width)
{
  return [=](Sketch& sketch) { sketch.AddRectangle({-length / 2, -width / 2}, {length / 2, width / 2}); };
}

}  // namespace

PunchTool RoundTool(SheetMetalPart& part, double diameter)
{
  return Cutter(part, L"Round", Circle(diameter));
}

PunchTool SquareTool(SheetMetalPart& part, double side)
{
  return Cutter(part, L"Square", Rectangle(side, side));
}

PunchTool LopsidedTool(SheetMetalPart& part)
{
  return Cutter(part, L"Triangle", [](Sketch& sketch) { sketch.AddPolygon({{0, 0}, {6, 0}, {0, 3}}); });
}

PunchTool BossTool(SheetMetalPart& part)
{
  return Former(part, L"Boss", Circle(12), Circle(10));
}

PunchTool LanceTool(SheetMetalPart& part)
{
  return Former(part, L"Lance", Rectangle(12, 4), Rectangle(10, 4));
}

PunchTool RibTool(SheetMetalPart& part)
{
  return Former(part, L"Rib", Rectangle(20, 6), Rectangle(18, 4));
}

SheetMetalPart NarrowAngle()
{
  SheetMetalPart part = PlateOf({{0, 0}, {50, 0}, {50, 100}, {0, 100}});
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, 1})}, .distance = 29});
  return part;
}

Centres::Centres(SheetMetalPart& part, std::vector<KyGePoint3d> const& places)
    : Centres(part, places.front(), places)
{
}

Centres::Centres(SheetMetalPart& part, KyGePoint3d const& onFace, std::vector<KyGePoint3d> const& places)
    : sketch(AddSketch(part, part.FaceAt(onFace)))
{
  for (KyGePoint3d const& place : places) {
    KyGePoint3d const local =
        sketch.Node()->GetTransform()->GetTransform().inverse() * part.InCentimetres(place);
    points.push_back(sketch.AddPoint({local.x * 10, local.y * 10}));
  }
}

bool HasTopAt(SheetMetalPart const& part, KyGePoint2d const& place)
{
  return bool(tjx::find_face_at_point(part.Body(), part.InCentimetres({place.x, place.y, 1}), kExact));
}

testing::AssertionResult OutlinesFitTheirPunches(SheetMetalPart const& part)
{
  FlatPattern pattern(part);
  pattern.SetPunches(PKxPunchRepType::kFormed);
  TJxBODY formed;
  tjx::copy_body(pattern.Read().value().body, formed);
  pattern.SetPunches(PKxPunchRepType::kSketchAndCentreMark);

  Blank const blank = pattern.Read().value();
  auto const isOnEdge = [&](KyGePoint3d const& point) {
    return std::ranges::any_of(std::array{0.0, -blank.thickness}, [&](double z) {
      return bool(tjx::find_edge_at_point(formed, part.InCentimetres({point.x, point.y, z}), kExact));
    });
  };
  for (BlankPunch const& punch : blank.punches) {
    if (punch.outline.empty())
      return testing::AssertionFailure() << "no outline at " << punch.centre.x << ", " << punch.centre.y;
    for (BlankPunch::Polyline const& line : punch.outline)
      for (KyGePoint3d const& point : {line.front(), line[line.size() / 3], line[line.size() / 2]})
        if (!isOnEdge(point))
          return testing::AssertionFailure() << "no edge at " << point.x << ", " << point.y;
  }
  return blank.punches.empty() ? testing::AssertionFailure() << "no punches" : testing::AssertionSuccess();
}

double BlankVolume(SheetMetalPart const& part)
{
  return tjx::get_volume(FlatPattern(part).Read().value().body) * 1000;
}

testing::AssertionResult IsUpToDate(SheetMetalPart& part)
{
  std::map<OzeRef<GYxNode>, GYxStamp> stamps;
  for (OzeRef<GYxNode> const& node : part.Fragment()->GetNodes())
    stamps[node] = node->GetStamp();
  part.Update();
  for (auto const& [node, stamp] : stamps)
    if (node->GetStamp() != stamp)
      return testing::AssertionFailure()
             << BLx::MakeNarrowString(node->GetMeta()->GetName()) << " has computed";
  return testing::AssertionSuccess();
}

}  // namespace sheets
