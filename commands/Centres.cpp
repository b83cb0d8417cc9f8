#include "commands/Centres.h"

#include <algorithm>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchUtil.h"

namespace commands {

OzeRef<GYxBody> SolidUnder(SheetMetalPart const& part, Sketch const& sketch)
{
  auto const onFace = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch.Node()));
  OzeRef<GYxBody> solid = onFace && onFace->FaceInput() ? onFace->FaceInput()->GetInputBody() : nullptr;
  if (!solid)
    solid = part.Solid();
  if (!solid->GetModelerBody())
    throw Refusal(BLxError(kNoParticipatingBody));
  return solid;
}

std::vector<OzeRef<GYxPoint2>> CentresIn(SheetMetalPart const& part, Sketch const& sketch,
                                         std::vector<OzeRef<GYxPoint2>> const& points)
{
  part.RequireOwn(sketch.Node());
  if (points.empty())
    throw Refusal(BLxError(kNoCentrePoints));
  std::vector<OzeRef<GYxPoint2>> centres;
  for (OzeRef<GYxPoint2> const& point : points) {
    part.RequireOwn(point);
    if (point->GetPlanarSketch() != sketch.Node())
      throw Refusal(BLxError(code::kPointOfAnotherSketch));
    if (std::ranges::count(centres, point) == 0)
      centres.push_back(point);
  }
  return centres;
}

}  // namespace commands
