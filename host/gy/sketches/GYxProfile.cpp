/*
 * A profile turns its loops into a set of wires and decides for each whether it adds material or
 * cuts a hole. Each loop gives a wire and a polygon in sketch coordinates; the polygons are
 * compared to find how deep each lies within the others, and the wires are then written to the
 * wire set from the outside in. All checks come before the set is resized, so a failed build
 * leaves the earlier wires and roles untouched. Once KeepRoles has run, roles are read back from
 * those wires by loop id and override the nesting.
 */
#include "host/gy/sketches/GYxProfile.h"

#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchCodes.h"
#include "host/kyge/KyGeCurve3d.h"
#include "host/kyge/KyGeInterval.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/wd/WDxFeatureIdentifier.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

OZE_CLASS(GYxProfile, GYxSketch2dGeomTraverser, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000000061}")

namespace {

// A closed loop as a polygon in sketch coordinates, off by no more than the kernel's fit resolution.
class Outline {
public:
  Outline(GYxLoop const& loop, KyGeMatrix3d const& toSketch)
  {
    for (auto const& curve : loop.MakeKyGeCurve3ds()) {
      KyGeInterval range;
      curve->getInterval(range);
      std::vector<KyGePoint3d> samples;
      curve->getSamplePoints(range.lowerBound(), range.upperBound(), tjx::get_resfit(), samples);
      for (KyGePoint3d const& sample : samples)
        Add(toSketch * sample);
    }
  }

  double Area() const
  {
    // Adds up the triangles that fan out from the first corner; the sense of the loop drops out
    // with the sign. For the square (0,0), (2,0), (2,2), (0,2) the products are 0, 4 and 4, which
    // makes an area of 4.
    double twice = 0;
    for (std::size_t i = 1; i < m_corners.size(); ++i)
      twice += (m_corners[i - 1] - m_corners[0]).crossProduct(m_corners[i] - m_corners[0]);
    return std::abs(twice) / 2;
  }

  // The other one may touch this one from inside.
  bool Surrounds(Outline const& other) const
  {
    // Each difference says how far the other box sticks out on one side. This cheap test comes
    // before the one of each corner against each side.
    bool const boxHolds = std::max({m_min.x - other.m_min.x, m_min.y - other.m_min.y, other.m_max.x - m_max.x,
                                    other.m_max.y - m_max.y}) < tjx::get_resfit();
    auto const holds = [this](KyGePoint2d const& point) { return Contains(point) || Touches(point); };
    // The area must be strictly smaller, so an outline does not surround itself, and of two equal
    // ones neither surrounds the other.
    return boxHolds && other.Area() < Area() && std::ranges::all_of(other.m_corners, holds);
  }

  // They share some area, though neither surrounds the other.
  bool Crosses(Outline const& other) const
  {
    // The smallest overlap has to exceed the resolution, so loops that merely share a side do not
    // cross.
    bool const boxesOverlap =
        std::min({m_max.x - other.m_min.x, m_max.y - other.m_min.y, other.m_max.x - m_min.x,
                  other.m_max.y - m_min.y}) > tjx::get_resfit();
    return boxesOverlap && !Surrounds(other) && !other.Surrounds(*this) &&
           (Enters(other) || other.Enters(*this));
  }

private:
  // Each side is tried between the places where the lines of the other's sides cross it.
  bool Enters(Outline const& other) const
  {
    auto const runsInside = [&](KyGePoint2d const& from, KyGePoint2d const& to) {
      std::vector<double> shares{0, 1};
      for (std::size_t i = 1; i < other.m_corners.size(); ++i) {
        KyGeVector2d const side = other.m_corners[i] - other.m_corners[i - 1];
        // These are the distances of both ends from the line of the side, scaled by its length.
        // Opposite signs mean a crossing: 2 and -6 put it at 2 / 8 = 0.25 of the way.
        double const before = side.crossProduct(from - other.m_corners[i]);
        double const after = side.crossProduct(to - other.m_corners[i]);
        if (before * after < 0)
          shares.push_back(before / (before - after));
      }
      std::ranges::sort(shares);
      // Between two neighbouring shares no line of a side is crossed, so the middle speaks for the
      // whole stretch. A middle on the outline itself does not count, or a common side would pass
      // for an overlap.
      return std::ranges::adjacent_find(shares, [&](double first, double second) {
               KyGePoint2d const middle = from + (to - from) * ((first + second) / 2);
               return other.Contains(middle) && !other.Touches(middle);
             }) != shares.end();
    };
    return std::ranges::adjacent_find(m_corners, runsInside) != m_corners.end();
  }

  void Add(KyGePoint3d const& corner)
  {
    m_corners.emplace_back(corner.x, corner.y);
    m_min = {std::min(m_min.x, corner.x), std::min(m_min.y, corner.y)};
    m_max = {std::max(m_max.x, corner.x), std::max(m_max.y, corner.y)};
  }

  // A ray along x crosses the outline an odd number of times.
  bool Contains(KyGePoint2d const& point) const
  {
    bool inside = false;
    KyGePoint2d from = m_corners.back();
    for (KyGePoint2d const& to : m_corners) {
      // One end counts as above only when strictly so, which gives a corner at the height of the
      // ray to just one of two sides that pass through it. Level sides fail the test, so the
      // division never meets a zero.
      if ((from.y > point.y) != (to.y > point.y))
        inside ^= point.x < from.x + (point.y - from.y) / (to.y - from.y) * (to.x - from.x);
      from = to;
    }
    return inside;
  }

  // As near as the polygon is to its curves.
  bool Touches(KyGePoint2d const& point) const
  {
    auto const passes = [&](KyGePoint2d const& from, KyGePoint2d const& to) {
      KyGeVector2d const way = (to - from).normal();
      // The clamp keeps the nearest place on the side. For the side from (0,0) to (4,0) and the
      // point (5,1), 5 becomes 4, and the distance is taken to (4,0).
      double const along = std::clamp((point - from).dotProduct(way), 0.0, from.distanceTo(to));
      return point.distanceTo(from + way * along) < tjx::get_resfit();
    };
    return std::ranges::adjacent_find(m_corners, passes) != m_corners.end();
  }

  // Start values that any corner replaces. An outline without corners keeps its box inside out, so
  // the box and area tests stop before Contains, which needs at least one corner.
  static constexpr double kFar = std::numeric_limits<double>::max();

  std::vector<KyGePoint2d> m_corners;
  KyGePoint2d m_min{kFar, kFar};
  KyGePoint2d m_max{-kFar, -kFar};
};

struct Boundary {
  std::uint32_t loopId;
  TJxBODY wire;
  Outline outline;
  std::ptrdiff_t depth = 0;  // how many others surround it; even for material, odd for a hole

  bool AddsMaterial() const { return depth % 2 == 0; }
  // Shifts the depth by one only if the role differs: a hole at depth 1 becomes material at 0,
  // material at 2 becomes a hole at 3. It cannot fall below 0, as only odd depths are lowered.
  void SetRole(bool addsMaterial)
  {
    if (addsMaterial != AddsMaterial())
      depth += addsMaterial ? -1 : 1;
  }
};

// `kept`: by loop id, whether it adds material.
void FindRoles(std::vector<Boundary>& boundaries, std::map<std::uint32_t, bool> const& kept,
               bool crossingLoopsAreNotches)
{
  for (auto boundary = boundaries.begin(); boundary != boundaries.end(); ++boundary) {
    auto const surroundsIt = [&](Boundary const& other) {
      return other.outline.Surrounds(boundary->outline);
    };
    auto const crossesIt = [&](Boundary const& other) { return other.outline.Crosses(boundary->outline); };
    boundary->depth = std::ranges::count_if(boundaries, surroundsIt);
    // A kept role goes before all else. Otherwise a loop that would add material but crosses an
    // earlier one becomes a hole; looking only at earlier loops leaves the first of a crossing
    // pair as material.
    if (auto const role = kept.find(boundary->loopId); role != kept.end())
      boundary->SetRole(role->second);
    else if (crossingLoopsAreNotches && boundary->depth % 2 == 0 &&
             std::any_of(boundaries.begin(), boundary, crossesIt))
      boundary->SetRole(false);
  }
}

// Holes stay in the order of their loops: equal ones would change places with the rounding of their areas.
void SortOutsideIn(std::vector<Boundary>& boundaries)
{
  // Outermost loops come first, the largest leading: areas 4 and 9 give the keys (0, -4) and (0,
  // -9), so 9 precedes 4. Deeper ones have equal second keys and rely on the stable sort.
  std::ranges::stable_sort(boundaries, {}, [](Boundary const& boundary) {
    return std::pair(boundary.depth, boundary.depth == 0 ? -boundary.outline.Area() : 0.0);
  });
}

}  // namespace

GYxProfile::GYxProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxWireSet> wireSet)
    : GYxSketch2dGeomTraverser(fragment), m_wireSet(std::move(wireSet))
{
}

BLxResult GYxProfile::BuildWire2dSet()
{
  // No loops at all counts as empty too, while a null loop does not and is reported as broken
  // below. With kept roles the set is not cleared: the build ends in an error instead, and the
  // wires keep their roles for later.
  bool const isEmpty =
      std::ranges::all_of(GetLoops(), [](OzeRef<GYxLoop> const& loop) { return loop && loop->IsGone(); });
  if (isEmpty && m_wireSet && (Flags() & kKeepsRoles) == 0) {
    m_wireSet->Resize(0);
    return {};
  }
  OzeRef<GYxPlanarSketch> const sketch = GetPlanarSketch();
  if (!m_wireSet || !sketch || !sketch->GetTransform())
    return BLxError(kSketchHasNoLoop, "gy/GYxProfile");

  // The curves of the loops lie in model space, whereas the polygons need the flat coordinates of
  // the sketch.
  KyGeMatrix3d const toSketch = sketch->GetTransform()->GetTransform().inverse();
  std::vector<Boundary> boundaries;
  for (OzeRef<GYxLoop> const& loop : GetLoops()) {
    if (loop && loop->IsGone())
      continue;
    TJxBODY const wire = loop ? loop->GetWire({}, tjx::PartitionOfOzeSegmented(this)) : TJxBODY();
    if (!wire)
      return BLxError(kSketchLoopBroken, "gy/GYxProfile");
    if (!loop->IsClosed())
      return BLxError(kSketchLoopOpen, "gy/GYxProfile");
    boundaries.push_back({loop->GetLoopId(), wire, Outline(*loop, toSketch)});
  }
  // The old roles live only in the wire nodes, so they are read before these are resized and
  // overwritten. Loop ids serve as keys because the sorting may give a loop another node.
  std::map<std::uint32_t, bool> kept;
  for (OzeRef<GYxWire> const& wire : m_wireSet->GetWires()) {
    if (wire && (Flags() & kKeepsRoles) != 0)
      kept[wire->GetLoopId()] = wire->AddsMaterial();
  }
  FindRoles(boundaries, kept, (Flags() & kJoinsCrossingLoops) == 0);
  if (std::ranges::none_of(boundaries, &Boundary::AddsMaterial))
    return BLxError(kSketchHasNoLoop, "gy/GYxProfile");
  SortOutsideIn(boundaries);

  m_wireSet->Resize(boundaries.size());
  for (std::size_t i = 0; i < boundaries.size(); ++i) {
    GYxWire& node = *m_wireSet->GetWires()[i];
    node.SetModelerBody(boundaries[i].wire);
    node.SetLoopId(boundaries[i].loopId);
    node.SetAddsMaterial(boundaries[i].AddsMaterial());
  }
  return {};
}

void GYxProfile::KeepRoles()
{
  if ((Flags() & kKeepsRoles) != 0)
    return;
  (void)BuildWire2dSet();
  SetFlag(kKeepsRoles);
  MarkEdited();
}

void GYxProfile::GetDependents(GYxDependencies* dependents) const
{
  dependents->insert(m_wireSet);
}

void GYxProfile::Fields(OzeFields& f)
{
  f(m_wireSet);
}
