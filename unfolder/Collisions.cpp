// A blank overlaps itself where two of its faces share area. Touching is no overlap: a tear has two edges in
// one place. So an edge collides when it crosses an edge of another face, or when a point just beside it lies
// in both faces, which finds two flanges of one width that lie on each other without a crossing.

#include <algorithm>
#include <limits>

#include "host/kyge/KyGePoint2d.h"
#include "unfolder/Steps.h"

namespace unfolder {
namespace {

// How far a line, and the chord of a curve, may be off the truth. Curves come sampled to 0.001.
constexpr double kLineSlack = 2e-5, kCurveSlack = 1.5e-3;

struct Box {
  static constexpr double kFar = std::numeric_limits<double>::max();

  void Add(KyGePoint2d const& point)
  {
    low = {std::min(low.x, point.x), std::min(low.y, point.y)};
    high = {std::max(high.x, point.x), std::max(high.y, point.y)};
  }
  // How far the two reach into each other; negative when they are apart.
  double DepthIn(Box const& other) const
  {
    return std::min({high.x - other.low.x, high.y - other.low.y, other.high.x - low.x, other.high.y - low.y});
  }

  KyGePoint2d low{kFar, kFar}, high{-kFar, -kFar};
};

struct Chord {
  double SideOf(KyGePoint2d const& point) const { return along.crossProduct(point - from); }
  double DistanceTo(KyGePoint2d const& point) const
  {
    double const reach = std::clamp((point - from).dotProduct(along), 0.0, (to - from).dotProduct(along));
    return point.distanceTo(from + along * reach);
  }
  bool Straddles(Chord const& other) const
  {
    auto const [least, most] = std::minmax({other.SideOf(from), other.SideOf(to)});
    return least < -slack - other.slack && most > slack + other.slack;
  }

  Id edge;
  KyGePoint2d from, to;
  KyGeVector2d along;
  double slack;
  Box box;
};

struct Region {
  Region(Body const& flat, Face const& face)
  {
    for (Loop const& loop : face.loops)
      for (Id const edge : loop)
        AddEdge(flat, edge);
  }

  void AddEdge(Body const& flat, Id edge)
  {
    std::vector<KyGePoint3d> const trace = flat.Trace(edge, kCurveSlack / 2);
    for (std::size_t i = 1; i < trace.size(); ++i) {
      KyGePoint2d const from(trace[i - 1].x, trace[i - 1].y), to(trace[i].x, trace[i].y);
      chords.push_back({edge, from, to, (to - from).normal(), trace.size() > 2 ? kCurveSlack : kLineSlack});
      for (Box* const grown : {&box, &chords.back().box}) {
        grown->Add(from);
        grown->Add(to);
      }
    }
  }

  // Beyond doubt: a ray along x leaves it an odd number of times, and no chord is near.
  bool Holds(KyGePoint2d const& point) const
  {
    bool isInside = false;
    for (Chord const& chord : chords)
      if ((chord.from.y > point.y) != (chord.to.y > point.y))
        isInside ^= (chord.SideOf(point) > 0) == (chord.to.y > point.y);
    return isInside && std::ranges::all_of(
                           chords, [&](Chord const& chord) { return chord.DistanceTo(point) > chord.slack; });
  }

  std::vector<Chord> chords;
  Box box;
};

// `near`: the chords of the other region that reach into the box of this one.
bool Collides(Chord const& chord, Region const& own, Region const& other, std::vector<Chord> const& near)
{
  KyGePoint2d const middle = chord.from + (chord.to - chord.from) / 2;
  KyGeVector2d const aside = chord.along.perpVector() * (2 * chord.slack);
  auto const isInBoth = [&](KyGePoint2d const& point) {
    return own.box.DepthIn({point, point}) > 0 && other.box.DepthIn({point, point}) > 0 &&
           (own.chords.size() < other.chords.size() ? own.Holds(point) && other.Holds(point)
                                                    : other.Holds(point) && own.Holds(point));
  };
  auto const crosses = [&](Chord const& rival) { return chord.Straddles(rival) && rival.Straddles(chord); };
  return std::ranges::any_of(near, crosses) || isInBoth(middle + aside) || isInBoth(middle - aside);
}

void MarkEdgesOf(Region const& own, Region const& other, Body& flat)
{
  std::vector<Chord> near;
  std::ranges::copy_if(other.chords, std::back_inserter(near),
                       [&](Chord const& chord) { return chord.box.DepthIn(own.box) > 0; });
  for (Chord const& chord : own.chords)
    if (!flat.edges[chord.edge].collides && chord.box.DepthIn(other.box) > -kLineSlack)
      flat.edges[chord.edge].collides = Collides(chord, own, other, near);
}

}  // namespace

bool MarkCollisions(Body& flat)
{
  std::vector<Region> regions;
  for (Face const& face : flat.faces)
    regions.emplace_back(flat, face);
  std::ranges::sort(regions, {}, [](Region const& region) { return region.box.low.x; });

  for (auto first = regions.begin(); first != regions.end(); ++first) {
    for (auto second = first + 1; second != regions.end() && second->box.low.x < first->box.high.x;
         ++second) {
      if (first->box.DepthIn(second->box) < kLineSlack)
        continue;
      MarkEdgesOf(*first, *second, flat);
      MarkEdgesOf(*second, *first, flat);
    }
  }

  bool const overlaps = std::ranges::any_of(flat.edges, &Edge::collides);
  std::vector<std::vector<Id>> const faces = flat.FacesOfEdges();
  for (Id edge = 0; edge < flat.edges.size(); ++edge)
    flat.edges[edge].collides = flat.edges[edge].collides && faces[edge].size() == 1;
  return overlaps;
}

}  // namespace unfolder
