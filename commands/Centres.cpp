#include "commands/Centres.h"

#include <algorithm>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/gy/sketches/GYxCurve2Traversal.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/queries/TJxSearch.h"

namespace commands {

OzeRef<GYxBody> SolidFor(SheetMetalPart const& part, Sketch const& sketch)
{
  auto const onFace = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch.Node()));
  OzeRef<GYxBody> const solid = onFace && onFace->FaceInput() ? onFace->FaceInput()->GetInputBody() : nullptr;
  return solid ? solid : part.Solid();
}

OzeRef<GYxBody> SolidUnder(SheetMetalPart const& part, Sketch const& sketch)
{
  OzeRef<GYxBody> const solid = SolidFor(part, sketch);
  if (!solid->GetModelerBody())
    throw Refusal(BLxError(kNoParticipatingBody));
  return solid;
}

OzeRef<GYxBody> SolidAt(SheetMetalPart const& part, std::vector<OzeRef<GYxPath>> const& paths)
{
  std::vector<KyGePoint3d> drawn;
  for (OzeRef<GYxPath> const& path : paths)
    for (OzeRef<GYxLoop> const& loop : path->GetLoops())
      for (OzeRef<GYxCurve2Traversal> const& traversal : loop->GetTraversals())
        if (auto const curve = traversal->MakeKyGeCurve3d())
          drawn.insert(drawn.end(), {curve->evalShare(0), curve->evalShare(0.5), curve->evalShare(1)});

  for (OzeRef<GYxBody> const& solid : part.Part()->GetSolidBodies())
    if (std::ranges::any_of(drawn, [body = solid->GetModelerBody()](KyGePoint3d const& point) {
          return bool(tjx::find_face_at_point(body, point, tjx::get_resfit()));
        }))
      return solid;
  return part.Solid();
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
