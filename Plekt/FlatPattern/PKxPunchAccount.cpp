// Which punches a blank needs, and what must stay as it is in it. Those that a cut has taken whole were
// forgotten as it was made. Of the others one is needed that still has a face of its own, or that *ends* at a
// place of the sheet's rim: it covers what lies open beside that, but not the sheet.
//
//      ..........
//      .  hit   .     What lies open beside the rim, or deeper, but by no hit, a cut has made, and it stays.
//   ---+        +--
//      |        |
//      +--------+
//
// A hit may also have lost its faces and end nowhere, as the inner ones of a window. It is needed if it goes
// on from where another ends. One that would cut sheet which has come back to its place is not to be made any
// more. Near a bend that says nothing, for a plain hole lies otherwise there.
//
// The web of a roll is spread as it's laid flat, so there the faces alone tell. A hit whose tool or place
// isn't known is needed.

#include <algorithm>
#include <cmath>

#include "Plekt/FlatPattern/PKxBlankPunches.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/building/TJxBodies.h"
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

  Plan(OzeRef<GYxFeature> const& punch, double thickness)
  {
    for (GYxComplexTemplate::Tool const& tool : IFxPunchFactory::Get().GetTools(punch)) {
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

}  // namespace

class PKxBlankPunches::Account {
public:
  Account(PKxBlankPunches& punches, TJxUnfold const& unfolder) : m_punches(punches)
  {
    std::vector<TJxFACE> bends;  // that the folded sheet has
    unfolder.get_front_bendfaces(bends);
    for (IFxPunchFactory::Key const& key : m_punches.m_keys) {
      OzeRef<GYxFeature> const punch = m_punches.GetTagOwnerFeature(key.path);
      Plan const& plan = m_plans.try_emplace(punch, punch, unfolder.get_thickness()).first->second;
      if (plan.bodies.empty() || !key.valid)
        continue;
      Hit hit{key.path, &plan, key.tool};
      hit.isNeeded = m_punches.m_instances.contains(key.path);
      hit.isNearBend = std::ranges::any_of(
          bends, [&](TJxFACE const& bend) { return hit.IsNear(tjx::get_entity_box(bend)); });
      m_punches.m_gone.insert(key.path);  // until it is found to be needed
      if (std::ranges::none_of(m_hits, [&](Hit const& other) {
            return other.plan == &plan && other.middle.isEqualTo(hit.middle);
          }))
        m_hits.push_back(hit);
    }
  }

  std::vector<KyGePoint3d> Judge()
  {
    for (TJxFACE const& skin : tjx::get_all_faces(m_punches.m_sheet))
      if (!m_hits.empty() && tjx::plane_normal(skin).isParallelTo(m_punches.m_up) &&
          m_punches.InstanceTagOf(skin).empty() && !tjx::has_contour_roll_data(skin))
        for (TJxCOEDGE const& rim : tjx::get_all_coedges(skin))
          WalkAlong(rim);
    std::erase_if(m_hits, &Hit::cutsSheet);
    bool found = true;
    while (std::exchange(found, false))
      for (Hit& hit : m_hits)
        if (!hit.isNeeded && WidensOthers(hit))
          found = hit.isNeeded = true;
    for (Hit const& hit : m_hits)
      if (hit.isNeeded)
        m_punches.m_gone.erase(hit.path);
    return m_staying;
  }

private:
  void WalkAlong(TJxCOEDGE const& rim)
  {
    TJxEDGE const edge = tjx::get_edge(rim);
    BBox const box = tjx::get_entity_box(edge);
    KyGeVector3d const normal = tjx::plane_normal(tjx::get_face(rim));
    std::vector<Hit*> hits;
    for (Hit& hit : m_hits)
      if (hit.IsNear(box))
        hits.push_back(&hit);
    if (hits.empty())
      return;
    for (KyGePoint3d const& place : PlacesOn(edge, hits)) {
      KyGeVector3d const step =
          tjx::coedge_position_direction(rim, place).crossProduct(normal) * (10 * tjx::get_resabs());
      KyGePoint3d const beyond = place + step;
      bool const isFormed = std::ranges::any_of(hits, [&](Hit const* hit) {
        return hit->Forms() && (hit->Covers(place - step) || hit->Covers(beyond));
      });
      for (Hit* const hit : hits) {
        hit->cutsSheet = hit->cutsSheet || !(isFormed || hit->isNearBend || !hit->Covers(place - step));
        hit->isNeeded = hit->isNeeded || hit->Covers(beyond);
      }
      auto const hasOpened = [&](Hit const* hit) {  // by itself, or above or below what has stayed
        return hit->Opens(beyond) ||
               ((hit->isNearBend || hit->Covers(beyond)) &&
                tjx::line_meets_entity(beyond, m_punches.m_up, tjx::get_resabs(), m_punches.m_sheet));
      };
      if (std::ranges::none_of(hits, hasOpened)) {
        TJxENTITY floor;  // of a pocket, if there is one
        m_staying.push_back(beyond - normal * tjx::ray_test_entity(beyond, -normal, tjx::get_resabs(),
                                                                   m_punches.m_sheet, floor));
      }
    }
  }

  // One between any two corners of hits, and one beside each end, where another wall goes on: a closed edge
  // has none. Not in the middle, where a round hit may just touch the edge.
  static std::vector<KyGePoint3d> PlacesOn(TJxEDGE const& edge, std::vector<Hit*> const& hits)
  {
    bool const isClosed = tjx::get_start_vertex(edge) == tjx::get_end_vertex(edge);
    double const beside = isClosed ? 0 : std::min(0.5, kBesideEnd / tjx::edge_length(edge));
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

  // It borders on what a needed one opens, and opens more of the sheet.
  bool WidensOthers(Hit const& hit) const
  {
    BBox const sheet = tjx::get_entity_box(m_punches.m_sheet);
    KyGePoint3d const low = hit.plan->box.minPoint, high = hit.plan->box.maxPoint;
    double const step = std::min(kLongestStep, low.distanceTo(high) / 32);
    bool borders = false, opensMore = false;
    for (double x = low.x - step / 2; x < high.x + step; x += step)
      for (double y = low.y - step / 2; y < high.y + step; y += step) {
        KyGePoint3d const place = hit.frame * KyGePoint3d(x, y, 0);
        bool const isOthers =
            std::ranges::any_of(m_hits, [&](Hit const& it) { return it.isNeeded && it.Covers(place); });
        borders = borders || isOthers;
        opensMore = opensMore || (!isOthers && hit.Covers(place) &&
                                  !tjx::find_face_at_point(m_punches.m_sheet, place, tjx::get_resabs()) &&
                                  sheet.distanceTo(place) < tjx::get_resabs());
      }
    return borders && opensMore;
  }

  PKxBlankPunches& m_punches;
  std::map<OzeRef<GYxFeature>, Plan> m_plans;
  std::vector<Hit> m_hits;
  std::vector<KyGePoint3d> m_staying;  // beside the rims, and made by no hit
};

std::vector<KyGePoint3d> PKxBlankPunches::JudgeHits(TJxUnfold const& unfolder)
{
  return Account(*this, unfolder).Judge();
}
