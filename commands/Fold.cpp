#include "commands/Fold.h"

#include "Plekt/Main/Fold/PKxFold.h"
#include "commands/FeatureParts.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/sketches/GYxGeometry3Set.h"
#include "host/gy/sketches/GYxModelImage.h"

namespace commands {
namespace {

// The solid that the sketch lies on; for a sketch on a plane, the part's.
OzeRef<GYxBody> BodyUnder(SheetMetalPart const& part, GYxPlanarSketch const& sketch)
{
  auto const face = OzeCast<GYxFace>(sketch.GetPlacementNode());
  return face && face->GetInputBody() ? face->GetInputBody() : part.BodyOf(part.Body());
}

//   sketch lines -> their images in model space -> set -+
//   parameters -> relief and unfold-style states -------+-> fold
OzeRef<GYxFeature> NewFold(SheetMetalPart const& part, FoldOptions const& options)
{
  GYxStates lines;
  for (OzeRef<GYxCurve2> const& line : options.lines)
    lines.emplace_back(GYxModelImage::Of(line));
  OzeRef<GYxBody> const body = BodyUnder(part, *options.lines.front()->GetPlanarSketch());
  BendParameters const bend = NewBendParameters(part, body, options.radius, options.relief);
  return NewPrimitive(part, PKxFold::g_guid,
                      {
                          {PKxFold::kType, part.New<PKxFoldType>(PKxFoldType::Value(options.position))},
                          {PKxFold::kBendSide, NewFlag(part, !options.reversed)},
                          {PKxFold::kFoldSide, NewFlag(part, !options.otherSide)},
                          {PKxFold::kAngle, part.NewAngle(options.angle)},
                          {PKxFold::kRadius, bend.radius},
                          {PKxFold::kLines, NewCollectedSet<GYxGeometry3Set>(part, lines)},
                          {PKxFold::kRelief, NewRelief(part, bend, options.relief)},
                          {PKxFold::kBody, NewMatchedBody(part, body)},
                          {PKxFold::kThickness, bend.thickness},
                          {PKxFold::kWithRelief, NewFlag(part, true)},
                          {PKxFold::kUnfoldStyle, NewUnfoldStyleState(part, body, options.unfoldStyle)},
                      });
}

}  // namespace

Fold::Fold(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(entry, PKxFold::g_guid)) {}

OzeRef<GYxReal> Fold::Angle() const
{
  return Feature()->GetState<GYxReal>(PKxFold::kAngle);
}

OzeRef<GYxReal> Fold::Radius() const
{
  return Feature()->GetState<GYxReal>(PKxFold::kRadius);
}

Fold AddFold(SheetMetalPart& part, FoldOptions const& options)
{
  if (options.lines.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  for (OzeRef<GYxCurve2> const& line : options.lines)
    part.RequireOwn(line);
  Transaction transaction(part);
  OzeRef<GYxFeature> const fold = NewFold(part, options);
  Finish(part, fold, transaction);
  return Fold(fold);
}

}  // namespace commands
