/*
 * Builds the corner where two bends leave one base plate and cuts its relief. LinkPlates ties both
 * flanges through their bends to the shared base, then Compute runs its steps in a fixed order.
 * The layout step settles what the later ones read: the flat lengths, the kind to build and, for a
 * round or square relief, an outline in the plane of the base. Pieces of that outline are then
 * wrapped onto the bends and folded onto the flanges. An outline that does not fit is dropped, and
 * the bends are trimmed instead.
 */
#include "Plekt/Util/Seam/PKxReliefCornerComputer.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Util/Corner/PKxCornerUtil.h"
#include "Plekt/Util/Sheet/PKxResolution.h"
#include "Plekt/Util/Sheet/PKxSheetPieces.h"
#include "Plekt/diagnoses/PKxSeamCodes.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/building/TJxDetailFace.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

using Type = PKxReliefType;

bool HasOutline(Type::Value type)
{
  return PKxCornerUtil::IsRoundRelief(type) || PKxCornerUtil::IsSquareRelief(type);
}

}  // namespace

// The path must hold at least three faces, the third being the base's. The order of m_flats
// matters later: GapPoint and EndBendTorn take the first as the dominant plate's. The flat lengths
// stay 0 until PrepareReliefLayout.
bool PKxReliefCornerComputer::LinkPlates(std::vector<TJxFACE> const& path)
{
  m_base = LinkOverBend(m_dominant, path[2]);
  if (!m_base || !LinkOverBend(m_submissive, path[2], m_base))
    return false;
  m_flats = {FlatBend{Neighbour(m_dominant, 1)}, FlatBend{Neighbour(m_submissive, 1)}};
  FindNeighbour(m_dominant);
  FindNeighbour(m_submissive);
  return true;
}

BLxResult PKxReliefCornerComputer::Compute()
{
  // FillBaseCorner may replace m_relief, so it must precede the layout. The layout sets m_kind,
  // m_outline and the lengths, which the bends, the parting and the walls all read.
  return InTurn({
      [&] { return FillBaseCorner(); },
      [&] { return CloseFarJunctionGaps(); },
      [&] { return ExtendFaces(); },
      [&] { return BuildNeighbourDetails(); },
      [&] { return ApplyBendTransition(); },
      [&] { return PrepareReliefLayout(); },
      [&] { return BuildBendRelief(m_flats[1]); },
      [&] { return BuildBendRelief(m_flats[0]); },
      [&] { return PartTornBends(); },
      [&] { return FillAndDrainCorner(); },
      [&] { return BuildBaseAndFlangeRelief(); },
  });
}

// A base that has no corner gets no relief.
BLxResult PKxReliefCornerComputer::FillBaseCorner()
{
  BLxResult const result = SquareCorner(*m_base);
  if (!m_base->junctions[0]->cornerPoint.isEqualTo(m_base->junctions[1]->cornerPoint, kResolution))
    m_relief = {Type::kCornerTrimToBend};
  return result;
}

// ---- The layout in the flat

KyGeLine3d PKxReliefCornerComputer::FlatBend::LineAt(double share) const
{
  PKxJunction const& start = *bend->junctions[1];
  // `across` points into the base, so a growing share moves away from it: with a length of 8,
  // share 0.5 lies 4 out and share 1 is the end line.
  return {start.cornerPoint - start.across * (share * length), start.direction};
}

// The inverse of LineAt. With a length of 8, a point 2 out on the strip has share 0.25 and one 2
// inside the base has -0.25; beyond the end line it exceeds 1. The length must not be 0.
double PKxReliefCornerComputer::FlatBend::ShareOf(KyGePoint3d const& point) const
{
  return (bend->junctions[1]->cornerPoint - point).dotProduct(bend->junctions[1]->across) / length;
}

KyGePoint3d PKxReliefCornerComputer::FlatBend::FlangePoint() const
{
  return LineAt(1).closestPointTo(bend->junctions[0]->cornerPoint);
}

KyGeMatrix3d PKxReliefCornerComputer::FlatBend::OntoFlange() const
{
  auto const [flange, base] = bend->junctions;
  // In the flat, `across` points from the end line back over the bend, so its counterpart on the
  // flange is the reverse of the way that leads off the bend.
  return KyGeMatrix3d::alignCoordSys(FlangePoint(), base->direction, base->across, base->normal,
                                     flange->cornerPoint, flange->direction, -flange->AwayFrom(*bend),
                                     flange->normal);
}

BLxResult PKxReliefCornerComputer::ComputeFlatBendLines(FlatBend& flat) const
{
  if (!m_settings.ruleData)
    return Failure(PKxCode::kSeamWithoutRules);
  TJxFACE const face = flat.bend->GetFrontFace();
  // The rules take the inner radius, so an outer front skin gives up the thickness: radius 5 at
  // thickness 2 becomes 3.
  double const innerRadius =
      tjx::get_cylinder_radius(face) - (tjx::IsInnerCylinder(face) ? 0 : m_settings.thickness);
  double const angle = tjx::get_cylinder_angle(face, flat.bend->junctions[0]->vertexPoint,
                                               flat.bend->junctions[1]->vertexPoint);
  return PKxCornerUtil::GetBendFlatLength(m_settings.ruleData, face, innerRadius, angle, flat.length);
}

BLxResult PKxReliefCornerComputer::PrepareReliefLayout()
{
  Type::Value const type = m_relief.type;
  if (type == Type::kCornerStraight || type == Type::kCornerLinearWeld || type == Type::kCornerArcWeld)
    m_kind = Type::kCornerStraight;
  if (type != Type::kCornerTear && !HasOutline(type))
    return {};

  for (FlatBend& flat : m_flats) {
    if (BLxResult laidOut = ComputeFlatBendLines(flat); !laidOut.IsOk())
      return laidOut;
  }
  // PlaceReliefCentre must come first, as it creates the outline that Fits reads. On failure
  // m_kind keeps its trimmed default and the outline goes, because later steps take its presence
  // as the order to cut along it.
  if (type == Type::kCornerTear || (PlaceReliefCentre() && Fits()))
    m_kind = type;
  else
    m_outline.reset();
  return {};
}

// A plain round or square relief moves until it covers the corner point and the beginnings of both flanges'
// walls.
bool PKxReliefCornerComputer::PlaceReliefCentre()
{
  auto const& [first, second] = m_flats;
  KyGePoint3d const corner = m_base->junctions[0]->cornerPoint;
  bool const isRound = PKxCornerUtil::IsRoundRelief(m_relief.type);
  KyGePoint3d centre;
  if (!PKxCornerUtil::IsLineIntersectionNearPoints(
          isRound ? m_relief.type : Type::kCornerSquareAtVertex, m_relief.size, centre, corner,
          second.FlangePoint(), first.FlangePoint(), second.LineAt(0.5), first.LineAt(0.5)))
    return false;
  PKxReliefOutline& outline = m_outline.emplace(
      isRound, m_relief.size, centre, m_base->junctions[0]->direction, m_base->junctions[1]->direction);

  auto const coversAll = [&] {
    return outline.Covers(corner) && outline.Covers(first.FlangePoint()) &&
           outline.Covers(second.FlangePoint());
  };
  if (m_relief.type != Type::kCornerSquare || coversAll())
    return true;
  outline.centre = first.FlangePoint().midPointTo(second.FlangePoint());
  // A corner at the centre counts as covered, so `way` has a length here. The centre slides
  // towards the corner until the outline just touches it: from 7 away with a reach of 5, it moves
  // 2 closer. That may uncover a flange point, hence the last check.
  if (!outline.Covers(corner)) {
    KyGeVector3d const way = (outline.centre - corner).normal();
    outline.centre = corner + way * outline.Reach(way);
  }
  return coversAll();
}

bool PKxReliefCornerComputer::Fits() const
{
  auto const& [first, second] = m_flats;
  auto const reachesFlange = [&](FlatBend const& flat) {
    return !m_outline
                ->Clip({flat.LineAt(1)},
                       [&](KyGePoint3d const& point) { return flat.ShareOf(point) > 1 - tjx::get_resabs(); })
                .empty();
  };
  return PKxCornerUtil::MakeEdgesFromCurvePoints(m_relief.type, m_relief.size, m_outline->centre,
                                                 m_base->junctions[0]->cornerPoint, second.FlangePoint(),
                                                 first.FlangePoint(), second.LineAt(1), first.LineAt(1)) &&
         (m_relief.type != Type::kCornerSquareAtVertex || std::ranges::all_of(m_flats, reachesFlange));
}

// ---- The bends

BLxResult PKxReliefCornerComputer::BuildBendRelief(FlatBend const& flat)
{
  Node& bend = *flat.bend;
  TJxFACE const facing = Other(flat).bend->GetFrontFace();
  // A torn end returns before the marking below, so its edges get no relief attribute here.
  if (m_kind == Type::kCornerTear)
    return EndBendTorn(flat, facing);

  BLxResult const result =
      m_outline
          ? EndBendOnOutline(flat, facing)
          : EndBendStraight(
                bend, m_kind == Type::kCornerStraight ? CornerPointsOf(bend) : AlignedCornerPointsOf(bend),
                facing);
  MarkAsRelief(bend.extension, bend.GetFrontFace());
  return result;
}

void PKxReliefCornerComputer::MarkAsRelief(TJxBODY const& wall, TJxFACE const& host) const
{
  // Three-bend reliefs are the exception: they are marked with the kind that was built.
  Type::Value const type = PKxCornerUtil::IsThreeBendRelief(m_relief.type) ? m_kind : m_relief.type;
  for (TJxEDGE const& edge : EdgesOnSkins(wall, host)) {
    tjx::set_corner_attrib(edge, type, m_relief.size, 0);
    if (m_outline)
      tjx::set_attrib(edge, tjx::get_ATTRIB_TJX_FoldedRelief_TYPE());
  }
}

BLxResult PKxReliefCornerComputer::EndBendOnOutline(FlatBend const& flat, TJxFACE const& facing) const
{
  Node& bend = *flat.bend;
  auto const [flange, base] = bend.junctions;
  PKxReliefOutline::Pieces const pieces =
      m_outline->Clip({flat.LineAt(0), flat.LineAt(1)}, [&](KyGePoint3d const& point) {
        // The base's direction runs towards the corner, so the pieces whose inward normal points
        // that way are those that separate the relief from the rest of the bend.
        return flat.ShareOf(point) > 0 && flat.ShareOf(point) < 1 &&
               m_outline->Inward(point).dotProduct(base->direction) > tjx::get_resabs();
      });

  TJxFACE const skin = bend.GetExtendedFace(true);
  TJxsurface const cylinder = tjx::get_geometry(skin);
  KyGePoint2d const middle = tjx::param_middle(skin);
  double const startAngle = tjx::param_surface(cylinder, base->cornerPoint, &middle).y;
  double const endAngle = tjx::param_surface(cylinder, flange->cornerPoint, &middle).y;
  // Keeps the place along the axis and turns the share of the flat length into the same share of
  // the bend angle: between angles 0 and 1.6, share 0.25 lands at 0.4.
  auto const wrapped = [&](KyGePoint3d const& point) {
    return KyGePoint2d(tjx::param_surface(cylinder, base->Line().closestPointTo(point)).x,
                       std::lerp(startAngle, endAngle, flat.ShareOf(point)));
  };

  Rail rail;
  std::vector<KyGePoint3d> ends;
  for (auto const& piece : pieces) {
    TJxBODY wire;
    if (!tjx::make_wire_on_surface([&](double share) { return wrapped(piece->evalShare(share)); }, cylinder,
                                   wire)
             .IsOk())
      return NotClosed();
    rail.push_back(tjx::get_all_edges(wire).front());
    ends.insert(ends.end(), {piece->evalShare(0), piece->evalShare(1)});
  }
  if (ends.empty())
    return NotClosed();
  auto const [start, end] =
      std::ranges::minmax(ends, {}, [&](KyGePoint3d const& point) { return flat.ShareOf(point); });
  // The pieces must cross the whole strip, from the start line to the end line. An outline that
  // stops in between would leave the end of the bend open.
  if (!flat.LineAt(0).isOn(start, kResolution) || !flat.LineAt(1).isOn(end, kResolution))
    return NotClosed();
  KyGePoint3d const farEnd = tjx::get_entity_extrema(bend.GetFrontFace(), -base->direction);
  // The bend's far end must lie farther from the centre than the outline reaches that way, or the
  // relief would take the bend's whole width.
  if (base->Advance(farEnd, m_outline->centre) <= m_outline->Reach(-base->direction))
    return Failure(PKxCode::kReliefSeversFlange);
  // Only the upper end is folded over; the lower one lies on the start line, which the flat and
  // the folded part share.
  return EndBend(bend, rail, skin, {flat.OntoFlange() * end, start}, facing);
}

// Where a torn bend leaves the base. Under an overlap only the second stands back, and by more than a narrow
// gap, or it would touch the first.
KyGePoint3d PKxReliefCornerComputer::GapPoint(FlatBend const& flat) const
{
  PKxJunction const &own = *flat.bend->junctions[1], &other = *Other(flat).bend->junctions[1];
  double const gap = m_settings.gap, thickness = m_settings.thickness;
  if (m_settings.cornerType == PKxCornerTypeEnum::kGap ||
      m_settings.cornerType == PKxCornerTypeEnum::kAutoMiter) {
    // Two points set back equally lie 2 * setBack * sin(half the angle) apart, which this makes
    // equal to the gap. For a gap of 1 at a right angle, each goes back 0.71.
    double const setBack = gap / 2 / std::sin(own.direction.angleTo(other.direction) / 2);
    return own.cornerPoint - own.direction * (setBack + m_tearSetBack);
  }
  if (&flat == &m_flats[0])
    return own.cornerPoint;

  double const angle = tjx::get_cylinder_angle(flat.bend->GetFrontFace(),
                                               flat.bend->junctions[0]->vertexPoint, own.vertexPoint);
  // The widening fades as the gap grows and is gone at half the thickness. With thickness 2,
  // length 6, angle 1.57 and gap 0.5 it is 2.09, of which half counts, so the set-back is about
  // 1.02.
  double const widening = std::max(flat.length / (3 * thickness), 4 * thickness * angle / flat.length);
  double const setBack = gap * (1 + widening * std::max(0.0, 1 - 2 * gap / thickness));
  return own.cornerPoint - own.direction * (setBack + m_tearSetBack);
}

// The inner skins are kept apart. But a bend's wall is square to its own skins, so its outer edge may still
// reach into the other side.
BLxResult PKxReliefCornerComputer::PartTornBends()
{
  if (m_kind != Type::kCornerTear || m_settings.birthday < kFirstWithTestBodies)
    return {};
  Node const &first = *m_flats[0].bend, &second = *m_flats[1].bend;
  // Ends when the details are clear or the extra set-back has reached the thickness, so after
  // about ten turns at the latest. Both bends are rebuilt each time because GapPoint can move
  // either of them.
  while (m_tearSetBack < m_settings.thickness &&
         (DetailsInterfere(second, {&first, &m_dominant}) || DetailsInterfere(first, {&m_submissive}))) {
    m_tearSetBack += m_settings.thickness / 10;
    BLxResult const rebuilt =
        InTurn({[&] { return BuildBendRelief(m_flats[1]); }, [&] { return BuildBendRelief(m_flats[0]); }});
    if (!rebuilt.IsOk())
      return rebuilt;
  }
  return {};
}

// Along the curve in which the inner skins would meet. Bends that turn to opposite sides have none, and end
// straight.
BLxResult PKxReliefCornerComputer::EndBendTorn(FlatBend const& flat, TJxFACE const& facing) const
{
  Node& bend = *flat.bend;
  // The inner skin may be the front or the back one. All five faces must come from that same side,
  // in order across the corner.
  bool const front = tjx::IsInnerCylinder(bend.GetFrontFace());
  PKxIntCornerUtil toolkit(m_settings.thickness, m_extensionLength);
  toolkit.build_Intersection_Geometry_CornerRelief(
      {m_dominant.GetFace(front), m_flats[0].bend->GetFace(front), m_base->GetFace(front),
       m_flats[1].bend->GetFace(front), m_submissive.GetFace(front)});
  std::array const ends{bend.junctions[0]->cornerPoint, GapPoint(flat)};
  Rail const rail = toolkit.BuildLinearWarpedEdge(bend.GetFace(front), ends[0], ends[1]);
  return rail.empty() ? EndBendStraight(bend, ends, facing)
                      : EndBend(bend, rail, bend.GetFace(front), ends, facing);
}

// ---- The base and the flanges

BLxResult PKxReliefCornerComputer::BuildBaseAndFlangeRelief()
{
  TJxBODY const body = tjx::get_body(m_base->GetFrontFace());
  Bodies walls;
  AddBaseWalls(walls);
  for (FlatBend const& flat : m_flats)
    AddFlangeWalls(flat, walls);
  // A null wall would leave the cut open, so this is checked before Fill touches the body.
  if (std::ranges::count(walls, TJxBODY()) > 0)
    return NotClosed();
  // Made before Fill changes the body, and asked afterwards whether the cut has severed it.
  PKxSheetPieces const pieces(body);
  if (BLxResult filled = Fill(body, walls, {}); !filled.IsOk())
    return filled;

  // A wall may reach beyond the sheet, but none may be left within it.
  auto const isBuried = [&](TJxBODY const& wall) {
    // One point of the wall's first face stands for the whole wall. At thickness 2, a depth of 1
    // inside a plate's outline is buried, while 0 and 2 lie on the skins and pass.
    KyGePoint3d const point = tjx::average_point(tjx::get_all_faces(wall).front());
    return std::ranges::any_of(std::array{m_base, &m_dominant, &m_submissive}, [&](Node const* plate) {
      double const depth = (plate->junctions[1]->vertexPoint - point).dotProduct(plate->junctions[1]->normal);
      return depth > 0 && depth < m_settings.thickness &&
             tjx::point_in_face(point, plate->GetFrontFace()) == tjx::kPointInside;
    });
  };
  if (pieces.IsSevered() || std::ranges::any_of(walls, isBuried))
    return Failure(PKxCode::kReliefSeversFlange);
  return {};
}

void PKxReliefCornerComputer::AddBaseWalls(Bodies& walls) const
{
  auto const& [first, second] = m_flats;
  TJxFACE const face = m_base->GetFrontFace();
  // `direction` runs towards the corner and `across` into the base, so at an outward corner the
  // second bend runs against the first one's `across`.
  bool const isConvex = first.bend->junctions[1]->across.dotProduct(second.bend->junctions[1]->direction) < 0;
  auto const add = [&](KyGeCurve3d const& piece, KyGeVector3d const& outward) {
    Name(walls.emplace_back(m_toolkit.BuildDetailBody({tjx::make_edge(piece)}, face, outward)), face,
         m_base->GetBackFace());
  };

  KyGePoint3d const corner = m_base->junctions[0]->cornerPoint;
  if (m_kind == Type::kCornerTear && isConvex && !GapPoint(first).isEqualTo(corner))
    add(KyGeLineSeg3d(GapPoint(first), GapPoint(second)), corner - GapPoint(first));
  if (!m_outline)
    return;
  auto const isOnBase = [&](KyGePoint3d const& point) {
    auto const [least, most] = std::minmax({first.ShareOf(point), second.ShareOf(point)});
    // An outward corner lies inside both start lines, an inward one inside at least one of them.
    // Shares of -0.2 and 0.1 are therefore on the base only at an inward corner.
    return (isConvex ? most : least) < -tjx::get_resfit();
  };
  for (auto const& piece : m_outline->Clip({first.LineAt(0), second.LineAt(0)}, isOnBase)) {
    add(*piece, m_outline->Inward(piece->evalShare(0.5)));
    MarkAsRelief(walls.back(), face);
  }
}

void PKxReliefCornerComputer::AddFlangeWalls(FlatBend const& flat, Bodies& walls) const
{
  if (!m_outline)
    return;
  Node const& flange = *flat.bend->junctions[0]->nearPlate;
  KyGeMatrix3d const fold = flat.OntoFlange();
  // The flange's side wall is brought back into the flat, because all clipping happens there; only
  // the finished pieces and their normals are folded over.
  KyGeLine3d const wall(flat.FlangePoint(), fold.inverse() * flange.junctions[0]->cornerPoint);
  // The part of the end line's direction that is square to the wall. It points past the wall
  // towards the corner, so pieces on that side are off the flange and are dropped.
  KyGeVector3d const beyondWall = flat.LineAt(1).direction().orthoProject(wall.direction());
  auto const isOnFlange = [&](KyGePoint3d const& point) {
    return flat.ShareOf(point) > 1 + tjx::get_resfit() &&
           (point - wall.pointOnLine()).dotProduct(beyondWall) < -tjx::get_resabs();
  };

  TJxFACE const face = flange.GetFrontFace();
  for (auto const& piece : m_outline->Clip({flat.LineAt(1), wall}, isOnFlange)) {
    KyGeVector3d const outward = fold * m_outline->Inward(piece->evalShare(0.5));
    walls.push_back(m_toolkit.BuildDetailBody({tjx::make_edge(piece->transformBy(fold))}, face, outward));
    Name(walls.back(), face, Other(flat).bend->GetFrontFace());
    MarkAsRelief(walls.back(), face);
  }
}
