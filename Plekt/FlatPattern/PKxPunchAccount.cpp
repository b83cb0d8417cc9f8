// Which punches a blank needs, and what it may close. Those that a cut has taken whole were forgotten as it
// was made. Of all others the sheet tells, once it lies flat with all that was made of it.
//
// A hit *ends* at a place of the sheet's rim if it covers what lies open beside that, but not the sheet. Then
// it is needed:
//
//      ..........
//      .  hit   .     Its opening may be closed. But if the rim goes on beside what no hit opens, and
//   ---+        +--   healing would close that too, a flush cut has made the wall as well, and it stays.
//      |        |
//      +--------+
//
// A hit may also end nowhere, as the inner ones of a window. It is needed if it finds sheet in the blank
// without any punches, or in an opening that stays, if there are hits all along on its way to a wall. One
// that would cut sheet which has come back to its place is not to be made any more. Near a bend that says
// nothing, for a plain hole lies otherwise there.
//
// What forms the sheet, and what stands on the web of a roll, which is spread as it's laid flat, is judged by
// the names of its faces. A hit whose tool or place isn't known is needed.

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxToolCompute.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/building/TJxHealOver.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxContourRollMarks.h"
#include "host/tjx/sheet/TJxUnfold.h"

namespace {

constexpr double kOverlooked = 0.005;  // a shorter stretch of a rim
constexpr double kBesideEnd = 0.05;    // of a rim
constexpr double kLongestStep = 0.1;   // between the places within a hit

// Of a tool, in its own axes.
struct Plan {
  std::vector<TJxBODY> bodies;
  std::vector<TJxBODY> holes;  // those that go through the sheet and all that it has formed before
  BBox box;

  Plan(PKGYxPunchToolFeature const& punch, double thickness)
  {
    std::vector<GYxComplexTemplate::Tool> tools;
    if (auto const definition = OzeCast<GYxComplexTemplate>(punch.GetTemplate()))
      (void)definition->GetTools(punch.GetStates(), tools);
    for (GYxComplexTemplate::Tool const& tool : tools) {
      bodies.push_back(tjx::copy_body(tool.body));
      BBox const own = tjx::get_entity_box(tool.body);
      if (tool.operation == kCut && own.maxPoint.z > -tjx::get_resabs() &&
          own.minPoint.z < std::min(-thickness, box.minPoint.z) + tjx::get_resabs())
        holes.push_back(bodies.back());
      box.addExt(own);
    }
  }
};

struct Hit {
  WDxFeatureTag path;
  Plan const* plan;
  KyGeMatrix3d frame, toTool = frame.inverse();
  KyGePoint3d middle = frame * plan->box.center();
  bool isNeeded = false, cutsSheet = false;
  bool isNearBend = false;  // where a plain hole lies otherwise than in the folded sheet

  bool Forms() const { return plan->holes.size() < plan->bodies.size(); }  // the sheet, or only sinks into it
  bool IsNear(BBox const& place) const
  {
    return place.distanceTo(middle) < 0.5 * plan->box.diagonal() + tjx::get_resfit();
  }
  // On whatever level of a form.
  bool Covers(KyGePoint3d const& place) const { return IsWithin(plan->bodies, place); }
  bool Opens(KyGePoint3d const& place) const { return IsWithin(plan->holes, place); }
  bool IsWithin(std::vector<TJxBODY> const& tools, KyGePoint3d const& place) const
  {
    KyGePoint3d there = toTool * place;
    there.z = plan->box.center().z;
    return plan->box.distanceTo(there) < tjx::get_resfit() &&
           std::ranges::any_of(tools, [&](TJxBODY const& tool) {
             return tjx::line_meets_entity(there, KyGeVector3d::kZAxis, tjx::get_resabs(), tool);
           });
  }
};

bool HasSheet(TJxBODY const& body, KyGePoint3d const& place)
{
  return bool(tjx::find_face_at_point(body, place, tjx::get_resabs()));
}

}  // namespace

class PKxBlankPunches::Account {
public:
  Account(PKxBlankPunches& punches, TJxUnfold const& unfolder) : m_punches(punches)
  {
    unfolder.get_front_bendfaces(m_bends);
    LayHits(unfolder.get_thickness());
  }

  std::vector<KyGePoint3d> Judge()
  {
    if (m_hits.empty())
      return m_open;
    do
      WalkAlongRims();
    while (std::erase_if(m_hits, &Hit::cutsSheet) > 0);
    if (!std::ranges::all_of(m_hits, &Hit::isNeeded))
      FindSheetInBlank();
    for (Hit const& hit : m_hits)
      if (hit.isNeeded)
        m_punches.m_gone.erase(hit.path);
    return m_open;
  }

private:
  void LayHits(double thickness)
  {
    for (IFxPunchFactory::Key const& key : m_punches.m_keys) {
      auto const punch = OzeCast<PKGYxPunchToolFeature>(m_punches.GetTagOwnerFeature(key.path));
      if (!punch || !key.valid)
        continue;
      Plan const& plan = m_plans.try_emplace(punch, *punch, thickness).first->second;
      if (plan.bodies.empty())
        continue;
      Hit hit{key.path, &plan, key.tool};
      hit.isNeeded = hit.Forms() && m_punches.m_instances.contains(key.path) &&
                     std::ranges::none_of(m_hits, [&](Hit const& other) {
                       return other.plan == &plan && other.middle.isEqualTo(hit.middle);
                     });
      hit.isNearBend = std::ranges::any_of(
          m_bends, [&](TJxFACE const& bend) { return hit.IsNear(tjx::get_entity_box(bend)); });
      m_hits.push_back(hit);
      m_punches.m_gone.insert(key.path);  // until it is found to be needed
    }
  }

  void WalkAlongRims()
  {
    for (TJxFACE const& skin : tjx::get_all_faces(m_sheet))
      if (tjx::plane_normal(skin).isCodirectionalTo(m_up))
        for (TJxCOEDGE const& rim : tjx::get_all_coedges(skin))
          WalkAlong(rim, tjx::get_adjacent_face(tjx::get_edge(rim), skin));
  }

  void WalkAlong(TJxCOEDGE const& rim, TJxFACE const& wall)
  {
    WDxFeatureTag const owner = m_punches.InstanceTagOf(wall);
    if (tjx::has_contour_roll_data(tjx::get_face(rim))) {
      for (Hit& hit : m_hits)
        hit.isNeeded = hit.isNeeded || hit.path == owner;
      return;
    }
    TJxEDGE const edge = tjx::get_edge(rim);
    BBox const box = tjx::get_entity_box(edge);
    std::vector<Hit*> hits;
    for (Hit& hit : m_hits)
      if (hit.IsNear(box))
        hits.push_back(&hit);
    if (hits.empty() && owner.empty())
      return;
    for (KyGePoint3d const& place : PlacesOn(edge, hits)) {
      KyGeVector3d const step =
          tjx::coedge_position_direction(rim, place).crossProduct(m_up) * (10 * tjx::get_resabs());
      KyGePoint3d const beyond = place + step;
      std::vector<Hit*> over = hits, open = hits;
      std::erase_if(over, [&](Hit const* hit) { return !hit->Covers(place - step); });
      std::erase_if(open, [&](Hit const* hit) { return !hit->Covers(beyond); });
      bool const isFormed = std::ranges::any_of(over, &Hit::Forms) || std::ranges::any_of(open, &Hit::Forms);
      for (Hit* const hit : over)
        hit->cutsSheet = hit->cutsSheet || !(isFormed || hit->isNearBend);
      for (Hit* const hit : open)
        hit->isNeeded = hit->isNeeded || !hit->Forms();
      if (std::ranges::none_of(open, [&](Hit const* hit) { return hit->Opens(beyond); }) &&
          !tjx::line_meets_entity(beyond, m_up, tjx::get_resabs(), m_sheet))
        m_open.push_back(beyond);
    }
  }

  // One between any two corners of hits, and one beside each end, where another wall goes on. Not in the
  // middle, where a round hit may just touch the edge.
  static std::vector<KyGePoint3d> PlacesOn(TJxEDGE const& edge, std::vector<Hit*> const& hits)
  {
    double const beside = std::min(0.5, kBesideEnd / tjx::edge_length(edge));
    std::set<double> corners{0, beside, 1 - beside, 1};
    for (Hit const* const hit : hits)
      for (TJxBODY const& tool : hit->plan->bodies)
        for (TJxVERTEX const& corner : tjx::get_all_vertices(tool))
          corners.insert(
              std::clamp(tjx::edge_rel_param(edge, hit->frame * tjx::get_position(corner)), 0., 1.));
    std::vector<KyGePoint3d> places;
    for (auto next = std::next(corners.begin()); next != corners.end(); ++next)
      if (double const start = *std::prev(next); (*next - start) * tjx::edge_length(edge) > kOverlooked)
        places.push_back(tjx::edge_rel_param_position(edge, std::lerp(start, *next, 0.4)));
    return places;
  }

  void FindSheetInBlank()
  {
    TJxBODY const blank = tjx::copy_body(m_sheet);
    std::vector<std::vector<TJxFACE>> punches(m_punches.m_instances.size());  // as they are taken out
    for (TJxFACE const& face : tjx::get_all_faces(blank))
      if (WDxFeatureTag const its = m_punches.InstanceTagOf(face); m_punches.m_instances.contains(its))
        punches[m_punches.m_instances.at(its).hint].push_back(face);
    tjx::heal_over(blank, punches, m_open);
    for (Hit& hit : m_hits)
      hit.isNeeded = hit.isNeeded || FindsSheet(hit, blank) || (!hit.Forms() && IsAmongHits(hit, blank));
  }

  // In an opening that stays: there are hits all along on its way to a wall. Not from its middle, for a round
  // one may just touch a wall.
  bool IsAmongHits(Hit const& hit, TJxBODY const& blank) const
  {
    KyGePoint3d from = hit.plan->box.center() + (hit.plan->box.maxPoint - hit.plan->box.center()) * 0.1;
    from.z = -10 * tjx::get_resfit();
    KyGeVector3d const x = KyGeVector3d::kXAxis, y = KyGeVector3d::kYAxis;
    return std::ranges::any_of(std::array{x, -x, y, -y}, [&](KyGeVector3d const& way) {
      auto const isCovered = [&](double distance) {
        KyGePoint3d const place = hit.frame * (from + way * distance);
        return std::ranges::any_of(m_hits, [&](Hit const& it) { return it.Covers(place); });
      };
      TJxENTITY wall;
      double const end =
          tjx::ray_test_entity(hit.frame * from, hit.frame * way, tjx::get_resabs(), blank, wall);
      double last = end - 10 * tjx::get_resabs();
      while (last > 0 && isCovered(last))
        last -= kLongestStep;
      return wall && last <= 0 && !isCovered(end + 10 * tjx::get_resabs());
    });
  }

  // That lies open now, and that no other takes.
  bool FindsSheet(Hit const& hit, TJxBODY const& blank) const
  {
    KyGePoint3d const low = hit.plan->box.minPoint, high = hit.plan->box.maxPoint;
    double const column = std::min(kLongestStep, (high.x - low.x) / 16),
                 row = std::min(kLongestStep, (high.y - low.y) / 16);
    for (double x = low.x + column / 2; x < high.x; x += column)
      for (double y = low.y + row / 2; y < high.y; y += row)
        if (KyGePoint3d const place = hit.frame * KyGePoint3d(x, y, 0);
            hit.Covers(place) &&
            std::ranges::none_of(m_hits, [&](Hit const& it) { return it.isNeeded && it.Covers(place); }) &&
            !HasSheet(m_sheet, place) && tjx::line_meets_entity(place, m_up, tjx::get_resabs(), blank))
          return true;
    return false;
  }

  PKxBlankPunches& m_punches;
  TJxBODY m_sheet = m_punches.m_sheet;
  KyGeVector3d m_up = m_punches.m_up;
  std::map<OzeRef<PKGYxPunchToolFeature>, Plan> m_plans;
  std::vector<Hit> m_hits;
  std::vector<TJxFACE> m_bends;     // that the folded sheet has
  std::vector<KyGePoint3d> m_open;  // beside the sheet, but by no hit
};

std::vector<KyGePoint3d> PKxBlankPunches::JudgeHits(TJxUnfold const& unfolder)
{
  return Account(*this, unfolder).Judge();
}
