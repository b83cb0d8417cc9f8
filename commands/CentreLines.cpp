#include "commands/CentreLines.h"

#include <algorithm>

#include "Plekt/FlatPattern/Cosmetic/PKxCosmeticHitLines.h"
#include "Plekt/FlatPattern/PKxFlatPatternTemplate.h"
#include "Plekt/FlatPattern/PKxQRNFlatPattern.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "commands/FeatureParts.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/sketches/GYxCurve2Set.h"
#include "host/kyge/KyGeCurve3d.h"

namespace commands {
namespace {

using enum PKxCosmeticHitLines::Argument;
using Type = PKxCosmeticHitLinesType;
using Lines = std::vector<OzeRef<GYxCurve2>>;

constexpr GYxMeaning kCosmeticAngle{meaning::kAngle.nameId, GYxMeaning::kPositive};

Lines LinesOf(CentreLineOptions const& options)
{
  Lines lines = options.lines;
  if (lines.empty() && options.sketch)
    for (OzeRef<GYxGeometry2> const& geometry : options.sketch->Node()->GetGeometries())
      if (auto const line = OzeCast<GYxLine2>(geometry))
        lines.emplace_back(line);
  if (lines.empty())
    throw Refusal(BLxError(code::kEmptySelection));
  return lines;
}

void RequireLinesOnBlank(FlatPattern const& pattern, Lines const& lines, std::optional<Sketch> const& given)
{
  OzeRef<GYxPlanarSketch> const sketch = given ? given->Node() : Alive(lines.front())->GetPlanarSketch();
  for (OzeRef<GYxCurve2> const& line : lines) {
    if (Alive(line)->GetPlanarSketch() != sketch || GYxPart::Of(*line) != pattern.Part())
      throw Refusal(BLxError(code::kLinesNotOfOneSketch));
    if (line->GetGeometryEnum() != GYxGeometry::kLine)
      throw Refusal(BLxError(PKxCode::kCosmeticCurveNoLine));
    if (!line->MakeKyGeCurve3d())
      throw Refusal(BLxError(code::kLineWithoutLength));
    if (std::ranges::count(lines, line) > 1)
      throw Refusal(BLxError(code::kPickedTwice));
  }
}

OzeRef<GYxCurve2Set> NewLineSet(FlatPattern const& pattern, Lines const& lines)
{
  auto const set = pattern.New<GYxCurve2Set>();
  auto const collector = OzeNew<GYxCurve2Collector>(set, set, set->GetFragment());
  for (OzeRef<GYxCurve2> const& line : lines)
    collector->Add(line);
  return set;
}

// Angle and radius are nodes of the folded part, so that their expressions can name its parameters.
OzeRef<PKxCosmeticCenterlineState> NewParameters(FlatPattern const& pattern, CentreLineOptions const& options)
{
  SheetMetalPart const part = pattern.Folded();
  bool const withExtents = options.type == Type::kWithExtents;
  if (withExtents && !options.angle)
    throw Refusal(BLxError(code::kExtentsNeedAnAngle));

  auto const type = pattern.New<Type>(options.type);
  auto const state = pattern.New<PKxCosmeticCenterlineState>(type);
  auto const constraint = pattern.New<PKxCosmeticCenterlineConstraint>(type, state);
  if (options.angle)
    constraint->SetAngle(part.NewAngle(*options.angle, kCosmeticAngle));
  if (options.radius || withExtents)
    constraint->SetRadius(NewSetting(part, options.radius, PKxLength::kBendRadius));
  constraint->SetUseAngle(pattern.New<GYxBool>(constraint->GetAngle().HasTarget()));
  constraint->SetUseRadius(pattern.New<GYxBool>(constraint->GetRadius().HasTarget()));
  constraint->SetUseUnfoldMethod(pattern.New<GYxBool>(withExtents));
  constraint->SetUpDir(pattern.New<GYxBool>(options.up));
  state->SetParameters(*constraint);
  return state;
}

// Without a style of its own the state answers the part's, and every change of that makes a new blank.
OzeRef<PKxUnfoldStyleState> NewStyleState(FlatPattern const& pattern,
                                          OzeRef<PKxSheetMetalUnfoldStyle> const& own)
{
  if (own.IsNull())
    return pattern.New<PKxUnfoldStyleState>();
  pattern.Folded().RequireOwn(own);
  return pattern.New<PKxUnfoldStyleState>(PKxUnfoldStyleState::kOwnStyle, own);
}

//   sketch on the blank -> collector -> lines -+
//   parameters -> constraint -> state ---------+-> feature -> centre lines, extents
OzeRef<GYxFeature> NewFeature(FlatPattern const& pattern, Lines const& lines,
                              CentreLineOptions const& options)
{
  OzeRef<GYxBool> const flipped = pattern.Node()->GetSideChoice();
  auto const feature = pattern.New<GYxFeature>(GYxTemplateFactory::Find(PKxCosmeticHitLines::g_guid));
  feature->SetState(kBlank, pattern.Part()->GetStoredSolidBody());
  feature->SetState(kThickness, pattern.Feature()->GetState<GYxReal>(PKxFlatPatternTemplate::kThickness));
  feature->SetState(kParameters, NewParameters(pattern, options));
  feature->SetState(kUnfoldStyle, NewStyleState(pattern, options.unfoldStyle));
  feature->SetState(kLines, NewLineSet(pattern, lines));
  feature->SetState(kCentreLines, pattern.New<GYxBody>(TJxBODY(), GYxBody::kWire));
  feature->SetState(kExtents, pattern.New<GYxBody>(TJxBODY(), GYxBody::kWire));
  feature->SetState(kFlipped, pattern.New<GYxBool>(flipped && flipped->GetValue()));
  feature->SetState(kAngleRepresentation,
                    pattern.New<PKxBendAngleRepType>(PKxBendAngleRepType::kPartDefault));
  return feature;
}

}  // namespace

CentreLines::CentreLines(OzeRef<GYxNode> const& entry)
    : m_feature(FeatureOfKind(entry, PKxCosmeticHitLines::g_guid))
{
}

OzeRef<GYxReal> CentreLines::Angle() const
{
  return Alive(StateOf<PKxCosmeticCenterlineState>(m_feature, kParameters))->GetAngle();
}

OzeRef<GYxReal> CentreLines::Radius() const
{
  return Alive(StateOf<PKxCosmeticCenterlineState>(m_feature, kParameters))->GetRadius();
}

CentreLines AddCentreLines(FlatPattern const& pattern, CentreLineOptions const& options)
{
  Lines const lines = LinesOf(options);
  RequireLinesOnBlank(pattern, lines, options.sketch);

  SheetMetalPart part = pattern.Folded();
  Transaction inFoldedPart(part), onBlank(pattern.Part()->GetFragment());
  OzeRef<GYxFeature> const feature = NewFeature(pattern, lines, options);
  Require(pattern.Part()->MakeBrowserVisible(feature));
  inFoldedPart.Commit();
  onBlank.Commit();
  part.Update();
  return CentreLines(feature);
}

}  // namespace commands
