#include "commands/CornerRound.h"

#include <set>

#include "Plekt/Main/Corner/PKxCornerBlends.h"
#include "commands/FeatureParts.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedFace.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"

namespace commands {
namespace {

OzeRef<GYxEdgeSet> NewEdgeSet(SheetMetalPart const& part, std::vector<TJxEDGE> const& edges)
{
  if (edges.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  GYxStates picks;
  for (TJxEDGE const& edge : edges)
    picks.push_back(NewEdgeId(part, edge)->GetEdge());
  return NewCollectedSet<GYxEdgeSet>(part, picks);
}

GYxChamferTypeEnum::Value TypeOf(CornerChamferOptions const& options)
{
  if (options.secondDistance && options.angle)
    throw Refusal(BLxError(code::kChamferOverdetermined));
  if (!options.secondDistance && !options.angle)
    return GYxChamferTypeEnum::kEqualDistances;
  if (!options.face)
    throw Refusal(BLxError(code::kChamferWithoutFace));
  return options.angle ? GYxChamferTypeEnum::kDistanceAndAngle : GYxChamferTypeEnum::kTwoDistances;
}

}  // namespace

CornerRound::CornerRound(OzeRef<GYxNode> const& entry)
    : m_feature(FeatureOfKind(entry, PKxCornerRound::g_guid))
{
}

OzeRef<GYxReal> CornerRound::Radius(std::size_t group) const
{
  auto const groups = StateOf<GYxEdgeRadSet>(m_feature, GYxFillet::kGroups);
  // The set itself lacks those that are suppressed.
  GYxStates const all = groups ? groups->GetCollector()->States() : GYxStates();
  if (group >= all.size())
    throw Refusal(BLxError(code::kNoSuchGroup));
  return OzeCast<GYxEdgeRad>(all[group])->GetRadius();
}

CornerRound AddCornerRound(SheetMetalPart& part, CornerRoundOptions const& options)
{
  if (options.groups.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  Transaction transaction(part);
  GYxStates groups;
  std::set<TJxEDGE> picked;
  for (RoundGroup const& group : options.groups) {
    for (TJxEDGE const& edge : group.edges) {
      if (!picked.insert(edge).second)
        throw Refusal(BLxError(code::kPickedTwice));
    }
    groups.push_back(NewCollectedSet<GYxEdgeRad>(
        part, {NewEdgeSet(part, group.edges), part.NewLength(group.radius, meaning::kCornerRadius)}));
  }

  auto const round =
      NewPrimitive(part, PKxCornerRound::g_guid,
                   {{GYxFillet::kGroups, NewCollectedSet<GYxEdgeRadSet>(part, groups)},
                    {GYxFillet::kDimensions, part.New<GYxFeatureDimInfoState>()},
                    {GYxFillet::kFlag, NewFlag(part, false)},
                    {GYxFillet::kType, part.New<GYxFilletTypeEnum>(GYxFilletTypeEnum::kConstantRadius)},
                    {GYxFillet::kBodies, NewBodySet(part, part.BodyOf(options.groups[0].edges[0]))}});
  Finish(part, round, transaction);
  return CornerRound(round);
}

CornerChamfer::CornerChamfer(OzeRef<GYxNode> const& entry)
    : m_feature(FeatureOfKind(entry, PKxCornerChamfer::g_guid))
{
}

OzeRef<GYxReal> CornerChamfer::Distance() const
{
  return StateOf<GYxReal>(m_feature, GYxChamfer::kDistance);
}

OzeRef<GYxReal> CornerChamfer::SecondDistance() const
{
  return StateOf<GYxReal>(m_feature, GYxChamfer::kSecondDistance);
}

OzeRef<GYxReal> CornerChamfer::Angle() const
{
  return StateOf<GYxReal>(m_feature, GYxChamfer::kAngle);
}

CornerChamfer AddCornerChamfer(SheetMetalPart& part, CornerChamferOptions const& options)
{
  GYxChamferTypeEnum::Value const type = TypeOf(options);
  Transaction transaction(part);
  std::map<std::size_t, OzeRef<GYxState>> states{
      {GYxChamfer::kEdges, NewEdgeSet(part, options.edges)},
      {GYxChamfer::kDistance, part.NewLength(options.distance, meaning::kChamferDistance)},
      {GYxChamfer::kType, part.New<GYxChamferTypeEnum>(type)},
      {GYxChamfer::kDimensions, part.New<GYxFeatureDimInfoState>()},
      {GYxChamfer::kFlag, NewFlag(part, false)},
      {GYxChamfer::kBodies, NewBodySet(part, part.BodyOf(options.edges[0]))}};
  if (type != GYxChamferTypeEnum::kEqualDistances)
    states[GYxChamfer::kFace] = NewFaceId(part, options.face)->GetFace();
  if (options.secondDistance)
    states[GYxChamfer::kSecondDistance] = part.NewLength(*options.secondDistance, meaning::kSecondDistance);
  if (options.angle)
    states[GYxChamfer::kAngle] = part.NewAngle(*options.angle);

  auto const chamfer = NewPrimitive(part, PKxCornerChamfer::g_guid, states);
  Finish(part, chamfer, transaction);
  return CornerChamfer(chamfer);
}

}  // namespace commands
