// Which parameters drive a feature. Few are arguments themselves: most lie behind a state that is one, or
// behind the constraint that fills it.

#include <map>
#include <vector>

#include "Plekt/Interfaces/PKxFeatureInterface.h"
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Contour/PKxContourRollProfile.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Main/Hem/PKxHem.h"
#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlange.h"
#include "Plekt/Main/LoftedFlange/PKxLoftedFlangeRegion.h"
#include "Plekt/Main/Rip/PKxRip.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxStateCollector.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxExtrusionUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"

namespace {

using Kind = PKxFeatureKind;

// In the order in which the parameters are listed. The kinds that are missing answer otherwise.
std::map<Kind::Id, std::vector<std::size_t>> const& ArgumentsWithParameters()
{
  // Built on the first call and shared afterwards. An empty list isn't the same as a missing kind:
  // unfold and refold are found, so GetFeatureInputParameters still adds their extra dependencies,
  // whereas a kind without an entry goes to the base class.
  static std::map<Kind::Id, std::vector<std::size_t>> const arguments{
      {Kind::kBend,
       {PKxBend::kThickness, PKxBend::kRadius, PKxBend::kConnection, PKxBend::kRelief, PKxBend::kTransition}},
      {Kind::kCornerChamfer, {GYxChamfer::kDistance, GYxChamfer::kSecondDistance, GYxChamfer::kAngle}},
      {Kind::kCornerSeam,
       {PKxCornerSeam::kThickness, PKxCornerSeam::kGap, PKxCornerSeam::kSecondGap, PKxCornerSeam::kUnread,
        PKxCornerSeam::kTransition, PKxCornerSeam::kReliefSize, PKxCornerSeam::kOverlap}},
      {Kind::kCut, {GYxExtrusionUtil::kDistance, GYxExtrusionUtil::kDraft}},
      {Kind::kCornerRound, {GYxFillet::kGroups}},
      {Kind::kFold,
       {PKxFold::kThickness, PKxFold::kAngle, PKxFold::kRadius, PKxFold::kRelief, PKxFold::kTransition}},
      {Kind::kHem,
       {PKxHem::kThickness, PKxHem::kProfile, PKxHem::kConnection, PKxHem::kRelief, PKxHem::kTransition,
        PKxHem::kDirection}},
      {Kind::kPlate,
       {PKxPlate::kThickness, PKxPlate::kExtents, PKxPlate::kDirection, PKxPlate::kConnection,
        PKxPlate::kCorner, PKxPlate::kCornerOverrides, PKxPlate::kRelief, PKxPlate::kProfile,
        PKxPlate::kTransition}},
      {Kind::kFlangeCorner, {PKxFlangeCorner::kCorner}},
      {Kind::kUnfold, {}},
      {Kind::kRefold, {}},
      {Kind::kLoftedFlange,
       {PKxLoftedFlange::kThickness, PKxLoftedFlange::kRadius, PKxLoftedFlange::kFacetLength,
        PKxLoftedFlange::kFacetAngle, PKxLoftedFlange::kConnection, PKxLoftedFlange::kRegions}},
      {Kind::kRip, {PKxRip::kGap}},
      {Kind::kContourRoll,
       {PKxContourRoll::kThickness, PKxContourRoll::kSection, PKxContourRoll::kAngle, PKxContourRoll::kLength,
        PKxContourRoll::kRadius}},
  };
  return arguments;
}

// ---- What fills a state

template <class Maker>
OzeRef<Maker> MakerOf(OzeRef<GYxState> const& state)
{
  // Looks one step back in the graph, for a node of class Maker directly before the state. The
  // result is null when the state has no fragment; the state itself must not be null.
  return state->GetFragment() ? state->GetFragment()->ImmediatePredecessor<Maker>(state) : nullptr;
}

// An empty constraint is allowed and adds nothing, so callers can pass the result of MakerOf
// straight on.
void AddRealDependencies(OzeRef<GYxDirectedConstraint> const& constraint, GYxNodeSet& parameters)
{
  GYxDependencies inputs;
  if (constraint)
    constraint->GetDependencies(&inputs);
  for (OzeRef<GYxNode> const& input : inputs)
    parameters.insert(OzeCast<GYxReal>(input));
}

// Goes back through the collector that fills the set and keeps the order of its states. States of
// another class are left out, and a set without a collector gives an empty list.
template <class T>
std::vector<OzeRef<T>> GetCollectorInputs(OzeRef<GYxState> const& set)
{
  std::vector<OzeRef<T>> inputs;
  if (auto const collector = MakerOf<GYxStateCollector>(set)) {
    for (OzeRef<GYxState> const& state : collector->States()) {
      if (auto const input = OzeCast<T>(state))
        inputs.push_back(input);
    }
  }
  return inputs;
}

void AddCollectedReals(OzeRef<GYxState> const& set, GYxNodeSet& parameters)
{
  for (OzeRef<GYxReal> const& real : GetCollectorInputs<GYxReal>(set))
    parameters.insert(real);
}

// ---- The parameters behind an argument, by its class

void Add(OzeRef<GYxReal> const& parameter, GYxNodeSet& parameters)
{
  parameters.insert(parameter);
}

// The parameters are inputs of the constraint that makes the connection and aren't read from the
// state itself.
void Add(OzeRef<PKxBendConnectionState> const& connection, GYxNodeSet& parameters)
{
  AddRealDependencies(MakerOf<PKxBendConnectionConstraint>(connection), parameters);
}

void Add(OzeRef<PKxBendReliefState> const& relief, GYxNodeSet& parameters)
{
  parameters.insert(
      GYxNodeSet{relief->GetSavedWidth(), relief->GetDepth(), relief->GetMinTol(), relief->GetSeamGap()});
}

void Add(OzeRef<PKxTransitionState> const& transition, GYxNodeSet& parameters)
{
  parameters.insert(transition->GetTransitionRadius());
}

void Add(OzeRef<PKxCornerState> const& corner, GYxNodeSet& parameters)
{
  parameters.insert(GYxNodeSet{corner->GetReliefSize(), corner->GetGapSize(), corner->GetOmbrelRadiusSize()});
}

void Add(OzeRef<PKxCornerOverrideState> const& overrides, GYxNodeSet& parameters)
{
  for (auto const& [edges, corner] : overrides->GetOverrideMap()) {
    // Edges without a corner are skipped, as the calls below read from it. The overlap is added
    // only for overrides; a plain PKxCornerState goes through its own overload without it.
    if (!corner)
      continue;
    Add(corner, parameters);
    parameters.insert(corner->GetPercentOverlap());
  }
}

// Two steps back: the collector of the set gives the extent states, and the PKxFlangeExtent behind
// each state has the reals among its inputs.
void Add(OzeRef<PKxExtentsSet> const& extents, GYxNodeSet& parameters)
{
  for (auto const& extent : GetCollectorInputs<PKxFlangeExtentState>(extents))
    AddRealDependencies(MakerOf<PKxFlangeExtent>(extent), parameters);
}

// Collectors are nested here. That of the set gives the edge groups, and that of each group gives
// its reals, so two groups with a different real each yield two parameters.
void Add(OzeRef<GYxEdgeRadSet> const& groups, GYxNodeSet& parameters)
{
  for (auto const& group : GetCollectorInputs<GYxEdgeRad>(groups))
    AddCollectedReals(group, parameters);
}

void Add(OzeRef<PKxLoftedFlangeRegionSet> const& regions, GYxNodeSet& parameters)
{
  // Reals turn up at two levels: straight in the region's collector, and in the collector of each
  // bend, which lies under a bend set of the region. Reading only one level would lose the
  // parameters of the other.
  for (auto const& region : GetCollectorInputs<PKxLoftedFlangeRegion>(regions)) {
    AddCollectedReals(region, parameters);
    for (auto const& bends : GetCollectorInputs<PKxLoftedFlangeBendSet>(region)) {
      for (auto const& bend : GetCollectorInputs<PKxLoftedFlangeBend>(bends))
        AddCollectedReals(bend, parameters);
    }
  }
}

// The direction of a plate or hem, which its extent gives.
void Add(OzeRef<GYxVector3> const& direction, GYxNodeSet& parameters)
{
  AddRealDependencies(MakerOf<PKxFlangeExtent>(direction), parameters);
  // Not an alternative to the line above: both makers are looked for. For a PKxFlangeProfile the
  // reals are inputs of its extents, so one more step is needed.
  if (auto const profile = MakerOf<PKxFlangeProfile>(direction))
    AddRealDependencies(profile->GetExtents(), parameters);
}

// The makers are tried in turn and the first that fits decides, so one wire gives the parameters
// of one source. The sketch is the fallback for a wire that belongs to none of the three profiles;
// if there is none either, AddRealDependencies adds nothing.
void Add(OzeRef<GYxWire> const& section, GYxNodeSet& parameters)
{
  if (auto const flange = MakerOf<PKxContourFlangeProfile>(section))
    parameters.insert(GYxNodeSet{flange->GetThickness(), flange->GetBendRadius()});
  else if (auto const roll = MakerOf<PKxContourRollProfile>(section))
    parameters.insert(roll->GetBendRadius());
  else if (auto const hem = PKxHem::FindHemProfile(section))
    parameters.insert(GYxNodeSet{hem->GetLength(), hem->GetGap(), hem->GetRadius(), hem->GetAngle()});
  else
    AddRealDependencies(PKxUtil::FindWireProfileSketch(section), parameters);
}

// Tries the classes from left to right and stops at the first cast that succeeds, since HasTarget
// ends the chain of ||. The class then picks the overload of Add. An argument of none of the
// classes adds nothing, so a new class needs both an overload and a place in the caller's list.
template <class... Classes>
void AddAsOneOf(OzeRef<GYxState> const& argument, GYxNodeSet& parameters)
{
  auto const addAs = [&](auto const& state) {
    if (state)
      Add(state, parameters);
    return state.HasTarget();
  };
  (void)(addAs(OzeCast<Classes>(argument)) || ...);
}

// ---- The punch tool

// The tool's own parameters, and the angle at which it is placed.
void AddParametersOfPunch(OzeRef<GYxFeature> const& punch, GYxNodeSet& parameters)
{
  // Used without a test, because GetFeatureInputParameters has already turned away features
  // without a fragment.
  GYxFragment const& fragment = *punch->GetFragment();
  fragment.GetImmediateKindOfPredecessors(punch, OzeMeta<GYxReal>::Get(), parameters);
  GYxNodeSet placements;
  fragment.GetImmediateKindOfPredecessors(punch, OzeMeta<GYxTransform>::Get(), placements);
  // Each placement that comes from a transform map adds that map's angle; other transforms are
  // passed over.
  for (OzeRef<GYxNode> const& placement : placements) {
    if (auto const map = fragment.ImmediatePredecessor<GYxPunchToolTransformMap>(placement))
      parameters.insert(map->GetAngle());
  }
}

}  // namespace

void PKxFeatureInterface::GetFeatureInputParameters(Feature feature, GYxNodeSet& parameters)
{
  if (!feature || !feature->GetFragment())
    return;
  // Has to come before the lookup, because the table has no entry for the punch tool and it would
  // end up with the base class.
  if (m_kind.id == Kind::kPunchTool)
    return AddParametersOfPunch(feature, parameters);
  auto const arguments = ArgumentsWithParameters().find(m_kind.id);
  if (arguments == ArgumentsWithParameters().end())
    return GYxFeatureInterface::GetFeatureInputParameters(feature, parameters);

  for (std::size_t const position : arguments->second) {
    if (OzeRef<GYxState> const argument = PKxPrimitive::InUse<GYxState>(feature->GetStates(), position))
      AddAsOneOf<GYxReal, PKxBendConnectionState, PKxBendReliefState, PKxTransitionState, PKxCornerState,
                 PKxCornerOverrideState, PKxExtentsSet, GYxEdgeRadSet, PKxLoftedFlangeRegionSet, GYxVector3,
                 GYxWire>(argument, parameters);
  }
  // Reached only by kinds with an entry in the table, after their own arguments.
  GYxDependencies others;
  GetExtraDependencies(feature, &others);
  for (OzeRef<GYxNode> const& other : others)
    parameters.insert(OzeCast<GYxReal>(other));
}
