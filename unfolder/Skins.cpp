/*
 * Judges how the faces of a folded body join, by comparing their outward normals along shared
 * edges. From gathers a skin by crossing smooth edges, and FindBack picks the plane on the other
 * side of the sheet. GoesOnBeyond and RequireFree look at the faces beside a skin's outline, so
 * they need finished skins. All share one table of faces by edge, built once from a body that must
 * outlive the object and keep its edges and loops unchanged.
 */
#include "unfolder/Skins.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/kyge/KyGeExtents3d.h"

namespace unfolder {
namespace {

// Of unit normals.
constexpr double kSlightestBend = 0.01, kSameDirection = kSlightestBend / 100;

// The difference of two unit vectors is about their angle in radians, so the limit of 0.0001 is
// some 0.006 degrees. A zero vector, as from a face without surface data, agrees with no normal.
bool Agree(KyGeVector3d const& a, KyGeVector3d const& b)
{
  return a.length() > 0 && (a - b).length() < kSameDirection;
}

bool AreInLine(Face const& a, Face const& b)
{
  // Axes may run opposite ways, as the cross product is near zero for both. Cylinders may lie
  // apart along the axis, so only the offset across it counts, while cones must share their apex.
  KyGeVector3d const way = b.origin - a.origin;
  return a.kind == b.kind && a.sense == b.sense && std::abs(a.radius - b.radius) < kResolution &&
         std::abs(a.halfAngle - b.halfAngle) < kSameDirection &&
         a.axis.crossProduct(b.axis).length() < kSameDirection &&
         (a.kind == Face::kCone ? way : way.crossProduct(a.axis)).length() < kResolution;
}

}  // namespace

KyGeVector3d NormalAt(Face const& face, KyGePoint3d const& point)
{
  if (!face.IsBend())
    return face.kind == Face::kPlane ? face.axis : KyGeVector3d();
  KyGeVector3d const way = point - face.origin;
  double const height = way.dotProduct(face.axis);
  // On a cone the normal leans back towards the apex, so the axis part changes sign with the side
  // of the apex. At a half angle of 30 degrees and a positive height it is 0.87 radial - 0.5 axis,
  // times the sense. A half angle of 0 leaves the radial part alone.
  KyGeVector3d const radial = (way - face.axis * height).normal();
  return (radial * std::cos(face.halfAngle) - face.axis * std::copysign(std::sin(face.halfAngle), height)) *
         face.sense;
}

bool IsStraight(std::vector<KyGePoint3d> const& trace)
{
  KyGeVector3d const along = (trace.back() - trace.front()).normal();
  return along.length() > 0 && std::ranges::all_of(trace, [&](KyGePoint3d const& point) {
           return along.crossProduct(point - trace.front()).length() < kResolution;
         });
}

bool Skins::IsClosed() const
{
  return std::ranges::all_of(m_faces, [](std::vector<Id> const& faces) { return faces.size() >= 2; });
}

bool Skins::IsSmooth(Id edge) const
{
  // An edge used once, or three times and more, has no single pair of normals to compare. A seam
  // where a face meets itself is listed twice and passes.
  if (m_faces[edge].size() != 2)
    return false;
  Face const &first = m_body.faces[m_faces[edge][0]], &second = m_body.faces[m_faces[edge][1]];
  auto const agreesAt = [&](KyGePoint3d const& point) {
    return Agree(NormalAt(first, point), NormalAt(second, point));
  };
  KyGePoint3d const start = m_body.points[m_body.edges[edge].start];
  if (m_body.edges[edge].kind == Edge::kLine)  // an end may be a cone's apex
    return agreesAt(start.midPointTo(m_body.points[m_body.edges[edge].end]));
  // Two faces may be tangent at one point of a curve and part further on, so the whole trace is
  // asked.
  return agreesAt(start) && std::ranges::all_of(m_body.Trace(edge), agreesAt);
}

std::vector<Id> Skins::EdgesOf(Id face) const
{
  std::vector<Id> edges;
  for (Loop const& loop : m_body.faces[face].loops)
    edges.insert(edges.end(), loop.begin(), loop.end());
  return edges;
}

// The diagonal of a box and not an area, so holes don't lessen it.
double Skins::ExtentOf(Id face) const
{
  KyGeExtents3d box;
  for (Id const edge : EdgesOf(face))
    for (KyGePoint3d const& point : m_body.Trace(edge))
      box.addPoint(point);
  return box.diagonal();
}

std::vector<bool> Skins::NeighboursOf(Id face) const
{
  std::vector<bool> isNeighbour(m_body.faces.size());
  for (Id const edge : EdgesOf(face))
    for (Id const other : m_faces[edge])
      isNeighbour[other] = other != face;
  return isNeighbour;
}

Skin Skins::From(Id first) const
{
  Skin skin{{{first, first, 0}}, std::vector<bool>(m_body.faces.size())};
  skin.has[first] = true;
  std::vector<Id> creases;
  // The list grows while it is read, hence the index and the copy of `face`. Marking a face as
  // soon as it is queued lets it in once, and the face it was reached from stands ahead of it.
  for (std::size_t next = 0; next < skin.steps.size(); ++next) {
    Id const face = skin.steps[next].face;
    for (Id const edge : EdgesOf(face)) {
      if (!IsSmooth(edge)) {
        creases.push_back(edge);
        continue;
      }
      if (m_body.edges[edge].kind == Edge::kUnknown || !IsStraight(m_body.Trace(edge)))
        throw Failure{kNotDevelopable};
      Id const other = m_faces[edge][m_faces[edge][0] == face ? 1 : 0];
      if (!skin.has[other])
        skin.steps.push_back({other, face, edge});
      skin.has[other] = true;
    }
  }
  // Only now is it known which faces belong. A crease between two of them means that the skin has
  // come round to itself, as in a tube with one sharp corner and the others rounded.
  for (Id const edge : creases)
    if (m_faces[edge].size() == 2 && skin.has[m_faces[edge][0]] && skin.has[m_faces[edge][1]])
      throw Failure{kRing};
  return skin;
}

std::vector<Id> Skins::WholeBendsBeside(Id piece, Skin const& skin) const
{
  std::vector<KyGeVector3d> const ends = EndsOf(piece);
  std::vector<Id> bends;
  if (!m_body.faces[piece].IsBend() || ends.size() != 1)
    return bends;
  // The piece can't list itself, since it has one end and more than one is asked for.
  for (Skin::Step const& step : skin.steps) {
    if (!AreInLine(m_body.faces[piece], m_body.faces[step.face]))
      continue;
    std::vector<KyGeVector3d> const others = EndsOf(step.face);
    if (others.size() > 1 &&
        std::ranges::any_of(others, [&](KyGeVector3d const& end) { return Agree(end, ends[0]); }))
      bends.push_back(step.face);
  }
  std::ranges::stable_sort(bends, {}, [&](Id bend) { return GapAlongAxis(piece, bend); });
  return bends;
}

// The normals where it runs on into the next faces.
std::vector<KyGeVector3d> Skins::EndsOf(Id bend) const
{
  // A side broken into several edges has the same normal on each, so it counts once. A 90 degree
  // bend between two flat legs is left with the normals of the legs.
  std::vector<KyGeVector3d> ends;
  for (Id const id : EdgesOf(bend)) {
    Edge const& edge = m_body.edges[id];
    KyGeVector3d const end =
        NormalAt(m_body.faces[bend], m_body.points[edge.start].midPointTo(m_body.points[edge.end]));
    if (IsSmooth(id) &&
        std::ranges::none_of(ends, [&](KyGeVector3d const& each) { return Agree(each, end); }))
      ends.push_back(end);
  }
  return ends;
}

double Skins::GapAlongAxis(Id bend, Id other) const
{
  auto const rangeOf = [&](Id face) {
    std::vector<double> places;
    for (Id const edge : EdgesOf(face))
      for (Id const point : {m_body.edges[edge].start, m_body.edges[edge].end})
        places.push_back(
            (m_body.points[point] - m_body.faces[bend].origin).dotProduct(m_body.faces[bend].axis));
    return std::ranges::minmax(places);
  };
  auto const own = rangeOf(bend), others = rangeOf(other);
  // Positive for a gap, negative for an overlap: ranges 0 to 5 and 7 to 20 give 2, 0 to 5 and 3 to
  // 20 give -2. Both faces need an edge, or there is no minimum; faces that have an end have one.
  return std::max(others.min - own.max, own.min - others.max);
}

// Where the lines end that lead away from the face. An arc leads along a bend instead.
std::vector<bool> Skins::PointsJoinedTo(Id face) const
{
  std::vector<bool> isOwn(m_body.points.size()), isJoined(m_body.points.size());
  for (Id const edge : EdgesOf(face))
    isOwn[m_body.edges[edge].start] = isOwn[m_body.edges[edge].end] = true;
  for (Edge const& edge : m_body.edges)
    if (edge.kind == Edge::kLine && isOwn[edge.start] != isOwn[edge.end])
      isJoined[isOwn[edge.start] ? edge.end : edge.start] = true;
  return isJoined;
}

// One side face runs along all of a profile, so the plate beyond a low jog shares it too, and may be nearer
// than the true back. That one is known by an edge that joins it to face 0. What fills a part of an opening
// may be joined too and end level with the back, but it is smaller.
std::pair<Id, double> Skins::FindBack(double thickness) const
{
  struct Candidate {
    bool isApart;  // not joined to face 0
    double depth;
    Id face;
  };
  std::vector<bool> const sides = NeighboursOf(0), isJoined = PointsJoinedTo(0);
  auto const isJoinedAt = [&](Id edge) {
    return isJoined[m_body.edges[edge].start] || isJoined[m_body.edges[edge].end];
  };
  auto const isOnSide = [&](Id edge) {
    return std::ranges::any_of(m_faces[edge], [&](Id other) { return sides[other]; });
  };
  auto const cornerOf = [this](Id face) { return m_body.points[m_body.edges[EdgesOf(face).at(0)].start]; };

  KyGeVector3d const normal = m_body.faces[0].axis;
  std::vector<Candidate> candidates;
  for (Id face = 1; face < m_body.faces.size(); ++face) {
    if (m_body.faces[face].kind != Face::kPlane || !Agree(normal, -m_body.faces[face].axis))
      continue;
    std::vector<Id> const edges = EdgesOf(face);
    // The planes are parallel, so one corner of each will do. Positive means behind face 0: with
    // that at height 0.2 facing up and the other at 0 facing down, the depth is 0.2.
    double const depth = (cornerOf(0) - cornerOf(face)).dotProduct(normal);
    bool const joined = std::ranges::any_of(edges, isJoinedAt);
    if (depth > kResolution && (joined || std::ranges::any_of(edges, isOnSide)) &&
        (thickness == 0 || std::abs(depth - thickness) < kResolution))
      candidates.push_back({!joined, depth, face});
  }
  if (candidates.empty())
    throw Failure{kNoStart};

  // False sorts before true, so a joined plane at 0.2 wins over one apart at 0.1.
  Candidate const nearest = std::ranges::min(
      candidates, {}, [](Candidate const& each) { return std::pair(each.isApart, each.depth); });
  // What stays is level with the nearest, so the depth returned holds for the largest too, within
  // the resolution.
  std::erase_if(candidates, [&](Candidate const& each) {
    return each.isApart != nearest.isApart || each.depth > nearest.depth + kResolution;
  });
  Candidate const largest =
      std::ranges::max(candidates, {}, [this](Candidate const& each) { return ExtentOf(each.face); });
  return {largest.face, nearest.depth};
}

// A side face reaches the back skin. One that does not is a chamfer if it is known to stay within the sheet.
bool Skins::GoesOnBeyond(Id edge, Skin const& front, Skin const& back, double thickness) const
{
  std::vector<Id> const& faces = m_faces[edge];
  Id const own = faces[front.has[faces[0]] ? 0 : 1], side = faces[front.has[faces[0]] ? 1 : 0];
  std::vector<Id> const edges = EdgesOf(side);
  auto const touchesBack = [&](Id rim) {
    return std::ranges::any_of(m_faces[rim], [&](Id other) { return back.has[other]; });
  };
  if (faces.size() != 2 || std::ranges::any_of(edges, touchesBack))
    return false;
  if (m_body.faces[side].kind == Face::kUnknown)
    return true;

  KyGePoint3d const start = m_body.points[m_body.edges[edge].start];
  return m_body.faces[own].kind == Face::kPlane && std::ranges::any_of(edges, [&](Id rim) {
           // Heights are taken from the plane of `own`: with a thickness of 0.2, a corner 0.5 away
           // tells that the sheet goes on, one 0.1 away does not. Beside a bend there is no such
           // plane and the answer is no.
           double const height =
               (m_body.points[m_body.edges[rim].start] - start).dotProduct(m_body.faces[own].axis);
           return std::abs(height) > 2 * thickness;
         });
}

// At a free edge the sheet ends, so its side face turns away from the skin.
void Skins::RequireFree(Id edge, Skin const& skin, Skin const& other, bool sheetIsLeft) const
{
  std::vector<Id> const& faces = m_faces[edge];
  Id const own = faces[skin.has[faces[0]] ? 0 : 1], side = faces[skin.has[faces[0]] ? 1 : 0];
  std::vector<KyGePoint3d> const trace = m_body.Trace(edge);
  // The middle chord stands for the whole edge. It must keep the direction from start to end,
  // which `sheetIsLeft` refers to.
  KyGePoint3d const from = trace[trace.size() / 2 - 1], to = trace[trace.size() / 2];
  KyGePoint3d const middle = from.midPointTo(to);
  KyGeVector3d const left = NormalAt(m_body.faces[own], middle).crossProduct((to - from).normal());
  // The side of a square cut faces away from the sheet and gives -1, while a wall standing on the
  // skin faces the sheet and gives 1. A side without surface data gives 0 and passes.
  if (NormalAt(m_body.faces[side], middle).dotProduct(sheetIsLeft ? left : -left) < kSlightestBend)
    return;

  // `own` is left out because it shares this edge with the side, which would turn each case into a
  // ring.
  bool const bordersSheet = std::ranges::any_of(EdgesOf(side), [&](Id rim) {
    return std::ranges::any_of(m_faces[rim],
                               [&](Id face) { return face != own && (skin.has[face] || other.has[face]); });
  });
  throw Failure{bordersSheet ? kRing : kNotDevelopable};
}

}  // namespace unfolder
