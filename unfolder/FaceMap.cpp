/*
 * Unrolls one face of the folded sheet into the plane. For a bend the constructor first follows
 * the edges to give each vertex an unbroken angle, then may widen the range to that of a whole
 * bend, and last derives the neutral layer, which depends on the final range. Places on the face
 * are read with those angles, so m_angles must be filled before an edge is traced by its id alone.
 * LayBeside or LayBehind then sets the rigid motion, through which Trace, ArcOf and MiddleLine
 * give their answers.
 */
#include "unfolder/FaceMap.h"

#include <algorithm>
#include <limits>
#include <numbers>

#include "unfolder/Skins.h"

namespace unfolder {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
constexpr double kEndless = std::numeric_limits<double>::infinity();

// The direction that the shortest turn of `up` into z takes into x.
KyGeVector3d FutureX(KyGeVector3d const& up)
{
  // Square to both, so a turn about it takes z to `up` the short way. For up = (1, 0, 0) the hinge
  // is y, the turn is 90 degrees and x becomes (0, 0, -1). When `up` is z or -z the hinge vanishes
  // and x stays as it is.
  KyGeVector3d const hinge = KyGeVector3d::kZAxis.crossProduct(up);
  KyGeVector3d x = KyGeVector3d::kXAxis;
  if (!hinge.isZeroLength())
    x.rotateBy(std::atan2(hinge.length(), up.z), hinge.normal());
  return x.orthoProject(up).normal();
}

}  // namespace

FaceMap::FaceMap(Body const& body, Id face, bool isBack, double thickness, KFactors& kFactors,
                 std::vector<Id> const& wholeBends)
    : m_body(body), m_face(body.faces[face]), m_z(m_face.axis)
{
  for (Loop const& loop : m_face.loops)
    m_edges.insert(m_edges.end(), loop.begin(), loop.end());
  KyGePoint3d const corner = body.points[body.edges[m_edges.at(0)].start];
  // A bend's axis is pointed from its origin towards the first corner, so that v grows the way a
  // cone widens. A plane of the back is turned over.
  bool const isTurned = m_face.IsBend() ? (corner - m_face.origin).dotProduct(m_z) < 0 : isBack;
  if (isTurned)
    m_z.negate();
  m_x = FutureX(m_z);
  m_y = m_z.crossProduct(m_x);
  if (!m_face.IsBend())
    return;
  m_hand = isBack ? -m_face.sense : m_face.sense;
  FollowAngles();
  // Used as a loop that ends at the first bend whose range is taken. The maps made here get no
  // whole bends of their own, so the recursion goes one level deep.
  std::ranges::find_if(
      wholeBends, [&](Id bend) { return TakeRangeOf(FaceMap(body, bend, isBack, thickness, kFactors)); });
  FindNeutralLayer(thickness, kFactors);
}

// Each loop is followed by itself. The widest is the outer one, and the others are turned to lie in it.
void FaceMap::FollowAngles()
{
  std::unordered_multimap<Id, Id> edgesAt;
  for (Id const edge : m_edges) {
    edgesAt.emplace(m_body.edges[edge].start, edge);
    edgesAt.emplace(m_body.edges[edge].end, edge);
  }
  std::vector<std::vector<Id>> loops;
  for (Id const edge : m_edges)
    if (!m_angles.contains(m_body.edges[edge].start))
      loops.push_back(FollowLoop(m_body.edges[edge].start, edgesAt));

  for (std::vector<Id> const& vertices : loops) {
    // With a range from 170 to 260 degrees and a hole's vertex at -150, (-150 - 215) / 360 rounds
    // to -1, and the hole is turned up to 210.
    double const turns = std::round((m_angles[vertices[0]] - (m_firstAngle + m_lastAngle) / 2) / kTurn);
    bool const isOuter = std::ranges::any_of(vertices, [this](Id vertex) {
      return m_angles[vertex] >= m_firstAngle && m_angles[vertex] <= m_lastAngle;
    });
    for (Id const vertex : vertices)
      m_angles[vertex] -= isOuter ? 0 : turns * kTurn;
  }
}

// Gives an angle to all vertices that hang on the first, and answers them.
std::vector<Id> FaceMap::FollowLoop(Id first, std::unordered_multimap<Id, Id> const& edgesAt)
{
  std::vector<Id> vertices{first};
  m_angles[first] = PlaceOf(m_body.points[first]).u;
  double low = kEndless, high = -kEndless;
  for (std::size_t next = 0; next < vertices.size(); ++next) {
    Id const here = vertices[next];
    for (auto [use, end] = edgesAt.equal_range(here); use != end; ++use) {
      Edge const& edge = m_body.edges[use->second];
      std::vector<Place> const places = PlacesOf(use->second, 0);
      bool const isForward = edge.start == here;
      // The trace was begun near 0, whatever angle the vertex has reached. If that is 200 degrees
      // and the trace runs from -160 to -120, the shift is 360 and the far end gets 240.
      double const shift = m_angles[here] - (isForward ? places.front() : places.back()).u;
      double const beyond = (isForward ? places.back() : places.front()).u + shift;
      auto const [known, isNew] = m_angles.emplace(isForward ? edge.end : edge.start, beyond);
      // Two ways to one vertex differ by whole turns, or by rounding alone. A whole turn means
      // that the edges close round the axis.
      if (std::abs(known->second - beyond) > kTurn / 2)
        throw Failure{kRing};
      if (isNew)
        vertices.push_back(known->first);
      low = std::min(low, std::ranges::min(places, {}, &Place::u).u + shift);
      high = std::max(high, std::ranges::max(places, {}, &Place::u).u + shift);
    }
  }
  if (high - low > m_lastAngle - m_firstAngle) {
    m_firstAngle = low;
    m_lastAngle = high;
  }
  return vertices;
}

// The other face may count its angles from elsewhere, and the other way round. False if it turns by less.
bool FaceMap::TakeRangeOf(FaceMap const& wholeBend)
{
  double const width = wholeBend.m_lastAngle - wholeBend.m_firstAngle;
  if (width < m_lastAngle - m_firstAngle)
    return false;
  // The middle of the whole bend is made a direction in space and read back in this face's own
  // count. A piece from 0 to 30 degrees that sees the middle of a 90 degree bend at 45 gets the
  // range 0 to 90.
  double const half = (wholeBend.m_firstAngle + wholeBend.m_lastAngle) / 2;
  KyGeVector3d const towards = wholeBend.m_x * std::cos(half) + wholeBend.m_y * std::sin(half);
  double const middle = PlaceOf(m_face.origin + towards, (m_firstAngle + m_lastAngle) / 2).u;
  m_firstAngle = middle - width / 2;
  m_lastAngle = middle + width / 2;
  return true;
}

void FaceMap::FindNeutralLayer(double thickness, KFactors& kFactors)
{
  double radius = m_face.radius;
  if (m_face.kind == Face::kCone) {
    auto const [nearest, farthest] =
        std::ranges::minmax(m_edges, {}, [this](Id edge) { return PlacesOf(edge)[0].v; });
    // On a cone v is the distance from the apex along the surface; times the tangent it is the
    // distance to the axis, measured square to the surface. The mean of the nearest and the
    // farthest edge start stands for the whole cone.
    radius = (PlacesOf(nearest)[0].v + PlacesOf(farthest)[0].v) / 2 * std::tan(m_face.halfAngle);
  }
  // Without an inner radius the other skin has no bend to cross, and ends here.
  double const toInside = m_face.sense > 0 ? -thickness : 0;
  if (radius + toInside < kResolution)
    throw Failure{kNotDevelopable};

  // Both skins come to the same layer: with thickness 1 and a K-factor of 0.4, an outer radius of
  // 3 gives 3 - 1 + 0.4 = 2.4, and an inner radius of 2 gives 2 + 0.4.
  double const outwards =
      toInside + thickness * kFactors.Of(m_face, radius + toInside, m_lastAngle - m_firstAngle);
  if (!(radius + outwards > 0))
    throw Failure{kNotDevelopable};
  m_neutral = m_face.kind == Face::kCone ? outwards / std::tan(m_face.halfAngle) : radius + outwards;
}

FaceMap::Place FaceMap::PlaceOf(KyGePoint3d const& point, double nearAngle) const
{
  KyGeVector3d const way = point - m_face.origin;
  if (!m_face.IsBend())
    return {way.dotProduct(m_x), way.dotProduct(m_y)};
  double const angle = std::atan2(way.dotProduct(m_y), way.dotProduct(m_x));
  // Picks the turn nearest to `nearAngle`: -170 degrees near 175 becomes 190.
  return {nearAngle + std::remainder(angle - nearAngle, kTurn),
          m_face.kind == Face::kCone ? way.length() : way.dotProduct(m_z)};
}

std::vector<FaceMap::Place> FaceMap::PlacesOf(Id edge, double startAngle) const
{
  std::vector<Place> places;
  for (KyGePoint3d const& point : m_body.Trace(edge))
    places.push_back(PlaceOf(point, places.empty() ? startAngle : places.back().u));
  return places;
}

std::vector<FaceMap::Place> FaceMap::PlacesOf(Id edge) const
{
  return PlacesOf(edge, m_face.IsBend() ? m_angles.at(m_body.edges[edge].start) : 0);
}

FlatPoint FaceMap::Flat(Place const& place) const
{
  // On a cylinder v runs along y and u, for a hand of 1, along x, which is clockwise from it. The
  // minus in the cone's angle keeps that sense, with v running outwards from the apex at 0.
  FlatPoint own(place.u, place.v);
  if (m_face.kind == Face::kCylinder)
    own = {m_hand * place.u * m_neutral, place.v};
  else if (m_face.kind == Face::kCone)
    own = (place.v + m_neutral) * std::exp(FlatPoint(0, -m_hand * place.u * std::sin(m_face.halfAngle)));
  return own * m_turn + m_shift;
}

void FaceMap::Move(FlatPoint from, FlatPoint fromNext, FlatPoint to, FlatPoint toNext)
{
  m_turn = std::exp(FlatPoint(0, std::arg(toNext - to) - std::arg(fromNext - from)));
  m_shift = to - from * m_turn;
}

void FaceMap::LayBeside(FaceMap const& neighbour, Id edge)
{
  std::vector<FlatPoint> const own = Trace(edge), wanted = neighbour.Trace(edge);
  Move(own.front(), own.back(), wanted.front(), wanted.back());
}

void FaceMap::LayBehind(FaceMap const& front)
{
  KyGePoint3d const corner = m_body.points[m_body.edges[m_edges[0]].start], next = corner + m_x;
  Move(Flat(PlaceOf(corner)), Flat(PlaceOf(next)), front.Flat(front.PlaceOf(corner)),
       front.Flat(front.PlaceOf(next)));
}

std::vector<FlatPoint> FaceMap::Trace(Id edge) const
{
  std::vector<FlatPoint> trace;
  for (Place const& place : PlacesOf(edge))
    trace.push_back(Flat(place));
  return trace;
}

std::pair<FlatPoint, bool> FaceMap::ArcOf(Id id) const
{
  Edge const& edge = m_body.edges[id];
  bool const aboutZ = edge.normal.dotProduct(m_z) > 0;
  // The apex lies at 0 before the motion, so m_shift is its place afterwards.
  if (m_face.kind == Face::kCone)
    return {m_shift, aboutZ == (m_hand < 0)};
  return {Flat(PlaceOf(m_body.points[edge.centre])), aboutZ};
}

std::optional<std::pair<FlatPoint, FlatPoint>> FaceMap::MiddleLine() const
{
  double const middle = (m_firstAngle + m_lastAngle) / 2;
  double low = kEndless, high = -kEndless;
  for (Id const edge : m_edges) {
    std::vector<Place> const places = PlacesOf(edge);
    for (std::size_t i = 1; i < places.size(); ++i) {
      Place const &from = places[i - 1], &to = places[i];
      // A point right on the middle belongs to the lower side, so a line that passes there is
      // counted once. A piece along the middle, with no width to divide by, is skipped.
      if ((from.u <= middle) == (to.u <= middle))
        continue;
      double const v = std::lerp(from.v, to.v, (middle - from.u) / (to.u - from.u));
      low = std::min(low, v);
      high = std::max(high, v);
    }
  }
  // Without a crossing the difference is minus infinity, and with a single one it is 0; neither
  // gives a line.
  if (!(high - low > kResolution))
    return {};
  return std::pair(Flat({middle, low}), Flat({middle, high}));
}

}  // namespace unfolder
