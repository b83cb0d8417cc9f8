/*
 * Builds small sheet-metal parts through the same commands that the tests exercise, and checks the
 * results. The makers build on each other: a part with options, then a sketched outline made into
 * a face, then a flange. The checks return assertion results that carry the reason for a failure,
 * and IsHealthy ends in IsWhole, so a healthy part is also one undamaged piece.
 */
#include "tests/Plekt/Fixtures/Sheets.h"

#include <unistd.h>

#include <algorithm>

#include "host/blx/BLxText.h"
#include "host/gy/core/GYxNode.h"
#include "host/tjx/queries/TJxIntersect.h"
#include "host/tjx/queries/TJxWalk.h"

namespace sheets {

using namespace commands;

SheetMetalPart EmptyPart(double thickness, double radius)
{
  return SheetMetalPart({.thickness = thickness, .bendRadius = radius});
}

SheetMetalPart Plate(PartOptions const& options)
{
  SheetMetalPart part(options);
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 50});
  AddFace(part, outline);
  return part;
}

SheetMetalPart PlateOf(std::vector<KyGePoint2d> const& corners)
{
  SheetMetalPart part = EmptyPart();
  Sketch outline = AddSketch(part);
  outline.AddPolygon(corners);
  AddFace(part, outline);
  return part;
}

SheetMetalPart Angle(double thickness, double degrees)
{
  SheetMetalPart part = Plate({.thickness = thickness, .bendRadius = 1});
  // The point is the middle of the 50 long edge at x = 100, on the face at z = thickness, so the
  // pick follows the sheet when its thickness changes.
  AddFlange(part, {.edges = {part.EdgeAt({100, 25, thickness})}, .distance = 30, .angle = degrees});
  return part;
}

SheetMetalPart SavedAndLoaded(SheetMetalPart const& part, OzeDatabase::Versions const& older)
{
  // The process id keeps test processes that run side by side from writing to the same file.
  // Within one process the name is reused, so the file is removed once the part is loaded.
  std::filesystem::path const file = testing::TempDir() + "sheet-" + std::to_string(getpid());
  Require(part.Document().Save(file, older));
  SheetMetalPart loaded = SheetMetalPart::Load(file);
  std::filesystem::remove(file);
  return loaded;
}

std::vector<FlangeEdge> EdgesAt(SheetMetalPart const& part, std::vector<KyGePoint3d> const& points)
{
  std::vector<FlangeEdge> edges;
  for (KyGePoint3d const& point : points)
    edges.emplace_back(part.EdgeAt(point));
  return edges;
}

KyGePoint2d InSketch(Sketch const& sketch, KyGePoint3d const& point, double centimetresPerUnit)
{
  // The sketch's transform works in centimetres, so the point is scaled before the inverse and
  // scaled back after it. With 0.1, x = 100 goes in as 10. The third coordinate is dropped, so a
  // point off the plane is projected onto it.
  KyGePoint3d const drawn = sketch.Node()->GetTransform()->GetTransform().inverse() *
                            (KyGePoint3d() + point.asVector() * centimetresPerUnit);
  return {drawn.x / centimetresPerUnit, drawn.y / centimetresPerUnit};
}

testing::AssertionResult IsWhole(TJxBODY const& body)
{
  std::vector<TJxENTITY> faulty;
  // The check can succeed as a call and still list faulty entities, so both answers count.
  if (!tjx::check_entity(body, faulty).IsOk() || !faulty.empty())
    return testing::AssertionFailure() << "the body is damaged";
  if (std::size_t const pieces = tjx::get_all_lumps(body).size(); pieces != 1)
    return testing::AssertionFailure() << "the body has " << pieces << " pieces";
  return testing::AssertionSuccess();
}

testing::AssertionResult IsHealthy(SheetMetalPart const& part)
{
  if (!part.Problems().empty())
    return testing::AssertionFailure() << testing::PrintToString(part.Problems());
  for (OzeRef<GYxNode> const& node : part.Fragment()->GetNodes()) {
    // A suppressed node may be ill without failing the part; only unsuppressed ones count.
    bool const ill = node->IsSick() || node->IsComatose() || !part.Fragment()->FindDiagnoses(node).empty();
    if (ill && node->IsUnsuppressed())
      return testing::AssertionFailure() << node->Dump_Name() << " " << node->GetNodeId() << " is ill";
  }
  return IsWhole(part.Body());
}

testing::AssertionResult HasBox(SheetMetalPart const& part, KyGePoint3d const& min, KyGePoint3d const& max)
{
  auto const [low, high] = part.Box();
  if (low.distanceTo(min) < kExact && high.distanceTo(max) < kExact)
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << "the box is (" << low.x << ", " << low.y << ", " << low.z << ") to ("
                                     << high.x << ", " << high.y << ", " << high.z << ")";
}

testing::AssertionResult Complains(SheetMetalPart const& part, std::uint32_t messageId)
{
  // Its places are filled in the problem.
  std::wstring const text = BLxResult::GetStringFromId(messageId);
  // Cuts the message at each % and seeks the pieces in the problem, in order, each after the end
  // of the one before. "Edge %1 is short" gives "Edge " and " is short", which "Edge 7 is short"
  // contains.
  auto const isIn = [&text](std::wstring const& problem) {
    std::size_t at = 0;
    for (std::size_t from = 0; from < text.size();) {
      // Without a further % the search gives npos, which min turns into the end of the text, so
      // the last piece is the rest.
      std::size_t const place = std::min(text.find(L'%', from), text.size());
      std::wstring const piece = text.substr(from, place - from);
      at = problem.find(piece, at);
      if (at == problem.npos)
        return false;
      at += piece.size();
      // Skips the % and one character after it.
      from = place + 2;
    }
    // An empty text has no pieces and would otherwise match whatever problem there is.
    return !text.empty();
  };
  if (std::ranges::any_of(part.Problems(), isIn))
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << "no \"" << text << "\" in "
                                     << testing::PrintToString(part.Problems());
}

}  // namespace sheets
