// What tells the four shapes of a hem apart: their sections, the values they accept, and their dimensions.

#include <cmath>
#include <numbers>

#include "Plekt/Main/Hem/PKxHemProfile.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxDiagnosisCodes.h"
#include "Plekt/diagnoses/PKxHemCodes.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeatureDimInfo.h"
#include "host/gy/sketches/GYxArc2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlane.h"

namespace {

constexpr char kSource[] = "Main/PKxHemProfile";
constexpr double kPi = std::numbers::pi;
constexpr double kResabs = tjx::get_resabs();

using Dimensions = PKxHemProfile::Dimensions;

double ValueOf(OzeRef<GYxReal> const& real)
{
  return real ? real->GetValue() : 0;
}

// How far a bend reaches along the sheet.
double ReachOfBend(PKxHemSection const& section)
{
  return section.radius + section.thickness;
}

// `bends`: how many of them the length takes in.
BLxResult ValidateFolded(PKxHemProfile const& hem, double thickness, int bends, std::uint32_t tooShort)
{
  double const gap = ValueOf(hem.GetGap());
  if (ValueOf(hem.GetLength()) < bends * (thickness + gap / 2) + kResabs)
    return BLxError(tooShort, kSource);
  return gap < kResabs ? BLxWarning(PKxCode::kHemGapTooSmall, kSource) : BLxResult();
}

bool IsFullTurn(double angle)
{
  return angle >= 2 * kPi - kResabs;
}

BLxResult ValidateRoll(PKxHemSection const& roll)
{
  if (roll.angle < kResabs)
    return BLxError(PKxCode::kHemAngleInvalid, kSource);
  bool const reachesSheet =
      roll.angle > 1.5 * kPi && std::abs(roll.radius / std::cos(roll.angle)) < ReachOfBend(roll) + kResabs;
  return reachesSheet || IsFullTurn(roll.angle) ? BLxWarning(PKxCode::kHemAngleTooLarge, kSource)
                                                : BLxResult();
}

void Add(Dimensions& dims, GYxFeatureDimInfo::GYxDimenType type, OzeRef<GYxReal> const& driven,
         KyGeMatrix3d const& frame, std::vector<KyGePoint3d> points)
{
  if (driven)
    dims.push_back(OzeNew<GYxFeatureDimInfo>(driven, std::move(points), frame, type, driven));
}

// The first arc of the sketch is the inner skin, from the second corner to the third.
void AddRollDimensions(PKxHemProfile const& hem, GYxPlanarSketch const& sketch,
                       std::vector<KyGePoint3d> const& corners, KyGeMatrix3d const& frame, Dimensions& dims)
{
  constexpr double kAngleOfRadiusDimension = 0.5;
  auto const placed = [&](KyGePoint2d const& point) { return frame * KyGePoint3d(point.x, point.y, 0); };
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries()) {
    if (auto const arc = OzeCast<GYxArc2>(geometry)) {
      KyGePoint3d const centre = placed(arc->GetArc().center());
      Add(dims, GYxFeatureDimInfo::kAngle, hem.GetAngle(), frame,
          {centre, corners[1], centre, corners[2], centre});
      Add(dims, GYxFeatureDimInfo::kRadius, hem.GetRadius(), frame,
          {centre, placed(arc->GetArc().evalPoint(kAngleOfRadiusDimension))});
      return;
    }
  }
}

}  // namespace

// ---- All shapes

PKxHemSection PKxHemProfile::SectionWith(double radius, double angle) const
{
  return {.radius = std::max(radius, PKxUtil::kMinimumLength),
          .angle = angle,
          .thickness = ValueOf(m_thickness),
          .reversed = m_reverseSide && m_reverseSide->GetValue()};
}

bool PKxHemProfile::HasSection() const
{
  BLxResult const validity = Validate();
  return validity.IsOk() || (validity == PKxCode::kHemAngleTooLarge && !IsFullTurn(Section().angle));
}

void PKxHemProfile::GetFeatureDimensionInfo(KyGePoint3d const& pick, Dimensions& dims) const
{
  if (!m_sketchPlane || !GetSketch())
    return;
  KyGePlane const plane = m_sketchPlane->GetPlane();
  AddDimensions(KyGeMatrix3d::translation(pick - pick.orthoProject(plane)) * GYxFrameOf(plane), dims);
}

// ---- Single

PKxHemSection PKxHemProfile::Section() const
{
  PKxHemSection section = SectionWith(ValueOf(m_gap) / 2, kPi);
  section.straight = std::abs(ValueOf(m_length) - ReachOfBend(section));
  return section;
}

BLxResult PKxHemProfile::Validate() const
{
  return ValidateFolded(*this, Section().thickness, 1, PKxCode::kSingleHemTooShort);
}

void PKxHemProfile::AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const
{
  std::vector<KyGePoint3d> const p = Corners(frame);
  if (p.size() < 6)
    return;
  KyGeVector3d const overBend = (p[5] - p[4]).normal() * ReachOfBend(Section());
  Add(dims, GYxFeatureDimInfo::kLinear, m_gap, frame, {p[1], p[2]});
  Add(dims, GYxFeatureDimInfo::kLinear, m_length, frame, {p[4], p[5] + overBend});
}

// ---- Double

PKxHemSection PKxDoubleHemProfile::Section() const
{
  PKxHemSection section = SectionWith(ValueOf(GetGap()) / 2, kPi / 2);
  section.straight = std::abs(ValueOf(GetLength()) - 2 * ReachOfBend(section));
  section.doubled = true;
  return section;
}

BLxResult PKxDoubleHemProfile::Validate() const
{
  return ValidateFolded(*this, Section().thickness, 2, PKxCode::kDoubleHemTooShort);
}

void PKxDoubleHemProfile::AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const
{
  std::vector<KyGePoint3d> const p = Corners(frame);
  if (p.size() < 12)
    return;
  KyGeVector3d const overBend = (p[11] - p[10]).normal() * ReachOfBend(Section());
  Add(dims, GYxFeatureDimInfo::kLinear, GetGap(), frame, {p[5], p[6]});
  Add(dims, GYxFeatureDimInfo::kLinear, GetLength(), frame, {p[10] - overBend, p[11] + overBend});
}

// ---- Rolled

PKxHemSection PKxRolledHemProfile::Section() const
{
  return SectionWith(ValueOf(GetRadius()), ValueOf(GetAngle()));
}

BLxResult PKxRolledHemProfile::Validate() const
{
  return GetRadius() ? ValidateRoll(Section()) : BLxWarning(PKxCode::kHemRadiusTooSmall, kSource);
}

void PKxRolledHemProfile::AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const
{
  if (std::vector<KyGePoint3d> const corners = Corners(frame); corners.size() >= 4)
    AddRollDimensions(*this, *GetSketch(), corners, frame, dims);
}

// ---- Tear-drop

PKxHemSection PKxTearDropHemProfile::Section() const
{
  PKxHemSection section = SectionWith(ValueOf(GetRadius()), ValueOf(GetAngle()));
  section.straight = PKxProfileUtil::GetTearDropLength(section.thickness, section.radius, section.angle);
  return section;
}

// At half a turn the run would never come back to the sheet.
BLxResult PKxTearDropHemProfile::Validate() const
{
  return IsSameLength(Section().angle, kPi) ? BLxError(PKxCode::kHemAngleInvalid, kSource)
                                            : ValidateRoll(Section());
}

void PKxTearDropHemProfile::AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const
{
  if (std::vector<KyGePoint3d> const corners = Corners(frame); corners.size() >= 6)
    AddRollDimensions(*this, *GetSketch(), corners, frame, dims);
}
