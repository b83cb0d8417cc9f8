#include "commands/Flange.h"

#include <algorithm>
#include <utility>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Bend/PKxBendReliefState.h"
#include "Plekt/Main/Bend/PKxConnectionConstraint.h"
#include "Plekt/Main/Bend/PKxConnectionState.h"
#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Corner/PKxCornerState.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtent.h"
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalLength.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/FeatureParts.h"
#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxPoint3.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGeVector3d.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxKinds.h"
#include "host/tjx/queries/TJxWalk.h"

namespace commands {
namespace {

// Makes the nodes of one flange feature:
//
//   picked edges -> extents -> profile -> wire ---+
//   parameters -> connection, relief, transition, +-> plate, bend, corner -> the entry in the browser
//                 corner and unfold-style states -+
class FlangeBuilder {
public:
  FlangeBuilder(SheetMetalPart const& part, FlangeOptions const& options)
      : m_part(part),
        m_options(options),
        m_body(part.BodyOf(options.edges.front().edge)),
        m_rules(PKxUtil::GetSheetMetalRuleState(m_body)),
        m_thickness(m_rules->GetRuleStateThicknessRef()),
        m_radius(Length(options.radius, PKxLength::kBendRadius)),
        m_reliefWidth(Length(options.relief.width, PKxLength::kBendReliefWidth)),
        m_remnant(Length(options.relief.minimumRemnant, PKxLength::kMinimumRemnant))
  {
    for (FlangeEdge const& picked : options.edges)
      m_edgeIds.push_back(
          part.New<GYxEdgeId>(part.BodyOf(picked.edge), picked.edge, part.New<GYxMatchedEdge>()));
  }

  OzeRef<PKxFlangeFeature> Build() const
  {
    auto const edges = NewEdgeSets();
    GYxStates extentStates;
    OzeRef<PKxFlangeExtent> const extent = NewExtents(extentStates);
    auto const extents = NewCollectedSet<PKxExtentsSet>(m_part, extentStates);
    OzeRef<PKxFlangeProfile> const profile = NewProfile(extent, edges);
    auto const connection = NewConnection();
    auto const relief = NewRelief();
    auto const transition = NewTransition();
    auto const corner = NewCorner();
    auto const overrides = NewCornerOverrides();

    auto const flange = m_part.New<PKxFlangeFeature>();
    flange->AddChild(NewPrimitive(m_part, PKxPlate::g_guid,
                                  {
                                      {PKxPlate::kProfile, profile->GetWire()},
                                      {PKxPlate::kDirection, extent->GetExtentDir()},
                                      {PKxPlate::kOffsetDirection, profile->GetOffsetDirectionType()},
                                      {PKxPlate::kThickness, m_thickness},
                                      {PKxPlate::kConnection, connection},
                                      {PKxPlate::kDimensions, m_part.New<GYxFeatureDimInfoState>()},
                                      {PKxPlate::kCorner, corner},
                                      {PKxPlate::kRelief, relief},
                                      {PKxPlate::kTransition, transition},
                                      {PKxPlate::kFlangeEdges, edges},
                                      {PKxPlate::kCornerOverrides, overrides},
                                      {PKxPlate::kExtents, extents},
                                      {PKxPlate::kBodies, profile->GetBodySet()},
                                      {PKxPlate::kOperation, m_part.New<GYxOperationEnum>(kJoin)},
                                  }));
    flange->AddChild(NewPrimitive(m_part, PKxBend::g_guid,
                                  {
                                      {PKxBend::kRadius, m_radius},
                                      {PKxBend::kThickness, m_thickness},
                                      {PKxBend::kConnection, connection},
                                      {PKxBend::kRelief, relief},
                                      {PKxBend::kTransition, transition},
                                      {PKxBend::kUnfoldStyle, NewUnfoldStyleState()},
                                      {PKxBend::kBodies, NewBodySet(m_part, m_body)},
                                  }));
    flange->AddChild(NewPrimitive(m_part, PKxFlangeCorner::g_guid,
                                  {
                                      {PKxFlangeCorner::kCorner, corner},
                                      {PKxFlangeCorner::kFlangeEdges, edges},
                                      {PKxFlangeCorner::kProfile, profile->GetWire()},
                                      {PKxFlangeCorner::kExtents, extents},
                                      {PKxFlangeCorner::kBodies, NewBodySet(m_part, m_body)},
                                  }));
    extent->CreateExtentAttribute(flange->GetPlate());
    return flange;
  }

private:
  // ---- Parameters

  // A parameter of the flange's own. Unless it is given, its expression names the part's.
  OzeRef<GYxReal> Length(std::optional<Value> const& given, PKxLength setting) const
  {
    return m_part.NewLength(given.value_or(m_part.Settings()->GetLengthRef(setting)->GetName()));
  }

  template <class Option>
  OzeRef<Option> Choice(std::optional<typename Option::Value> const& given, OzeRef<Option> const& rule) const
  {
    return given ? m_part.New<Option>(*given) : rule;
  }

  OzeRef<GYxBool> Flag(bool value) const { return m_part.New<GYxBool>(value); }

  OzeRef<GYxPoint3> PointOn(TJxVERTEX const& vertex) const
  {
    auto const point = m_part.New<GYxPoint3>();
    m_part.New<GYxVertexPointId>(m_part.BodyOf(vertex), vertex, point);
    return point;
  }

  // ---- Edges and extents

  OzeRef<PKxEdgeSetFlangeSet> NewEdgeSets() const
  {
    GYxStates flanges;
    for (OzeRef<GYxEdgeId> const& id : m_edgeIds)
      flanges.emplace_back(
          NewCollectedSet<PKxEdgeSetFlange>(m_part, {NewCollectedSet<GYxEdgeSet>(m_part, {id->GetEdge()})}));
    return NewCollectedSet<PKxEdgeSetFlangeSet>(m_part, flanges);
  }

  // One for the first edge and for each other that is not taken whole. The answer is the profile's, which
  // among several edges must be a whole edge.
  OzeRef<PKxFlangeExtent> NewExtents(GYxStates& states) const
  {
    auto const isWhole = [&](std::size_t i) {
      return std::holds_alternative<WholeEdge>(m_options.edges[i].extent);
    };
    OzeRef<PKxFlangeExtent> const first = NewExtent(0, m_options.edges.front().extent);
    states.emplace_back(first->GetExtentState());
    for (std::size_t i = 1; i < m_edgeIds.size(); ++i) {
      if (!isWhole(i))
        states.emplace_back(NewExtent(i, m_options.edges[i].extent)->GetExtentState());
    }
    return m_edgeIds.size() == 1 || isWhole(0) ? first : NewExtent(0, WholeEdge());
  }

  OzeRef<PKxFlangeExtent> NewExtent(std::size_t index, Extent const& along) const
  {
    OzeRef<PKxFlangeExtent> const extent =
        std::visit([&](auto const& kind) { return NewExtentOfKind(index, kind); }, along);
    extent->SetThickness(m_thickness);
    extent->SetExtentWidth(m_part.New<GYxReal>());
    extent->SetExtentDir(m_part.New<GYxVector3>());
    return extent;
  }

  template <class Kind, class... Arguments>
  OzeRef<PKxFlangeExtent> NewOnEdge(std::size_t index, Arguments const&... arguments) const
  {
    return m_part.New<Kind>(m_edgeIds[index]->GetBody(), m_edgeIds[index]->GetEdge(), arguments...);
  }

  OzeRef<PKxFlangeExtent> NewExtentOfKind(std::size_t index, WholeEdge const&) const
  {
    return NewOnEdge<PKxFlangeExtent>(index, m_reliefWidth);
  }

  OzeRef<PKxFlangeExtent> NewExtentOfKind(std::size_t index, Centred const& centred) const
  {
    return NewOnEdge<PKxFlangeWidthExtent>(index, nullptr, nullptr, m_part.NewLength(centred.width),
                                           Flag(false), Flag(true));
  }

  // A width is measured the way the edge runs in its broad face, unless it is reversed.
  OzeRef<PKxFlangeExtent> NewExtentOfKind(std::size_t index, WidthFrom const& from) const
  {
    TJxEDGE const& edge = m_options.edges[index].edge;
    TJxFACE broadFace, sideFace;
    Require(PKxQueryUtil::GetSheetMetalFaces(edge, m_thickness->GetValue(), broadFace, sideFace, true));
    KyGeVector3d const inwards = tjx::edge_mid_position(edge) - tjx::get_position(from.end);
    bool const reversed =
        inwards.dotProduct(tjx::coedge_mid_direction(tjx::find_coedge(edge, broadFace))) < 0;
    return NewOnEdge<PKxFlangeWidthExtent>(index, PointOn(from.end), m_part.NewLength(from.offset),
                                           m_part.NewLength(from.width), Flag(reversed), Flag(false));
  }

  OzeRef<PKxFlangeExtent> NewExtentOfKind(std::size_t index, Between const& ends) const
  {
    return NewOnEdge<PKxFlangeOffsetExtent>(index, PointOn(ends.first), PointOn(ends.second),
                                            m_part.NewLength(ends.firstOffset),
                                            m_part.NewLength(ends.secondOffset), false);
  }

  // ---- The profile

  OzeRef<PKxFlangeProfile> NewProfile(OzeRef<PKxFlangeExtent> const& extent,
                                      OzeRef<PKxEdgeSetFlangeSet> const& edges) const
  {
    OzeRef<GYxReal> const distance = m_part.NewLength(m_options.distance);
    OzeRef<GYxReal> const angle = m_part.NewAngle(m_options.angle);
    auto const side =
        m_options.materialReversed ? PKxOffsetDirectionType::kReversed : PKxOffsetDirectionType::kAlong;
    auto const profile = m_part.New<PKxFlangeProfile>(
        extent, distance, angle, m_thickness, m_radius, m_reliefWidth, Flag(m_options.reversed),
        Flag(m_options.bendLocation == PKxFlangeUtil::kBendTangentToEdge), nullptr,
        m_options.distanceAlongFlange, m_options.bendLocation,
        m_options.upTo ? PKxFlangeUtil::kToPoint : m_options.heightType,
        m_part.New<PKxOffsetDirectionType>(side), PKxFlangeProfile::kCurrentBirthday);
    profile->SetEdgeSet(edges);
    profile->SetBodySet(NewBodySet(m_part, m_body));
    if (m_options.upTo) {
      profile->SetToPoint(PointOn(m_options.upTo->vertex));
      profile->SetToOffset(m_part.NewLength(m_options.upTo->offset));
    }

    std::vector<TJxEDGE> picked;
    std::ranges::transform(m_options.edges, std::back_inserter(picked), &FlangeEdge::edge);
    OzeRef<GYxWire3d> wire;
    OzeRef<GYxPlanarSketch> sketch;
    BLxResult const drawn = profile->CreateSketchAndWire(picked, m_part.Part(), wire, sketch);
    Require(drawn.IsOk() || drawn.IsError() ? drawn : BLxError(PKxCode::kNoFlangeBuilt));
    return profile;
  }

  // ---- The states of the bend

  // Its type is "no bend": the flange is folded in one piece with its bend, and none is left to build.
  OzeRef<PKxBendConnectionState> NewConnection() const
  {
    auto const state = m_part.New<PKxBendConnectionState>(m_thickness, m_radius, m_reliefWidth, m_remnant,
                                                          m_part.New<PKxBendType>(PKxBendType::kNoBend),
                                                          m_part.New<PKxBendType>(), m_part.New<GYxVector3>(),
                                                          Flag(false), Flag(false), m_part.New<GYxVector3>());
    m_part.New<PKxBendConnectionConstraint>(m_thickness, m_radius, m_reliefWidth, m_remnant, state);
    return state;
  }

  OzeRef<PKxBendReliefState> NewRelief() const
  {
    OzeRef<GYxReal> const depth = Length(m_options.relief.depth, PKxLength::kBendReliefDepth);
    OzeRef<GYxReal> const seamGap = m_part.Settings()->GetSeamGapRef();
    OzeRef<PKxReliefType> const type = Choice(m_options.relief.type, m_rules->GetBendReliefTypeRef());
    auto const state = m_part.New<PKxBendReliefState>(m_reliefWidth, depth, type, m_remnant, seamGap);
    state->SetGlobalFlag(Flag(!m_options.relief.type));
    m_part.New<PKxBendReliefConstraint>(m_reliefWidth, depth, type, m_remnant, seamGap, state);
    return state;
  }

  OzeRef<PKxTransitionState> NewTransition() const
  {
    auto const type = Choice(m_options.transition.type, m_rules->GetBendTransitionTypeRef());
    auto const state = m_part.New<PKxTransitionState>(Flag(!m_options.transition.type), type);
    m_part.New<PKxTransitionConstraint>(type, state)
        ->SetTransitionRadius(Length(m_options.transition.radius, PKxLength::kTransitionRadius));
    return state;
  }

  OzeRef<PKxUnfoldStyleState> NewUnfoldStyleState() const
  {
    if (m_options.unfoldStyle)
      return m_part.New<PKxUnfoldStyleState>(PKxUnfoldStyleState::kOwnStyle, m_options.unfoldStyle);
    auto const state = m_part.New<PKxUnfoldStyleState>(PKxUnfoldStyleState::FollowingTypeFor(m_body));
    m_part.New<PKxUnfoldStyleConstraint>(m_part.Settings()->GetUnfoldStyleState(), m_body, state);
    return state;
  }

  // ---- The states of the corners

  PKxCornerParameters NewCornerParameters(CornerOptions const& options) const
  {
    auto const seam =
        m_part.Settings()->GetMiterFlanges() ? PKxCornerTypeEnum::kAutoMiter : PKxCornerTypeEnum::kNoMiter;
    return {
        .gapSize = Length(options.gap, PKxLength::kGapSize),
        .reliefSize = Length(options.reliefSize, PKxLength::kCornerReliefSize),
        .reliefType = Choice(options.reliefType, m_rules->GetCornerReliefTypeRef()),
        .seamType = m_part.New<PKxCornerTypeEnum>(options.seam.value_or(seam)),
        .ombrelReliefType = Choice(options.threeBendReliefType, m_rules->GetOmbrelCornerReliefTypeRef()),
        .ombrelRadiusSize = Length(options.threeBendRadius, PKxLength::kThreeBendRadius),
    };
  }

  OzeRef<PKxCornerState> NewCorner() const
  {
    CornerOptions const& options = m_options.corner;
    PKxCornerParameters const made = NewCornerParameters(options);
    auto const state = m_part.New<PKxCornerState>(Flag(!options.reliefType), made.gapSize, made.reliefType,
                                                  made.reliefSize, made.seamType, made.ombrelReliefType,
                                                  made.ombrelRadiusSize, Flag(!options.threeBendReliefType));
    if (options.overlap)
      state->SetPercentOverlap(m_part.NewNumber(*options.overlap));
    return state;
  }

  OzeRef<PKxCornerOverrideState> NewCornerOverrides() const
  {
    PKxCornerOverrideMap overrides;
    for (auto const& [first, second, options] : m_options.corners) {
      if (std::max(first, second) >= m_edgeIds.size())
        throw Refusal(BLxError(code::kNotOfThePart));
      PKxCornerParameters const made = NewCornerParameters(options);
      auto const corner = m_part.New<PKxCornerState>(
          made.gapSize, made.reliefType, made.reliefSize, made.seamType, made.ombrelReliefType,
          made.ombrelRadiusSize, m_part.NewNumber(options.overlap.value_or(1)), Flag(!options.reliefType),
          Flag(!options.threeBendReliefType));
      overrides[OzeNew<PKxOverrideEdgePair>(corner, std::pair(m_edgeIds[first], m_edgeIds[second]))] = corner;
    }
    return m_part.New<PKxCornerOverrideState>(overrides);
  }

  SheetMetalPart const& m_part;
  FlangeOptions const& m_options;
  OzeRef<GYxBody> m_body;
  OzeRef<PKxSheetMetalRuleStyleState> m_rules;
  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_radius;
  OzeRef<GYxReal> m_reliefWidth;
  OzeRef<GYxReal> m_remnant;
  std::vector<OzeRef<GYxEdgeId>> m_edgeIds;
};

// The profile is drawn at the first edge. A curved one gets no flange, and must not stop the others.
FlangeOptions WithStraightEdgeFirst(FlangeOptions options)
{
  auto const straight = std::ranges::find_if(
      options.edges, [](FlangeEdge const& picked) { return tjx::is_LinearEdge(picked.edge); });
  if (straight == options.edges.end())
    return options;
  std::size_t const former = straight - options.edges.begin();
  std::swap(options.edges.front(), *straight);
  for (CornerOverride& corner : options.corners) {
    for (std::size_t* place : {&corner.first, &corner.second})
      *place = *place == former ? 0 : *place == 0 ? former : *place;
  }
  return options;
}

}  // namespace

Flange::Flange(OzeRef<GYxNode> const& entry) : m_feature(OzeCast<PKxFlangeFeature>(entry))
{
  if (!m_feature || !m_feature->GetFlangeProfile())
    throw Refusal(BLxError(code::kUnknownName, {}, {entry ? entry->GetBrowserLabel() : L""}));
}

OzeRef<GYxReal> Flange::Distance() const
{
  return m_feature->GetFlangeProfile()->GetDistance();
}

OzeRef<GYxReal> Flange::Angle() const
{
  return m_feature->GetFlangeProfile()->GetAngle();
}

OzeRef<GYxReal> Flange::Radius() const
{
  return m_feature->GetFlangeProfile()->GetRadius();
}

Flange AddFlange(SheetMetalPart& part, FlangeOptions const& options)
{
  if (options.edges.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  Transaction transaction(part);
  OzeRef<PKxFlangeFeature> const flange = FlangeBuilder(part, WithStraightEdgeFirst(options)).Build();
  Require(part.Part()->MakeBrowserVisible(flange));
  transaction.Commit();
  part.Update();
  return Flange(flange);
}

}  // namespace commands
