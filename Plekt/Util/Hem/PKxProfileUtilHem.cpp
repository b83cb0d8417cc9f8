// The cross-sections of hems.

#include <algorithm>
#include <cmath>
#include <numbers>
#include <ranges>

#include "Plekt/Util/Hem/PKxHemSection.h"
#include "Plekt/Util/Sheet/PKxProfileUtil.h"
#include "Plekt/Util/Sheet/PKxSheetMetalFace.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/kyge/KyGeCircArc2d.h"
#include "host/kyge/KyGeLineSeg2d.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Curves = std::vector<std::unique_ptr<KyGeCurve2d>>;
constexpr double kPi = std::numbers::pi;

// A bend, and the straight run after it.
struct Step {
  double angle, run;
};

std::vector<Step> StepsOf(PKxHemSection const& section)
{
  if (!section.doubled)
    return {{section.angle, section.straight}};
  double const web = 2 * section.radius + section.thickness;
  return {{section.angle, web}, {kPi - section.angle, section.straight}, {kPi, section.straight}};
}

// The skin of this radius, in the order of the walk or `backwards`. Each arc's angles count from the spoke to
// its own start.
Curves SkinOf(PKxHemSection const& section, double radius, bool backwards)
{
  double const up = section.reversed ? -1 : 1;
  auto const spokeAt = [up](double turned) { return KyGeVector2d(std::sin(turned), -up * std::cos(turned)); };
  KyGePoint2d centre(0, section.reversed ? -section.thickness - section.radius : section.radius);
  double turned = 0;

  Curves skin;
  for (auto const& [angle, run] : StepsOf(section)) {
    skin.push_back(std::make_unique<KyGeCircArc2d>(centre, radius, 0, angle,
                                                   spokeAt(backwards ? turned + angle : turned),
                                                   section.reversed != backwards));
    turned += angle;
    if (run <= tjx::get_resabs())
      continue;
    KyGePoint2d const from = centre + spokeAt(turned) * radius;
    KyGeVector2d const way = spokeAt(turned + kPi / 2) * run;
    skin.push_back(backwards ? std::make_unique<KyGeLineSeg2d>(from + way, from)
                             : std::make_unique<KyGeLineSeg2d>(from, from + way));
    centre = centre + way;
  }
  if (backwards)
    std::ranges::reverse(skin);
  return skin;
}

// Across the sheet, from the end of one skin to the start of the other.
std::unique_ptr<KyGeCurve2d> Joining(Curves const& one, Curves const& other)
{
  KyGePoint2d from, to;
  one.back()->hasEndPoint(from);
  other.front()->hasStartPoint(to);
  return std::make_unique<KyGeLineSeg2d>(from, to);
}

}  // namespace

BLxResult PKxProfileUtil::BuildHemProfile(TJxEDGE const& edge, PKxHemSection const& section, KyGePlane& plane,
                                          Curves& loop)
{
  PKxSheetMetalFace broad, side;
  BLxResult const sorted = PKxUtil::GetSheetMetalFaces(edge, section.thickness, true, broad, side);
  TJxCOEDGE const coedge = sorted.IsOk() ? tjx::find_coedge(edge, side.GetFace()) : TJxCOEDGE();
  if (!coedge || !tjx::is_LinearEdge(edge))
    return PKxCode::kNotFound;
  KyGeVector3d const outwards = tjx::plane_normal(side.GetFace());
  plane = KyGePlane(tjx::coedge_end_position(coedge) - outwards * (section.thickness + section.radius),
                    outwards, tjx::coedge_end_direction(coedge).crossProduct(outwards));

  Curves inner = SkinOf(section, section.radius, false);
  Curves outer = SkinOf(section, section.radius + section.thickness, true);
  auto tip = Joining(inner, outer);
  loop.push_back(Joining(outer, inner));
  std::ranges::move(inner, std::back_inserter(loop));
  loop.push_back(std::move(tip));
  std::ranges::move(outer, std::back_inserter(loop));
  return {};
}

double PKxProfileUtil::GetTearDropLength(double thickness, double radius, double angle)
{
  // The run and the sheet are the two tangents from one point; the radius is seen from there under π/2 - β.
  double const beta = kPi - angle / 2;
  double const slope = std::sin(angle - kPi);
  if (std::cos(beta) < tjx::get_resabs() || slope < tjx::get_resabs())
    return thickness / 2;
  // Beyond three quarters of a turn it is the outer corner of the tip that comes nearest.
  double const run = angle > 1.5 * kPi ? std::tan(beta) * (thickness + radius) - 1.25 * thickness / slope
                                       : std::tan(beta) * radius - 0.25 * thickness / slope;
  return run <= -tjx::get_resabs() ? thickness / 2 : run;
}
