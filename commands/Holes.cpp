#include "commands/Holes.h"

#include "commands/Centres.h"
#include "commands/FeatureParts.h"
#include "commands/Meanings.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/sketches/GYxPoint2.h"

namespace commands {

Holes::Holes(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(entry, GYxHole::g_guid)) {}

OzeRef<GYxReal> Holes::Diameter() const
{
  return StateOf<GYxReal>(m_feature, GYxHole::kDiameter);
}

OzeRef<GYxReal> Holes::Depth() const
{
  return StateOf<GYxReal>(m_feature, GYxHole::kDepth);
}

Holes AddHoles(SheetMetalPart& part, HoleOptions const& options)
{
  std::vector<OzeRef<GYxPoint2>> const centres = CentresIn(part, options.sketch, options.points);
  OzeRef<GYxBody> const solid = SolidUnder(part, options.sketch);

  Transaction transaction(part);
  auto const placement = part.New<GYxHolePlacementState>(centres);
  part.New<GYxHolePlacement>(placement);
  Value const depth = options.depth.value_or(ThicknessOf(solid)->GetName());
  OzeRef<GYxFeature> const holes =
      NewPrimitive(part, GYxHole::g_guid,
                   {
                       {GYxHole::kDiameter, part.NewLength(options.diameter, meaning::kDiameter)},
                       {GYxHole::kDepth, part.NewLength(depth, meaning::kDepth)},
                       {GYxHole::kBody, NewMatchedBody(part, solid)},
                       {GYxHole::kPlacement, placement},
                   });
  Finish(part, holes, transaction);
  return Holes(holes);
}

}  // namespace commands
