/*
 * Makes a flat sheet from a sketch's region: a face feature whose first child is a plate and whose
 * optional second child is a bend to the existing sheet. TargetOf picks the solid, which then
 * supplies the plate's thickness, its body set and the body for the bend. All nodes are made
 * within one transaction, including a new solid if there is one, and Finish closes it.
 */
#include "commands/Face.h"

#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "commands/Centres.h"
#include "commands/FeatureParts.h"
#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"

namespace commands {
namespace {

OzeRef<GYxBody> NewSolid(SheetMetalPart const& part)
{
  auto const solid = part.New<GYxBody>();
  PKxUtil::SetBodySheetMetalStyleOverride(solid, {}, true);
  return solid;
}

OzeRef<GYxBody> TargetOf(SheetMetalPart const& part, Sketch const& sketch, FaceOptions const& options)
{
  // An edge picked for the bend settles the solid and wins over newBody; only the first edge is
  // looked at. A new solid is made only if the part already has a body, otherwise SolidFor
  // chooses.
  if (options.bend && !options.bend->edges.empty())
    return part.BodyOf(options.bend->edges.front());
  return options.newBody && part.Body() ? NewSolid(part) : SolidFor(part, sketch);
}

}  // namespace

OzeRef<PKxFaceFeature> AddFace(SheetMetalPart& part, Sketch const& sketch, FaceOptions const& options)
{
  part.RequireOwn(sketch.Node());
  Transaction transaction(part);
  OzeRef<GYxWire> const boundary = sketch.Boundary();
  OzeRef<GYxBody> const body = TargetOf(part, sketch, options);
  auto const side = options.reversed ? PKxOffsetDirectionType::kReversed : PKxOffsetDirectionType::kAlong;

  auto const face = part.New<PKxFaceFeature>();
  face->AddChild(NewPrimitive(
      part, PKxPlate::g_guid,
      {
          {PKxPlate::kProfile, boundary},
          {PKxPlate::kDirection, sketch.Node()->GetNormal()},
          {PKxPlate::kOffsetDirection, part.New<PKxOffsetDirectionType>(side)},
          {PKxPlate::kThickness, PKxUtil::GetSheetMetalRuleState(body)->GetRuleStateThicknessRef()},
          {PKxPlate::kDimensions, part.New<GYxFeatureDimInfoState>()},
          {PKxPlate::kBodies, NewBodySet(part, body)},
          {PKxPlate::kOperation, part.New<GYxOperationEnum>(kNewBody)},
      }));
  // The plate has to be a child by now, because the bend is built on what GetPlate returns.
  if (options.bend)
    face->AddChild(NewBendOfPlate(part, face->GetPlate(), body, *options.bend));
  Finish(part, face, transaction);
  return face;
}

}  // namespace commands
