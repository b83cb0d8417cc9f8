/*
 * Supplies the interface objects for the sheet-metal kinds, with the records by which they are
 * registered and removed. Five kinds get a class that looks at the feature's arguments, attributes
 * or template, and falls back on the constant answers where it overrides nothing; the others use
 * the base as it is. Records makes the objects on its first call and hands out plain pointers to
 * them from then on. The cut's answers rest on two flags, read through one helper that tells a
 * flag set to false from one that isn't there.
 */
#include "Plekt/Interfaces/PKxFeatureInterfaces.h"

#include <algorithm>
#include <cstdint>
#include <map>
#include <memory>
#include <optional>

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Interfaces/PKxFeatureInterface.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/PunchTool/PKxPunchAttributes.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/blx/BLxText.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxTerminationEnum.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFlangeCopyAttributes.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeVMeta.h"

// The kinds whose answers depend on the feature that is asked about.

namespace {

using Strategy = IFxFeatExtLibUtil::ComputeStrategy;

// ---- The kinds of a flange

class GYxFeatureInterfacePKxPlate final : public PKxFeatureInterface {
public:
  GYxFeatureInterfacePKxPlate() : PKxFeatureInterface(PKxFeatureKind::kPlate) {}

  // It stands on one edge at most.
  bool FeatureQuery13(Feature plate) override
  {
    if (!plate)
      return false;
    auto const edges = plate->GetState<PKxEdgeSetFlangeSet>(PKxPlate::kFlangeEdges);
    // A plate without an edge set stands on no edge and gets a yes, as does one with a single
    // edge; two edges give a no.
    return !edges || edges->CountEdges() < 2;
  }

  // Takes off what copying a flange has left on it.
  void FeatureNotify14(Feature plate) override
  {
    if (!plate)
      return;
    // FindAttribute gives one mark at a time, so the search is repeated until none is left. The
    // loop ends only because each mark found is deleted before the next search.
    while (auto const sketchMark = plate->FindAttribute<GYxPPMCFlangeSketchAttrib>())
      plate->DeleteAttribute(sketchMark);
    if (auto const extentMark = plate->FindAttribute<GYxPPMCFlangeExtentAttrib>())
      plate->DeleteAttribute(extentMark);
  }

  // The plate folds the bends of a flange, so it reads the unfold style that the bend beside it is given.
  void GetExtraDependencies(Feature plate, GYxDependencies* dependencies) override
  {
    if (plate)
      dependencies->insert(
          GYxNodeSet{ContourOffsetOf(*plate), PKxPrimitive::UnfoldStyleStateOfPlate(*plate)});
  }

  void GetAdditionalNodesForStopNode(Feature plate, GYxNodeSet& nodes) override
  {
    nodes.insert(PKxUtil::GetPlateContourProfile(plate));
    // The placement node is reached through the sketch, so a plate without a profile sketch adds
    // neither.
    if (OzeRef<GYxPlanarSketch> const sketch = PKxUtil::GetFeatureProfileSketch(plate))
      nodes.insert(GYxNodeSet{sketch, sketch->GetPlacementNode()});
  }

private:
  // Null for a plate without the contour flange's child attribute.
  static OzeRef<GYxReal> ContourOffsetOf(GYxFeature const& plate)
  {
    auto const child = plate.FindAttribute<GYxBrowserCFlangeChildAttribute>();
    return child ? child->GetOffsetDistance() : nullptr;
  }
};

class GYxFeatureInterfacePKxBend final : public PKxFeatureInterface {
public:
  GYxFeatureInterfacePKxBend() : PKxFeatureInterface(PKxFeatureKind::kBend) {}

  // Here the answer depends on the feature, not on the kind's trait: a bend that sits in a browser
  // collector isn't listed under its body, and one that stands alone is.
  bool CanFeatureDisplayInBrowserUnderBodyNode(Feature bend) override
  {
    return !bend || !GYxBrowserCollector::ParentOf(*bend);
  }
};

// ---- The flat pattern

class GYxFeatureInterfacePKxQrnFlatPattern final : public PKxFeatureInterface {
public:
  GYxFeatureInterfacePKxQrnFlatPattern() : PKxFeatureInterface(PKxFeatureKind::kFlatPattern) {}

  // That of the folded part.
  bool GetDefinitionFragment(Feature feature, OzeRef<GYxFragment>& fragment, bool&) override
  {
    auto const link =
        feature ? feature->GetFragment()->FindAttribute<PKxFlatPatternPartAttribute>() : nullptr;
    // Without the link the caller's fragment is left untouched. With a link that has lost its part
    // it is set to null instead, and the answer is false in both cases.
    if (!link)
      return false;
    fragment = link->GetPart() ? link->GetPart()->GetFragment() : nullptr;
    return fragment.HasTarget();
  }
};

// ---- The cut

// Empty unless the feature is a cut and has that argument.
std::optional<bool> CutFlag(OzeRef<GYxFeature> const& feature, PKxCut::Argument position)
{
  // The template is compared first because the position is one of the cut's own arguments; in a
  // feature of another template the same position could hold something else.
  if (!feature || feature->GetTemplateGUID() != PKxCut::g_guid)
    return {};
  auto const flag = feature->GetState<GYxBool>(position);
  return flag && !flag->IsNull() ? std::optional(flag->GetValue()) : std::nullopt;
}

// A state that is missing or isn't an enum reads as 0, so a caller can't tell it from a choice
// whose value is 0.
std::uint16_t ChoiceOf(OzeRef<GYxState> const& state)
{
  auto const choice = OzeCast<GYxEnum>(state);
  return choice ? choice->GetValue() : 0;
}

class GYxFeatureInterfacePKxCut final : public PKxFeatureInterface {
public:
  GYxFeatureInterfacePKxCut() : PKxFeatureInterface(PKxFeatureKind::kCut) {}

  Strategy GetComputeStrategy(Feature cut, bool optimized) override
  {
    // The special strategies are for cuts known not to go across bends. A normal cut is recomputed
    // whatever its termination; otherwise one that ends at a face or goes through all is
    // recomputed to its end. What remains, such as a cut of fixed depth or one across bends, gets
    // the table's answer: replay if optimized, recompute if not.
    if (IsPlain(cut)) {
      if (IsNormal(cut))
        return IFxFeatExtLibUtil::kRecompute;
      // Reading from the cut needs no null check here, because IsPlain is false for a null
      // feature.
      std::uint16_t const termination =
          ChoiceOf(cut->GetState<GYxTerminationEnum>(GYxExtrusionUtil::kTermination));
      if (termination == GYxTerminationEnum::kToFace || termination == GYxTerminationEnum::kThroughAll)
        return IFxFeatExtLibUtil::kRecomputeToEnd;
    }
    return PKxFeatureInterface::GetComputeStrategy(cut, optimized);
  }

  bool FeatureQuery16(Feature cut) override { return IsNormal(cut); }
  // The only no is for a cut that doesn't go across bends and whose operation is an intersection.
  bool FeatureQuery17(Feature cut) override
  {
    return !IsPlain(cut) ||
           ChoiceOf(cut->GetState<GYxOperationEnum>(GYxExtrusionUtil::kOperation)) != kIntersect;
  }
  // Differs from query 25 when the across-bends flag is missing. IsPlain is then false, so this
  // says no, while 25 says yes as long as the cut isn't normal.
  bool FeatureQuery24(Feature cut) override { return IsPlain(cut) && !IsNormal(cut); }
  bool FeatureQuery25(Feature cut) override
  {
    return !IsNormal(cut) && !PKxGYxFeatureUtil::FeatureIsSheetMetalCutAcrossBend(cut);
  }

  // It takes material away.
  bool FeatureQuery27(Feature cut, bool askTermination, bool& goesThroughAll) override
  {
    // A null cut becomes an empty list, on which both searches below come out false.
    GYxStates const states = cut ? cut->GetStates() : GYxStates();
    // Set on each call, so the caller's old value never survives, and false whenever the
    // termination wasn't asked for. The states are searched by type, not by position.
    goesThroughAll = askTermination && std::ranges::any_of(states, [](OzeRef<GYxState> const& state) {
                       return ChoiceOf(OzeCast<GYxTerminationEnum>(state)) == GYxTerminationEnum::kThroughAll;
                     });
    // An intersection counts along with a cut, since it too leaves less than there was.
    return std::ranges::any_of(states, [](OzeRef<GYxState> const& state) {
      std::uint16_t const operation = ChoiceOf(OzeCast<GYxOperationEnum>(state));
      return operation == kCut || operation == kIntersect;
    });
  }

private:
  static bool IsPlain(Feature cut) { return PKxGYxFeatureUtil::FeatureIsSheetMetalCut(cut); }
  static bool IsNormal(Feature cut) { return PKxGYxFeatureUtil::FeatureIsSheetMetalCutNormal(cut); }
};

// ---- The punch tool

class GYxFeatureInterfacePKxPunchTool final : public PKxFeatureInterface {
public:
  GYxFeatureInterfacePKxPunchTool() : PKxFeatureInterface(PKxFeatureKind::kPunchTool) {}

  // Also yes when the switch can't be read, because IsPunchAcrossBends is then false.
  bool FeatureQuery16(Feature punch) override { return !IsPunchAcrossBends(punch); }

  // A tool of one feature that cuts to an end is repeated as that feature would be.
  Strategy GetComputeStrategy(Feature punch, bool optimized) override
  {
    // The definition is looked up before the switch, so a punch whose tool isn't made by a user is
    // recomputed even if it is set to go across bends.
    OzeRef<GYxFragment> const definition = DefinitionOf(punch);
    if (!definition)
      return IFxFeatExtLibUtil::kRecompute;
    if (IsPunchAcrossBends(punch))
      return IFxFeatExtLibUtil::kReplayTools;
    GYxNodes features = GYxBrowserUtil::GetTopLevelBrowserNodes(definition);
    // Other top-level nodes are dropped first, so that a tool with a sketch and one cut still
    // counts as a tool of one feature.
    std::erase_if(features, [](OzeRef<GYxNode> const& node) { return !node->IsFeature(); });
    // The size is tested before front() is called, which an empty list wouldn't allow. Two
    // features, or one with any other strategy, lead to a plain recompute.
    bool const cutsToEnd = features.size() == 1 && IFxFeatExtLibUtil::Get().GetComputeStrategy(
                                                       OzeCast<GYxFeature>(features.front()), optimized) ==
                                                       IFxFeatExtLibUtil::kRecomputeToEnd;
    return cutsToEnd ? IFxFeatExtLibUtil::kRecomputeToEnd : IFxFeatExtLibUtil::kRecompute;
  }

  bool GetDefinitionFragment(Feature punch, OzeRef<GYxFragment>& fragment, bool& isTemplate) override
  {
    // Set before the definition is known, so it is true even when the method returns false.
    isTemplate = true;
    fragment = DefinitionOf(punch);
    return fragment.HasTarget();
  }

private:
  // Gives a fragment only for a complex template that carries the made-by-user flag, and null
  // otherwise.
  static OzeRef<GYxFragment> DefinitionOf(Feature punch)
  {
    auto const tool = punch ? OzeCast<GYxComplexTemplate>(punch->GetTemplate()) : nullptr;
    return tool && (tool->GetFlags() & GYxTemplate::kMadeByUser) ? tool->GetFragment() : nullptr;
  }

  // The type alone wouldn't do, since a template may have other Boolean arguments; the attribute
  // marks the one that is meant.
  static bool IsAcrossBendsSwitch(OzeRef<GYxTemplateArg> const& argument)
  {
    return argument->GetType() == OzeMeta<GYxBool>::Get() &&
           argument->FindAttribute<GYxTemplateArgPunchAcrossBendsAttr>();
  }

  static bool IsPunchAcrossBends(Feature punch)
  {
    // The position found among the template's arguments is used on the feature's states, so the
    // two lists must be of equal length.
    if (!punch || !punch->GetTemplate() ||
        punch->GetStates().size() != punch->GetTemplate()->GetArgs().size())
      return false;
    auto const& arguments = punch->GetTemplate()->GetArgs();
    // If no argument is the switch, the search ends at the size of the list, one past the last
    // state. GetState has to give null for that position, and the test below then answers no.
    auto const across =
        punch->GetState<GYxBool>(std::ranges::find_if(arguments, IsAcrossBendsSwitch) - arguments.begin());
    return across && across->GetValue();
  }
};

// A kind needs a case here only if it has its own class; the default builds the base, which in
// turn needs the kind's row in the answers table.
std::unique_ptr<PKxFeatureInterface> MakeInterface(PKxFeatureKind::Id id)
{
  switch (id) {
    case PKxFeatureKind::kPlate:
      return std::make_unique<GYxFeatureInterfacePKxPlate>();
    case PKxFeatureKind::kBend:
      return std::make_unique<GYxFeatureInterfacePKxBend>();
    case PKxFeatureKind::kFlatPattern:
      return std::make_unique<GYxFeatureInterfacePKxQrnFlatPattern>();
    case PKxFeatureKind::kCut:
      return std::make_unique<GYxFeatureInterfacePKxCut>();
    case PKxFeatureKind::kPunchTool:
      return std::make_unique<GYxFeatureInterfacePKxPunchTool>();
    default:
      return std::make_unique<PKxFeatureInterface>(id);
  }
}

}  // namespace

std::vector<GYxFeatExtLib::FeatureInterfaceInfo> PKxFeatureInterfaces::Records()
{
  // Owns the interfaces for as long as the program runs, since the records carry bare pointers to
  // them. Later calls find the map filled and return the same pointers.
  static std::map<PKxFeatureKind::Id, std::unique_ptr<PKxFeatureInterface>> interfaces;
  std::vector<GYxFeatExtLib::FeatureInterfaceInfo> records;
  for (PKxFeatureKind const& kind : kFeatureKinds) {
    std::unique_ptr<PKxFeatureInterface>& interface = interfaces[kind.id];
    if (!interface)
      interface = MakeInterface(kind.id);
    records.push_back({interface->GetFeatureDisplayName(), kind.templateGuid, interface.get()});
  }
  return records;
}

// Lists the same kinds and template ids as Records but with a null interface, so nothing has to be
// made just to be removed.
std::vector<GYxFeatExtLib::FeatureInterfaceInfo> PKxFeatureInterfaces::RecordsForRemoval()
{
  std::vector<GYxFeatExtLib::FeatureInterfaceInfo> records;
  for (PKxFeatureKind const& kind : kFeatureKinds)
    records.push_back({BLx::LoadBLxMessage(kind.displayName), kind.templateGuid, nullptr});
  return records;
}

bool PKxGYxFeatureUtil::FeatureIsSheetMetalCut(OzeRef<GYxFeature> const& feature)
{
  // A missing flag is read as true and then negated, so a feature that isn't a cut, or a cut
  // without the flag, gives false. Such a feature is neither this nor a cut across bends: the two
  // answers aren't opposites, and one can't stand in for the negation of the other.
  return !CutFlag(feature, PKxCut::kAcrossBends).value_or(true);
}

bool PKxGYxFeatureUtil::FeatureIsSheetMetalCutAcrossBend(OzeRef<GYxFeature> const& feature)
{
  return CutFlag(feature, PKxCut::kAcrossBends).value_or(false);
}

bool PKxGYxFeatureUtil::FeatureIsSheetMetalCutNormal(OzeRef<GYxFeature> const& feature)
{
  // Independent of the across-bends flag, so a caller that needs both conditions has to ask for
  // both, as the cut's strategy does.
  return CutFlag(feature, PKxCut::kNormal).value_or(false);
}
