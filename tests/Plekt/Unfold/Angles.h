// The L and the U that are unfolded and folded again. All in millimetres.
#pragma once

#include <gmock/gmock.h>

#include "commands/Cut.h"
#include "commands/Unfold.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/queries/TJxQueries.h"
#include "tests/Plekt/Fixtures/Blanks.h"
#include "tests/Plekt/Fixtures/Soundness.h"

namespace sheets {

inline constexpr KyGePoint3d kOnPlate{50, 25, 1};
// On the inside and the outside of the bend at x = 100.
inline constexpr KyGePoint3d kInBend{100.6, 25, 1.2}, kRoundBend{101.2, 25, 0.4};
inline constexpr double kPlateVolume = 5000, kWallVolume = 30 * 50;
inline constexpr double kFoldedFlange = kWallVolume + BendSection() * 50;

// Its wall is 30 long.
inline commands::Flange AddWall(commands::SheetMetalPart& part, KyGePoint3d const& edge,
                                commands::FlangeOptions options = {.distance = 31},
                                commands::Extent const& along = {})
{
  options.edges = {{part.EdgeAt(edge), along}};
  return AddFlange(part, options);
}

inline commands::SheetMetalPart ShapeL()
{
  commands::SheetMetalPart part = Plate();
  AddWall(part, {100, 25, 1});
  return part;
}

inline commands::SheetMetalPart ShapeU()
{
  commands::SheetMetalPart part = ShapeL();
  AddWall(part, {0, 25, 1});
  return part;
}

inline commands::UnfoldOptions AllAboutPlate(commands::SheetMetalPart const& part)
{
  return {.stationary = part.FaceAt(kOnPlate)};
}

inline void CutRectangle(commands::SheetMetalPart& part, KyGePoint2d const& corner,
                         KyGePoint2d const& opposite)
{
  commands::Sketch window = AddSketch(part, part.FaceAt(kOnPlate));
  window.AddRectangle(corner, opposite);
  AddCut(part, window);
}

inline std::vector<KyGePoint3d> CornersOf(TJxBODY const& body)
{
  std::vector<KyGePoint3d> corners;
  for (TJxVERTEX const& vertex : tjx::get_all_vertices(body))
    corners.push_back(tjx::get_position(vertex));
  return corners;
}

// The same number of them, and each of those within 1e-9 cm.
inline testing::AssertionResult HasCorners(TJxBODY const& body, std::vector<KyGePoint3d> const& corners)
{
  if (tjx::get_all_vertices(body).size() != corners.size())
    return testing::AssertionFailure()
           << tjx::get_all_vertices(body).size() << " corners, not " << corners.size();
  for (KyGePoint3d const& corner : corners)
    if (tjx::get_position(tjx::find_vertex(body, corner)).distanceTo(corner) > 1e-9)
      return testing::AssertionFailure()
             << "no corner at " << corner.x << ", " << corner.y << ", " << corner.z << " cm";
  return testing::AssertionSuccess();
}

}  // namespace sheets
