#include "commands/CornerSeam.h"

#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalRuleStyleState.h"
#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "commands/FeatureParts.h"
#include "host/gy/features/GYxFeatureVersionUtil.h"

namespace commands {
namespace {

OzeRef<GYxEdgeSet> NewEdgePair(SheetMetalPart const& part, std::array<TJxEDGE, 2> const& edges)
{
  return NewCollectedSet<GYxEdgeSet>(
      part, {NewEdgeId(part, edges[0])->GetEdge(), NewEdgeId(part, edges[1])->GetEdge()});
}

// A seam reads its own transition radius only when it doesn't follow the settings; the type may do so all the
// same.
OzeRef<PKxTransitionState> NewSeamTransition(SheetMetalPart const& part, OzeRef<GYxBody> const& body,
                                             TransitionOptions const& options)
{
  OzeRef<PKxTransitionState> const state = NewTransition(part, body, options);
  if (options.radius)
    state->GetGlobalFlag()->SetValue(false);
  return state;
}

}  // namespace

CornerSeam::CornerSeam(OzeRef<GYxNode> const& entry) : m_feature(FeatureOfKind(entry, PKxCornerSeam::g_guid))
{
}

OzeRef<GYxReal> CornerSeam::Gap() const
{
  return StateOf<GYxReal>(m_feature, PKxCornerSeam::kGap);
}

OzeRef<GYxReal> CornerSeam::Overlap() const
{
  return StateOf<GYxReal>(m_feature, PKxCornerSeam::kOverlap);
}

OzeRef<GYxReal> CornerSeam::ReliefSize() const
{
  return StateOf<GYxReal>(m_feature, PKxCornerSeam::kReliefSize);
}

CornerSeam AddCornerSeam(SheetMetalPart& part, CornerSeamOptions const& options)
{
  OzeRef<GYxBody> const body = part.BodyOf(options.first), otherBody = part.BodyOf(options.second);
  if (options.first == options.second)
    throw Refusal(BLxError(PKxCode::kSeamNeedsTwoEdges));
  constexpr std::int32_t kToday = GYxFeatureVersionUtil::GetFeatureBehavioralVersion();
  std::int32_t const version = options.creationVersion.value_or(kToday);
  if (version < 0 || version > kToday)
    throw Refusal(BLxError(PKxCode::kNoSuchVersion));

  Transaction transaction(part);
  auto const gap = part.NewLength(
      options.gap.value_or(part.Settings()->GetLengthRef(PKxLength::kGapSize)->GetName()), meaning::kSeamGap);
  bool const isOfThreeBends = options.reliefType && PKxCornerUtil::IsThreeBendRelief(*options.reliefType);
  OzeRef<GYxBodyStateSet> const bodies = NewBodySet(part, body);
  if (otherBody != body)
    bodies->SetBodies({body, otherBody});

  using Seam = PKxCornerSeam;
  OzeRef<GYxFeature> const seam = NewPrimitive(
      part, Seam::g_guid,
      {
          {Seam::kType, part.New<PKxCornerTypeEnum>(options.seam)},
          {Seam::kSecondLeads, NewFlag(part, options.secondLeads)},
          {Seam::kThickness, ThicknessOf(body)},
          {Seam::kGap, gap},
          {Seam::kSecondGap,
           options.secondGap ? part.NewLength(*options.secondGap, meaning::kSecondSeamGap) : gap},
          {Seam::kEdges, NewEdgePair(part, {options.first, options.second})},
          {Seam::kUsesCornerTool, NewFlag(part, options.cornerTool)},
          {Seam::kMeasuresGap, NewFlag(part, options.gapBetween.has_value())},
          {Seam::kRips, NewFlag(part, false)},
          {Seam::kReliefSize,
           NewSetting(part, options.reliefSize,
                      isOfThreeBends ? PKxLength::kThreeBendRadius : PKxLength::kCornerReliefSize)},
          {Seam::kReliefType, NewChoice(part, options.reliefType,
                                        PKxUtil::GetSheetMetalRuleState(body)->GetCornerReliefTypeRef())},
          {Seam::kExtendAligned, NewFlag(part, options.extendAligned)},
          {Seam::kFollowsSettings, NewFlag(part, !options.reliefType && !options.reliefSize)},
          {Seam::kTransition, NewSeamTransition(part, body, options.transition)},
          {Seam::kOverlap, part.NewNumber(options.overlap, meaning::kOverlap)},
          {Seam::kBodies, bodies},
      },
      version);
  if (options.gapBetween)
    seam->SetState(Seam::kGapEdges, NewEdgePair(part, *options.gapBetween));
  Finish(part, seam, transaction);
  return CornerSeam(seam);
}

}  // namespace commands
