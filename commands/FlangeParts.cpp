#include "commands/FlangeParts.h"

#include <algorithm>
#include <set>
#include <utility>
#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Corner/PKxCornerOverrideState.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Flange/PKxEdgeSetFlange.h"
#include "Plekt/Main/Flange/PKxFlangeExtentState.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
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
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxKinds.h"

namespace commands {

FlangeParts::FlangeParts(SheetMetalPart const& part, Options options)
    : m_part(part), m_options(std::move(options))
{
  OzeRef<GYxBody> const body =
      m_options.edges.empty() ? m_options.solid : part.BodyOf(m_options.edges.front().edge);
  m_bend = NewBendParameters(part, body, m_options.radius, m_options.relief);
  GYxStates flanges;
  std::set<TJxEDGE> pickedSoFar;
  for (FlangeEdge const& picked : m_options.edges) {
    if (!pickedSoFar.insert(picked.edge).second)
      throw Refusal(BLxError(code::kPickedTwice));
    m_edgeIds.push_back(NewEdgeId(part, picked.edge));
    flanges.emplace_back(NewCollectedSet<PKxEdgeSetFlange>(
        part, {NewCollectedSet<GYxEdgeSet>(part, {m_edgeIds.back()->GetEdge()})}));
  }
  if (!flanges.empty())
    m_edges = NewCollectedSet<PKxEdgeSetFlangeSet>(part, flanges);
}

OzeRef<PKxFlangeExtent> FlangeParts::NewExtents()
{
  auto const isWhole = [&](std::size_t i) {
    return std::holds_alternative<WholeEdge>(m_options.edges[i].extent);
  };
  OzeRef<PKxFlangeExtent> const first = NewExtentOn(0, m_options.edges.front().extent);
  m_extentStates = {first->GetExtentState()};
  for (std::size_t i = 1; i < m_edgeIds.size(); ++i) {
    if (!isWhole(i))
      m_extentStates.emplace_back(NewExtentOn(i, m_options.edges[i].extent)->GetExtentState());
  }
  return m_edgeIds.size() == 1 || isWhole(0) ? first : NewExtentOn(0, WholeEdge());
}

OzeRef<PKxFlangeExtent> FlangeParts::NewExtentOn(std::size_t index, Extent const& along) const
{
  return NewExtent(m_part, m_bend, m_options.edges[index].edge, m_edgeIds[index], along);
}

OzeRef<PKxCornerOverrideState> FlangeParts::NewCornerOverrides() const
{
  PKxCornerOverrideMap overrides;
  for (auto const& [first, second, options] : m_options.corners) {
    if (std::max(first, second) >= m_edgeIds.size())
      throw Refusal(BLxError(code::kNotOfThePart));
    if (first == second)
      throw Refusal(BLxError(code::kPickedTwice));
    OzeRef<PKxCornerState> const corner = NewOverridingCorner(m_part, m_bend.body, options);
    overrides[OzeNew<PKxOverrideEdgePair>(corner, std::pair(m_edgeIds[first], m_edgeIds[second]))] = corner;
  }
  return m_part.New<PKxCornerOverrideState>(overrides);
}

std::array<OzeRef<GYxFeature>, 3> FlangeParts::NewChildren(Profile const& profile,
                                                           OzeRef<PKxFlangeExtent> const& extent) const
{
  OzeRef<GYxBody> const& body = m_bend.body;
  auto const extents = NewCollectedSet<PKxExtentsSet>(m_part, m_extentStates);
  // The flange is folded in one piece with its bend, and none is left to build.
  auto const connection = NewConnection(m_part, m_bend, PKxBendType::kNoBend);
  auto const relief = NewRelief(m_part, m_bend, m_options.relief);
  auto const transition = NewTransition(m_part, body, m_options.transition);
  auto const corner = NewCorner(m_part, body, m_options.corner);

  auto const plate = NewPrimitive(m_part, PKxPlate::g_guid,
                                  {
                                      {PKxPlate::kProfile, profile.wire},
                                      {PKxPlate::kDirection, extent->GetExtentDir()},
                                      {PKxPlate::kOffsetDirection, profile.side},
                                      {PKxPlate::kThickness, profile.depth},
                                      {PKxPlate::kConnection, connection},
                                      {PKxPlate::kDimensions, m_part.New<GYxFeatureDimInfoState>()},
                                      {PKxPlate::kCorner, corner},
                                      {PKxPlate::kRelief, relief},
                                      {PKxPlate::kTransition, transition},
                                      {PKxPlate::kFlangeEdges, m_edges},
                                      {PKxPlate::kCornerOverrides, NewCornerOverrides()},
                                      {PKxPlate::kExtents, extents},
                                      {PKxPlate::kBodies, profile.bodies},
                                      {PKxPlate::kOperation, m_part.New<GYxOperationEnum>(kJoin)},
                                  });
  extent->CreateExtentAttribute(plate);
  return {plate,
          NewPrimitive(m_part, PKxBend::g_guid,
                       {
                           {PKxBend::kRadius, m_bend.radius},
                           {PKxBend::kThickness, m_bend.thickness},
                           {PKxBend::kConnection, connection},
                           {PKxBend::kRelief, relief},
                           {PKxBend::kTransition, transition},
                           {PKxBend::kUnfoldStyle, NewUnfoldStyleState(m_part, body, m_options.unfoldStyle)},
                           {PKxBend::kBodies, NewBodySet(m_part, body)},
                       }),
          NewPrimitive(m_part, PKxFlangeCorner::g_guid,
                       {
                           {PKxFlangeCorner::kCorner, corner},
                           {PKxFlangeCorner::kFlangeEdges, m_edges},
                           {PKxFlangeCorner::kProfile, profile.wire},
                           {PKxFlangeCorner::kExtents, extents},
                           {PKxFlangeCorner::kBodies, NewBodySet(m_part, body)},
                       })};
}

}  // namespace commands
