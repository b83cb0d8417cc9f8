#include "Plekt/Util/Bend/PKxOutline.h"

#include <algorithm>
#include <numbers>

#include "Plekt/Util/Flange/PKxFlangeSettings.h"
#include "host/kyge/KyGeCircArc3d.h"
#include "host/kyge/KyGeLineSeg3d.h"
#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"

namespace {

void MarkEdge(TJxEDGE const& edge, PKxOutlineEdge const& stretch, WDxFeatureIdentifier const& feature)
{
  if (stretch.tag)
    WDxNameUtil::MakeGenTagAttrib(edge, feature, *stretch.tag);
  if (stretch.corner)
    tjx::set_corner_attrib(edge, stretch.corner->reliefType, stretch.corner->size, stretch.corner->version);
  if (stretch.transition)
    tjx::set_smoothbendedge_attrib(edge, stretch.transition->type, stretch.transition->radius);
  if (stretch.noBendRelief)
    tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_NoBendRelief_TYPE());
  if (stretch.role != PKxReliefRole::kNone)
    tjx::set_bendreliefedge_attrib(edge, static_cast<std::int32_t>(stretch.role));
}

PKxOutlineEdge WithRole(PKxOutlineEdge edge, PKxReliefRole role)
{
  edge.role = role;
  return edge;
}

// A step so short that a wire takes its ends for one point is left out. The longer of its neighbours, which
// turns least by it, closes the gap.
PKxOutline WithoutSpecks(PKxOutline outline)
{
  constexpr double kLongestSpeck = 10 * tjx::get_resabs();
  auto const length = [](PKxOutlineEdge const& edge) {
    return edge.IsStraight() ? edge.start.distanceTo(edge.end) : 0.0;
  };
  auto const isSpeck = [&](PKxOutlineEdge const& edge) {
    return edge.IsStraight() && length(edge) <= kLongestSpeck;
  };
  for (std::size_t i = 0; i < outline.size(); ++i) {
    if (!isSpeck(outline[i]) || outline[i].start.isEqualTo(outline[i].end))
      continue;
    PKxOutlineEdge& before = outline[(i + outline.size() - 1) % outline.size()];
    PKxOutlineEdge& after = outline[(i + 1) % outline.size()];
    if (length(before) > length(after))
      before.end = outline[i].end;
    else if (after.IsStraight())
      after.start = outline[i].start;
  }
  std::erase_if(outline, isSpeck);
  return outline;
}

}  // namespace

PKxOutlineEdge PKxOutlineEdge::Reversed() const
{
  PKxOutlineEdge reversed = *this;
  std::swap(reversed.start, reversed.end);
  return reversed;
}

PKxOutlineEdge PKxOutlineEdge::Arc(KyGePoint3d const& start, KyGePoint3d const& through,
                                   KyGePoint3d const& end)
{
  // Three points in a line, as of a sliver of a tiny bend, make none.
  auto const arc = std::make_shared<KyGeCircArc3d>(start, through, end);
  return {.start = start, .end = end, .curve = arc->radius() > 0 ? arc : nullptr};
}

PKxOutline MakePolygon(std::vector<KyGePoint3d> const& corners)
{
  PKxOutline polygon;
  for (std::size_t i = 0; i < corners.size(); ++i)
    polygon.push_back({corners[i], corners[(i + 1) % corners.size()]});
  return polygon;
}

BLxResult BuildOutlineWire(PKxOutline const& outline, PKxFlangeSettings const& settings, TJxBODY& wire)
{
  PKxOutline stretches = WithoutSpecks(outline);

  std::vector<KyGePoint3d> points;
  std::vector<KyGeCurve3d const*> curves;
  for (PKxOutlineEdge& stretch : stretches) {
    if (stretch.IsStraight())
      stretch.curve = std::make_shared<KyGeLineSeg3d>(stretch.start, stretch.end);
    points.push_back(stretch.start);
    curves.push_back(stretch.curve.get());
  }
  if (BLxResult built = tjx::build_wire(true, points, curves, wire, settings.partition); !built.IsOk())
    return built;

  std::vector<TJxCOEDGE> const coedges = tjx::get_all_coedges(wire);
  for (std::size_t i = 0; i < std::min(coedges.size(), stretches.size()); ++i)
    MarkEdge(tjx::get_edge(coedges[i]), stretches[i], settings.featureId);
  return {};
}

KyGePoint3d PKxReliefNotch::FarShoulder() const
{
  return shoulder + along * width + into * (shape == kQuarterRound ? radius : 0.0);
}

PKxOutline PKxReliefNotch::Outline() const
{
  KyGePoint3d const farShoulder = FarShoulder();
  KyGePoint3d const farFoot = farShoulder - into * length;
  KyGePoint3d const nearFoot = farFoot - along * width;

  PKxOutline outline;
  if (shape == kSquare) {
    outline.push_back({shoulder, farShoulder});
  } else if (shape == kHalfRound) {
    outline.push_back(PKxOutlineEdge::Arc(shoulder, shoulder + (into + along) * (width / 2), farShoulder));
  } else {
    KyGePoint3d const centre = shoulder + along * radius;
    KyGePoint3d const top = centre + into * radius;
    outline.push_back(
        PKxOutlineEdge::Arc(shoulder, centre + (into - along) * (radius / std::numbers::sqrt2), top));
    outline.push_back({top, farShoulder});
  }
  for (PKxOutlineEdge& edge : outline)
    edge.role = PKxReliefRole::kInnerEnd;

  outline.push_back(WithRole({farShoulder, farFoot}, PKxReliefRole::kFarSide));
  outline.push_back({farFoot, nearFoot});
  outline.push_back(WithRole({nearFoot, shoulder}, PKxReliefRole::kNearSide));
  return outline;
}
