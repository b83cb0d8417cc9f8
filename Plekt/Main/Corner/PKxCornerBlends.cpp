/*
 * Puts a style check in front of the host's chamfer and fillet computes. Each compute collects its
 * edge sets and passes them to RequireMatchingStyles; the host's computer runs only if that
 * returns OK. The two creators build the templates that bind these computes to their feature
 * kinds.
 */
#include "Plekt/Main/Corner/PKxCornerBlends.h"

#include <algorithm>

#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/features/GYxBlends.h"

namespace {

using EdgeSets = std::vector<OzeRef<GYxEdgeSet>>;

BLxResult RequireMatchingStyles(GYxComputeContext& context, EdgeSets const& sets, char const* source)
{
  OzeRef<GYxFeature> const feature = PKxPrimitive::ComputingFeature(context);
  OzeRef<GYxPart> const part = GYxPart::Of(*feature);
  // With no part, or in a surrogate compute, the check is skipped and counts as passed.
  if (!part || context.IsSurrogateCompute())
    return {};

  std::vector<std::vector<TJxEDGE>> edges;
  // Null sets are skipped here because the round passes one for each empty group.
  for (OzeRef<GYxEdgeSet> const& set : sets)
    if (set && !set->GetEdges().empty())
      set->GetEdges(&context, edges);
  std::vector<OzeRef<GYxBody>> const bodies = PKxPrimitive::BodiesOf(*part, edges);
  // Styles are compared only across bodies: three edges on one body pass at once, while two edges
  // on two bodies pass only if the styles of both match.
  if (bodies.size() < 2 || PKxUtil::CheckBodiesForMatchingStyles(bodies))
    return {};

  BLxResult const mixed = BLxError(PKxCode::kBodiesDifferInStyle, source);
  PKxDiagnose::Report<PKxDiagInvalidEdges>(&context, feature, feature, mixed, edges);
  // The feature turns sick and the error goes back to the caller, which returns it without running
  // the host's computer.
  feature->SetSick();
  return mixed;
}

BLxResult CornerChamferPrimitiveCompute(GYxComputeContext* context, GYxStates const& states)
{
  BLxResult const styles = RequireMatchingStyles(
      *context, {GYxArgument<GYxEdgeSet>(states, GYxChamfer::kEdges)}, "Main/PKxChamfer");
  return styles.IsOk() ? ChamferComputer(context, states) : styles;
}

BLxResult CornerRoundPrimitiveCompute(GYxComputeContext* context, GYxStates const& states)
{
  EdgeSets sets;
  // Each radius group has its own edge set. All are checked together, so two groups on different
  // bodies are compared with each other too.
  if (auto const groups = GYxArgument<GYxEdgeRadSet>(states, GYxFillet::kGroups))
    for (OzeRef<GYxEdgeRad> const& group : groups->GetEdgeRads())
      sets.push_back(group ? group->GetEdgeSet() : nullptr);
  BLxResult const styles = RequireMatchingStyles(*context, sets, "Main/PKxFillet");
  return styles.IsOk() ? FilletComputer(context, states) : styles;
}

}  // namespace

OzeRef<GYxPrimitiveTemplate> CornerChamferPrimitiveCreator(OzeSegment* segment)
{
  auto const chamfer = PKxPrimitive::MakeTemplate(
      segment, CornerChamferPrimitiveCompute, PKxCornerChamfer::g_guid, PKxCornerChamfer::kDisplayName, {});
  // The host adds its own arguments, which lets the compute read the edges at GYxChamfer::kEdges
  // and hand the states on to ChamferComputer unchanged.
  GYxChamfer::AddTemplateArguments(*chamfer);
  return chamfer;
}

OzeRef<GYxPrimitiveTemplate> CornerRoundPrimitiveCreator(OzeSegment* segment)
{
  auto const round = PKxPrimitive::MakeTemplate(segment, CornerRoundPrimitiveCompute, PKxCornerRound::g_guid,
                                                PKxCornerRound::kDisplayName, {});
  GYxFillet::AddTemplateArguments(*round);
  return round;
}
