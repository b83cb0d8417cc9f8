// Where a flange ends: square at its extent, in a mitre, or overlapping its neighbour.

#include "Plekt/Util/Flange/PKxMiteredFlange.h"

#include <algorithm>

#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/queries/TJxQueries.h"

namespace {

// An overlap is defined for a bend and one wall.
constexpr std::size_t kBendAndWall = 2;

// At an overlap one flange reaches over the other one's end. The seam type tells which: the one that starts
// at the corner, or the one that ends there.
bool ReachesOver(PKxFlangeEnd const& at)
{
  return (at.corner.seamType == PKxCornerTypeEnum::kFlangeOverlap) == at.isStart;
}

bool PlaneMeets(KyGePlane const& plane, std::initializer_list<KyGePoint3d> corners)
{
  auto const above = [&](KyGePoint3d const& p) { return plane.signedDistanceTo(p) > tjx::get_resabs(); };
  auto const below = [&](KyGePoint3d const& p) { return plane.signedDistanceTo(p) < -tjx::get_resabs(); };
  return !std::ranges::all_of(corners, above) && !std::ranges::all_of(corners, below);
}

}  // namespace

// The wall of a flange in its cross-section, as the corner at one end sees it.
struct PKxMiteredFlange::Wall {
  KyGePoint3d foot;  // on the skin that comes to the mitre plane first
  KyGePoint3d top;
  KyGeVector3d across;     // unit, from that skin to the other one
  KyGeVector3d sheetSide;  // unit, from the profile's skin to the other one
  KyGePlane overlapPlane;  // within the wall: up to here a neighbour covers its end
};

BLxResult PKxMiteredFlange::ComputePlanes()
{
  ComputeMiterPlanes();
  if (BLxResult checked = CheckDirections(); !checked.IsOk())
    return checked;
  return ComputeEndPlanes();
}

// Through the crossing of both edges, halfway between their directions; the normal runs with the edge.
std::optional<KyGePlane> PKxMiteredFlange::FindMiterPlane(End const& at, TJxCOEDGE const& neighbour) const
{
  if (!neighbour)
    return std::nullopt;
  KyGeLine3d const other = at.TangentOf(neighbour);
  std::optional<KyGePoint3d> const crossing = FindCrossing({at.edgePoint, edgeDirection}, other);
  return crossing ? std::optional(KyGePlane(*crossing, (other.direction() + edgeDirection).normal()))
                  : std::nullopt;
}

void PKxMiteredFlange::ComputeMiterPlanes()
{
  for (End* at : {&start, &end}) {
    at->cornerAxis = baseNormal;
    at->miterPlane = KyGePlane(at->extentPoint, -at->outward);

    TJxCOEDGE const& neighbour = at->neighbourCoedge ? at->neighbourCoedge : at->fallbackCoedge;
    std::optional<KyGePlane> const miter = FindMiterPlane(*at, neighbour);
    if (!miter)
      continue;
    at->miterPlane = KyGePlane(miter->pointOnPlane(), at->isStart ? miter->normal() : -miter->normal());
    if (at->neighbourCoedge && at->corner.seamType != PKxCornerTypeEnum::kNoMiter)
      at->cornerAxis = edgeDirection.crossProduct(at->TangentOf(neighbour).direction()).normal();
  }
}

BLxResult PKxMiteredFlange::CheckDirections() const
{
  bool const square = edgeDirection.isPerpendicularTo(baseNormal) &&
                      m_profileNormal.isPerpendicularTo(baseNormal) &&
                      m_profileNormal.isPerpendicularTo(inwardDirection);
  return square ? BLxResult() : BLxResult(BLxResultCode{tjx::code::kNothing});
}

BLxResult PKxMiteredFlange::ComputeEndPlanes()
{
  m_neighbourOnCornerPlane = false;
  for (End* at : {&start, &end}) {
    at->cutPlane = KyGePlane(at->extentPoint, edgeDirection);
    if (!at->neighbourCoedge)
      ComputeFreeEndPlane(*at);
    else if (BLxResult computed = ComputeSeamPlane(*at); !computed.IsOk())
      return computed;

    // A plane along the edge ends nothing.
    if (at->cutPlane.normal().isPerpendicularTo(edgeDirection))
      return BLxResultCode{tjx::code::kNothing};
  }
  return {};
}

// A flange that stands off its edge may follow the slant of the face's next edge out to its bend.
void PKxMiteredFlange::ComputeFreeEndPlane(End& at) const
{
  bool const convex =
      at.vertexKind == PKxQueryUtil::kConvexCorner || at.vertexKind == PKxQueryUtil::kRoundedCorner;
  KyGePoint3d crossing;
  if (m_profileSide == ProfileSide::kOutsideFace && m_bendExtendAligned && convex &&
      at.extentRelation == End::ExtentRelation::kAtEdgeEnd &&
      at.TangentOf(at.loopCoedge).intersectWith(m_baseLine, crossing))
    at.cutPlane = KyGePlane(crossing, edgeDirection);
}

BLxResult PKxMiteredFlange::ComputeSeamPlane(End& at)
{
  // Neighbours in one line have no corner: the flange ends square.
  if (!FindMiterPlane(at, at.neighbourCoedge))
    return {};

  CornerInfo& corner = at.corner;
  // Two walls that are folded right back over one face lie side by side: neither can cover the other's end.
  bool const sideBySide = tjx::get_face(at.neighbourCoedge) == baseFace &&
                          tjx::coedge_end_direction(m_profileCoedges.back()).isPerpendicularTo(baseNormal);
  if (at.HasOverlapSeam() && (m_profileCoedges.size() != kBendAndWall || sideBySide))
    corner.seamType = PKxCornerTypeEnum::kAutoMiter;
  if (at.HasOverlapSeam())
    return ComputeOverlapEnd(at);

  bool const concave = at.vertexKind == PKxQueryUtil::kConcaveCorner;
  if (corner.seamType == PKxCornerTypeEnum::kAutoMiter && (IsNewerThanVorbek() || !concave)) {
    KyGeVector3d const normal = at.miterPlane.normal();
    at.cutPlane = KyGePlane(at.miterPlane.pointOnPlane() + normal * (corner.gap / 2), normal);
  } else if (corner.seamType == PKxCornerTypeEnum::kNoMiter && !concave &&
             at.extentRelation == End::ExtentRelation::kAtEdgeEnd) {
    bool const sameFace = at.cornerRelation == End::CornerRelation::kSameFace;
    at.cutPlane =
        KyGePlane(sameFace ? OntoAlongEdge(profileStart, at.miterPlane) : at.edgePoint, edgeDirection);
    // These reliefs close a seam; where there is none, the bend just ends.
    if (corner.cornerReliefType == PKxReliefType::kCornerLinearWeld ||
        corner.cornerReliefType == PKxReliefType::kCornerTear ||
        corner.cornerReliefType == PKxReliefType::kCornerStraight)
      corner.cornerReliefType = PKxReliefType::kCornerTrimToBend;
  }
  return {};
}

BLxResult PKxMiteredFlange::ComputeOverlapEnd(End& at)
{
  // The neighbour has the same profile, so its wall is this one's, carried over to its edge.
  KyGeMatrix3d const toNeighbour = FrameAt(at.neighbourCoedge) * FrameAt(baseCoedge).inverse();
  KyGeVector3d const up = tjx::coedge_mid_direction(m_profileCoedges.back());
  KyGeVector3d const cornerNormal = edgeDirection.crossProduct(toNeighbour * edgeDirection).normal();

  if (!(toNeighbour * baseNormal).isEqualTo(baseNormal) && cornerNormal.isPerpendicularTo(up) &&
      cornerNormal.isPerpendicularTo(toNeighbour * up))
    return ComputeCoplanarOverlapEnd(at, toNeighbour);

  at.cutPlane = ReachesOver(at) ? ReachOverNeighbour(at, toNeighbour) : StopShortOfNeighbour(at, toNeighbour);
  return {};
}

// Both walls lie in one plane, like the boards of a frame: one runs through, the other one butts against it.
BLxResult PKxMiteredFlange::ComputeCoplanarOverlapEnd(End& at, KyGeMatrix3d const& toNeighbour)
{
  m_neighbourOnCornerPlane = true;

  bool wallsPointApart = at.cornerRelation == End::CornerRelation::kBesideBend;
  if (at.cornerRelation == End::CornerRelation::kNone) {
    KyGeVector3d const span =
        tjx::coedge_end_position(at.neighbourCoedge) - tjx::coedge_start_position(at.neighbourCoedge);
    TJxBODY own;
    TJxBODY other;
    BLxResult swept = SweepProfile(own);
    swept.KeepFirst(tjx::copy_body(m_profile, other, settings.partition));
    swept.KeepFirst(tjx::transform_body(other, KyGeMatrix3d().setToTranslation(span * -0.5) * toNeighbour));
    swept.KeepFirst(tjx::sweep_profile_vec(other, span));
    if (!swept.IsOk())
      return swept;
    wallsPointApart = !tjx::is_body_intersecting_body(own, other);
  }

  TJxCOEDGE const& wall = m_profileCoedges.back();
  KyGePoint3d const foot = tjx::coedge_start_position(wall);
  KyGePoint3d const top = tjx::coedge_end_position(wall);
  KyGeVector3d const gap = tjx::coedge_mid_direction(wall) * at.corner.gap;
  KyGePoint3d const limit =
      ReachesOver(at) ? (wallsPointApart ? top : foot) : (wallsPointApart ? foot - gap : top + gap);
  at.cutPlane = KyGePlane(toNeighbour * limit, toNeighbour * baseNormal);
  return {};
}

PKxMiteredFlange::Wall PKxMiteredFlange::GetWall(End const& at) const
{
  TJxCOEDGE const& coedge = m_profileCoedges.back();
  KyGeVector3d const side = SheetSideOf(tjx::coedge_mid_direction(coedge));
  KyGePoint3d const middle = tjx::coedge_mid_position(coedge);
  KyGeVector3d const through = side * settings.thickness;
  auto const toMiter = [&](KyGePoint3d const& p) { return p.distanceTo(OntoAlongEdge(p, at.miterPlane)); };
  bool const profileIsNear = toMiter(middle) - toMiter(middle + through) < tjx::get_resabs();

  KyGeVector3d const shift = profileIsNear ? KyGeVector3d() : through;
  Wall wall{tjx::coedge_start_position(coedge) + shift, tjx::coedge_end_position(coedge) + shift,
            profileIsNear ? side : -side, side};
  double const covered = std::clamp(at.corner.overlap, 0.0, 1.0) * settings.thickness;
  wall.overlapPlane = KyGePlane(wall.foot + wall.across * covered, side);
  return wall;
}

// This flange ends one gap before the inner skin of the neighbour's wall.
KyGePlane PKxMiteredFlange::StopShortOfNeighbour(End const& at, KyGeMatrix3d const& toNeighbour) const
{
  Wall const wall = GetWall(at);
  KyGeVector3d const along = toNeighbour * edgeDirection;
  KyGeVector3d const across = toNeighbour * wall.across;
  KyGeVector3d const through = across * settings.thickness;
  auto const endOf = [&](KyGePoint3d const& p) { return p.project(wall.overlapPlane, along); };

  // The neighbour's end is square, so it comes only as far as the shorter of its two skins.
  KyGePoint3d const foot = toNeighbour * wall.foot;
  KyGePoint3d const top = toNeighbour * wall.top;
  bool const outerIsShorter =
      foot.distanceTo(endOf(foot)) - (foot + through).distanceTo(endOf(foot + through)) > tjx::get_resabs();
  KyGePoint3d const endFoot = outerIsShorter ? endOf(foot + through) - through : endOf(foot);
  KyGePoint3d const endTop = outerIsShorter ? endOf(top + through) - through : endOf(top);

  KyGeVector3d normal = (endTop - endFoot).crossProduct(wall.sheetSide).normal();
  if (normal.dotProduct(at.outward) > 0)
    normal.negate();
  KyGePlane const square(endFoot + normal * at.corner.gap, normal);

  // Where a square end would come nearer to that skin than the gap, the end runs parallel to it.
  KyGeVector3d const clear = across * -at.corner.gap;
  if (!PlaneMeets(square, {foot + clear, top + clear, endTop + clear, endFoot + clear}))
    return square;

  // It is the profile's skin that ends in the plane, but the other one may come to the neighbour first.
  KyGePlane const parallel(foot + clear, across);
  KyGePoint3d const reached = OntoAlongEdge(tjx::coedge_start_position(m_profileCoedges.back()), parallel);
  KyGePoint3d const otherSkin = OntoAlongEdge(reached + wall.sheetSide * settings.thickness, parallel);
  return at.LiesBeyond(reached, otherSkin) ? KyGePlane(LevelWith(reached, otherSkin), across) : parallel;
}

// This flange goes on until it covers its share of the neighbour's thickness, and ends square there.
KyGePlane PKxMiteredFlange::ReachOverNeighbour(End const& at, KyGeMatrix3d const& toNeighbour) const
{
  Wall const wall = GetWall(at);
  KyGePlane limit = wall.overlapPlane;
  limit.transformBy(toNeighbour);

  KyGeVector3d const through = wall.across * settings.thickness;
  auto const reach = [&](KyGePoint3d const& p) { return p.distanceTo(OntoAlongEdge(p, limit)); };
  KyGeVector3d const shorterSkin = reach(wall.foot + through) < reach(wall.foot) ? through : KyGeVector3d();
  KyGePoint3d const endFoot = OntoAlongEdge(wall.foot + shorterSkin, limit);
  KyGePoint3d const endTop = OntoAlongEdge(wall.top + shorterSkin, limit);
  return KyGePlane(endFoot, (endTop - endFoot).crossProduct(wall.across).normal());
}
