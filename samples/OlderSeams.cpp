#include "samples/OlderSeams.h"

#include <cmath>
#include <ostream>

#include "commands/CornerSeam.h"
#include "commands/Face.h"
#include "commands/Flange.h"
#include "host/blx/BLxText.h"

namespace samples {
namespace {

using namespace commands;

// A plate of 100 x 50 x 1 mm with two flanges of 30 mm at 60 degrees; gap 0.5 mm, straight relief.
SheetMetalPart CornerOf(std::optional<std::int32_t> version)
{
  SheetMetalPart part({.thickness = 1, .bendRadius = 1});
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {100, 50});
  AddFace(part, outline);
  for (KyGePoint3d const edge : {KyGePoint3d(100, 25, 1), {50, 50, 1}})
    AddFlange(part, {.edges = {part.EdgeAt(edge)}, .distance = 30, .angle = 60});

  // 10 mm up the inner edges.
  double const sine = std::sqrt(0.75), out = sine + 5, up = 1.5 + 10 * sine;
  AddCornerSeam(part, {.first = part.EdgeAt({100 + out, 50, up}),
                       .second = part.EdgeAt({100, 50 + out, up}),
                       .gap = 0.5,
                       .reliefType = PKxReliefType::kCornerStraight,
                       .creationVersion = version});
  return part;
}

}  // namespace

bool ShowOlderSeams(std::filesystem::path const& folder, std::ostream& out)
{
  std::filesystem::path const file = folder / "OlderSeam.tmp";
  std::string versions, volumes;
  bool allWell = true;
  for (std::optional<std::int32_t> const version : {std::optional(10), {18}, {35}, {}}) {
    CornerOf(version).Save(file);
    SheetMetalPart const loaded = SheetMetalPart::Load(file);
    std::filesystem::remove(file);
    allWell = allWell && loaded.Problems().empty();
    versions += version ? BLx::FormatString8(L"%12d", *version) : "       today";
    volumes += BLx::FormatString8(L"%12.3f", loaded.Volume());
  }
  out << "\nOne corner seam as several versions make it, saved and loaded\n"
      << "  version    " << versions << "\n  volume, mm3" << volumes << '\n';
  return allWell;
}

}  // namespace samples
