// Brings the rule styles of old documents up to date, and the features from before a body could have its own.

#include "Plekt/FlatPattern/PKxFlatPatternPartAttribute.h"
#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Contour/PKxContourRollProfile.h"
#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Settings/PKxTypeConstraints.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyle.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxStyleCodes.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"

namespace {

// For rule styles from before they had a thickness.
class PKxQuenbyStyleMigrator final : public PKxMigrator {
public:
  PKxQuenbyStyleMigrator() : PKxMigrator(L"PKxQuenbyStyleMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& style : Waiting<PKxSheetMetalRuleStyle>(context)) {
      // The answer decides whether the style is touched, so a style that reports no missing
      // thickness keeps its own.
      if (style->TellDocumentOfMissingThickness())
        style->SetThickness(L"0.120 in");
    }
  }
} quenbyStyleMigrator;

// For rule styles without an unfold style.
class PKxLorthaStyleMigrator final : public PKxMigrator {
public:
  PKxLorthaStyleMigrator() : PKxMigrator(L"PKxLorthaStyleMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& style : Waiting<PKxSheetMetalRuleStyle>(context)) {
      // Only an empty reference is filled. A style that already names an unfold style keeps it.
      if (!style->GetSheetMetalUnfoldStyle())
        style->SetSheetMetalUnfoldStyle(PKxStyleLibrary::DefaultUnfoldStyleFor(
            style, {PKxStyleCodes::kDefaultUnfoldStyleName, kKFactorNameId}));
    }
  }
} lorthaStyleMigrator;

// Moves one input of a feature, or all of a corner seam, from the part's parameters to the rules of the
// feature's body.
class MoveToBodyRules {
public:
  // Collects what Run needs and changes nothing yet. The node is either a feature itself or an
  // input whose feature is looked up among its successors. On an early return m_rules stays empty,
  // which tells Run to do nothing.
  explicit MoveToBodyRules(OzeRef<GYxNode> const& node) : m_node(node), m_fragment(node->GetFragment())
  {
    OzeRef<GYxFeature> feature = OzeCast<GYxFeature>(node);
    if (!feature && m_fragment)
      feature = m_fragment->FirstSuccessor<GYxFeature>(node);
    // Nodes without a feature or outside a part are passed over, and so are those of a fragment
    // that carries the flat pattern attribute.
    if (!feature || !GYxPart::Of(m_fragment) || m_fragment->FindAttribute<PKxFlatPatternPartAttribute>())
      return;
    m_rules = PKxUtil::GetSheetMetalRuleState(feature);
    std::vector<OzeRef<GYxBody>> bodies;
    IFxFeatExtLibUtil::Get().GetBodies(feature, bodies);
    // Where a feature has several bodies, the first one supplies the rules' target. With none,
    // m_body stays empty and Run moves the thickness alone, because the type constraints are built
    // on a body.
    if (!bodies.empty())
      m_body = bodies.front();
  }

  void Run() const
  {
    if (!m_rules)
      return;
    MoveThickness(m_rules->GetRuleStateThicknessRef());
    if (m_body)
      MoveOptions();
    // Announced last, when the node already refers to its new inputs.
    m_fragment->DependencyChange(m_node);
  }

private:
  // Offers the node to each class in turn. A cast that does not fit yields an empty reference, so
  // only the branches for the node's own class act. The thickness is passed as a reference to the
  // rules' value and not as a number.
  void MoveThickness(OzeRef<GYxReal> const& thickness) const
  {
    if (auto const connection = OzeCast<PKxConnectionState>(m_node))
      connection->SetThickness(thickness);
    // The constraint of a bend connection has a thickness input of its own, which must point to
    // the same value as the connection's.
    if (auto const bend = OzeCast<PKxBendConnectionState>(m_node); bend && bend->GetConstraint())
      bend->GetConstraint()->SetThickness(thickness);
    if (auto const extent = OzeCast<PKxFlangeExtent>(m_node))
      extent->SetThickness(thickness);
    if (auto const profile = OzeCast<PKxFlangeProfile>(m_node))
      profile->SetThickness(thickness);
    if (auto const hem = OzeCast<PKxHemProfile>(m_node))
      hem->SetThickness(thickness);
    if (auto const profile = OzeCast<PKxContourFlangeProfile>(m_node))
      profile->SetThickness(thickness);
    if (auto const profile = OzeCast<PKxContourRollProfile>(m_node))
      profile->SetThickness(thickness);
  }

  void MoveOptions() const
  {
    if (auto const relief = OzeCast<PKxBendReliefState>(m_node))
      MoveType<PKxBendReliefTypeConstraint>(*relief, m_rules->GetBendReliefType());
    if (auto const transition = OzeCast<PKxTransitionState>(m_node))
      MoveType<PKxBendTransitionTypeConstraint>(*transition, m_rules->GetBendTransitionType());
    if (auto const corner = OzeCast<PKxCornerState>(m_node))
      MoveCornerTypes(*corner);
    // Many kinds of feature share the class GYxFeature, so the template's GUID has to single out
    // the corner seams.
    if (auto const seam = OzeCast<GYxFeature>(m_node);
        seam && seam->GetTemplateGUID() == PKxCornerSeam::g_guid)
      MoveSeam(*seam);
  }

  // A seam follows the rules by itself, and its relief type may be one for two bends or for three.
  void MoveSeam(GYxFeature& seam) const
  {
    auto const followsRule = seam.GetState<GYxBool>(PKxCornerSeam::kFollowsSettings);
    auto const present = PKxPrimitive::InUse<PKxReliefType>(seam.GetStates(), PKxCornerSeam::kReliefType);
    // Unlike MoveType, a seam that already has a relief type hands its present value to the new
    // option, even when it follows the rules. The rules' value is used only when there is none.
    auto const own =
        OwnOption(present, followsRule, present ? present->GetValue() : m_rules->GetCornerReliefType());
    // True only when a new option replaces a present one whose value is a relief for three bends.
    // If the present option is kept, or there was none, this is false.
    bool const joinsThreeBends =
        own != present && present && PKxCornerUtil::IsThreeBendRelief(present->GetValue());
    OzeNew<PKxCornerReliefTypeConstraint>(m_node, m_fragment, own, m_body, followsRule, joinsThreeBends);
    seam.SetState(PKxCornerSeam::kReliefType, own);
    // Set here because MoveThickness has no branch for features.
    seam.SetState(PKxCornerSeam::kThickness, m_rules->GetRuleStateThicknessRef());
  }

  template <class TypeConstraint, class State, class Value>
  void MoveType(State& state, Value rule) const
  {
    // The constraint, the state and the state's own filler must all refer to this one option. If
    // one of them kept the old option, it would no longer see what the constraint writes.
    auto const type = OwnOption(state.GetType(), state.GetGlobalFlag(), rule);
    OzeNew<TypeConstraint>(m_node, m_fragment, type, m_body, state.GetGlobalFlag());
    state.SetType(type);
    if (auto const filler = state.GetConstraint())
      filler->SetType(type);
  }

  void MoveCornerTypes(PKxCornerState& corner) const
  {
    // A corner has two relief types, each with its own flag for following the rules, so one may
    // get a new option while the other keeps its present one. The last argument of the constraint
    // tells them apart: false for two bends, true for three.
    auto const twoBends =
        OwnOption(corner.GetReliefType(), corner.GetGlobalFlag(), m_rules->GetCornerReliefType());
    OzeNew<PKxCornerReliefTypeConstraint>(m_node, m_fragment, twoBends, m_body, corner.GetGlobalFlag(),
                                          false);
    auto const threeBends = OwnOption(corner.GetOmbrelReliefType(), corner.GetOmbrelGlobalFlag(),
                                      m_rules->GetOmbrelCornerReliefType());
    OzeNew<PKxCornerReliefTypeConstraint>(m_node, m_fragment, threeBends, m_body,
                                          corner.GetOmbrelGlobalFlag(), true);

    corner.SetReliefType(twoBends);
    corner.SetOmbrelReliefType(threeBends);
    if (auto const filler = corner.GetConstraint()) {
      filler->SetType(twoBends);
      filler->SetOmbrelReliefType(threeBends);
    }
  }

  // A constraint may write into the option from now on, so a feature that follows the rules gets a new one.
  template <class Option, class Value>
  OzeRef<Option> OwnOption(OzeRef<Option> const& present, OzeRef<GYxBool> const& followsRule,
                           Value rule) const
  {
    // The present option is kept only if it exists, does not follow the rules and is not shared
    // with the part. A missing flag counts as not following. For example, an option with its flag
    // set to true is replaced by a new one holding the rule's value, while a private option with
    // the flag false is returned unchanged.
    if (present && !(followsRule && followsRule->GetValue()) && !IsOptionOfPart(present))
      return present;
    return OzeNew<Option>(m_node, m_fragment, rule);
  }

  // One of the rules' own would lead from the solid back to the solid, which then never settles.
  bool IsOptionOfPart(OzeRefBase const& option) const
  {
    // Asks whether it is the very same object, not whether the values agree. A private option that
    // happens to equal the rule is therefore not taken for one of the part's.
    auto const isAmong = [&](auto const& owner) {
      return option == owner->GetBendReliefTypeRef() || option == owner->GetBendTransitionTypeRef() ||
             option == owner->GetCornerReliefTypeRef() || option == owner->GetOmbrelCornerReliefTypeRef();
    };
    OzeRef<PKxUserSettingsAttribute> const settings = PKxUtil::GetMetalBendSettings(m_fragment);
    // The settings may be missing and are checked first. The rules need no check, since Run has
    // already returned when they are empty.
    return isAmong(m_rules) || (settings && isAmong(settings));
  }

  OzeRef<GYxNode> m_node;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<PKxSheetMetalRuleStyleState> m_rules;
  OzeRef<GYxBody> m_body;
};

// Must run once the rule style states exist, because a node whose feature yields no rules is left
// unchanged.
class PKxSheetMetalMultiRuleMigrator final : public PKxMigrator {
public:
  PKxSheetMetalMultiRuleMigrator() : PKxMigrator(L"PKxSheetMetalMultiRuleMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    // Taken as plain nodes because the table enrols nine different classes here, and
    // MoveToBodyRules works out which one it has. Each node gets its own mover, so nothing carries
    // over from one to the next.
    for (OzeRef<GYxNode> const& node : Waiting<GYxNode>(context))
      MoveToBodyRules(node).Run();
  }
} multiRuleMigrator;

}  // namespace
