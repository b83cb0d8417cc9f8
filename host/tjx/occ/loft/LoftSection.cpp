/*
 * Reads two wires into a matched pair of sections made of lines, arcs and zero-length corners, and
 * lets callers ask where along a piece a given bearing occurs. `Read` is the way in: it builds
 * both chains, finds a plane for each, and has `Face` set up the frame of directions. Only then
 * can `InsertCorners` run, because a corner is measured by `BearingAt`, which needs that frame.
 * Both sections share the hinge, the middle and the distance, which makes their bearings
 * comparable. `Reversed` and `Rounded` return changed copies and leave the section as it is.
 */
#include "host/tjx/occ/loft/LoftSection.h"

#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <algorithm>
#include <numbers>

#include "host/tjx/occ/entities/Guard.h"
#include "host/tjx/occ/queries/Root.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxLoftCodes.h"

namespace tjx::occ {
namespace {

constexpr double kTurn = 2 * std::numbers::pi;
// The least sine between two planes that still counts as an angle.
constexpr double kParallel = 1e-12;

SectionPiece PieceOf(TJxCOEDGE const& coedge)
{
  KyGe::OccCurve const curve = RunningCurve(ShapeOf(coedge));
  gp_Pnt start;
  gp_Vec tangent;
  curve.curve->D1(curve.first, start, tangent);
  // A line's parameter is its length, so this already fits a line. A circle's parameter is an
  // angle: a quarter of radius 2 spans 1.571, which becomes the turn, and times the radius gives
  // the length 3.142.
  SectionPiece piece{start.XYZ(), tangent.Normalized().XYZ(), {}, curve.last - curve.first, 0, {{coedge}}};
  if (auto const circle = Handle(Geom_Circle)::DownCast(curve.curve)) {
    // The turn counts about the circle's own axis for now, which may point either way;
    // `InsertCorners` refers it to the section's normal.
    piece.normal = circle->Axis().Direction().XYZ();
    piece.turn = piece.length;
    piece.length *= circle->Radius();
  } else {
    Require(curve.curve->IsKind(STANDARD_TYPE(Geom_Line)), code::kBadSection);
  }
  return piece;
}

gp_XYZ NormalOf(gp_Pln const& plane)
{
  return plane.Axis().Direction().XYZ();
}

double HeightOver(gp_Pln const& plane, gp_XYZ const& point)
{
  return (point - plane.Location().XYZ()).Dot(NormalOf(plane));
}

gp_XYZ CentreOf(std::vector<gp_Pnt> const& points)
{
  gp_XYZ sum;
  for (gp_Pnt const& point : points)
    sum += point.XYZ();
  return sum / static_cast<double>(points.size());
}

// A straight section lies in many planes, and all give the same loft. This one keeps clear of the other
// section: it is square to the shortest way there.
gp_Pln PlaneOfLine(SectionPiece const& line, std::vector<gp_Pnt> const& other,
                   std::optional<gp_Pln> const& otherPlane)
{
  gp_XYZ const way = otherPlane ? NormalOf(*otherPlane) : CentreOf(other) - line.start;
  // Without its part along the line, the way is square to the line, so the plane contains it: for
  // a line along x, (3, 4, 0) leaves (0, 4, 0). Nothing is left if the line runs straight along
  // the way.
  gp_XYZ const normal = way - line.tangent * way.Dot(line.tangent);
  Require(normal.Modulus() > get_resabs(), code::kSectionsInOnePlane);
  return {line.start, normal};
}

// The arc of this radius that touches both, and how much it takes of each. Its centre is where their
// parallels cross, found by Newton's method; between two lines the first guess is right.
struct Rounding {
  double before = 0, after = 0;  // lengths
  SectionPiece arc;

  // The arc begins as a copy of the corner and keeps its sources, so `Origin` still leads to the
  // vertex after rounding.
  Rounding(SectionPiece const& arriving, SectionPiece const& corner, SectionPiece const& leaving,
           double radius)
      : arc(corner)
  {
    constexpr int kMostSteps = 30;
    auto const turnBetween = [&](gp_XYZ const& from, gp_XYZ const& to) {
      return gp_Vec(from).AngleWithRef(to, corner.normal);
    };
    double const inwards = std::copysign(radius, corner.turn);
    // The angle is taken between the tangents because `corner.turn` is a turn of the bearing,
    // which differs between planes that are not parallel. Radius 2 in a right angle takes 2 · tan
    // 45° = 2 from each side. In a negative turn both factors are negative, so the lengths stay
    // positive.
    before = after = inwards * std::tan(turnBetween(arriving.TangentAt(1), leaving.tangent) / 2);
    for (int step = 0;; ++step) {
      Require(step < kMostSteps, code::kCornerTooTight);
      double const back = 1 - before / arriving.length, on = after / leaving.length;
      gp_XYZ const in = arriving.TangentAt(back), out = leaving.TangentAt(on);
      // The vector between the two centres, each found by going `inwards` from its own piece,
      // square to the tangent. It vanishes once one arc touches both.
      gp_XYZ const gap =
          leaving.PointAt(on) - arriving.PointAt(back) + corner.normal.Crossed(out - in) * inwards;
      arc.start = arriving.PointAt(back);
      arc.tangent = in;
      arc.turn = turnBetween(in, out);
      if (gap.Modulus() < get_resabs() / 1000)
        break;
      double const sine = std::sin(arc.turn);
      // The gap is split into its parts along the two tangents. When a touching point moves along
      // an arc, the centre moves more or less than it by the factor 1 - radius · curvature; on a
      // line that factor is 1.
      before -= corner.normal.DotCross(gap, out) / sine / (1 - inwards * arriving.turn / arriving.length);
      after -= corner.normal.DotCross(in, gap) / sine / (1 - inwards * leaving.turn / leaving.length);
    }
    arc.length = radius * std::abs(arc.turn);
    // Rejects a solution that lies beyond the corner or turns the other way. Whether a piece is
    // long enough for what both its ends lose is checked in `Rounded`.
    Require(before > 0 && after > 0 && arc.turn * corner.turn > 0, code::kCornerTooTight);
  }
};

}  // namespace

// --- A piece

gp_XYZ SectionPiece::PointAt(double share) const
{
  if (!IsArc())
    return start + tangent * (length * share);
  // Goes along the chord, whose direction is the tangent halfway. `length / turn` is the radius
  // with the sign of the turn, which the sine cancels. A quarter of radius 2 gives 4 · sin 45° =
  // 2.83 at 45°.
  return start + TangentAt(share / 2) * (2 * length / turn * std::sin(turn * share / 2));
}

gp_XYZ SectionPiece::TangentAt(double share) const
{
  // Relies on the tangent being square to the normal. At the end of a corner this need not be the
  // tangent of the next piece, as the corner's turn is that of the bearing.
  return tangent * std::cos(turn * share) + normal.Crossed(tangent) * std::sin(turn * share);
}

// Shares outside 0 to 1 extend the piece along its line or circle. Equal shares give a point.
SectionPiece SectionPiece::Part(double from, double to) const
{
  SectionPiece part{PointAt(from),        TangentAt(from),    normal,
                    length * (to - from), turn * (to - from), sources};
  // A stretch of a joined line keeps all its sources, since shares of the whole do not tell which
  // coedge they fall on.
  if (IsLine() && from != to)
    return part;
  Source const& whole = from == 1 ? sources.back() : sources.front();
  // A source that covers 0.5 to 1 gives 0.75 to 1 for the part from 0.5 to 1. `std::lerp` is exact
  // at both ends, which the comparisons with 0 and 1 in `Origin` depend on.
  part.sources = {{whole.coedge, std::lerp(whole.from, whole.to, from), std::lerp(whole.from, whole.to, to)}};
  return part;
}

KyGe::OccCurve SectionPiece::Curve() const
{
  if (IsLine())
    return Segment(start, PointAt(1));
  // The axis is flipped for a negative turn so that the parameter always grows from 0, and
  // `outward` points from the centre to the start, where the parameter is 0.
  gp_XYZ const axis = normal * std::copysign(1, turn), outward = tangent.Crossed(axis);
  return {new Geom_Circle(gp_Ax2(start - outward * Radius(), axis, outward), Radius()), 0, std::abs(turn)};
}

TJxENTITY SectionPiece::Origin() const
{
  Source const& source = sources.front();
  // Only a source shrunk to one end of its coedge stands for a vertex.
  if (source.from != source.to || (source.from != 0 && source.from != 1))
    return get_edge(source.coedge);
  Place const at = PlaceOf(source.coedge);
  Topology::Coedge const& coedge = at.topology->coedges[at.index];
  return coedge.start == coedge.end ? TJxENTITY(get_edge(source.coedge))
                                    : at.body->At<TJxVERTEX>(source.from == 0 ? coedge.start : coedge.end);
}

// --- Reading

LoftSection::LoftSection(TJxWIRE const& wire)
{
  Place const at = PlaceOf(wire);
  Require(at && !at.topology->wires[at.index].branched && !is_wire_self_intersecting(wire),
          code::kBadSection);
  m_closed = at.topology->wires[at.index].closed;
  for (TJxCOEDGE const& coedge : at.body->At<TJxCOEDGE>(at.topology->wires[at.index].coedges))
    m_pieces.push_back(PieceOf(coedge));
  JoinLinesInLine();
}

std::array<LoftSection, 2> LoftSection::Read(TJxWIRE const& first, TJxWIRE const& second)
{
  std::array sections{LoftSection(first), LoftSection(second)};
  Require(sections[0].m_closed == sections[1].m_closed, code::kOpenAndClosed);
  std::array const polygons{sections[0].Polygon(), sections[1].Polygon()};
  std::array const drawnOn{PlaneOf(polygons[0]), PlaneOf(polygons[1])};
  auto const planeOf = [&](int side) {
    // Only a single piece may lack a plane of its own. Lines in line have been joined by now, so a
    // longer chain without one is not plane.
    Require(drawnOn[side] || sections[side].m_pieces.size() == 1, code::kBadSection);
    return drawnOn[side]
               ? *drawnOn[side]
               : PlaneOfLine(sections[side].m_pieces.front(), polygons[1 - side], drawnOn[1 - side]);
  };
  std::array const planes{planeOf(0), planeOf(1)};

  gp_XYZ hinge = NormalOf(planes[0]).Crossed(NormalOf(planes[1]));
  // Parallel planes share no line, and any direction within them serves, as long as both sections
  // use the same.
  hinge = hinge.Modulus() > kParallel ? hinge.Normalized() : planes[0].XAxis().Direction().XYZ();
  gp_XYZ const from = CentreOf(polygons[0]), to = CentreOf(polygons[1]);
  for (int const side : {0, 1}) {
    LoftSection& section = sections[side];
    section.m_middle = (from + to) / 2;
    section.m_distance = planes[1].Distance(from);
    section.Face(planes[side], planes[1 - side], hinge);
  }
  // Must come before `m_rise` and `InsertCorners`, which both depend on the normal. Reversing
  // `m_away` along with it keeps the frame right-handed; the hinge stays, as it is shared.
  if (sections[0].m_normal.Dot(to - from) * sections[1].m_normal.Dot(to - from) < 0) {
    sections[1].m_away.Reverse();  // parallel planes have no side that is away from the hinge
    sections[1].m_normal.Reverse();
  }
  for (LoftSection& section : sections) {
    section.m_rise = std::copysign(1, section.m_normal.Dot(to - from));
    section.InsertCorners();
  }
  return sections;
}

std::vector<gp_Pnt> LoftSection::Polygon() const
{
  constexpr int kStepsOfArc = 64;
  std::vector<gp_Pnt> polygon{m_pieces.front().start};
  for (SectionPiece const& piece : m_pieces)
    for (int steps = piece.IsArc() ? kStepsOfArc : 1, step = 1; step <= steps; ++step)
      polygon.emplace_back(piece.PointAt(static_cast<double>(step) / steps));
  return polygon;
}

void LoftSection::Face(gp_Pln const& own, gp_Pln const& other, gp_XYZ const& hinge)
{
  std::vector<gp_Pnt> const polygon = Polygon();
  auto const heightOf = [&](gp_Pnt const& point) { return HeightOver(other, point.XYZ()); };
  auto const [low, high] = std::ranges::minmax(polygon, {}, heightOf);
  // Heights within `kGap` on both sides mean that the section lies in the other plane. The next
  // check wants all of it on one side: heights from -3 to 5 fail.
  Require(heightOf(low) < -kGap || heightOf(high) > kGap, code::kSectionsInOnePlane);
  Require(heightOf(low) > kGap || heightOf(high) < -kGap, code::kSectionMeetsOtherPlane);

  // Flipped so that every height of this section over the other plane is positive, as `BearingAt`
  // needs.
  m_other = gp_Pln(other.Location(), NormalOf(other) * std::copysign(1, heightOf(low)));
  m_hinge = hinge;
  m_away = NormalOf(own).Crossed(hinge);
  if (m_away.Dot(NormalOf(m_other)) < 0)
    m_away.Reverse();
  m_normal = hinge.Crossed(m_away);
}

void LoftSection::JoinLinesInLine()
{
  // Runs backwards so that erasing a piece moves none that is still to be visited. In an open
  // chain the first piece has nothing before it; in a closed one it may join the last.
  for (std::size_t i = m_pieces.size(); i-- > (m_closed ? 0 : 1);) {
    SectionPiece& before = m_pieces[(i + m_pieces.size() - 1) % m_pieces.size()];
    SectionPiece const& line = m_pieces[i];
    if (!before.IsLine() || !line.IsLine() || (before.tangent - line.tangent).Modulus() > kSameBearing)
      continue;
    // Measured anew from end to end, so the joined line still ends exactly where the next piece
    // starts.
    gp_XYZ const way = line.PointAt(1) - before.start;
    before.tangent = way.Normalized();
    before.length = way.Modulus();
    std::ranges::copy(line.sources, std::back_inserter(before.sources));
    m_pieces.erase(m_pieces.begin() + static_cast<std::ptrdiff_t>(i));
  }
}

void LoftSection::InsertCorners()
{
  for (SectionPiece& piece : m_pieces) {
    // From here on all turns count about the section's normal, which bearings require: an arc
    // drawn about the opposite axis changes from 1.57 to -1.57.
    piece.turn *= piece.normal.Dot(m_normal) < 0 ? -1 : 1;
    piece.normal = m_normal;
  }
  std::vector<SectionPiece> const drawn = std::exchange(m_pieces, {});
  for (std::size_t i = 0; i < drawn.size(); ++i) {
    m_pieces.push_back(drawn[i]);
    if (i + 1 == drawn.size() && !m_closed)
      break;
    SectionPiece corner = drawn[i].Part(1, 1);
    // Takes the shorter way round: from 3.0 to -3.0 is 0.283, not -6. Close to half a turn the
    // sign would be arbitrary, so a chain that doubles back is refused.
    corner.turn = std::remainder(BearingAt(drawn[(i + 1) % drawn.size()], 0) - BearingAt(drawn[i], 1), kTurn);
    Require(std::abs(corner.turn) < kTurn / 2 - kSameBearing, code::kBadSection);
    if (std::abs(corner.turn) > kSameBearing)
      m_pieces.push_back(corner);
  }
}

// --- Bearings

// A tangent meets the hinge at s - d ts / td, with s along the hinge and d away from it. Both are taken times
// the sine between the planes, which makes d the height over the other plane, finite also where they are
// parallel. Bearing and direction lie in the same half turn.
double LoftSection::BearingAt(SectionPiece const& piece, double share) const
{
  gp_XYZ const point = piece.PointAt(share), tangent = piece.TangentAt(share);
  double const ts = tangent.Dot(m_hinge), td = tangent.Dot(m_away);
  double const s = (point - m_middle).Dot(m_hinge) * m_away.Dot(NormalOf(m_other));
  double const bearing = std::atan2(td * m_distance, HeightOver(m_other, point) * ts - s * td);
  double const direction =
      std::atan2(piece.tangent.Dot(m_away), piece.tangent.Dot(m_hinge)) + piece.turn * share;
  // `atan2` jumps at half a turn, while `direction` runs on steadily. With a direction of 3.5, a
  // bearing of -2.8 becomes 3.483.
  return direction + std::remainder(bearing - direction, kTurn);
}

double LoftSection::SweepOf(SectionPiece const& piece) const
{
  return piece.IsArc() ? BearingAt(piece, 1) - BearingAt(piece, 0) : piece.turn;
}

double LoftSection::ShareAfter(SectionPiece const& piece, double sweep) const
{
  // A corner's bearing runs evenly with the share. Not for lines, whose turn of 0 would be the
  // divisor.
  if (!piece.IsArc())
    return sweep / piece.turn;
  double const wanted = BearingAt(piece, 0) + sweep;
  // Dividing by the turn makes the function rise from 0 to 1 for arcs of either sense. The sweep
  // must have the sign of the turn and not exceed `SweepOf`.
  return RootBetween([&](double share) { return (BearingAt(piece, share) - wanted) / piece.turn; }, 0, 1);
}

// --- Changing

LoftSection LoftSection::Reversed() const
{
  LoftSection reversed = *this;
  for (SectionPiece& piece : reversed.m_pieces) {
    piece = {piece.PointAt(1), piece.TangentAt(1).Reversed(), m_normal, piece.length, -piece.turn,
             piece.sources};
    std::ranges::reverse(piece.sources);
    for (SectionPiece::Source& source : piece.sources)
      std::swap(source.from, source.to);
  }
  std::ranges::reverse(reversed.m_pieces);
  // A closed chain may have ended in a corner, which now comes first; it goes back to the end to
  // keep the promise of `Pieces`.
  if (reversed.m_pieces.front().IsCorner())
    std::ranges::rotate(reversed.m_pieces, reversed.m_pieces.begin() + 1);
  return reversed;
}

LoftSection LoftSection::Rounded(std::function<double(SectionPiece const&)> const& radiusOf) const
{
  std::size_t const count = m_pieces.size();
  std::vector<SectionPiece> pieces = m_pieces;
  std::vector<double> lostAtStart(count), lostAtEnd(count);
  // The first piece is never a corner. The last may be in a closed chain, and then the piece after
  // it is the first.
  for (std::size_t i = 1; i < count; ++i) {
    if (!m_pieces[i].IsCorner())
      continue;
    Rounding const rounding(m_pieces[i - 1], m_pieces[i], m_pieces[(i + 1) % count], radiusOf(m_pieces[i]));
    pieces[i] = rounding.arc;
    lostAtEnd[i - 1] = rounding.before;
    lostAtStart[(i + 1) % count] = rounding.after;
  }

  LoftSection rounded = *this;
  rounded.m_pieces.clear();
  for (std::size_t i = 0; i < count; ++i) {
    // Both corners beside a piece draw on the same length. A line of 10 that loses 2 and 3 keeps
    // 5, the part from 0.2 to 0.7. What is left below `kGap` is dropped, so neighbouring arcs then
    // follow each other directly.
    double const length = pieces[i].length, left = length - lostAtStart[i] - lostAtEnd[i];
    Require(left > -get_resabs(), code::kCornerTooTight);
    if (left > kGap)
      rounded.m_pieces.push_back(pieces[i].Part(lostAtStart[i] / length, 1 - lostAtEnd[i] / length));
  }
  return rounded;
}

}  // namespace tjx::occ
