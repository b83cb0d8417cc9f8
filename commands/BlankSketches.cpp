#include "commands/BlankSketches.h"

#include <algorithm>

#include "Plekt/FlatPattern/PKxASide.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/FlatPattern/Sketches/PKxFPTransposeSketchConstraint.h"
#include "Plekt/FlatPattern/Sketches/PKxFacePosConstraint.h"
#include "Plekt/FlatPattern/Sketches/PKxSketchPlaces.h"
#include "host/gy/bodies/GYxFace.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxFPTransSourceSketchAttribute.h"

namespace commands {
namespace {

// As the folded part is after its update.
TJxFACE StationaryFaceOf(FlatPattern const& pattern)
{
  pattern.Folded().Update();
  OzeRef<GYxFace> const start = pattern.Node()->GetStartFace();
  if (!start || pattern.Feature()->IsComatose())
    throw Refusal(BLxError(code::kNoBlank));
  return PKxFirstFaceOf(start, start->GetModelerBody());
}

}  // namespace

Sketch ShowOnBlank(SheetMetalPart& part, Sketch const& sketch)
{
  OzeRef<GYxPlanarSketch> const source = sketch.Node();
  part.RequireOwn(source);
  OzeRef<GYxPlanarSketch> copy;
  if (source->IsFPTransSourceSketch(copy) && copy)
    return {part, copy};

  FlatPattern const pattern(part);
  TJxFACE const stationary = StationaryFaceOf(pattern);
  source->UnsetFPTransSourceSketch();
  OzeNew<GYxFPTransSourceSketchAttribute>(source, source);
  if (std::ranges::count(CollectTransposedSketchSources(part.Part(), stationary), source) == 0) {
    source->UnsetFPTransSourceSketch();
    throw Refusal(BLxError(code::kSketchOffTheSheet));
  }
  // The flat pattern's node would make it too, but that may be waiting for its update.
  CreateTransposedSketches({source}, pattern.Feature());
  part.New<PKxFacePosConstraint>(source);
  part.Update();
  source->IsFPTransSourceSketch(copy);
  return {part, copy};
}

void HideOnBlank(SheetMetalPart& part, Sketch const& sketch)
{
  for (OzeRef<GYxNode> const& node : GYxNodes(FlatPattern(part).Part()->GetFragment()->GetNodes())) {
    auto const keeper = OzeCast<PKxFPTransposeSketchConstraint>(node);
    if (keeper &&
        (keeper->GetSourceSketch() == sketch.Node() || keeper->GetCopiedSketch() == sketch.Node())) {
      Require(GYxFeatureUtil::DeleteNodes({keeper->GetCopiedSketch(), keeper}, true));
      part.Update();
      return;
    }
  }
  throw Refusal(BLxError(code::kSketchNotShown));
}

Sketch AddSketch(FlatPattern const& pattern)
{
  SheetMetalPart part = pattern.Folded();
  TJxFACE const stationary = StationaryFaceOf(pattern);
  Transaction transaction(part);
  Sketch copy = ShowOnBlank(part, AddSketch(part, stationary));
  transaction.Commit();
  return copy;
}

}  // namespace commands
