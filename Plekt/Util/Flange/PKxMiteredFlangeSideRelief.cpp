// Bend reliefs that shape the flange itself.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <algorithm>

#include "host/tjx/building/TJxWireBuilding.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxWalk.h"

using Kind = PKxFlangeEnd::ReliefKind;

BLxResult PKxMiteredFlange::BuildSideRelief(End& at) const
{
  switch (at.reliefKind) {
    case Kind::kTransition:
      if (TransitionRunsIntoWall(at)) {
        SquareSectionAtRelief(at);
      } else if (TransitionHasRoom(at)) {
        RestartFirstWorkEdge(at);
        at.workEdges.front().transition = Transition();
      }
      return {};
    case Kind::kStep:
    case Kind::kThroughBend:
      if (at.passMode == End::PassMode::kNeighbour)
        SquareSectionAtRelief(at);
      else
        NotchSectionAtRelief(at);
      return {};
    case Kind::kInFlange:
    case Kind::kInFlangeOpen:
      return BuildSideReliefBody(at);
    default:
      return {};
  }
}

// A transition reaches past the end of its plate, out to the mitre.
bool PKxMiteredFlange::TransitionRunsIntoWall(End const& at) const
{
  return at.neighbourCoedge && at.firstStraightWorkEdge &&
         at.LiesBeyond(at.workEdges[*at.firstStraightWorkEdge].start, at.reliefPoint) &&
         IsBarredBy(at.neighbourCoedge, at.miterPlane);
}

bool PKxMiteredFlange::IsBarredBy(TJxCOEDGE const& neighbour, KyGePlane const& miter) const
{
  TJxFACE const topOfPlate = tjx::get_face(tjx::get_partner_coedge(neighbour));
  return std::ranges::any_of(tjx::get_all_vertices(topOfPlate), [&](TJxVERTEX const& corner) {
    KyGeVector3d const way = tjx::get_position(corner) - miter.pointOnPlane();
    return way.dotProduct(miter.normal()) > tjx::get_resabs() &&
           way.dotProduct(inwardDirection) < -tjx::get_resabs();
  });
}

// Beside another flange a transition may reach neither into that one's bend nor over the mitre between the
// two.
bool PKxMiteredFlange::TransitionHasRoom(End const& at) const
{
  if (at.passMode == End::PassMode::kNeighbour && TransitionCrossesMiter(at))
    return false;
  if (!at.fallbackCoedge)
    return true;
  if (at.reliefEdge == tjx::get_edge(at.fallbackCoedge) && at.LiesBeyond(at.reliefPoint, at.innerPoint) &&
      at.fallbackEnd.signedDistanceTo(at.reliefPoint) < tjx::get_resabs())
    return false;
  KyGePoint3d const miter = OntoAlongEdge(at.workEdges.front().start, at.miterPlane);
  return !at.LiesBeyond(miter, at.innerPoint) || !at.LiesBeyond(at.reliefPoint, miter);
}

// The transition is straight in the blank. Folded away from the mitre it bulges, and may reach over it
// although both of its ends lie short of it. Where the bend ends now, it runs along the mitre at half the
// gap.
bool PKxMiteredFlange::TransitionCrossesMiter(End const& at) const
{
  PKxOutlineEdge const& mitred = at.workEdges.front();
  if (mitred.IsStraight())
    return false;
  KyGeVector3d const clear =
      OntoAlongEdge(mitred.end, at.cutPlane) - OntoAlongEdge(mitred.end, at.miterPlane);
  KyGePoint3d const start = at.reliefPoint.orthoProject(KyGePlane(mitred.start, baseNormal));
  std::vector<KyGePoint3d> crossings;
  return tjx::intersect_Edge_Edge(tjx::make_edge(start + clear, mitred.end + clear, settings.partition),
                                  tjx::make_edge(*mitred.curve, settings.partition), crossings)
             .IsOk() &&
         !crossings.empty();
}

// The wall is longer than the edge. The bend ends with the edge, and a notch parts it from the overhang:
//
//           wall     .--.             |
//                    |  |  overhang   |
//     . . . . . . . root'-------------'  <- comes back towards the base by the stand-off
//           bend     |
//     ===============o reliefPoint
BLxResult PKxMiteredFlange::BuildSideReliefBody(End& at) const
{
  if (at.passMode == End::PassMode::kPiece || !at.OverhangsReliefPoint())
    return {};

  PKxOutlineEdge const wall = at.workEdges[*at.firstStraightWorkEdge];
  KyGePoint3d const root = at.reliefPoint.orthoProject(KyGePlane(wall.start, inwardDirection));
  bool const standsOff = at.reliefKind == Kind::kInFlange && m_profileSide == ProfileSide::kInsideFace;
  double const standOff = standsOff ? WallStandOff() : 0.0;
  std::optional<PKxReliefNotch> const notch = DrawSideRelief(at, root, standOff);
  if (!notch)
    return {};

  KyGeVector3d const back = inwardDirection * standOff;
  std::optional<WDxGenTag> const bendTag = at.workEdges.front().tag;
  std::optional<WDxGenTag> underside;
  if (bendTag)
    underside.emplace().SetSMFNearEdge(bendTag->first, at.isStart ? 1 : 2);
  at.ReplaceWorkEdges(*at.firstStraightWorkEdge + 1, {{at.reliefPoint, root + back, bendTag},
                                                      {root + back, wall.start + back, underside},
                                                      {wall.start + back, wall.end, wall.tag}});
  at.sideReliefPoint = wall.start;
  at.extraBendPoint = at.reliefPoint;
  return BuildOutlineWire(notch->Outline(), settings, at.sideReliefBody);
}

// How far the overhang goes on below the start of the wall, down to the level of the model edge.
double PKxMiteredFlange::WallStandOff() const
{
  TJxCOEDGE const& wall = m_profileCoedges[*m_firstLinearCoedge];
  KyGePoint3d const foot = tjx::coedge_start_position(wall);
  KyGeVector3d const up = tjx::coedge_start_direction(wall);
  KyGeVector3d const side = SheetSideOf(up);
  KyGePoint3d const otherFoot = foot + side * settings.thickness;

  // Mostly one skin of the wall is in line with the same skin's edge.
  KyGePoint3d crossing;
  if (KyGeLine3d(start.edgePoint, edgeDirection).intersectWith(KyGeLine3d(foot, up), crossing))
    return crossing.distanceTo(foot);
  if (KyGeLine3d(Below(start.edgePoint), edgeDirection).intersectWith(KyGeLine3d(otherFoot, up), crossing))
    return crossing.distanceTo(otherFoot);

  if (KyGePlane(foot, side).distanceTo(start.edgePoint) - settings.thickness < tjx::get_resabs())
    return KyGePlane(start.edgePoint, up).distanceTo(foot);
  return m_basePlane.intersectWith(KyGeLine3d(foot, up), crossing) ? crossing.distanceTo(foot) : 0.0;
}

std::optional<PKxReliefNotch> PKxMiteredFlange::DrawSideRelief(End const& at, KyGePoint3d const& root,
                                                               double standOff) const
{
  bool const open = at.reliefKind == Kind::kInFlangeOpen;
  std::optional<PKxReliefNotch> notch = StartNotch(at, root, -inwardDirection, open);
  if (!notch ||
      (settings.bendReliefType == PKxReliefType::kRound && settings.reliefDepth < tjx::get_resabs()))
    return std::nullopt;

  if (open && settings.bendReliefType != PKxReliefType::kTear)
    notch->width += settings.minimumRemnant;
  double const depth = (notch->shoulder - root).dotProduct(notch->into) + notch->radius;
  notch->length = notch->shape == PKxReliefNotch::kQuarterRound ? 2 * depth : depth + standOff;
  return notch->length < tjx::get_resabs() ? std::nullopt : notch;
}
