#include "commands/Flange.h"

#include <algorithm>
#include <utility>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/Util/Sheet/PKxQueryUtil.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/FeatureParts.h"
#include "host/blx/BLxResult.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxKinds.h"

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
        m_bend(NewBendParameters(part, m_body, options.radius, options.relief))
  {
    for (FlangeEdge const& picked : options.edges)
      m_edgeIds.push_back(NewEdgeId(part, picked.edge));
  }

  OzeRef<PKxFlangeFeature> Build() const
  {
    auto const edges = NewEdgeSets();
    GYxStates extentStates;
    OzeRef<PKxFlangeExtent> const extent = NewExtents(extentStates);
    auto const extents = NewCollectedSet<PKxExtentsSet>(m_part, extentStates);
    OzeRef<PKxFlangeProfile> const profile = NewProfile(extent, edges);
    // The flange is folded in one piece with its bend, and none is left to build.
    auto const connection = NewConnection(m_part, m_bend, PKxBendType::kNoBend);
    auto const relief = NewRelief(m_part, m_bend, m_options.relief);
    auto const transition = NewTransition(m_part, m_body, m_options.transition);
    auto const corner = NewCorner(m_part, m_body, m_options.corner);
    auto const overrides = NewCornerOverrides();

    auto const flange = m_part.New<PKxFlangeFeature>();
    flange->AddChild(NewPrimitive(m_part, PKxPlate::g_guid,
                                  {
                                      {PKxPlate::kProfile, profile->GetWire()},
                                      {PKxPlate::kDirection, extent->GetExtentDir()},
                                      {PKxPlate::kOffsetDirection, profile->GetOffsetDirectionType()},
                                      {PKxPlate::kThickness, m_bend.thickness},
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
    flange->AddChild(
        NewPrimitive(m_part, PKxBend::g_guid,
                     {
                         {PKxBend::kRadius, m_bend.radius},
                         {PKxBend::kThickness, m_bend.thickness},
                         {PKxBend::kConnection, connection},
                         {PKxBend::kRelief, relief},
                         {PKxBend::kTransition, transition},
                         {PKxBend::kUnfoldStyle, NewUnfoldStyleState(m_part, m_body, m_options.unfoldStyle)},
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
    OzeRef<PKxFlangeExtent> const first = NewExtentOn(0, m_options.edges.front().extent);
    states.emplace_back(first->GetExtentState());
    for (std::size_t i = 1; i < m_edgeIds.size(); ++i) {
      if (!isWhole(i))
        states.emplace_back(NewExtentOn(i, m_options.edges[i].extent)->GetExtentState());
    }
    return m_edgeIds.size() == 1 || isWhole(0) ? first : NewExtentOn(0, WholeEdge());
  }

  OzeRef<PKxFlangeExtent> NewExtentOn(std::size_t index, Extent const& along) const
  {
    return NewExtent(m_part, m_bend, m_options.edges[index].edge, m_edgeIds[index], along);
  }

  // ---- The profile

  OzeRef<PKxFlangeProfile> NewProfile(OzeRef<PKxFlangeExtent> const& extent,
                                      OzeRef<PKxEdgeSetFlangeSet> const& edges) const
  {
    OzeRef<GYxReal> const distance = m_part.NewLength(m_options.distance, meaning::kDistance);
    OzeRef<GYxReal> const angle = m_part.NewAngle(m_options.angle);
    auto const side =
        m_options.materialReversed ? PKxOffsetDirectionType::kReversed : PKxOffsetDirectionType::kAlong;
    auto const profile = m_part.New<PKxFlangeProfile>(
        extent, distance, angle, m_bend.thickness, m_bend.radius, m_bend.reliefWidth,
        NewFlag(m_part, m_options.reversed),
        NewFlag(m_part, m_options.bendLocation == PKxFlangeUtil::kBendTangentToEdge), nullptr,
        m_options.distanceAlongFlange, m_options.bendLocation,
        m_options.upTo ? PKxFlangeUtil::kToPoint : m_options.heightType,
        m_part.New<PKxOffsetDirectionType>(side), PKxFlangeProfile::kCurrentBirthday);
    profile->SetEdgeSet(edges);
    profile->SetBodySet(NewBodySet(m_part, m_body));
    if (m_options.upTo) {
      profile->SetToPoint(NewPointOn(m_part, m_options.upTo->vertex));
      profile->SetToOffset(m_part.NewLength(m_options.upTo->offset, meaning::kOffset));
    }

    std::vector<TJxEDGE> picked;
    std::ranges::transform(m_options.edges, std::back_inserter(picked), &FlangeEdge::edge);
    OzeRef<GYxWire3d> wire;
    OzeRef<GYxPlanarSketch> sketch;
    BLxResult const drawn = profile->CreateSketchAndWire(picked, m_part.Part(), wire, sketch);
    Require(drawn.IsOk() || drawn.IsError() ? drawn : WhyNoProfileAt(picked.front()));
    return profile;
  }

  BLxResult WhyNoProfileAt(TJxEDGE const& edge) const
  {
    if (!tjx::is_LinearEdge(edge))
      return BLxError(PKxCode::kFlangeEdgeCurved);
    TJxFACE broadFace, sideFace;
    (void)PKxQueryUtil::GetSheetMetalFaces(edge, m_bend.thickness->GetValue(), broadFace, sideFace, true);
    return BLxError(broadFace && sideFace ? PKxCode::kNoFlangeBuilt : PKxCode::kFlangeEdgeAcrossSheet);
  }

  // ---- Corners

  OzeRef<PKxCornerOverrideState> NewCornerOverrides() const
  {
    PKxCornerOverrideMap overrides;
    for (auto const& [first, second, options] : m_options.corners) {
      if (std::max(first, second) >= m_edgeIds.size())
        throw Refusal(BLxError(code::kNotOfThePart));
      OzeRef<PKxCornerState> const corner = NewOverridingCorner(m_part, m_body, options);
      overrides[OzeNew<PKxOverrideEdgePair>(corner, std::pair(m_edgeIds[first], m_edgeIds[second]))] = corner;
    }
    return m_part.New<PKxCornerOverrideState>(overrides);
  }

  SheetMetalPart const& m_part;
  FlangeOptions const& m_options;
  OzeRef<GYxBody> m_body;
  BendParameters m_bend;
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
  return Alive(m_feature)->GetFlangeProfile()->GetDistance();
}

OzeRef<GYxReal> Flange::Angle() const
{
  return Alive(m_feature)->GetFlangeProfile()->GetAngle();
}

OzeRef<GYxReal> Flange::Radius() const
{
  return Alive(m_feature)->GetFlangeProfile()->GetRadius();
}

Flange AddFlange(SheetMetalPart& part, FlangeOptions const& options)
{
  if (options.edges.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  Transaction transaction(part);
  OzeRef<PKxFlangeFeature> const flange = FlangeBuilder(part, WithStraightEdgeFirst(options)).Build();
  Finish(part, flange, transaction);
  return Flange(flange);
}

}  // namespace commands
