#include <ElCLib.hxx>
#include <ElSLib.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <map>
#include <numbers>

#include "host/tjx/occ/building/Faces.h"
#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/loft/LoftSheet.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

namespace tjx::occ {
namespace {

using Role = TJxLoftOrigin::ERole;

constexpr double kTurn = 2 * std::numbers::pi;
// Facets that meet in a smaller angle are one.
constexpr double kCoplanar = 3 * kSameBearing;
// What is left of a facet between two strips where they end at a notch: 0.1 mm.
constexpr double kLand = 0.01;
// The most that counts of the turn round a notch: towards half a turn the rims would stand back without end.
constexpr double kWidestTurn = 2.6;

bool Coincide(gp_XYZ const& a, gp_XYZ const& b)
{
  return (a - b).Modulus() < get_resabs();
}

// From a ray that leaves one line at this angle, how far along it a gap of 1 has opened.
double ReachOfGap(gp_XYZ const& one, gp_XYZ const& other)
{
  return one.Dot(other) > 0 ? 1 / one.CrossMagnitude(other) : 1;
}

// Where open sections end in slightly different bearings, a fan makes up for it. If that is much slimmer than
// a facet of the region beside it, none could be folded: the region spans it as well.
bool SpansFan(LoftRegion& region, int facets, LoftRegion const& fan, bool atEnd)
{
  constexpr double kSlim = 0.05;
  int const side = fan[0].IsArc() ? 0 : 1;
  if (!fan[side].IsArc() || !fan[1 - side].IsCorner() || !region[side].IsArc())
    return false;
  double const more = fan[side].length / region[side].length;
  SectionPiece const wider = atEnd ? region[side].Part(0, 1 + more) : region[side].Part(-more, 1);
  double const end = atEnd ? 1 : 0;
  if (more * facets > kSlim || !Coincide(wider.PointAt(end), fan[side].PointAt(end)))
    return false;
  region[side] = wider;
  return true;
}

// The way from one point of a cylinder to another, in a plane through both.
KyGe::OccCurve CutOfCylinder(gp_Cylinder const& cylinder, gp_XYZ const& from, gp_XYZ const& to, gp_XYZ normal)
{
  gp_XYZ const axis = cylinder.Axis().Direction().XYZ(), origin = cylinder.Location().XYZ();
  gp_XYZ const centre = origin + axis * ((from - origin).Dot(normal) / axis.Dot(normal));
  if (normal.DotCross(from - centre, to - centre) < 0)
    normal.Reverse();
  if (axis.CrossMagnitude(normal) < get_resnor())
    return {new Geom_Circle(gp_Ax2(centre, normal, from - centre), cylinder.Radius()), 0,
            gp_Vec(from - centre).Angle(to - centre)};

  gp_Elips const ellipse(gp_Ax2(centre, normal, axis.Crossed(normal).Crossed(normal)),
                         cylinder.Radius() / std::min(std::abs(axis.Dot(normal)), 1.0), cylinder.Radius());
  double const first = ElCLib::Parameter(ellipse, from);
  return {new Geom_Ellipse(ellipse), first,
          ElCLib::InPeriod(ElCLib::Parameter(ellipse, to), first, first + kTurn)};
}

}  // namespace

// --- Facets and folds

PressBrake::PressBrake(LoftSections const& sections, std::vector<LoftRegion> const& regions,
                       std::vector<int> const& counts)
    : m_closed(sections[0].IsClosed()),
      m_sectionNormals{sections[0].Normal(), sections[1].Normal()},
      m_folds{{{regions.front()[0].start, regions.front()[1].start}}}
{
  std::vector<LoftRegion> spanned = regions;
  std::size_t first = 0, last = regions.size() - 1;
  if (!m_closed && first < last && SpansFan(spanned[1], counts[1], regions.front(), false))
    ++first;
  if (!m_closed && first < last && SpansFan(spanned[last - 1], counts[last - 1], regions.back(), true))
    --last;
  for (std::size_t i = first; i <= last; ++i)
    AddRegion(spanned[i], i, counts[i], sections[0].Rise());
  if (m_closed) {
    if (IsFlat(regions[m_folds.front().region]) || regions.back()[0].length + regions.back()[1].length == 0)
      m_folds.front().region = m_folds.back().region;
    m_folds.pop_back();
  }
  MeasureFolds();
}

// A curved region has the bends within it and at both its ends.
void PressBrake::AddRegion(LoftRegion const& region, std::size_t index, int count, double rise)
{
  auto const endsAt = [&](double share) {
    return std::array{region[0].PointAt(share), region[1].PointAt(share)};
  };
  if (IsFlat(region))
    return AddFacet(endsAt(1), {index});
  m_folds.back().region = index;
  if (region[0].IsCorner() && region[1].IsCorner())
    return;

  for (int i = 1; i <= count; ++i) {
    std::array const from = m_folds.back().ends, to = endsAt(static_cast<double>(i) / count);
    std::uint32_t const number = i == count ? TJxLoftOrigin::kLast : 2 * i;
    // Between planes that are not parallel the two chords are skew. The diagonal that bulges as the region
    // does parts them into triangles.
    gp_XYZ const normal = (to[0] - from[1]).Crossed(to[1] - from[0]).Normalized();
    if (double const twist = (to[0] - from[0]).Dot(normal); std::abs(twist) > get_resabs() / 10) {
      bool const fromFirst = twist * region[0].turn * rise < 0;
      AddFacet({fromFirst ? from[0] : to[0], fromFirst ? to[1] : from[1]}, {index, number - 1});
    }
    AddFacet(to, {index, number});
  }
}

void PressBrake::AddFacet(std::array<gp_XYZ, 2> const& ends, Facet const& facet)
{
  m_facets.push_back(facet);
  m_folds.push_back({ends, facet.region});
}

gp_XYZ PressBrake::NormalOf(std::size_t facet) const
{
  auto const &from = m_folds[facet].ends, &to = FoldAfter(facet).ends;
  return (to[0] - from[1]).Crossed(to[1] - from[0]).Normalized();
}

void PressBrake::MeasureFolds()
{
  for (std::size_t i = m_facets.size(); i-- > (m_closed ? 0 : 1);) {
    Fold& fold = m_folds[i];
    gp_XYZ const before = NormalOf((i + m_facets.size() - 1) % m_facets.size()), after = NormalOf(i);
    fold.angle =
        std::atan2((fold.ends[1] - fold.ends[0]).Normalized().DotCross(before, after), before.Dot(after));
    if (std::abs(fold.angle) < kCoplanar) {
      m_folds.erase(m_folds.begin() + static_cast<std::ptrdiff_t>(i));
      m_facets.erase(m_facets.begin() + static_cast<std::ptrdiff_t>(i));
    }
  }
}

std::vector<PressBrake::Fold> PressBrake::Bends() const
{
  return m_closed ? m_folds : std::vector(m_folds.begin() + 1, m_folds.end() - 1);
}

// --- The sheet

class PressBrake::Builder {
public:
  Builder(PressBrake const& plan, std::vector<double> const& radii) : m_plan(plan)
  {
    auto radius = radii.begin();
    for (Fold const& fold : plan.m_folds)
      m_strips.push_back({fold, (fold.ends[1] - fold.ends[0]).Normalized(), fold.angle == 0 ? 0 : *radius++});
  }

  std::vector<LoftPart> Build()
  {
    for (int const side : {0, 1})
      for (std::size_t i = 0; i < m_strips.size(); ++i)
        if (m_strips[i].ends[side].depth == 0 && MeetsNext(i, side) && !MeetsNext(Before(i), side))
          Notch(i, side);
    for (std::size_t i = 0; i < m_strips.size(); ++i)
      AddStrip(i);
    for (std::size_t i = 0; i < m_plan.m_facets.size(); ++i)
      AddFacet(i);
    return m_parts;
  }

private:
  // A fold, rounded. At a free end it has no width.
  struct Strip {
    struct End {
      double depth = 0;      // of the notch, along the fold; 0 without one
      double clearance = 0;  // how far the rim beside the notch must stay from the fold
      gp_XYZ before, after;  // on the two facets
    };
    Fold fold;
    gp_XYZ along;
    double radius = 0;
    std::array<End, 2> ends{};
    TopoDS_Edge before{}, after{};

    double Slope() const { return std::tan(std::abs(fold.angle) / 2); }
    // Between sections that are almost parallel the diagonals fold so slightly that a strip of the given
    // radius would vanish.
    double RadiusOfStrip() const { return radius * Slope() > kGap ? radius : 2 * kGap / Slope(); }
    double Setback() const { return fold.angle == 0 ? 0 : RadiusOfStrip() * Slope(); }
    gp_XYZ AwayFrom(int side) const { return side == 0 ? along : along.Reversed(); }
  };

  std::size_t Before(std::size_t i) const { return (i + m_strips.size() - 1) % m_strips.size(); }
  std::size_t After(std::size_t i) const { return (i + 1) % m_strips.size(); }
  bool MeetsNext(std::size_t i, int side) const
  {
    return i < m_plan.m_facets.size() &&
           Coincide(m_strips[i].fold.ends[side], m_strips[After(i)].fold.ends[side]);
  }

  // For the folds that meet in the end of this one, which is the first of them.
  void Notch(std::size_t first, int side)
  {
    std::vector<Strip*> fan{&m_strips[first]};
    double depth = 0, turn = 0, radius = 0;
    for (std::size_t i = first; MeetsNext(i, side); i = After(i)) {
      Strip const &one = *fan.back(), &next = *fan.emplace_back(&m_strips[After(i)]);
      depth = std::max(depth, (one.Setback() + next.Setback() + kLand) * ReachOfGap(one.along, next.along));
    }
    for (Strip const* strip : fan) {
      turn += std::abs(strip->fold.angle);
      radius = std::max(radius, strip->radius);
    }
    for (Strip* strip : fan)
      strip->ends[side] = {depth,
                           strip->Setback() + radius * std::tan(std::min(turn, kWidestTurn) / 2) + kLand};
  }

  // The plane in which the strip ends: square to it at a notch, else the section's.
  gp_XYZ EndNormal(Strip const& strip, int side) const
  {
    return strip.ends[side].depth > 0 ? strip.along : m_plan.m_sectionNormals[side];
  }

  void PlaceEnds(std::size_t index)
  {
    Strip& strip = m_strips[index];
    for (int const side : {0, 1}) {
      Strip::End& end = strip.ends[side];
      end.before = end.after = strip.fold.ends[side] + strip.AwayFrom(side) * end.depth;
      if (strip.fold.angle == 0)
        continue;
      gp_XYZ const normal = EndNormal(strip, side);
      auto const setbackOn = [&](std::size_t facet) {
        gp_XYZ const across = strip.along.Crossed(m_plan.NormalOf(facet)) * strip.Setback();
        return across - strip.along * (across.Dot(normal) / strip.along.Dot(normal));
      };
      end.before -= setbackOn(Before(index));
      end.after += setbackOn(index);
    }
  }

  TopoDS_Edge AddLine(gp_XYZ const& from, gp_XYZ const& to, gp_XYZ const& direction)
  {
    Require((to - from).Dot(direction) > 2 * kGap, code::kFacetsTooNarrow);
    return m_edges.Add(Segment(from, to));
  }

  void AddStrip(std::size_t index)
  {
    PlaceEnds(index);
    Strip& strip = m_strips[index];
    std::size_t const region = strip.fold.region;
    strip.before = strip.after = AddLine(strip.ends[0].before, strip.ends[1].before, strip.along);
    if (strip.fold.angle == 0)
      return m_parts.push_back({strip.before, region, index == 0 ? Role::Start : Role::End});
    strip.after = AddLine(strip.ends[0].after, strip.ends[1].after, strip.along);

    // The seam lies opposite the strip.
    gp_XYZ const outward = m_plan.NormalOf(Before(index)) * std::copysign(1, strip.fold.angle);
    double const radius = strip.RadiusOfStrip();
    gp_XYZ const centre = strip.ends[0].before - outward * radius;
    gp_Cylinder const cylinder(gp_Ax3(centre, strip.along, outward.Reversed()), radius);
    int const bend = m_bendCounts[region]++;
    auto const number = static_cast<std::uint32_t>(bend);
    auto const endAt = [&](int side) {
      Strip::End const& end = strip.ends[side];
      TopoDS_Edge const edge =
          m_edges.Add(CutOfCylinder(cylinder, end.before, end.after, EndNormal(strip, side)));
      m_parts.push_back({edge, region, end.depth > 0 ? Role::BendAtNotch : Role::BendRim, 2 * number + side});
      return edge;
    };
    Shapes const loop{endAt(0), strip.after, endAt(1).Reversed(), strip.before.Reversed()};
    std::vector<KyGe::OccCurve> curves;
    for (TopoDS_Shape const& edge : loop)
      curves.push_back(CurveOf(TopoDS::Edge(edge)));
    auto const trace = [&](std::size_t edge, double share) {
      double u = 0, v = 0;
      KyGe::OccCurve const& piece = curves[edge];
      ElSLib::Parameters(cylinder, piece.curve->Value(std::lerp(piece.first, piece.last, share)), u, v);
      return gp_XY(u, v);
    };
    m_parts.push_back({MakeCurvedFace(new Geom_CylindricalSurface(cylinder), loop, trace), region, Role::Bend,
                       number, bend});
  }

  // The free edges of a facet at one section, in running order.
  Shapes AddRim(std::size_t index, int side)
  {
    Facet const& facet = m_plan.m_facets[index];
    Strip const &left = m_strips[index], &right = m_strips[After(index)];
    Shapes edges;
    auto const add = [&](gp_XYZ const& from, gp_XYZ const& to, gp_XYZ const& direction, Role role,
                         std::uint32_t number) {
      edges.push_back(AddLine(from, to, direction));
      m_parts.push_back({edges.back(), facet.region, role, number});
    };
    gp_XYZ const from = left.ends[side].after, to = right.ends[side].before;
    std::uint32_t const notch = 4 * facet.number + 2 * side;
    if (MeetsNext(index, side)) {
      add(from, to, (to - from).Normalized(), Role::Notch, notch);
      return edges;
    }

    gp_XYZ const rim = (right.fold.ends[side] - left.fold.ends[side]).Normalized();
    auto const clearOf = [&](Strip const& strip, gp_XYZ const& inwards) {
      return strip.fold.ends[side] +
             inwards * (strip.ends[side].clearance / inwards.CrossMagnitude(strip.along));
    };
    bool const notchedAtStart = left.ends[side].depth > 0, notchedAtEnd = right.ends[side].depth > 0;
    gp_XYZ const start = notchedAtStart ? clearOf(left, rim) : from;
    gp_XYZ const end = notchedAtEnd ? clearOf(right, rim.Reversed()) : to;
    if (notchedAtStart)
      add(from, start, (start - from).Normalized(), Role::Notch, notch);
    add(start, end, rim, side == 0 ? Role::FirstRim : Role::SecondRim, facet.number);
    if (notchedAtEnd)
      add(end, to, (to - end).Normalized(), Role::Notch, notch + 1);
    return edges;
  }

  void AddFacet(std::size_t index)
  {
    Shapes loop = AddRim(index, 0);
    loop.push_back(m_strips[After(index)].before);
    Shapes const far = AddRim(index, 1);
    std::transform(far.rbegin(), far.rend(), std::back_inserter(loop), std::mem_fn(&TopoDS_Shape::Reversed));
    loop.push_back(m_strips[index].after.Reversed());

    Facet const& facet = m_plan.m_facets[index];
    gp_Pln const plane(m_strips[index].fold.ends[0], m_plan.NormalOf(index));
    m_parts.push_back({MakePlaneFace(plane, loop), facet.region, Role::Facet, facet.number});
  }

  PressBrake const& m_plan;
  std::vector<Strip> m_strips;
  WireMaker m_edges;
  std::map<std::size_t, int> m_bendCounts;  // by region
  std::vector<LoftPart> m_parts;
};

std::vector<LoftPart> PressBrake::Build(std::vector<double> const& radii) const
{
  return Builder(*this, radii).Build();
}

}  // namespace tjx::occ
