/*
 * Supplies the default answers that a feature kind inherits, the registry that leads from a
 * template GUID to the kind's interface object, and some free helpers. The defaults read the
 * feature's template: one local helper finds the position of an argument, another collects the
 * states of one kind. They call each other through virtual methods, so a kind that overrides
 * GetTargetBodies also changes GetInputBodies and HasInputBodies, unless it overrides those too.
 * The registry is one list for the whole process and takes no lock.
 */
#include "host/gy/interfaces/GYxFeatureInterface.h"

#include <algorithm>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/oze/OzeVMeta.h"

namespace GYxFeatExtLib {
namespace {

std::vector<FeatureInterfaceInfo>& Registry()
{
  // Built on the first call, so static objects of other files can register before this file's own
  // statics are set up.
  static std::vector<FeatureInterfaceInfo> records;
  return records;
}

// The position of the first argument of the feature's template that passes the test, or -1.
template <class Test>
std::int32_t FindArgument(GYxFeature const& feature, Test test)
{
  OzeRef<GYxTemplate> const itsTemplate = feature.GetTemplate();
  if (!itsTemplate)
    return -1;
  auto const& arguments = itsTemplate->GetArgs();
  auto const found = std::ranges::find_if(arguments, [&](auto const& argument) { return test(*argument); });
  return found == arguments.end() ? -1 : static_cast<std::int32_t>(found - arguments.begin());
}

GYxStates StatesOfKind(OzeRef<GYxFeature> const& feature, HoKernel::EArgKind kind)
{
  GYxStates states;
  if (!feature || !feature->GetTemplate())
    return states;
  auto const& arguments = feature->GetTemplate()->GetArgs();
  // Argument and state share a position. With arguments input, in-out, input and a null state at
  // position 2, asking for kInput gives the state at 0 alone.
  for (std::size_t position = 0; position < arguments.size(); ++position) {
    OzeRef<GYxState> const state = feature->GetState<GYxState>(position);
    if (state && !state->IsNull() && arguments[position]->GetKind() == kind)
      states.push_back(state);
  }
  return states;
}

}  // namespace

bool GYxFeatureInterface::HasInputBodies(Feature feature, GYxNodeSet* bodies)
{
  Bodies inputs;
  // Collected in a list of its own, so that the result speaks of this feature even when the
  // caller's set already holds bodies.
  GetInputBodies(feature, inputs);
  if (bodies) {
    for (OzeRef<GYxBody> const& body : inputs)
      bodies->insert(body);
  }
  return !inputs.empty();
}

bool GYxFeatureInterface::HasOutputBodySet(Feature feature, std::int32_t& position)
{
  auto const isBodySet = [](GYxTemplateArg const& argument) {
    return argument.GetKind() == HoKernel::kInOut && argument.GetType() == OzeMeta<GYxBodyStateSet>::Get();
  };
  // An empty feature also gives -1, so `position` is written on each call. For an input, an in-out
  // body and an in-out body set it becomes 2.
  position = feature ? FindArgument(*feature, isBodySet) : -1;
  return position >= 0;
}

void GYxFeatureInterface::GetTargetBodies(Feature feature, Bodies& bodies)
{
  for (OzeRef<GYxState> const& state : StatesOfKind(feature, HoKernel::kInOut)) {
    GYxNodes nodes;
    // A state that yields no body nodes is tried as a body itself, which covers an argument that
    // holds a single body.
    if (!state->GetBodyNodes(nodes))
      nodes.push_back(state);
    for (OzeRef<GYxNode> const& node : nodes) {
      if (OzeRef<GYxBody> const body = OzeCast<GYxBody>(node))
        bodies.push_back(body);
    }
  }
}

std::int32_t GYxFeatureInterface::GetBodyIndex(Feature feature)
{
  auto const isBody = [](GYxTemplateArg const& argument) {
    // Unlike the search for a body set, this accepts an argument of whichever kind, input or
    // in-out.
    return argument.GetType() == OzeMeta<GYxBody>::Get();
  };
  return feature ? FindArgument(*feature, isBody) : -1;
}

bool GYxFeatureInterface::MultipleBodiesAllowed(Feature feature)
{
  std::int32_t position = 0;
  return HasOutputBodySet(feature, position);
}

void GYxFeatureInterface::GetFeatureInputParameters(Feature feature, GYxNodeSet& parameters)
{
  for (OzeRef<GYxState> const& state : StatesOfKind(feature, HoKernel::kInput))
    parameters.insert(OzeCast<GYxReal>(state));
}

void GYxFeatureInterfaceMap::RegisterFeatures(std::vector<FeatureInterfaceInfo> const& records)
{
  // Old records go first, so a replaced kind moves to the end of the list. Two records with one
  // GUID in the same call both stay, and Find returns the earlier.
  RemoveFeatures(records);
  Registry().insert(Registry().end(), records.begin(), records.end());
}

void GYxFeatureInterfaceMap::RemoveFeatures(std::vector<FeatureInterfaceInfo> const& records)
{
  for (FeatureInterfaceInfo const& gone : records)
    std::erase_if(Registry(), [&](FeatureInterfaceInfo const& record) { return record.guid == gone.guid; });
}

GYxFeatureInterface* GYxFeatureInterfaceMap::Find(BLxGUID const& templateGuid)
{
  auto const found = std::ranges::find(Registry(), templateGuid, &FeatureInterfaceInfo::guid);
  return found == Registry().end() ? nullptr : found->interface;
}

std::vector<FeatureInterfaceInfo> const& GYxFeatureInterfaceMap::All()
{
  return Registry();
}

IFxFeatExtLibUtil::OperationEnum ConvertOperationEnumValue(std::uint32_t operation)
{
  // The values 0 to 4 are contiguous, so one upper bound is enough: 4 gives kIntersect, 5 gives
  // kNoOperation.
  return operation <= IFxFeatExtLibUtil::kIntersect ? static_cast<IFxFeatExtLibUtil::OperationEnum>(operation)
                                                    : IFxFeatExtLibUtil::kNoOperation;
}

bool GetPredecessorBrepIds(OzeRef<GYxFeature> const& feature, GYxNodeSet& ids)
{
  GYxNodes found;
  GYxFeatureUtil::GetInputBrepIds(feature, found);
  for (OzeRef<GYxNode> const& id : found)
    ids.insert(id);
  // Judged by what was found, not by what was new to the set: identifiers that `ids` already held
  // still give true.
  return !found.empty();
}

void GetPredecessorFeatures(OzeRef<GYxBrepId> const& id, GYxNodes& features)
{
  for (std::uint32_t const maker : id->GetMakers()) {
    // Makers are node ids, looked up in the identifier's own fragment. One that gives no node
    // there is left out.
    if (OzeRef<GYxNode> const feature = id->GetFragment()->GetNode(maker))
      features.push_back(feature);
  }
}

}  // namespace GYxFeatExtLib
