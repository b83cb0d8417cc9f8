#pragma once

#include <cstdint>

#include "Plekt/diagnoses/PKxCurveList.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"

class BLxResultMessageParent;
class GYxBody;
class GYxComputeContext;
class GYxMatchedBody;

// How the compute of a feature that changes one body begins and ends.
namespace PKxPrimitive {

// False when the feature is sick or comatose by its inputs; it has then reported what is wrong with them.
bool TakeHealthOfInputs(GYxComputeContext& context, GYxStates const& states);
// An error unless the argument holds exactly one body, with a solid in it.
BLxResult OnlyBodyOf(OzeRef<GYxMatchedBody> const& argument, OzeRef<GYxBody>& body);

// Both set the feature's health, tell the user, and answer the result. A bare status says nothing, so
// `otherwise` is told in its place.
BLxResult Fail(GYxComputeContext& context, BLxResult const& result, std::uint32_t otherwise);
BLxResult WarnOfCrossings(GYxComputeContext& context, BLxResult warning, PKxCurveList const& crossings);
// For a compute that went well: where an unfold style had no value for a bend, it has worked with a stand-in
// and has only posted a message. The feature becomes sick, and tells it.
void WarnOfStandIns(GYxComputeContext& context, BLxResultMessageParent const& messages);

}  // namespace PKxPrimitive
