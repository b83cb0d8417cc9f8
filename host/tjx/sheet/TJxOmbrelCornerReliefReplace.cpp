#include "host/tjx/sheet/TJxOmbrelCornerReliefReplace.h"

#include <algorithm>
#include <cmath>

#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/sheet/Blank.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxUnfold.h"

using namespace tjx;
using namespace tjx::occ;

namespace {

TJxAttribType const kOmbrelReplace = register_attrib({"UF_OmbrelReplace"});

// The outline from the middle bend's end to a flange, in one of the two directions.
struct WayOut {
  std::vector<TJxEDGE> middle, outer;
  TJxCOEDGE leg;
};

class CornerWalk {
public:
  CornerWalk(TJxUnfold const& unfolder, TJxEDGE const& edge)
      : m_blank(unfolder, edge, nullptr),
        m_start(m_blank.CoedgeOf(edge)),
        m_thickness(unfolder.get_thickness())
  {
    Require(unfolder.get_Bends(m_bends));
    Require(BendAt(m_start) != nullptr, code::kReplacementFailed);
  }

  // Into the plates. For the sake of the bends the flanges' ends need not stand further from the corner.
  // Where something else keeps them away, they run together in sheet that the folded part has.
  double DeepestNotch() const { return 5 * (m_thickness + BendAt(m_start)->innerRadius); }
  KyGePlane Front() const { return {coedge_start_position(m_start), m_blank.Normal()}; }
  WayOut Backwards() const { return Walk(&Blank::Previous); }
  WayOut Forwards() const { return Walk(&Blank::Next); }

private:
  // Null on a plate.
  TJxBend const* BendAt(TJxCOEDGE const& coedge) const
  {
    auto const bend = std::ranges::find_if(
        m_bends, [&](TJxBend const& known) { return std::ranges::count(known.front, get_face(coedge)) > 0; });
    return bend == m_bends.end() ? nullptr : &*bend;
  }

  // An outer bend that stops short leaves a piece of the plate's own edge on the way.
  WayOut Walk(TJxCOEDGE (Blank::*step)(TJxCOEDGE const&) const) const
  {
    TJxCOEDGE at = (m_blank.*step)(m_start);
    auto const stretchIn = [&](TJxBend const* bend) {
      std::vector<TJxEDGE> edges;
      for (; BendAt(at) == bend; at = (m_blank.*step)(at)) {
        Require(at != m_start, code::kReplacementFailed);
        edges.push_back(get_edge(at));
      }
      return edges;
    };
    WayOut way{.middle = stretchIn(BendAt(m_start))};
    stretchIn(nullptr);
    Require(BendAt(at) != BendAt(m_start), code::kReplacementFailed);
    way.outer = stretchIn(BendAt(at));
    way.leg = at;
    return way;
  }

  Blank m_blank;
  TJxCOEDGE m_start;
  double m_thickness;
  std::vector<TJxBend> m_bends;
};

void TakeOffTheList(std::vector<TJxEDGE> const& edges)
{
  for (TJxEDGE const& edge : edges)
    lose_entity(get_attrib(edge, get_ATTRIB_TJX_UF_ReplaceEdge_TYPE()));
}

}  // namespace

TJxAttribType tjx::get_ATTRIB_TJX_UF_OmbrelReplace_TYPE()
{
  return kOmbrelReplace;
}

// A corner that can't be walked waits all the same: `compute` then says so.
void TJxOmbrelCornerReliefReplace::Initialize(TJxUnfold& unfolder, TJxEDGE const& edge)
{
  TakeOffTheList({edge});
  if (!unfolder.is_front_edge(edge))
    return;
  set_attrib(edge, kOmbrelReplace);
  (void)Attempt([&] {
    CornerWalk const walk(unfolder, edge);
    for (WayOut const& way : {walk.Backwards(), walk.Forwards()}) {
      TakeOffTheList(way.middle);
      TakeOffTheList(way.outer);
    }
  });
}

BLxResult TJxOmbrelCornerReliefReplace::compute(TJxEDGE const& edge)
{
  lose_entity(get_attrib(edge, kOmbrelReplace));
  m_relief = {edge};
  if (m_kind == Plain)
    return {};
  return Operate([&] {
    CornerWalk const walk(m_unfolder, edge);
    WayOut const before = walk.Backwards(), after = walk.Forwards();
    m_sides = {before.middle, before.outer, after.outer};
    m_sides[kMiddle].push_back(edge);
    std::ranges::copy(after.middle, std::back_inserter(m_sides[kMiddle]));
    m_legs = {get_edge(before.leg), get_edge(after.leg)};
    m_front = walk.Front();
    Require(IsStraight(m_legs[0]) && IsStraight(m_legs[1]), code::kReplacementFailed);

    KyGePoint3d const first = coedge_end_position(before.leg), second = coedge_start_position(after.leg);
    KyGeVector3d const in = (first - coedge_start_position(before.leg)).normal();
    KyGeVector3d const out = (coedge_end_position(after.leg) - second).normal();
    Require(KyGeLine3d(first, in).intersectWith(KyGeLine3d(second, out), m_corner), code::kReplacementFailed);
    double const shorterLeg =
        std::min((m_corner - first).dotProduct(in), (second - m_corner).dotProduct(out));
    Require(shorterLeg > -get_resabs(), code::kReplacementFailed);
    Require(std::ranges::any_of(m_sides[kMiddle],
                                [&](TJxEDGE const& end) {
                                  return make_curve3d(end)->distanceTo(m_corner) < walk.DeepestNotch();
                                }),
            code::kReplacementFailed);
    m_opening = (-in).angleTo(out);
    m_largestRadius = std::max(shorterLeg, 0.0) * std::tan(m_opening / 2);
  });
}

BLxResult TJxOmbrelCornerReliefReplace::Redraw(std::function<BLxResult()> const& draw)
{
  return Replace(std::vector(m_relief), [&] { Require(draw()); });
}
