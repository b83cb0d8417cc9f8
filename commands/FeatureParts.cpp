/*
 * Supplies the building blocks that the feature commands share: primitives with their states,
 * parameters, picks, and the states of bends, extents and corners. An option that is given becomes
 * a node of the feature's own; one left out is tied to the part's settings or the solid's rule,
 * mostly by a name in an expression or by sharing the rule's node. BendParameters are made first,
 * since connection, relief and extent all take the same nodes from them. Many states are paired
 * with a constraint that receives the same inputs and the state as its last argument. Finish ends
 * a command.
 */
#include "commands/FeatureParts.h"

#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/tjx/queries/TJxQueries.h"

namespace commands {
namespace {

OzeRef<PKxSheetMetalRuleStyleState> RulesOf(OzeRef<GYxBody> const& body)
{
  return PKxUtil::GetSheetMetalRuleState(body);
}

// Makes the constraint for each kind of Extent.
struct ExtentMaker {
  using Made = OzeRef<PKxFlangeExtent>;

  // Puts the body and edge of the id in front, so that each overload lists only what is special to
  // its kind of extent.
  template <class Kind, class... Arguments>
  Made OnEdge(Arguments const&... arguments) const
  {
    return part.New<Kind>(id->GetBody(), id->GetEdge(), arguments...);
  }

  Made operator()(WholeEdge const&) const { return OnEdge<PKxFlangeExtent>(bend.reliefWidth); }

  Made operator()(Centred const& centred) const
  {
    // A centred width has no starting point and no offset, hence the two nulls. The last flag
    // marks it as centred; the overload for WidthFrom passes false there.
    return OnEdge<PKxFlangeWidthExtent>(nullptr, nullptr, part.NewLength(centred.width, meaning::kWidth),
                                        NewFlag(part, false), NewFlag(part, true));
  }

  // A width is measured the way the edge runs in its broad face, unless it is reversed.
  Made operator()(WidthFrom const& from) const
  {
    TJxFACE broadFace, sideFace;
    // The broad face has to be found before the direction is taken, since the edge's coedge in
    // that face is what tells which way the edge runs.
    Require(PKxQueryUtil::GetSheetMetalFaces(edge, bend.thickness->GetValue(), broadFace, sideFace, true));
    // Points from the chosen end towards the middle of the edge. If the coedge runs from (0,0,0)
    // to (10,0,0) and the end is at (10,0,0), this is (-5,0,0); its product with (1,0,0) is -5, so
    // the width is reversed. From the other end it is +5 and the flag stays false.
    KyGeVector3d const inwards = tjx::edge_mid_position(edge) - tjx::get_position(from.end);
    bool const reversed =
        inwards.dotProduct(tjx::coedge_mid_direction(tjx::find_coedge(edge, broadFace))) < 0;
    return OnEdge<PKxFlangeWidthExtent>(
        NewPointOn(part, from.end), part.NewLength(from.offset, meaning::kOffset),
        part.NewLength(from.width, meaning::kWidth), NewFlag(part, reversed), NewFlag(part, false));
  }

  Made operator()(Between const& ends) const
  {
    return OnEdge<PKxFlangeOffsetExtent>(NewPointOn(part, ends.first), NewPointOn(part, ends.second),
                                         part.NewLength(ends.firstOffset, meaning::kOffset),
                                         part.NewLength(ends.secondOffset, meaning::kOffset), false);
  }

  // NewExtent fills these fields by position, so their order matters. The first two are
  // references, which is enough because the maker lives only for the one visit.
  SheetMetalPart const& part;
  BendParameters const& bend;
  TJxEDGE edge;
  OzeRef<GYxEdgeId> id;
};

// One enumeration holds the reliefs for bends, corners and three-bend corners, so each use accepts
// only its own stretch of it. Both bounds are included, and a choice that is not given passes. The
// check relies on the numeric order of the enumerators.
void RequireBetween(PKxReliefType::Value first, std::optional<PKxReliefType::Value> const& given,
                    PKxReliefType::Value last)
{
  if (given && (*given < first || *given > last))
    throw Refusal(BLxError(code::kReliefForElsewhere));
}

}  // namespace

OzeRef<GYxFeature> NewPrimitive(SheetMetalPart const& part, BLxGUID const& templateGuid,
                                std::map<std::size_t, OzeRef<GYxState>> const& states, std::int32_t version)
{
  auto const primitive = part.New<GYxFeature>(GYxTemplateFactory::Find(templateGuid), version);
  for (auto const& [position, state] : states)
    primitive->SetState(position, state);
  return primitive;
}

void Finish(SheetMetalPart& part, OzeRef<GYxNode> const& feature, Transaction& transaction)
{
  // The browser entry is made before the commit so that it belongs to the same transaction as the
  // feature. The update comes last and works on the committed state.
  Require(part.Part()->MakeBrowserVisible(feature));
  transaction.Commit();
  part.Update();
}

OzeRef<GYxFeature> FeatureOfKind(OzeRef<GYxNode> const& entry, BLxGUID const& templateGuid)
{
  // The entry is checked for being alive before the cast. A null cast and a foreign template end
  // in the same refusal, which names the entry's label.
  auto const feature = OzeCast<GYxFeature>(Alive(entry));
  if (!feature || feature->GetTemplateGUID() != templateGuid)
    throw Refusal(BLxError(code::kOfAnotherKind, {}, {entry->GetBrowserLabel()}));
  return feature;
}

OzeRef<GYxBodyStateSet> NewBodySet(SheetMetalPart const& part, OzeRef<GYxBody> const& body)
{
  auto const set = part.New<GYxBodyStateSet>();
  set->SetBodies({body});
  return set;
}

OzeRef<GYxMatchedBody> NewMatchedBody(SheetMetalPart const& part, OzeRef<GYxBody> const& body)
{
  auto const matched = part.New<GYxMatchedBody>();
  matched->SetBody(body);
  return matched;
}

// ---- Parameters

OzeRef<GYxBool> NewFlag(SheetMetalPart const& part, bool value)
{
  return part.New<GYxBool>(value);
}

OzeRef<GYxReal> NewSetting(SheetMetalPart const& part, std::optional<Value> const& given, PKxLength setting)
{
  // The fallback is the setting's name, not its value. A given 2 makes a parameter that stays 2,
  // while an omitted one refers to the part's parameter and changes with it. Either way the
  // feature gets a new node.
  return part.NewLength(given.value_or(part.Settings()->GetLengthRef(setting)->GetName()),
                        meaning::Of(setting));
}

OzeRef<GYxReal> ThicknessOf(OzeRef<GYxBody> const& body)
{
  // This is the rule state's own node rather than a copy, so features on the solid share it.
  return RulesOf(body)->GetRuleStateThicknessRef();
}

// ---- Picks

OzeRef<GYxEdgeId> NewEdgeId(SheetMetalPart const& part, TJxEDGE const& edge)
{
  // The solid is looked up from the pick itself, so callers cannot pair an edge with the wrong
  // body.
  OzeRef<GYxBody> const body = part.BodyOf(edge);
  return part.New<GYxEdgeId>(body, edge, part.New<GYxMatchedEdge>());
}

OzeRef<GYxFaceId> NewFaceId(SheetMetalPart const& part, TJxFACE const& face)
{
  OzeRef<GYxBody> const body = part.BodyOf(face);
  return part.New<GYxFaceId>(body, face, part.New<GYxMatchedFace>());
}

OzeRef<GYxPoint3> NewPointOn(SheetMetalPart const& part, TJxVERTEX const& vertex)
{
  OzeRef<GYxBody> const body = part.BodyOf(vertex);
  auto const point = part.New<GYxPoint3>();
  // The id is not returned, but it is what ties the point to the vertex; without it the point
  // would be a plain new node.
  part.New<GYxVertexPointId>(body, vertex, point);
  return point;
}

// ---- The states of bends

BendParameters NewBendParameters(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                 std::optional<Value> const& radius, ReliefOptions const& relief)
{
  // Call this once for a feature and pass the result around. A second call would make separate
  // radius, width and remnant parameters, and the states would no longer be driven by the same
  // ones. The relief depth is not among them, since only NewRelief needs it.
  return {.body = body,
          .thickness = ThicknessOf(body),
          .radius = NewSetting(part, radius, PKxLength::kBendRadius),
          .reliefWidth = NewSetting(part, relief.width, PKxLength::kBendReliefWidth),
          .remnant = NewSetting(part, relief.minimumRemnant, PKxLength::kMinimumRemnant)};
}

template <class State>
OzeRef<State> NewConnection(SheetMetalPart const& part, BendParameters const& bend,
                            PKxBendType::PKxBendTypeValue type)
{
  // The unnamed types, vectors and false flags are fresh placeholders within the state. The
  // constraint below gets the same four parameters that the state was built from, so the two must
  // be kept in step.
  auto const state =
      part.New<State>(bend.thickness, bend.radius, bend.reliefWidth, bend.remnant,
                      part.New<PKxBendType>(type), part.New<PKxBendType>(), part.New<GYxVector3>(),
                      NewFlag(part, false), NewFlag(part, false), part.New<GYxVector3>());
  part.New<PKxBendConnectionConstraint>(bend.thickness, bend.radius, bend.reliefWidth, bend.remnant, state);
  return state;
}
// The template's body is visible only in this source, so each State that other sources use needs
// an instantiation here. Another kind would compile there and then fail to link.
template OzeRef<PKxBendConnectionState> NewConnection(SheetMetalPart const&, BendParameters const&,
                                                      PKxBendType::PKxBendTypeValue);
template OzeRef<PKxHemConnectionState> NewConnection(SheetMetalPart const&, BendParameters const&,
                                                     PKxBendType::PKxBendTypeValue);

OzeRef<PKxBendReliefState> NewRelief(SheetMetalPart const& part, BendParameters const& bend,
                                     ReliefOptions const& options)
{
  RequireBetween(PKxReliefType::kRound, options.type, PKxReliefType::kDefaultBendRelief);
  OzeRef<GYxReal> const depth = NewSetting(part, options.depth, PKxLength::kBendReliefDepth);
  OzeRef<GYxReal> const seamGap = part.Settings()->GetSeamGapRef();
  // Without a choice this is the rule's node itself, so the relief's type changes with the rule.
  OzeRef<PKxReliefType> const type =
      NewChoice(part, options.type, RulesOf(bend.body)->GetBendReliefTypeRef());
  auto const state = part.New<PKxBendReliefState>(bend.reliefWidth, depth, type, bend.remnant, seamGap);
  // The flag is true exactly when the type was left to the rule. It speaks of the type alone: a
  // given depth or width does not clear it.
  state->SetGlobalFlag(NewFlag(part, !options.type));
  part.New<PKxBendReliefConstraint>(bend.reliefWidth, depth, type, bend.remnant, seamGap, state);
  return state;
}

OzeRef<PKxTransitionState> NewTransition(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                         TransitionOptions const& options)
{
  auto const type = NewChoice(part, options.type, RulesOf(body)->GetBendTransitionTypeRef());
  auto const state = part.New<PKxTransitionState>(NewFlag(part, !options.type), type);
  // The radius is set on the constraint, not on the state, and is made whether or not a type was
  // given.
  part.New<PKxTransitionConstraint>(type, state)
      ->SetTransitionRadius(NewSetting(part, options.radius, PKxLength::kTransitionRadius));
  return state;
}

OzeRef<PKxUnfoldStyleState> NewUnfoldStyleState(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                                OzeRef<PKxSheetMetalUnfoldStyle> const& own)
{
  // A style of the solid's own choice needs no constraint, as nothing has to be followed.
  // Otherwise the state starts with the type that suits the body, and the constraint links it to
  // the part's unfold setting. The given style must belong to the part.
  if (!own.IsNull()) {
    part.RequireOwn(own);
    return part.New<PKxUnfoldStyleState>(PKxUnfoldStyleState::kOwnStyle, own);
  }
  auto const state = part.New<PKxUnfoldStyleState>(PKxUnfoldStyleState::FollowingTypeFor(body));
  part.New<PKxUnfoldStyleConstraint>(part.Settings()->GetUnfoldStyleState(), body, state);
  return state;
}

OzeRef<PKxFlangeExtent> NewExtent(SheetMetalPart const& part, BendParameters const& bend, TJxEDGE const& edge,
                                  OzeRef<GYxEdgeId> const& id, Extent const& along)
{
  // The edge and the id must stand for the same edge: the direction of a width is worked out from
  // the edge, while the constraint keeps the id.
  OzeRef<PKxFlangeExtent> const extent = std::visit(ExtentMaker{part, bend, edge, id}, along);
  extent->SetThickness(bend.thickness);
  // The width and direction start as blank nodes that serve as the extent's outputs.
  extent->SetExtentWidth(part.New<GYxReal>());
  extent->SetExtentDir(part.New<GYxVector3>());
  return extent;
}

// ---- The states of corners

PKxCornerParameters NewCornerParameters(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                        CornerOptions const& options)
{
  // Both relief choices are checked before any node is made for the corner.
  RequireBetween(PKxReliefType::kCornerLinearWeld, options.reliefType, PKxReliefType::kCornerSquareAtVertex);
  RequireBetween(PKxReliefType::kThreeBendNoReplacement, options.threeBendReliefType,
                 PKxReliefType::kThreeBendRoundWithRadius);
  // Read as a plain value, so unlike the sizes and relief types here, the seam does not follow a
  // later change of the setting.
  auto const seam =
      part.Settings()->GetMiterFlanges() ? PKxCornerTypeEnum::kAutoMiter : PKxCornerTypeEnum::kNoMiter;
  return {
      .gapSize = NewSetting(part, options.gap, PKxLength::kGapSize),
      .reliefSize = NewSetting(part, options.reliefSize, PKxLength::kCornerReliefSize),
      .reliefType = NewChoice(part, options.reliefType, RulesOf(body)->GetCornerReliefTypeRef()),
      .seamType = part.New<PKxCornerTypeEnum>(options.seam.value_or(seam)),
      .ombrelReliefType =
          NewChoice(part, options.threeBendReliefType, RulesOf(body)->GetOmbrelCornerReliefTypeRef()),
      .ombrelRadiusSize = NewSetting(part, options.threeBendRadius, PKxLength::kThreeBendRadius),
  };
}

OzeRef<PKxCornerState> NewCorner(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                 CornerOptions const& options)
{
  // Only the two mitre choices make sense for a whole feature; other seams are left to
  // NewOverridingCorner, which does not check for them.
  if (options.seam && options.seam != PKxCornerTypeEnum::kAutoMiter &&
      options.seam != PKxCornerTypeEnum::kNoMiter)
    throw Refusal(BLxError(code::kSeamOnlyForOneCorner));
  PKxCornerParameters const made = NewCornerParameters(part, body, options);
  auto const state = part.New<PKxCornerState>(
      NewFlag(part, !options.reliefType), made.gapSize, made.reliefType, made.reliefSize, made.seamType,
      made.ombrelReliefType, made.ombrelRadiusSize, NewFlag(part, !options.threeBendReliefType));
  // Without a given overlap the state keeps what its constructor set up.
  if (options.overlap)
    state->SetPercentOverlap(part.NewNumber(*options.overlap, meaning::kOverlap));
  return state;
}

OzeRef<PKxCornerState> NewOverridingCorner(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                           CornerOptions const& options)
{
  // The overlap is always passed here and falls back to 1, the full thickness of the other flange.
  // This constructor also takes its arguments in another order than the one in NewCorner: both
  // flags come last, the one for the corner relief before the one for three bends.
  PKxCornerParameters const made = NewCornerParameters(part, body, options);
  return part.New<PKxCornerState>(
      made.gapSize, made.reliefType, made.reliefSize, made.seamType, made.ombrelReliefType,
      made.ombrelRadiusSize, part.NewNumber(options.overlap.value_or(1), meaning::kOverlap),
      NewFlag(part, !options.reliefType), NewFlag(part, !options.threeBendReliefType));
}

}  // namespace commands
