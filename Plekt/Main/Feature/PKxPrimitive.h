#pragma once

#include <cstdint>
#include <vector>

#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/oze/OzeRef.h"
#include "host/oze/OzeVMeta.h"

class GYxBody;
class GYxPart;
class GYxToolBodyCacheAttribute;
class OzeMetaType;
class OzeSegment;
class PKxSheetUnion;
class PKxTransitionState;
class PKxUnfoldStyleState;

// What the computes of the module's primitive templates have in common.
namespace PKxPrimitive {

struct Argument {
  OzeMetaType const* type;
  HoKernel::EArgKind kind;
  std::uint32_t label = 0;
};

template <class State>
Argument Input(std::uint32_t label = 0)
{
  return {OzeMeta<State>::Get(), HoKernel::kInput, label};
}

template <class State>
Argument InOut(std::uint32_t label = 0)
{
  return {OzeMeta<State>::Get(), HoKernel::kInOut, label};
}

template <class State>
Argument Output(std::uint32_t label)
{
  return {OzeMeta<State>::Get(), HoKernel::kOutput, label};
}

OzeRef<GYxPrimitiveTemplate> MakeTemplate(OzeSegment* segment, GYxComputeFunction compute,
                                          BLxGUID const& guid, std::uint32_t displayName,
                                          std::vector<Argument> const& arguments,
                                          GYxBrowserRepFunction browserRep = nullptr);

// The argument when it is a State and in use, else an empty reference.
template <class State>
OzeRef<State> InUse(GYxStates const& states, std::size_t position)
{
  OzeRef<State> const state = GYxArgument<State>(states, position);
  return state && !state->IsNull() ? state : nullptr;
}

// The feature whose template is being computed.
OzeRef<GYxFeature> ComputingFeature(GYxComputeContext const& context);

// The solids that the edges lie in, each once, in the order of the picks.
std::vector<OzeRef<GYxBody>> BodiesOf(GYxPart const& part, std::vector<std::vector<TJxEDGE>> const& edges);

// The feature's cache, emptied for this compute; none within an occurrence of a pattern.
OzeRef<GYxToolBodyCacheAttribute> StartToolCache(GYxComputeContext const& context);

// Cuts the tool from the blank, or joins it; an empty one does nothing. The cache, which may be empty, gets
// the tool only once that has done its work.
BLxResult UseTool(GYxOperationEnumValue operation, TJxBODY const& tool, TJxBODY const& blank,
                  OzeRef<GYxToolBodyCacheAttribute> const& cache);
// The same for a plate, which becomes the sheet when there is none yet.
BLxResult JoinPlate(TJxBODY const& plate, TJxBODY& sheet, OzeRef<GYxToolBodyCacheAttribute> const& cache);

// The same for sheet that brings bends along. The joint tells afterwards whether it clashes with the sheet.
BLxResult JoinBentSheet(TJxBODY const& bent, TJxBODY& sheet, OzeRef<GYxToolBodyCacheAttribute> const& cache,
                        PKxSheetUnion& joint);

// What is done with new sheet, whatever the user asked for: it joins a sheet that is there, and cannot join
// one that is not.
std::uint16_t OperationOn(TJxBODY const& sheet, std::uint16_t asked, WDxFeatureIdentifier const& feature);

// Gives the connection the feature's own transition or, when that is not in use, the part's.
void PassTransition(OzeRef<GYxFeature> const& feature, OzeRef<PKxTransitionState> const& own,
                    PKxBendConnectionState& connection);

// The state that says how the bends of a plate unfold: that of the bend beside it in its flange. May be
// empty.
OzeRef<PKxUnfoldStyleState> UnfoldStyleStateOfPlate(GYxFeature const& plate);

}  // namespace PKxPrimitive
