#include "commands/Pattern.h"

#include <algorithm>

#include "Plekt/Main/Cut/PKxCut.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "Plekt/diagnoses/PKxPlateCodes.h"
#include "commands/FeatureParts.h"
#include "commands/Meanings.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxBrowserUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxPlane.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGePlane.h"
#include "host/kyge/KyGePoint3d.h"

namespace commands {
namespace {

using Features = std::vector<OzeRef<GYxFeature>>;

bool IsRepeatable(OzeRef<GYxFeature> const& feature)
{
  return feature &&
         (OzeCast<GYxPattern>(feature) || OzeCast<PKGYxPunchToolFeature>(feature) ||
          feature->GetTemplateGUID() == GYxHole::g_guid || feature->GetTemplateGUID() == PKxCut::g_guid);
}

OzeRef<GYxBody> SolidOf(GYxFeature const& feature)
{
  GYxNodes solids;
  for (OzeRef<GYxState> const& state : feature.GetStates())
    if (state)
      state->GetBodyNodes(solids);
  return solids.size() == 1 ? OzeCast<GYxBody>(solids.front()) : nullptr;
}

// In the order of the history.
Features Repeatable(SheetMetalPart const& part, std::vector<OzeRef<GYxNode>> const& entries)
{
  if (entries.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  Features features;
  for (OzeRef<GYxNode> const& entry : entries) {
    part.RequireOwn(entry);
    OzeRef<GYxFeature> const& feature = features.emplace_back(OzeCast<GYxFeature>(entry));
    if (!IsRepeatable(feature))
      throw Refusal(BLxError(code::kNotRepeatable, {}, {entry->GetBrowserLabel()}));
    if (!SolidOf(*feature) || SolidOf(*feature) != SolidOf(*features.front()) ||
        !GYxBrowserUtil::IsAnyNodeAboveStopNode(feature))
      throw Refusal(BLxError(code::kFeaturesApart));
  }
  std::ranges::sort(features, {}, [](OzeRef<GYxFeature> const& feature) { return feature->GetChronoId(); });
  return features;
}

void SetDirection(SheetMetalPart const& part, GYxPattern& pattern, GYxPattern::Argument first,
                  KyGeVector3d const& step, Value const& count)
{
  if (step.isZeroLength())
    throw Refusal(BLxError(kPatternWithoutStep));
  pattern.SetState(first, part.New<GYxVector3>(step.normal()));
  pattern.SetState(first + 1, part.NewLength(step.length(), meaning::kStep));
  pattern.SetState(first + 2, part.NewNumber(count, meaning::kCount));
}

Pattern FinishPattern(SheetMetalPart& part, OzeRef<GYxPattern> const& pattern, Features const& features,
                      Transaction& transaction)
{
  Require(pattern->Check());
  pattern->SetState(GYxPattern::kBody, NewMatchedBody(part, SolidOf(*features.front())));
  for (OzeRef<GYxFeature> const& feature : features)
    pattern->AddFeature(feature);
  Finish(part, pattern, transaction);
  return Pattern(pattern);
}

}  // namespace

Pattern::Pattern(OzeRef<GYxNode> const& entry) : m_pattern(OzeCast<GYxPattern>(Alive(entry)))
{
  if (!m_pattern)
    throw Refusal(BLxError(code::kOfAnotherKind, {}, {entry->GetBrowserLabel()}));
}

OzeRef<GYxReal> Pattern::Spacing() const
{
  return StateOf<GYxReal>(m_pattern, GYxPattern::kSpacing);
}

OzeRef<GYxReal> Pattern::Count() const
{
  return StateOf<GYxReal>(m_pattern, GYxPattern::kCount);
}

OzeRef<GYxReal> Pattern::SecondSpacing() const
{
  return StateOf<GYxReal>(m_pattern, GYxPattern::kSecondSpacing);
}

OzeRef<GYxReal> Pattern::SecondCount() const
{
  return StateOf<GYxReal>(m_pattern, GYxPattern::kSecondCount);
}

Pattern AddPattern(SheetMetalPart& part, PatternOptions const& options)
{
  Features const features = Repeatable(part, options.features);
  Transaction transaction(part);
  auto const pattern = part.New<GYxPattern>(GYxTemplateFactory::Find(GYxPattern::g_guid));
  SetDirection(part, *pattern, GYxPattern::kDirection, options.step, options.count);
  if (options.secondStep)
    SetDirection(part, *pattern, GYxPattern::kSecondDirection, *options.secondStep, options.secondCount);
  return FinishPattern(part, pattern, features, transaction);
}

Pattern AddMirror(SheetMetalPart& part, MirrorOptions const& options)
{
  Features const features = Repeatable(part, options.features);
  Transaction transaction(part);
  auto const mirror = part.New<GYxMirrorPattern>(GYxTemplateFactory::Find(GYxMirrorPattern::g_guid));
  mirror->SetState(GYxMirrorPattern::kPlane,
                   part.New<GYxPlane>(
                       KyGePlane(part.InCentimetres(options.plane.pointOnPlane()), options.plane.normal())));
  return FinishPattern(part, mirror, features, transaction);
}

}  // namespace commands
