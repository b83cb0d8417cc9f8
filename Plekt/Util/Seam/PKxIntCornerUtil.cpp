// On a bend all is drawn in the cylinder's parameters: x along the axis, y the angle. There the bend is a
// strip, as in the flat.
#include "Plekt/Util/Seam/PKxIntCornerUtil.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "Plekt/Util/Sheet/PKxResolution.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxDetailFace.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Rail = PKxIntCornerUtil::Rail;

// Where two cylinders touch, the end of their intersection is only known to the root of the resolution.
constexpr double kSameAngle = 1e-3;

// The corners must go round the outline in order. Anything but exactly one covered face is
// answered as an empty body. The new sheet may come out facing either way, so it is turned over
// where its normal opposes that of `like`.
TJxBODY SheetWithin(std::vector<KyGePoint3d> const& corners, TJxFACE const& like)
{
  TJxBODY sheet;
  std::vector<TJxFACE> faces;
  if (!tjx::build_wire(true, corners, {}, sheet).IsOk() || !tjx::cover_wires(sheet, &faces).IsOk() ||
      faces.size() != 1)
    return {};
  if (tjx::plane_normal(faces.front()).dotProduct(tjx::plane_normal(like)) < 0)
    tjx::reverse_body(sheet);
  return sheet;
}

// A straight line across the strip.
struct Chord {
  KyGePoint2d from, to;

  KyGePoint2d At(double share) const
  {
    return {std::lerp(from.x, to.x, share), std::lerp(from.y, to.y, share)};
  }
  // Only the angle counts, x is ignored. From y = 0.2 to y = 1.0, a point at y = 0.4 has share
  // 0.25. The two ends must differ in y, as their difference is the divisor.
  double ShareOf(KyGePoint2d const& point) const { return (point.y - from.y) / (to.y - from.y); }
};

using Trace = std::function<KyGePoint2d(double)>;

// Where it has come this share of its way across. It must not turn back in y.
KyGePoint2d PointAtShare(Trace const& trace, double share)
{
  // Halving the interval 40 times leaves about 1e-12 of the parameter. The share is measured on
  // the signed span, so a trace with falling y works too. A share below 0 or above 1 ends at the
  // nearer end of the trace.
  constexpr int kHalvings = 40;
  Chord const chord{trace(0), trace(1)};
  double low = 0, high = 1;
  for (int halving = 0; halving < kHalvings; ++halving) {
    double const middle = (low + high) / 2;
    (chord.ShareOf(trace(middle)) < share ? low : high) = middle;
  }
  return trace(low);
}

// The crossing of two unlike bends comes as a spline of many pieces, and a wall under that takes the library
// minutes. So x becomes one polynomial in y, through Chebyshev's points.
Trace Smoothed(Trace const& trace)
{
  constexpr int kDegree = 6;
  Chord const chord{trace(0), trace(1)};
  std::vector<KyGePoint2d> nodes{chord.from, chord.to};
  // The two ends and these five points make seven nodes, enough for degree 6. They crowd towards
  // the ends: the shares are about 0.07, 0.25, 0.5, 0.75 and 0.93.
  for (int i = 1; i < kDegree; ++i)
    nodes.push_back(PointAtShare(trace, (1 - std::cos(std::numbers::pi * i / kDegree)) / 2));
  // Nodes and chord are captured by value, since the function outlives this call. Its parameter is
  // the share of the angle, no longer that of the incoming trace.
  return [=](double share) {
    KyGePoint2d point(0, chord.At(share).y);
    for (KyGePoint2d const& node : nodes) {
      double weight = 1;
      // Lagrange's weights: at a node's own y its weight is 1 and the others are 0, so the curve
      // passes through both ends exactly. The node itself is told by its address and skipped, as
      // its factor would be 0 / 0.
      for (KyGePoint2d const& other : nodes)
        weight *= &other == &node ? 1 : (point.y - other.y) / (node.y - other.y);
      point.x += weight * node.x;
    }
    return point;
  };
}

// Translates between points in space and the parameters of one skin. An angle on a cylinder is
// only fixed up to whole turns, so the middle of the face goes along with each lookup.
class Strip {
public:
  explicit Strip(TJxFACE const& skin) : m_surface(tjx::get_geometry(skin)), m_middle(tjx::param_middle(skin))
  {
  }

  KyGePoint2d Of(KyGePoint3d const& point) const { return tjx::param_surface(m_surface, point, &m_middle); }

  TJxEDGE Draw(Trace const& trace) const
  {
    TJxBODY wire;
    // A failed wire becomes an empty edge, which Whole later turns into an empty rail.
    return tjx::make_wire_on_surface(trace, m_surface, wire).IsOk() ? tjx::get_all_edges(wire).front()
                                                                    : TJxEDGE();
  }

  // Each point keeps its distance, along the axis, from the chord.
  TJxEDGE Carry(TJxEDGE const& edge, Chord const& source, Chord const& target) const
  {
    auto const curve = tjx::make_curve3d(edge);
    Trace const exact = [&](double along) { return Of(curve->evalShare(along)); };
    Trace const trace = curve->isKindOf(KyGe::kSplineEnt3d) ? Smoothed(exact) : exact;
    // The share comes from the angle and not from `along`, so an edge that runs against the chord
    // is carried just as well. With a source chord at x = 0 and a target from x = 2 to x = 4, a
    // point at x = 0.3 halfway across goes to x = 3 + 0.3 = 3.3. The angle is stretched to the
    // target's span as well.
    return Draw([&](double along) {
      KyGePoint2d const point = trace(along);
      double const share = source.ShareOf(point);
      return KyGePoint2d(target.At(share).x + point.x - source.At(share).x, target.At(share).y);
    });
  }

private:
  TJxsurface m_surface;
  KyGePoint2d m_middle;
};

// The chord runs the way of the target, whichever way the edge itself runs.
struct Crossing {
  TJxEDGE edge;
  Chord chord;
};

// In order from one end of `target` to the other; none unless they cover it once. Generators are passed over.
std::vector<Crossing> Chained(Rail const& edges, Strip const& strip, Chord const& target)
{
  std::vector<Crossing> chain;
  for (TJxEDGE const& edge : edges) {
    Chord chord{strip.Of(tjx::edge_start_position(edge)), strip.Of(tjx::edge_end_position(edge))};
    if (target.ShareOf(chord.from) > target.ShareOf(chord.to))
      std::swap(chord.from, chord.to);
    // A piece along a generator spans no angle, so it covers nothing of the way across and its
    // share would divide by zero.
    if (std::abs(chord.to.y - chord.from.y) > kSameAngle)
      chain.push_back({edge, chord});
  }
  std::ranges::sort(chain, {}, [&](Crossing const& piece) { return target.ShareOf(piece.chord.from); });

  double reached = target.from.y;
  for (Crossing const& piece : chain) {
    // Each piece must begin where the one before ended, so both gaps and overlaps are refused. For
    // a target from 0 to 1.5, pieces 0 to 0.7 and 0.7 to 1.5 pass, but 0 to 0.7 and 0.8 to 1.5
    // give an empty list.
    if (std::abs(piece.chord.from.y - std::exchange(reached, piece.chord.to.y)) > kSameAngle)
      return {};
  }
  return std::abs(reached - target.to.y) > kSameAngle ? std::vector<Crossing>() : chain;
}

// One edge that couldn't be drawn empties the whole rail, so that callers never get one with a
// hole in it.
Rail Whole(Rail const& rail)
{
  return std::ranges::count(rail, TJxEDGE()) > 0 ? Rail() : rail;
}

// The records come by value, so erasing here leaves the stored list as it was. A face matches on
// either side of a record, and it must be the sheet's own face, not the extended one.
std::vector<PKxIntersectEdge> RecordsOf(TJxFACE const& face, std::vector<PKxIntersectEdge> records)
{
  std::erase_if(
      records, [&](PKxIntersectEdge const& record) { return record.first != face && record.second != face; });
  return records;
}

Rail EdgesOf(std::vector<PKxIntersectEdge> const& records)
{
  Rail edges;
  std::ranges::transform(records, std::back_inserter(edges), &PKxIntersectEdge::edge);
  return edges;
}

}  // namespace

// ---- Extended faces

TJxBODY PKxIntCornerUtil::build_extended_planar_surface(TJxFACE const& face, TJxEDGE const& edge) const
{
  KyGePoint3d const middle = tjx::edge_mid_position(edge);
  KyGeVector3d const along = tjx::coedge_mid_direction(tjx::find_coedge(edge, face));
  // The face lies to the left of its coedge, seen against the normal, so this cross product points
  // into it. The extreme point that way gives the depth. Both lines are then parallel, and with an
  // extension of 50 and a depth of 20 the sheet measures 100 by 20.
  KyGeVector3d const inwards = tjx::plane_normal(face).crossProduct(along);
  double const depth = (tjx::get_entity_extrema(face, inwards) - middle).dotProduct(inwards);
  return build_extended_planar_surface(face, {middle, along}, {middle + inwards * depth, along});
}

TJxBODY PKxIntCornerUtil::build_extended_planar_surface(TJxFACE const& face, KyGeLine3d const& first,
                                                        KyGeLine3d const& second) const
{
  auto const end = [&](KyGeLine3d const& line, double sense) {
    return line.pointOnLine() + line.direction() * (sense * m_extension);
  };
  KyGePoint3d crossing;
  // Lines that are parallel, or cross too far off, bound a four-sided sheet. Its corners go out
  // along one line and back along the other, which is why both must run the same way. Nearer than
  // the extension that outline could cross itself, so a triangle from the crossing is built.
  if (!first.intersectWith(second, crossing, kResolution) ||
      crossing.distanceTo(first.pointOnLine()) > m_extension)
    return SheetWithin({end(first, -1), end(first, 1), end(second, 1), end(second, -1)}, face);

  auto const farEnd = [&](KyGeLine3d const& line) {
    // The triangle opens to the side where the line's own point lies, which is at the face. If the
    // crossing is 10 ahead of that point, the product is -10 and the far end is taken backwards.
    return end(line, (line.pointOnLine() - crossing).dotProduct(line.direction()) < 0 ? -1 : 1);
  };
  return SheetWithin({crossing, farEnd(first), farEnd(second)}, face);
}

TJxBODY PKxIntCornerUtil::PlaneAroundInnerCorner(TJxFACE const& face, KyGeLine3d const& first,
                                                 KyGeLine3d const& second) const
{
  KyGePoint3d corner;
  if (!first.intersectWith(second, corner, kResolution))
    return {};
  KyGeVector3d const u = first.direction() * m_extension, v = second.direction() * m_extension;
  // A six-cornered outline: the parallelogram around the crossing without the quarter between the
  // two backward directions. With u along x and v along y, the quarter where both are negative is
  // left out.
  return SheetWithin({corner, corner - u, corner - u + v, corner + u + v, corner + u - v, corner - v}, face);
}

TJxBODY PKxIntCornerUtil::build_extended_cylinder_surface(TJxFACE const& face, KyGePoint3d const& first,
                                                          KyGePoint3d const& second) const
{
  if (!tjx::is_CylindricalFace(face))
    return {};
  Strip const strip(face);
  // Along the axis the parameter counts in radii, so a length is divided by the radius: an
  // extension of 50 on a radius of 5 is a reach of 10. The sheet is centred on the first point; of
  // the second only the angle is used.
  double const middle = strip.Of(first).x, reach = m_extension / tjx::get_cylinder_radius(face);
  TJxBODY sheet;
  tjx::make_sheet_on_cylinder(face, {middle - reach, strip.Of(first).y}, {middle + reach, strip.Of(second).y},
                              sheet);
  return sheet;
}

// ---- Rails

Rail PKxIntCornerUtil::build_linear_rail(TJxFACE const& skin, KyGePoint3d const& p1, KyGePoint3d const& p2)
{
  Strip const strip(skin);
  // A straight line in these parameters is a helix on the cylinder.
  Chord const chord{strip.Of(p1), strip.Of(p2)};
  return Whole({strip.Draw([&](double share) { return chord.At(share); })});
}

Rail PKxIntCornerUtil::build_interpolated_rail(Rail const& edges, TJxFACE const& skin, KyGePoint3d const& p1,
                                               KyGePoint3d const& p2)
{
  Strip const strip(skin);
  Chord const target{strip.Of(p1), strip.Of(p2)};
  std::vector<Crossing> const chain = Chained(edges, strip, target);
  Rail rail;
  KyGePoint2d reached = target.from;
  for (Crossing const& piece : chain) {
    // One point serves as the end of this piece and the start of the next, so the rail stays
    // closed. The last piece takes the target's end itself, which absorbs what kSameAngle let
    // through.
    KyGePoint2d const next = &piece == &chain.back() ? target.to : target.At(target.ShareOf(piece.chord.to));
    rail.push_back(strip.Carry(piece.edge, piece.chord, {std::exchange(reached, next), next}));
  }
  return Whole(rail);
}

Rail PKxIntCornerUtil::build_warped_rail(Rail const& edges, TJxFACE const& skin, KyGePoint3d const& p1,
                                         KyGePoint3d const& p2)
{
  Strip const strip(skin);
  Chord const target{strip.Of(p1), strip.Of(p2)};
  std::vector<Crossing> const chain = Chained(edges, strip, target);
  Rail rail;
  for (Crossing const& piece : chain)
    rail.push_back(strip.Carry(piece.edge, {chain.front().chord.from, chain.back().chord.to}, target));
  return Whole(rail);
}

Rail PKxIntCornerUtil::build_rail_through_position(TJxEDGE const& edge, TJxFACE const& skin,
                                                   KyGePoint3d const& point)
{
  Strip const strip(skin);
  auto const curve = tjx::make_curve3d(edge);
  Trace const trace = [&](double along) { return strip.Of(curve->evalShare(along)); };
  KyGePoint2d const target = strip.Of(point);
  // The edge's x is read at the angle of the point, and the difference moves every point alike, so
  // the shape is kept. The edge must run across the bend without turning back in angle.
  double const slide = target.x - PointAtShare(trace, Chord{trace(0), trace(1)}.ShareOf(target)).x;
  return Whole({strip.Draw([&](double along) { return trace(along) + KyGeVector2d(slide, 0); })});
}

// ---- Intersections

Rail PKxIntCornerUtil::Intersect(TJxFACE const& first, TJxFACE const& second)
{
  TJxBODY wire;
  (void)tjx::intersect_Face_Face(first, second, wire);
  return tjx::get_all_edges(wire);
}

void PKxIntCornerUtil::build_Intersection_Geometry_CornerRelief(std::array<TJxFACE, 5> const& path)
{
  auto const& [firstPlate, firstBend, base, secondBend, secondPlate] = path;
  // The extended faces must exist before Record looks them up by the sheet's faces. The base isn't
  // extended, as no pair below uses it. The records are added to those of earlier calls.
  ExtendedFace(firstPlate, firstBend);
  ExtendedFace(secondPlate, secondBend);
  ExtendedFace(firstBend, base);
  ExtendedFace(secondBend, base);
  Record(firstBend, secondBend, m_intersections);
  Record(firstBend, secondPlate, m_intersections);
  Record(secondBend, firstPlate, m_intersections);
}

TJxFACE PKxIntCornerUtil::ExtendedFace(TJxFACE const& face, TJxFACE const& neighbour)
{
  TJxEDGE const junction = tjx::adjacent(face, neighbour);
  TJxBODY sheet;
  if (tjx::is_PlanarFace(face)) {
    sheet = build_extended_planar_surface(face, junction);
  } else {
    KyGePoint2d const start = Strip(face).Of(tjx::edge_mid_position(junction));
    // The far side is the junction's angle mirrored in the middle of the bend, so the sheet covers
    // the bend's own angle and grows only along the axis. With the junction at 0.2 and the middle
    // at 0.9 it ends at 1.6.
    KyGePoint2d const end(start.x, 2 * tjx::param_middle(face).y - start.y);
    sheet = build_extended_cylinder_surface(face, tjx::edge_mid_position(junction),
                                            tjx::eval_surface(tjx::get_geometry(face), end));
  }
  // A sheet that couldn't be built is stored as an empty face, replacing an earlier one.
  return m_extendedFaces[face] = sheet ? tjx::get_all_faces(sheet).front() : TJxFACE();
}

void PKxIntCornerUtil::Record(TJxFACE const& first, TJxFACE const& second, Records& records)
{
  for (TJxEDGE const& edge : Intersect(m_extendedFaces[first], m_extendedFaces[second]))
    records.push_back({edge, first, second});
}

std::vector<PKxIntersectEdge> PKxIntCornerUtil::GetIntersections(TJxFACE const& face) const
{
  return RecordsOf(face, m_intersections);
}

Rail PKxIntCornerUtil::GetIntersectionGeometry(TJxFACE const& face) const
{
  return EdgesOf(GetIntersections(face));
}

Rail PKxIntCornerUtil::BuildLinearWarpedEdge(TJxFACE const& face, KyGePoint3d const& p1,
                                             KyGePoint3d const& p2) const
{
  return build_warped_rail(GetIntersectionGeometry(face), face, p1, p2);
}

std::optional<KyGePoint3d> PKxIntCornerUtil::get_pos_on_junction(Rail const& edges, KyGeLine3d const& line)
{
  for (TJxEDGE const& edge : edges) {
    for (KyGePoint3d const& end : {tjx::edge_start_position(edge), tjx::edge_end_position(edge)}) {
      if (line.isOn(end, kResolution))
        return end;
    }
  }
  return {};
}

// ---- Chains

void PKxIntCornerUtil::build_Intersection_Geometry(Chains const& first, Chains const& second)
{
  // Unlike the relief records, these are replaced on each call.
  m_frontIntersections = Cross(first.front, second.front);
  m_backIntersections = Cross(first.back, second.back);
}

PKxIntCornerUtil::Records PKxIntCornerUtil::Cross(std::vector<TJxFACE> const& first,
                                                  std::vector<TJxFACE> const& second)
{
  // Each face is extended from the junction with a neighbour, so a chain of one can't be used.
  if (first.size() < 2 || second.size() < 2)
    return {};
  for (std::vector<TJxFACE> const* chain : {&first, &second}) {
    for (std::size_t i = 0; i < chain->size(); ++i)
      ExtendedFace((*chain)[i], (*chain)[i + 1 < chain->size() ? i + 1 : i - 1]);
  }
  Records records;
  for (TJxFACE const& one : first) {
    for (TJxFACE const& other : second)
      Record(one, other, records);
  }
  return records;
}

Rail PKxIntCornerUtil::GetIntersectionGeometryFront(TJxFACE const& face) const
{
  return EdgesOf(RecordsOf(face, m_frontIntersections));
}

Rail PKxIntCornerUtil::GetIntersectionGeometryBack(TJxFACE const& face) const
{
  return EdgesOf(RecordsOf(face, m_backIntersections));
}

Rail PKxIntCornerUtil::GetOrderedIntersectionGeoms(TJxFACE const& face, KyGeLine3d const& from) const
{
  Rail open = GetIntersectionGeometryFront(face);
  // The back skin is only asked when the front has no record of this face.
  if (open.empty())
    open = GetIntersectionGeometryBack(face);
  if (open.size() == 1)
    return open;

  Rail chain;
  // Walks from edge to edge, starting at an end that lies on the line. With no such end the chain
  // stays empty.
  for (std::optional<KyGePoint3d> reached = get_pos_on_junction(open, from); reached;) {
    auto const startsThere = [&](TJxEDGE const& edge) {
      return tjx::edge_start_position(edge).isEqualTo(*reached, kResolution);
    };
    auto const next = std::ranges::find_if(open, [&](TJxEDGE const& edge) {
      return startsThere(edge) || tjx::edge_end_position(edge).isEqualTo(*reached, kResolution);
    });
    if (next == open.end())
      break;
    // The walk goes on from the edge's other end. The edge is then taken out of `open`, so it
    // can't be walked back and a closed loop comes to an end. Edges beyond a gap are left out.
    reached = startsThere(*next) ? tjx::edge_end_position(*next) : tjx::edge_start_position(*next);
    chain.push_back(*next);
    open.erase(next);
  }
  return chain;
}

Rail PKxIntCornerUtil::BuildCornerLinearWarpedEdge(TJxFACE const& face, KyGeLine3d const& from,
                                                   KyGePoint3d const& p1, KyGePoint3d const& p2) const
{
  // A chain that stopped short doesn't cover the bend, so the warped rail comes out empty.
  return build_warped_rail(GetOrderedIntersectionGeoms(face, from), face, p1, p2);
}

// ---- Walls

TJxBODY PKxIntCornerUtil::BuildDetailGeometry(TJxEDGE const& edge, TJxFACE const& host,
                                              KyGeVector3d const& outward) const
{
  TJxCOEDGE const coedge = tjx::get_coedge(edge);
  TJxBODY wall;
  if (!tjx::construct_detail_face(coedge, host, m_thickness, wall).IsOk())
    return {};
  // The wall is taken to look to the left of the coedge. With the skin's normal along z and the
  // edge along x, left is y; an `outward` along -y then turns the wall over.
  KyGeVector3d const left =
      tjx::face_normal(host, tjx::edge_mid_position(edge)).crossProduct(tjx::coedge_mid_direction(coedge));
  if (left.dotProduct(outward) < 0)
    tjx::reverse_body(wall);
  return wall;
}

TJxBODY PKxIntCornerUtil::BuildDetailBody(Rail const& rail, TJxFACE const& host,
                                          KyGeVector3d const& outward) const
{
  TJxBODY whole;
  for (TJxEDGE const& edge : rail) {
    TJxBODY const wall = BuildDetailGeometry(edge, host, outward);
    // The first wall becomes the body and later ones are united into it. One failure gives up the
    // whole, and an empty rail gives an empty body.
    if (!wall || (whole && !tjx::unite(wall, whole).IsOk()))
      return {};
    whole = whole ? whole : wall;
  }
  return whole;
}
