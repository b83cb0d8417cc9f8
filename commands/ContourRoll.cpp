#include "commands/ContourRoll.h"

#include "Plekt/Main/Contour/PKxContourRoll.h"
#include "Plekt/Main/Contour/PKxContourRollProfile.h"
#include "Plekt/Main/Settings/PKxUnfoldStyleState.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "commands/Centres.h"
#include "commands/FeatureParts.h"
#include "commands/Meanings.h"
#include "host/gy/bodies/GYxKernelModeler.h"
#include "host/gy/core/GYxEnum.h"
#include "host/gy/features/GYxFeatureDimInfoState.h"
#include "host/gy/sketches/GYxModelImage.h"

namespace commands {
namespace {

constexpr GYxMeaning kNeutralLength{0x60261510, GYxMeaning::kPositive};
constexpr GYxMeaning kNeutralRadius{0x60261511, GYxMeaning::kPositive};

bool IsOneLine(GYxPath const& path)
{
  if (path.GetLoops().size() != 1)
    return false;
  auto const& curves = path.GetLoops().front()->GetTraversals();
  return curves.size() == 1 && curves.front()->GetCurve().GetGeometryEnum() == GYxGeometry::kLine;
}

PKxContourRollType::Value TypeOf(ContourRollOptions const& options)
{
  constexpr std::array kByNeutralArc{PKxContourRollType::kCentroid, PKxContourRollType::kRadiusLine,
                                     PKxContourRollType::kDevelopedLength, PKxContourRollType::kGivenRadius};
  bool const isPlainBend = std::holds_alternative<AtCentroid>(options.neutral) && IsOneLine(*options.path);
  return isPlainBend ? PKxContourRollType::kSingleSegment : kByNeutralArc.at(options.neutral.index());
}

OzeRef<GYxReal> NewDrivenLength(SheetMetalPart const& part)
{
  auto const real = part.New<GYxReal>();
  real->SetUnitType(part.Settings()->GetThicknessRef()->GetUnitType());
  real->SetFlag(GYxFlag::kSheetMetal);
  return real;
}

//   path -> profile -> section ---+
//   sketch lines -> model images -+-> the roll, an entry of the browser by itself
OzeRef<GYxFeature> NewContourRoll(SheetMetalPart const& part, ContourRollOptions const& options)
{
  OzeRef<GYxBody> const body = SolidAt(part, {options.path});
  auto const profile = part.New<PKxContourRollProfile>(
      options.path, ThicknessOf(body), NewSetting(part, options.radius, PKxLength::kBendRadius),
      part.New<PKxOffsetDirectionType>(options.side), part.New<GYxWire3d>(),
      PKxContourRollProfile::kCurrentBirthday);
  profile->SetBodySet(NewBodySet(part, body));

  auto const* const line = std::get_if<AtLine>(&options.neutral);
  auto const* const length = std::get_if<OfLength>(&options.neutral);
  auto const* const radius = std::get_if<OfRadius>(&options.neutral);
  return NewPrimitive(
      part, PKxContourRoll::g_guid,
      {
          {PKxContourRoll::kSection, profile->GetWire()},
          {PKxContourRoll::kAxis, GYxModelImage::Of(options.axis)},
          {PKxContourRoll::kAngle, part.NewAngle(options.angle)},
          {PKxContourRoll::kThickness, ThicknessOf(body)},
          {PKxContourRoll::kDirection, part.New<PKxOffsetDirectionType>(options.direction)},
          {PKxContourRoll::kProfileNormal, profile->GetSketchNormal()},
          {PKxContourRoll::kType, part.New<PKxContourRollType>(TypeOf(options))},
          {PKxContourRoll::kLength,
           length ? part.NewLength(length->length, kNeutralLength) : NewDrivenLength(part)},
          {PKxContourRoll::kRadius,
           radius ? part.NewLength(radius->radius, kNeutralRadius) : NewDrivenLength(part)},
          {PKxContourRoll::kRadiusLine, line ? GYxModelImage::Of(line->line) : nullptr},
          {PKxContourRoll::kUnfoldStyle, NewUnfoldStyleState(part, body, options.unfoldStyle)},
          {PKxContourRoll::kDimensions, part.New<GYxFeatureDimInfoState>()},
          {PKxContourRoll::kBodies, profile->GetBodySet()},
          {PKxContourRoll::kOperation, part.New<GYxOperationEnum>(kJoin)},
      });
}

}  // namespace

ContourRoll::ContourRoll(OzeRef<GYxNode> const& entry)
    : m_feature(FeatureOfKind(entry, PKxContourRoll::g_guid))
{
}

OzeRef<GYxReal> ContourRoll::Angle() const
{
  return Alive(m_feature)->GetState<GYxReal>(PKxContourRoll::kAngle);
}

OzeRef<GYxReal> ContourRoll::Radius() const
{
  auto const section = Alive(m_feature)->GetState<GYxWire>(PKxContourRoll::kSection);
  return Alive(m_feature->GetFragment()->ImmediatePredecessor<PKxContourRollProfile>(section))
      ->GetBendRadius();
}

OzeRef<GYxReal> ContourRoll::NeutralLength() const
{
  return Alive(m_feature)->GetState<GYxReal>(PKxContourRoll::kLength);
}

OzeRef<GYxReal> ContourRoll::NeutralRadius() const
{
  return Alive(m_feature)->GetState<GYxReal>(PKxContourRoll::kRadius);
}

ContourRoll AddContourRoll(SheetMetalPart& part, ContourRollOptions const& options)
{
  part.RequireOwn(options.path);
  part.RequireOwn(options.axis);
  if (auto const* const neutral = std::get_if<AtLine>(&options.neutral))
    part.RequireOwn(neutral->line);
  Transaction transaction(part);
  OzeRef<GYxFeature> const roll = NewContourRoll(part, options);
  Finish(part, roll, transaction);
  return ContourRoll(roll);
}

}  // namespace commands
