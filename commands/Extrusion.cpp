/*
 * Makes the host's extrusion from a sketch's region, or wraps one that already stands in the
 * browser. AddExtrusion refuses an impossible operation before it opens the transaction, then
 * builds the feature on the part's stored solid and lets Finish complete it. The constructor for
 * an entry checks the template, so Distance reads the same position that AddExtrusion fills.
 */
#include "commands/Extrusion.h"

#include "commands/FeatureParts.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxBoundaryExtractor.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWireSet.h"

namespace commands {

Extrusion::Extrusion(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(entry, GYxExtrusionUtil::g_guid))
{
}

OzeRef<GYxReal> Extrusion::Distance() const
{
  return StateOf<GYxReal>(m_feature, GYxExtrusionUtil::kDistance);
}

Extrusion AddExtrusion(SheetMetalPart& part, Sketch const& sketch, ExtrusionOptions const& options)
{
  using enum GYxExtrusionUtil::Argument;
  constexpr GYxMeaning kLength{meaning::kDistance.nameId, GYxMeaning::kPositive};
  part.RequireOwn(sketch.Node());
  OzeRef<GYxBody> const solid = part.Part()->GetStoredSolidBody();
  // The stored solid can be there as a node while it has no modeler body yet. A join can start
  // from that, but a cut or an intersection has nothing to work on.
  if (!solid->GetModelerBody() && (options.operation == kCut || options.operation == kIntersect))
    throw Refusal(BLxError(kNoParticipatingBody));
  // The profile takes a wire set, so this steps back from the boundary wire to the extractor that
  // directly feeds it.
  auto const region = part.Fragment()->ImmediatePredecessor<GYxBoundaryExtractor>(sketch.Boundary());

  Transaction transaction(part);
  OzeRef<GYxFeature> const extrusion =
      NewPrimitive(part, GYxExtrusionUtil::g_guid,
                   {
                       {kOperation, part.New<GYxOperationEnum>(options.operation)},
                       {kProfile, region->GetWireSet()},
                       {kDirection, sketch.Node()->GetNormal()},
                       {kReverse, NewFlag(part, options.reversed)},
                       {kDistance, part.NewLength(options.distance, kLength)},
                       {kTermination, part.New<GYxTerminationEnum>(GYxTerminationEnum::kDistance)},
                       {kBodies, NewBodySet(part, solid)},
                   });
  Finish(part, extrusion, transaction);
  return Extrusion(extrusion);
}

}  // namespace commands
