#pragma once

#include <map>

#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "commands/FeatureOptions.h"
#include "commands/SheetMetalPart.h"
#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeRef.h"

// The nodes that every command builds its feature from. A command reads:
//
//   part.RequireOwn(each handle that it is given);
//   Transaction transaction(part);
//   feature = NewPrimitive(part, guid, {its states});  // or a collector with such children
//   Finish(part, feature, transaction);
namespace commands {

// An instance of the template with these states by position; the others are null. The creation version
// ("birthday") chooses among the behaviours that the kind has had.
OzeRef<GYxFeature> NewPrimitive(SheetMetalPart const& part, BLxGUID const& templateGuid,
                                std::map<std::size_t, OzeRef<GYxState>> const& states,
                                std::int32_t version = GYxFeature::kCurrentVersion);

// Puts the feature into the browser, commits and updates.
void Finish(SheetMetalPart& part, OzeRef<GYxNode> const& feature, Transaction& transaction);

OzeRef<GYxBodyStateSet> NewBodySet(SheetMetalPart const& part, OzeRef<GYxBody> const& body);

OzeRef<GYxMatchedBody> NewMatchedBody(SheetMetalPart const& part, OzeRef<GYxBody> const& body);

// A set with the collector that keeps it filled with these members.
template <class Set>
OzeRef<Set> NewCollectedSet(SheetMetalPart const& part, GYxStates const& members)
{
  OzeRef<Set> const set = part.New<Set>();
  auto const collector = OzeNew<GYxStateCollector>(set, set, part.Fragment());
  for (OzeRef<GYxState> const& member : members) {
    collector->Add(member);
    set->Add(member);
  }
  return set;
}

// ---- For the handle of a feature that stands in the browser by itself

// Refuses an entry that is no instance of this template.
OzeRef<GYxFeature> FeatureOfKind(OzeRef<GYxNode> const& entry, BLxGUID const& templateGuid);

// Empty for an argument that is not in use.
template <class State>
OzeRef<State> StateOf(OzeRef<GYxFeature> const& feature, std::size_t position)
{
  return PKxPrimitive::InUse<State>(Alive(feature)->GetStates(), position);
}

// ---- Parameters

OzeRef<GYxBool> NewFlag(SheetMetalPart const& part, bool value);
// A parameter of the feature's own. Unless it is given, its expression names the part's.
OzeRef<GYxReal> NewSetting(SheetMetalPart const& part, std::optional<Value> const& given, PKxLength setting);
// The rule's own node unless a choice is given.
template <class Option>
OzeRef<Option> NewChoice(SheetMetalPart const& part, std::optional<typename Option::Value> const& given,
                         OzeRef<Option> const& rule)
{
  return given ? part.New<Option>(*given) : rule;
}
// The parameter that this solid's features take their thickness from.
OzeRef<GYxReal> ThicknessOf(OzeRef<GYxBody> const& body);

// ---- Picks, which follow their entities by name. One that is not of the part is refused.

OzeRef<GYxEdgeId> NewEdgeId(SheetMetalPart const& part, TJxEDGE const& edge);
OzeRef<GYxFaceId> NewFaceId(SheetMetalPart const& part, TJxFACE const& face);
OzeRef<GYxPoint3> NewPointOn(SheetMetalPart const& part, TJxVERTEX const& vertex);

// ---- The states of bends

// What the states of one feature's bends share.
struct BendParameters {
  OzeRef<GYxBody> body;
  OzeRef<GYxReal> thickness, radius, reliefWidth, remnant;
};
BendParameters NewBendParameters(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                 std::optional<Value> const& radius, ReliefOptions const& relief);

// Each state comes with the constraint that feeds it.
template <class State = PKxBendConnectionState>  // or PKxHemConnectionState
OzeRef<State> NewConnection(SheetMetalPart const& part, BendParameters const& bend,
                            PKxBendType::PKxBendTypeValue type);
OzeRef<PKxBendReliefState> NewRelief(SheetMetalPart const& part, BendParameters const& bend,
                                     ReliefOptions const& options);
OzeRef<PKxTransitionState> NewTransition(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                         TransitionOptions const& options);
// Without a style of its own it follows the solid's.
OzeRef<PKxUnfoldStyleState> NewUnfoldStyleState(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                                OzeRef<PKxSheetMetalUnfoldStyle> const& own);
// The stretch of the edge that a feature takes, with its outputs. The id is that of the edge.
OzeRef<PKxFlangeExtent> NewExtent(SheetMetalPart const& part, BendParameters const& bend, TJxEDGE const& edge,
                                  OzeRef<GYxEdgeId> const& id, Extent const& along);

// ---- The states of corners

PKxCornerParameters NewCornerParameters(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                        CornerOptions const& options);
// For all corners of a feature.
OzeRef<PKxCornerState> NewCorner(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                 CornerOptions const& options);
// For one corner, in place of that.
OzeRef<PKxCornerState> NewOverridingCorner(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                           CornerOptions const& options);

}  // namespace commands
