/*
 * Asks the registered interface of each feature behind a browser entry for its operation, bodies
 * and parameters, and merges the answers into one Description. Describe checks the entry,
 * FeaturesOf spreads a collector into its child features, and AddTo adds one feature at a time to
 * the shared result. Parameters gather in one node set across the features and are filtered by
 * name only at the end.
 */
#include "commands/Description.h"

#include <algorithm>

#include "commands/Parameters.h"
#include "commands/SheetMetalPart.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"

namespace commands {
namespace {

using GYxFeatExtLib::Bodies, GYxFeatExtLib::GYxFeatureInterface;

// Children that are not features are skipped. An entry that is no collector is tried itself, so
// the result is empty when it is no feature either, which Describe refuses.
std::vector<OzeRef<GYxFeature>> FeaturesOf(OzeRef<GYxNode> const& entry)
{
  auto const collector = OzeCast<GYxBrowserCollector>(entry);
  std::vector<OzeRef<GYxFeature>> features;
  for (OzeRef<GYxNode> const& node : collector ? collector->GetChildren() : GYxNodes{entry}) {
    if (auto const feature = OzeCast<GYxFeature>(node))
      features.push_back(feature);
  }
  return features;
}

void AddNew(Bodies const& found, Bodies& bodies)
{
  // Bodies keep the order in which they are first met: {A, B} with {B, C} added gives {A, B, C}.
  for (OzeRef<GYxBody> const& body : found) {
    if (std::ranges::count(bodies, body) == 0)
      bodies.push_back(body);
  }
}

// The browser offers these for editing. The plate knows them only by the section that is drawn with them.
void AddFlangeDimensions(GYxFeature const& child, GYxNodeSet& parameters)
{
  if (auto const offered = child.FindAttribute<GYxBrowserFlangeChildAttribute>())
    parameters.insert(GYxNodeSet{offered->GetDistance(), offered->GetAngle()});
}

void AddTo(Description& description, OzeRef<GYxFeature> const& feature, GYxNodeSet& parameters)
{
  GYxFeatureInterface* const kind = GYxFeatExtLib::GYxFeatureInterfaceMap::Find(feature->GetTemplateGUID());
  // A kind without a registered interface adds its display name under id 0 and nothing more. Its
  // template may be null, which gives an empty name.
  if (!kind) {
    description.kinds.push_back({0, feature->GetTemplate() ? feature->GetTemplate()->GetDisplayName() : L""});
    return;
  }
  description.kinds.push_back(
      {static_cast<std::uint16_t>(kind->GetFeatureTypeId()), kind->GetFeatureDisplayName()});
  // The first feature that reports an operation decides; later children do not replace it.
  if (description.operation == IFxFeatExtLibUtil::kNoOperation)
    description.operation = kind->GetOperation(feature);

  Bodies inputs, targets, consumed;
  kind->GetInputBodies(feature, inputs);
  kind->GetTargetBodies(feature, targets);
  kind->GetConsumedBodies(feature, consumed);
  AddNew(inputs, description.inputBodies);
  AddNew(targets, description.targetBodies);
  AddNew(consumed, description.consumedBodies);
  AddFlangeDimensions(*feature, parameters);
  kind->GetFeatureInputParameters(feature, parameters);
}

}  // namespace

Description SheetMetalPart::Describe(OzeRef<GYxNode> const& entry) const
{
  RequireAlive(entry);
  // A node from another document is refused before any feature kind is asked about it.
  if (Oze::DatabaseOf(entry) != m_document.get())
    throw Refusal(BLxError(code::kNotOfThePart));
  std::vector<OzeRef<GYxFeature>> const features = FeaturesOf(entry);
  if (features.empty())
    throw Refusal(BLxError(code::kNoFeature, {}, {entry->GetBrowserLabel()}));

  Description description;
  GYxNodeSet parameters;
  for (OzeRef<GYxFeature> const& feature : features)
    AddTo(description, feature, parameters);
  // What has no name is worked out by the feature itself, such as the length of a roll.
  for (OzeRef<GYxNode> const& node : parameters) {
    if (auto const parameter = OzeCast<GYxReal>(node); !NameOf(parameter).empty())
      description.parameters.push_back(parameter);
  }
  return description;
}

}  // namespace commands
