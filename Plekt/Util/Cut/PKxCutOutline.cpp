/*
 * Holds a closed flat wire as a cutting outline and lays it, whole or clipped, onto faces and
 * rectangles. Read has to come first: it copies the wire, notes the edges' tags, samples the
 * curves and stores the corners of a box around it. Cover then turns the copy into a sheet, which
 * Carried copies and moves for each region. OnFace and InRectangle use the stored point and
 * corners to avoid a boolean where the outline lies wholly inside or outside, and go through
 * Clipped otherwise.
 */
#include "Plekt/Util/Cut/PKxCutOutline.h"

#include <algorithm>

#include "Plekt/Util/Cut/PKxCutRegions.h"
#include "host/kyge/KyGe.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr char kSource[] = "Util/PKxCutXBendUtil";

BBox Widened(BBox const& box, double by)
{
  KyGeVector3d const margin(by, by, by);
  return {box.minPoint - margin, box.maxPoint + margin};
}

}  // namespace

std::array<KyGePoint3d, 4> PKxCutOutline::RectangleAround(TJxENTITY const& flat, KyGeVector3d const& normal)
{
  KyGeVector3d const x = normal.perpVector(), y = normal.crossProduct(x);
  KyGePoint3d const point = tjx::get_entity_extrema(flat, x);
  // Gives the step from `point` to the furthest extent in that direction. If the flat spans 4 by 2
  // and `point` is (4, 0.5), the step along y is 1.5 and the one along -x is 4.
  auto const reach = [&](KyGeVector3d const& way) {
    return way * (tjx::get_entity_extrema(flat, way) - point).dotProduct(way);
  };
  // The corners come as two pairs, right then left, and not in order around the rectangle.
  KyGePoint3d const right = point + reach(x), left = point + reach(-x);
  return {right + reach(y), right + reach(-y), left + reach(y), left + reach(-y)};
}

BLxResult PKxCutOutline::Read(TJxBODY const& wire)
{
  if (tjx::is_wire_self_intersecting(wire))
    return BLxError(tjx::code::kSelfIntersectingWire, kSource);
  KyGeVector3d normal;
  if (!tjx::is_closed_wire(wire) || !tjx::find_normal_to_profile(wire, normal) ||
      !tjx::find_point_on_profile(wire, m_point) || !tjx::copy_body(wire, m_sheet).IsOk())
    return BLxError(tjx::code::kBadProfile, kSource);

  // The tags must be read before StripAttribs runs. Working on the copy leaves the caller's wire
  // as it was.
  for (TJxEDGE const& edge : tjx::get_all_edges(m_sheet)) {
    WDxGenTag const tag = WDxNameUtil::GetGenTag(WDxNameUtil::FindLeafGenTagAttrib(edge));
    tjx::set_cutxBend_attrib(edge, tag.second, tag.first);
    m_numbers.emplace_back(tag.second, tag.first);
  }
  SampleCurves();
  WDxNameUtil::StripAttribs(m_sheet);

  m_corners = RectangleAround(wire, normal);
  return {};
}

BLxResult PKxCutOutline::Cover()
{
  BLxResult const covered = tjx::cover_wires(m_sheet);
  return covered.IsOk() ? tjx::make_body_2d(m_sheet) : covered;
}

// Five points tell a line or a conic from all others.
void PKxCutOutline::SampleCurves()
{
  for (TJxEDGE const& edge : tjx::get_all_edges(m_sheet)) {
    std::unique_ptr<KyGeCurve3d> const curve = tjx::make_curve3d(edge);
    // One spline, or an edge without a curve, empties the whole list, and WayFrom then finds no
    // match for this outline.
    if (!curve || curve->isKindOf(KyGe::kSplineEnt3d))
      return m_samples.clear();
    for (double const share : {0.0, 0.25, 0.5, 0.75, 1.0})
      m_samples.push_back(curve->evalShare(share));
  }
}

std::optional<KyGeVector3d> PKxCutOutline::WayFrom(PKxCutOutline const& other) const
{
  constexpr double kRounding = 1e-10;
  if (m_samples.empty() || m_samples.size() != other.m_samples.size())
    return {};
  KyGeVector3d const way = m_samples.front() - other.m_samples.front();
  // Samples are compared in edge order, so the same shape with its edges listed from another start
  // doesn't count as a copy. A four-edged outline compares 20 points, all of which must be off by
  // the same step.
  bool const isCopy =
      std::ranges::equal(m_samples, other.m_samples, [&](KyGePoint3d const& here, KyGePoint3d const& there) {
        return here.distanceTo(there + way) < kRounding;
      });
  return isCopy ? std::optional(way) : std::nullopt;
}

BBox PKxCutOutline::BoxAt(KyGeMatrix3d const& motion) const
{
  BBox box;
  for (KyGePoint3d const& corner : m_corners)
    box.addPoint(motion * corner);
  return box;
}

BBox PKxCutOutline::ReachAt(KyGeMatrix3d const& motion) const
{
  return Widened(BoxAt(motion), 10 * tjx::get_resabs());
}

BLxResult PKxCutOutline::Carried(KyGeMatrix3d const& carry, TJxBODY& region) const
{
  BLxResult const copied = tjx::copy_body(m_sheet, region);
  return copied.IsOk() ? tjx::transform_body(region, carry) : copied;
}

BLxResult PKxCutOutline::Clipped(TJxBODY const& area, KyGeMatrix3d const& carry, TJxBODY& region,
                                 bool& whole) const
{
  // Starting from true means that a failure before the intersection can't pass for a whole region.
  bool changed = true;
  BLxResult result = Carried(carry, region);
  result.KeepFirst(tjx::make_body_2d(area));
  if (result.IsOk())
    result = tjx::intersect(area, region, changed);
  whole = !changed;
  // An intersection without faces is handed on as a null body, so callers can tell that nothing
  // was cut.
  if (tjx::get_all_faces(region).empty())
    region = {};
  return result;
}

std::vector<TJxEDGE> PKxCutOutline::BorderNear(TJxFACE const& face, KyGeMatrix3d const& carry) const
{
  if (!BoxesOverlap(ReachAt(carry), tjx::get_entity_box(face)))
    return {};
  std::vector<TJxEDGE> edges = tjx::find_edges_near(tjx::get_body(face), ReachAt(carry), 0);
  // The search runs over the whole body, so edges of other faces nearby have to go.
  std::erase_if(edges, [&](TJxEDGE const& edge) { return !tjx::find_coedge(edge, face); });
  return edges;
}

bool PKxCutOutline::LiesOn(TJxFACE const& face, KyGeMatrix3d const& carry) const
{
  // One point speaks for the whole outline only while no border of the face is near, which OnFace
  // makes sure of first.
  return BoxesOverlap(ReachAt(carry), tjx::get_entity_box(face)) &&
         tjx::point_in_face(carry * m_point, face) == tjx::kPointInside;
}

BLxResult PKxCutOutline::OnFace(TJxFACE const& face, KyGeMatrix3d const& carry, TJxBODY& region,
                                bool& whole) const
{
  region = {};
  whole = false;
  // With no border near, the outline lies on the face entirely or not at all, and the region is a
  // plain copy or stays null with a good result.
  if (BorderNear(face, carry).empty()) {
    whole = LiesOn(face, carry);
    return whole ? Carried(carry, region) : BLxResult();
  }

  TJxBODY area;
  BLxResult const copied = CopyBare(face, area);
  return copied.IsOk() ? Clipped(area, carry, region, whole) : copied;
}

BLxResult PKxCutOutline::InRectangle(KyGeMatrix3d const& frame, BBox const& rectangle,
                                     KyGeMatrix3d const& carry, TJxBODY& region) const
{
  region = {};
  auto const& [low, high] = rectangle;
  // Measured in the frame's own axes, so that the rectangle's sides line up with the box.
  auto const [from, to] = BoxAt(frame.inverse() * carry);
  // For a rectangle from 0 to 10 both ways, a box from x = 12 to 14 gives 10 - 12 = -2 and nothing
  // is cut. One from 3 to 5 both ways clears all sides by 3 or more and is carried whole by the
  // next test. What touches or crosses a side is clipped.
  if (std::min({to.x - low.x, to.y - low.y, high.x - from.x, high.y - from.y}) < tjx::get_resabs())
    return {};
  if (std::min({from.x - low.x, from.y - low.y, high.x - to.x, high.y - to.y}) > tjx::get_resabs())
    return Carried(carry, region);

  TJxBODY area;
  BLxResult const made = tjx::make_bounded_planar_face(frame * KyGePoint3d(low.x, low.y, 0),
                                                       frame * KyGePoint3d(high.x, low.y, 0),
                                                       frame * KyGePoint3d(low.x, high.y, 0), area);
  bool whole = false;
  return made.IsOk() ? Clipped(area, carry, region, whole) : made;
}
