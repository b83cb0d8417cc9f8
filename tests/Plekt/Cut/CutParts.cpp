/*
 * Builds the bent part that the cut tests start from, draws sketches on it, and measures what a
 * cut has done. A test takes the part from TheL(), draws on a face found by a point, cuts, and
 * then asks HasLost for the volume. AccumulatedBy and FacesOf look at one cut by its node instead.
 */
#include "tests/Plekt/Cut/CutParts.h"

#include <iomanip>

#include "host/gy/bodies/GYxComputeContextBodyAttributes.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/tjx/queries/TJxQueries.h"

namespace sheets {

using namespace commands;

SheetMetalPart TheL(PartOptions const& options, double degrees)
{
  SheetMetalPart part(options);
  Sketch outline = AddSketch(part);
  outline.AddRectangle({0, 0}, {50, 100});
  AddFace(part, outline);
  // The edge is picked at the top of the box, so it is found at any thickness. The height of 31
  // counts from the inner faces, and radius 1 takes 1 of it, which leaves 30 flat.
  AddFlange(part, {.edges = {part.EdgeAt({50, 50, part.Box().maxPoint.z})},
                   .distance = 31,
                   .angle = degrees,
                   .bendLocation = PKxFlangeUtil::kBendStartsAtEdge,
                   .heightType = PKxFlangeUtil::kFromInnerFaces});
  return part;
}

Sketch SketchInside(SheetMetalPart& part, double thickness)
{
  return AddSketch(part, part.FaceAt({2, 2, thickness}));
}

Sketch Window(SheetMetalPart& part, double thickness)
{
  Sketch window = SketchInside(part, thickness);
  window.AddRectangle({40, 40}, {60 + kAllowance, 60});
  return window;
}

Sketch IntoTheBend(SheetMetalPart& part)
{
  Sketch rectangle = AddSketch(part, part.FaceAt({2, 2, 0}));
  // Ends 0.5 beyond the bend line at x = 50.
  rectangle.AddRectangle(InSketch(rectangle, {40, 40, 0}), InSketch(rectangle, {50.5, 60, 0}));
  return rectangle;
}

testing::AssertionResult HasLost(SheetMetalPart const& part, double removed, double before)
{
  double const lost = before - part.Volume();
  // Relative to the volume, but absolute below 1, so an expected loss of 0 still has some
  // tolerance.
  if (std::abs(lost - removed) <= kExact * std::max(1.0, removed))
    return testing::AssertionSuccess();
  return testing::AssertionFailure() << std::setprecision(10) << "it has lost " << lost << ", not " << removed
                                     << "; " << testing::PrintToString(part.Problems());
}

double AccumulatedBy(Cut const& cut, SheetMetalPart& part)
{
  // The part stays rolled back afterwards.
  part.RollBackTo(part.Entry(L"Flange1"));
  GYxComputeContext context;
  auto* const accumulator = context.Emplace<GYxComputeContextBodyAccumulatorAttribute>();
  EXPECT_EQ(cut.Node()->Compute(&context), BLxResult());
  double volume = 0;
  for (auto const& [body, operation, feature, merges] : accumulator->GetDataStack())
    volume += operation == kCut && feature == cut.Node() ? 1000 * tjx::get_volume(body) : 0;
  return volume;
}

std::vector<TJxFACE> FacesOf(Cut const& cut, TJxBODY const& body)
{
  std::vector<TJxFACE> faces;
  GYxFeatureUtil::GetFeatureFaces(body, {cut.Node()->GetNodeId()}, faces);
  return faces;
}

}  // namespace sheets
