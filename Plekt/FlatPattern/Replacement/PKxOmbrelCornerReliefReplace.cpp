#include "Plekt/FlatPattern/Replacement/PKxOmbrelCornerReliefReplace.h"

#include <algorithm>
#include <cmath>

#include "Plekt/FlatPattern/PKxUnfoldProblems.h"
#include "Plekt/FlatPattern/Replacement/PKxReliefWalls.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/diagnoses/PKxFlatPatternCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"
#include "host/wd/WDxTagMgrUnfolder.h"

namespace {

constexpr std::uint32_t kReliefName = 0x602605C8;

using Kind = TJxOmbrelCornerReliefReplace::EOmbrelCornerReliefType;

Kind KindOf(std::int32_t relief)
{
  switch (relief) {
    case PKxReliefType::kThreeBendNoReplacement:
      return Kind::Plain;
    case PKxReliefType::kThreeBendFullRound:
      return Kind::LargestCircle;
    case PKxReliefType::kThreeBendRoundWithRadius:
      return Kind::Circle;
    default:
      return Kind::Legs;
  }
}

}  // namespace

BLxResult ReplaceOmbrelCornerRelief(TJxEDGE const& edge, PKxFlatState const& flat)
{
  std::int32_t relief = PKxFlatState::kAsThePart, version = 0;
  double radius = 0;
  if (!tjx::get_ombrelcorner_attrib_data(edge, relief, radius, version)) {
    relief = PKxReliefType::kThreeBendNoReplacement;
  } else if (relief == PKxFlatState::kAsThePart) {
    relief = flat.settings.GetOmbrelCornerReliefType();
    radius = flat.settings.GetOmbrelCornerRadius();
  }
  return PKxOmbrelCornerReliefReplace(KindOf(relief), flat).ComputeRelief(edge, radius);
}

BLxResult PKxOmbrelCornerReliefReplace::ComputeRelief(TJxEDGE const& edge, double radius)
{
  BLxResultMessageParent attempt;
  if (!compute(edge).IsOk()) {
    attempt.AbortMessages();
    return Report(PKxCode::kThreeBendReliefFailed);
  }
  if (m_kind == Plain)
    return {};
  radius = m_kind == Legs ? 0 : m_kind == LargestCircle ? m_largestRadius : std::abs(radius);
  if (radius - m_largestRadius > tjx::get_resabs())
    return Report(PKxCode::kThreeBendRadiusTooLarge, {radius, m_largestRadius});
  if (m_kind != Legs && radius < tjx::get_resabs())
    return {};

  LayOut(std::min(radius, m_largestRadius));
  std::array const centreLines{CentreLineAt(m_sides[kMiddle]), CentreLineAt(m_sides[kBefore]),
                               CentreLineAt(m_sides[kAfter])};
  if (Redraw([&] { return Draw(); }).IsOk() && MoveCentreLines(centreLines).IsOk())
    return {};
  attempt.AbortMessages();
  return m_unfolder.lies_over_itself() ? Report(PKxCode::kReliefInOverlap, {}, kReliefName)
                                       : Report(PKxCode::kThreeBendReliefFailed);
}

BLxResult PKxOmbrelCornerReliefReplace::Report(std::uint32_t warning, std::vector<double> lengths,
                                               std::uint32_t name) const
{
  BLxResult const result = BLxWarning(warning, PKxCode::kFlatPatternSource);
  PKxUnfoldProblems::Problem problem{.result = result, .message = name, .lengths = std::move(lengths)};
  get_error_geom(problem.firstCurves, problem.secondCurves);
  m_flat.problems.Add(std::move(problem));
  return result;
}

// The arc is drawn with the legs. Rounding their crossing afterwards would have to run over the edges of the
// bends, and at the largest radius end in their very corners.
void PKxOmbrelCornerReliefReplace::LayOut(double radius)
{
  KyGePoint3d const start = tjx::edge_mid_position(m_legs[0]), end = tjx::edge_mid_position(m_legs[1]);
  m_points = {start, m_corner, end};
  if (radius == 0)
    return;
  KyGeVector3d const back = (start - m_corner).normal(), on = (end - m_corner).normal();
  double const setBack = radius / std::tan(m_opening / 2);
  KyGePoint3d const apex = m_corner + (back + on).normal() * (radius / std::sin(m_opening / 2) - radius);
  m_points = {start, m_corner + back * setBack, m_corner + on * setBack, end};
  m_arc.emplace(m_points[1], apex, m_points[2]);
}

BLxResult PKxOmbrelCornerReliefReplace::Draw() const
{
  KyGeLineSeg3d const firstLeg(m_points[0], m_points[1]), secondLeg(m_points.end()[-2], m_points.back());
  std::vector<KyGeCurve3d const*> curves{&firstLeg, &secondLeg};
  if (m_arc)
    curves.insert(curves.begin() + 1, &*m_arc);

  TJxBODY wire, wall;
  if (BLxResult built = tjx::build_wire(false, m_points, curves, wire); !built.IsOk())
    return built;
  if (BLxResult raised = MakeWallAlong(wire, m_front.normal() * -m_unfolder.get_thickness(), wall);
      !raised.IsOk())
    return raised;

  WDxTagMgrUnfoldGeomRepl names(WDxScope::kFlatCornerRelief, m_flat.feature);
  std::vector<TJxFACE> const faces = tjx::get_all_faces(wall);
  names.TagFaceWithProgenitors(faces.front(), m_legs[0], m_relief.front());
  names.TagFaceWithProgenitors(faces.back(), m_legs[1], m_relief.front());
  if (m_arc)
    names.TagFaceWithProgenitors(faces[1], m_legs[0], m_legs[1]);
  std::vector<TJxEDGE> stretch;
  for (Side const& side : m_sides)
    std::ranges::copy(side, std::back_inserter(stretch));
  return BringOutlineToWalls({wall}, stretch, m_front, m_unfolder);
}

// ---- Centre lines, each of which lies on the concave skin of its bend

std::optional<PKxOmbrelCornerReliefReplace::LineEnd> PKxOmbrelCornerReliefReplace::CentreLineAt(
    Side const& side) const
{
  for (TJxEDGE const& line : tjx::get_all_edges(m_flat.centreLines))
    for (TJxVERTEX const& vertex : tjx::get_all_vertices(line)) {
      KyGePoint3d const end = tjx::get_position(vertex).orthoProject(m_front);
      auto const passesThere = [&](TJxEDGE const& edge) {
        return tjx::make_curve3d(edge)->distanceTo(end) < tjx::get_resfit();
      };
      if (std::ranges::any_of(side, passesThere))
        return LineEnd{vertex, {end, tjx::edge_mid_direction(line)}};
    }
  return {};
}

std::optional<KyGePoint3d> PKxOmbrelCornerReliefReplace::WhereOutlineMeets(KyGeLine3d const& line) const
{
  std::vector<KyGePoint3d> crossings;
  for (KyGeLineSeg3d const& leg :
       {KyGeLineSeg3d(m_points[0], m_points[1]), {m_points.end()[-2], m_points.back()}})
    if (KyGePoint3d crossing; line.intersectWith(leg, crossing))
      crossings.push_back(crossing);
  std::array<KyGePoint3d, 2> onArc;
  if (int count = 0; m_arc && m_arc->intersectWith(line, count, onArc[0], onArc[1]))
    crossings.insert(crossings.end(), onArc.begin(), onArc.begin() + count);
  if (crossings.empty())
    return {};
  return std::ranges::min(
      crossings, {}, [&](KyGePoint3d const& crossing) { return crossing.distanceTo(line.pointOnLine()); });
}

// The line of an outer bend that passes the relief by ends on that of the middle bend.
BLxResult PKxOmbrelCornerReliefReplace::MoveCentreLines(
    std::array<std::optional<LineEnd>, 3> const& ends) const
{
  BLxResult result;
  for (std::optional<LineEnd> const& end : ends) {
    if (!end)
      continue;
    std::optional<KyGePoint3d> target = WhereOutlineMeets(end->line);
    if (KyGePoint3d crossing;
        !target && ends[kMiddle] && end->line.intersectWith(ends[kMiddle]->line, crossing))
      target = crossing;
    if (target)
      result.KeepFirst(tjx::set_vertex_position(
          end->vertex, tjx::get_position(end->vertex) + (*target - end->line.pointOnLine())));
  }
  return result;
}
