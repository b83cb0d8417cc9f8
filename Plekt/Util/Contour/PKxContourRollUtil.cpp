/*
 * Builds the solid of a contour roll from a sketch path, along with the checks, the neutral point
 * and the previews that go with it. BuildContourRollWire makes a closed, tagged section from the
 * path, and ExtrudeAndBend then changes that same body into the roll. What the second step needs
 * to know travels in PKxRollMotion, where the sign of the angle counts as well as the direction. A
 * kSymmetric motion is first rolled forward over its whole angle and turned back by half at the
 * end. CreateContourRollForPreview runs both steps on a scratch body.
 */
#include "Plekt/Util/Contour/PKxContourRollUtil.h"

#include <algorithm>
#include <cmath>

#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Contour/PKxPathCheck.h"
#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/diagnoses/PKxContourCodes.h"
#include "Plekt/diagnoses/PKxSheetCodes.h"
#include "host/blx/BLxResultMessageParent.h"
#include "host/gy/sketches/GYxCurve2.h"
#include "host/gy/sketches/GYxLoop.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxSketchUtil3d.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/kyge/KyGe.h"
#include "host/tjx/building/TJxBuilding.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxAxisQueries.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/tjx/sheet/TJxRefoldBendPart.h"
#include "host/wd/WDiSketchTagTable.h"
#include "host/wd/WDxNameUtil.h"

namespace {

constexpr char kSource[] = "Util/PKxContourRollUtil";

using Side = PKxOffsetDirectionType;

// A path along the rim of a face has the sheet on that face's side, whichever way it runs.
KyGeVector3d NormalOf(PKxRollPath const& path, KyGeVector3d const& startDirection)
{
  // The first curve of the loop decides for the whole path, so the loop must have at least one
  // traversal.
  auto const curve = OzeCast<GYxCurve2>(path.loop->GetTraversals().front()->GetCurve().GetGeometry());
  TJxCOEDGE rim;
  // The order of these tests matters: FindProfileCoedge fills `rim`, which the last test reads.
  // Only a reference curve that starts the same way as the face's own coedge turns the normal
  // round; profiles of an earlier version keep theirs.
  bool const turned = path.version >= PKxContourRollUtil::kFollowsProjectedEdges && curve &&
                      (curve->GeomFlags() & GYxGeometry2::kReference) &&
                      PKxContourRollUtil::FindProfileCoedge(curve, path.profileNormal, rim) &&
                      tjx::coedge_start_direction(rim).isEqualTo(startDirection);
  return turned ? -path.profileNormal : path.profileNormal;
}

// A sheet on both sides of its path needs half its thickness on each.
BLxResult ValidatePath(TJxBODY const& wire, PKxRollPath const& path, KyGeVector3d const& side,
                       OzeRef<GYxPlanarSketch> const& sketch, OzeRef<GYxDirectedConstraint> const& profile)
{
  auto const validate = [&](double thickness, KyGeVector3d const& towards) {
    return PKxContourRollUtil::ValidateProfile(wire, false, thickness, towards, sketch, profile);
  };
  // For a sheet of thickness 2 on one side, arcs are measured against 2; for a symmetric one
  // against 1, once on each side. The second side is looked at only when the first has passed, so
  // the first fault is the one returned.
  if (path.offsetDirection != Side::kSymmetric)
    return validate(path.thickness, side);
  BLxResult const oneSide = validate(path.thickness / 2, path.profileNormal);
  return oneSide.IsOk() ? validate(path.thickness / 2, -path.profileNormal) : oneSide;
}

KyGeVector3d SweepAxis(PKxRollMotion const& motion)
{
  // kSymmetric sweeps forward like kAlong, because CentreIfSymmetric takes half of the turn back
  // later.
  return motion.direction == Side::kReversed ? -motion.ForwardAxis() : motion.ForwardAxis();
}

// A symmetric roll has its section in the middle.
BLxResult CentreIfSymmetric(TJxBODY const& body, PKxRollMotion const& motion)
{
  // The section stood at the start of the sweep. With an angle of 90 degrees the body reaches from
  // 0 to 90, and turning it by -45 leaves it between -45 and 45. A negative angle works the same
  // way, since its half is negated too.
  if (motion.direction != Side::kSymmetric)
    return {};
  return tjx::transform_body(
      body, KyGeMatrix3d::rotation(-motion.angle / 2, motion.ForwardAxis(), motion.axis.pointOnLine()));
}

void StampUnfoldStyle(TJxBODY const& body, OzeRef<PKxUnfoldStyleState> const& unfoldStyle)
{
  // Without a style the faces stay unmarked, which is how previews pass through here.
  if (!unfoldStyle)
    return;
  for (TJxFACE const& face : tjx::get_all_faces(body))
    PKxFlatPatternUtils::AddLocalUnfoldSettingsAttr(face, unfoldStyle);
}

BLxResult TurnIntoBend(TJxBODY const& body, PKxRollMotion const& motion, TJxTagManager* names,
                       OzeRef<PKxUnfoldStyleState> const& unfoldStyle)
{
  // The angle is handed over without its sign, so the sign goes into the axis: -30 degrees about
  // an axis becomes 30 degrees about its opposite. The faces are stamped only after this has
  // succeeded, when the body has become the bend.
  BLxResult const result = TJxBendBody(names, body, SweepAxis(motion) * std::copysign(1, motion.angle),
                                       motion.axis.pointOnLine(), std::abs(motion.angle))
                               .CreateToolBody();
  if (result.IsOk())
    StampUnfoldStyle(body, unfoldStyle);
  return result;
}

// The bends of the section are stamped while they are cylinders still.
BLxResult RollSlab(TJxBODY const& body, PKxRollMotion const& motion, TJxTagManager* names,
                   OzeRef<PKxUnfoldStyleState> const& unfoldStyle)
{
  // The arc length at the neutral radius, with the angle in radians: 1.5 at radius 10 gives a slab
  // 15 long. A negative angle makes the length negative, so the slab runs the other way, and
  // kReversed flips it once more.
  double const length = motion.angle * motion.radius;
  KyGeVector3d const way = motion.profileNormal * (motion.direction == Side::kReversed ? -length : length);
  if (BLxResult extruded = TJxExtrude(body, way, 0, names).compute(); !extruded.IsOk())
    return extruded;
  StampUnfoldStyle(body, unfoldStyle);
  TJxRefoldBendPart roll(body);
  // `way` must be the same vector that the slab was extruded along, as its length is what the
  // radius and angle are matched to.
  roll.set_bend_values(way, motion.radius, motion.neutralPoint, motion.rollVector, motion.angle);
  return roll.compute();
}

}  // namespace

KyGeVector3d PKxRollMotion::ForwardAxis() const
{
  // This cross product is the way the neutral point moves when it turns right-handed about the
  // axis. With the axis along z through the origin and the point at (2, 0, 0) it is (0, 2, 0), so
  // a profile normal along +y keeps the axis and one along -y reverses it. A neutral point on the
  // axis gives zero, and the axis stays as it is.
  KyGeVector3d const setsOut = axis.direction().crossProduct(neutralPoint - axis.pointOnLine());
  return setsOut.dotProduct(profileNormal) < 0 ? -axis.direction() : axis.direction();
}

// ---- Checks

BLxResult PKxContourRollUtil::ValidateProfile(TJxBODY const& wire, bool refuseSplines, double thickness,
                                              KyGeVector3d const& offsetVector,
                                              OzeRef<GYxPlanarSketch> const& sketch,
                                              OzeRef<GYxDirectedConstraint> const& profile)
{
  // Without a sketch the profile is withheld, so a fault is only returned and the profile's state
  // is left alone.
  PKxPathCheck check(wire, sketch ? profile : nullptr, sketch, kSource);
  check.RequireOpen(PKxCode::kRollPathClosed);
  check.RequireRoomInArcs(thickness, offsetVector, PKxCode::kRollArcTooTight);
  if (refuseSplines)
    check.RequireNoSplines(PKxCode::kRollPathHasSpline);
  return check.Finish();
}

BLxResult PKxContourRollUtil::ValidateOffsetProfile(TJxBODY const& section,
                                                    OzeRef<GYxPlanarSketch> const& sketch,
                                                    OzeRef<GYxDirectedConstraint> const& profile)
{
  PKxPathCheck check(section, profile, sketch, kSource);
  check.RequireSoundSection(PKxCode::kRollSectionUnsound);
  return check.Finish();
}

BLxResult PKxContourRollUtil::ValidateOffsetProfileAndAxis(TJxBODY const& section,
                                                           KyGeVector3d const& profileNormal,
                                                           KyGeLine3d const& axis)
{
  KyGePoint3d onSection;
  if (!tjx::find_point_on_profile(section, onSection))
    return PKxCode::kNotFound;
  // Both halves are needed to put the line into the plane: a line parallel to the plane but above
  // it passes the first, and one that pierces the plane at its base point passes the second.
  if (!axis.direction().isPerpendicularTo(profileNormal) ||
      KyGePlane(onSection, profileNormal).distanceTo(axis.pointOnLine()) > tjx::get_resabs())
    return BLxError(PKxCode::kAxisOutOfPlane, kSource);
  // Asked only once the axis is known to lie in the section's plane. This method returns at its
  // first fault and leaves no record.
  if (tjx::AxisCrossesWire(profileNormal, axis.pointOnLine(), axis.direction(), section))
    return BLxError(PKxCode::kAxisCrossesSection, kSource);
  return {};
}

bool PKxContourRollUtil::SingleLinearSegment(OzeRef<GYxWire> const& section)
{
  std::vector<TJxEDGE> const edges = tjx::get_all_edges(section ? section->GetModelerBody() : TJxBODY());
  // One straight leg closes into four lines: itself, its offset and the two ends. A single arc
  // also gives four edges, but two of them are not linear, and a path with a bend gives more than
  // four.
  return edges.size() == 4 && std::ranges::all_of(edges, tjx::is_LinearEdge);
}

// ---- The neutral point

BLxResult PKxContourRollUtil::CalculateProfileCentroid(KyGePoint3d& centroid, TJxBODY const& section)
{
  // Covering puts a face on the wire, so it is done to a copy and the section stays fit for
  // extruding.
  TJxBODY copy;
  std::vector<TJxFACE> faces;
  (void)tjx::copy_body(section, copy);
  if (BLxResult covered = tjx::cover_wires(copy, &faces); !covered.IsOk())
    return covered;
  double area = 0;
  return faces.empty() ? PKxCode::kNotFound : tjx::planar_face_pr(faces.front(), area, centroid);
}

KyGeVector3d PKxContourRollUtil::CalculateRollVector(KyGeLine3d const& axis, KyGePoint3d const& point)
{
  // Projecting along the axis removes the part that depends on where the line's base point happens
  // to be. For an axis along z through (0, 0, 5) and the point (3, 0, 0), the difference (-3, 0,
  // 5) becomes (-3, 0, 0) and then (-1, 0, 0).
  return (axis.pointOnLine() - point).orthoProject(axis.direction()).normal();
}

KyGePoint3d PKxContourRollUtil::CalculateNeutralPoint(KyGePoint3d const& point, KyGeLine3d const& axis,
                                                      PKxContourRollType::Value type,
                                                      KyGeVector3d const& rollVector, double radius)
{
  // The roll vector points to the axis, so subtracting moves outwards. A point 8 from the axis
  // with radius 10 moves 2 away from it; with radius 5 it moves 3 towards it.
  return type == PKxContourRollType::kCentroid ? point
                                               : point - rollVector * (radius - axis.distanceTo(point));
}

// ---- Section and solid

BLxResult PKxContourRollUtil::BuildContourRollWire(PKxRollPath const& path,
                                                   OzeRef<TJxPartition> const& partition,
                                                   OzeRef<WDiSketchTagTable> const& tagTable,
                                                   OzeRef<GYxDirectedConstraint> const& profile,
                                                   TJxBODY& section, KyGeVector3d& sideVector)
{
  TJxBODY skin = path.loop ? path.loop->GetWire({}, partition) : TJxBODY();
  if (!skin)
    return PKxCode::kNotFound;
  OzeRef<GYxPlanarSketch> const sketch = path.loop->GetTraversals().front()->GetPlanarSketch();
  // Taken from the wire before the calls below work on it, since both the normal and the side of
  // the sheet are derived from this first direction.
  KyGeVector3d const startDirection = tjx::coedge_start_direction(tjx::get_all_coedges(skin).front());
  KyGeVector3d const normal = NormalOf(path, startDirection);
  // Written before the checks, so the caller gets it even when a later step fails. If NormalOf has
  // turned the normal to -z, kReversed gives +z.
  sideVector = path.offsetDirection == Side::kSymmetric  ? KyGeVector3d()
               : path.offsetDirection == Side::kReversed ? -normal
                                                         : normal;
  if (BLxResult valid = ValidatePath(skin, path, sideVector, sketch, profile); !valid.IsOk())
    return valid;

  // The skin may be the path's offset, and the sheet then lies on its other side.
  KyGeVector3d sideOfSkin = sideVector;
  bool const updateTags = path.version >= kUpdatesTags;
  PKxNameUtil::TagProfileWireFromSketch({}, path.loop->GetTraversals(), skin, tagTable, path.version);
  if (BLxResult rounded = PKxFlangeUtil::BuildProfileWireAndSheet(
          {}, normal, startDirection.crossProduct(normal).normal(), path.thickness, path.bendRadius,
          sideOfSkin, path.offsetDirection, skin, {}, /*orient=*/false, /*tag=*/true, /*decideSide=*/true,
          /*joggle=*/false, updateTags);
      !rounded.IsOk())
    return rounded;

  // Read from the skin as it is now, not from the path, because the tagging below matches the
  // section by this start and the offset corners.
  KyGePoint3d const start = tjx::coedge_start_position(tjx::get_all_coedges(skin).front());
  std::vector<KyGePoint3d> offsetCorners;
  TJxBODY closed;
  // Uses `sideOfSkin` rather than `sideVector`, which keeps the side that the caller is told.
  BLxResult result = tjx::offset_wire(skin, sideOfSkin, path.thickness, offsetCorners, closed);
  if (!result.IsOk() || !closed)
    return result.KeepFirst(PKxCode::kNotFound);
  if (BLxResult valid = ValidateOffsetProfile(closed, sketch, profile); !valid.IsOk())
    return valid;
  PKxNameUtil::TagProfileWireEdges({}, start, offsetCorners, skin, closed, tagTable, false, true, updateTags);
  // Assigned last, so a failure on the way leaves the caller's section untouched.
  section = closed;
  return {};
}

bool PKxContourRollUtil::FindProfileCoedge(OzeRef<GYxGeometry> const& curve,
                                           KyGeVector3d const& profileNormal, TJxCOEDGE& coedge)
{
  // An edge has a coedge in each face that it bounds; the normal picks the face, and an opposite
  // normal does not count. The first match wins, and without one `coedge` is not written.
  for (TJxCOEDGE const& candidate : tjx::get_all_coedges(GYxSketchUtil3d::FindEdge(curve)))
    if (KyGeVector3d normal;
        tjx::find_normal_to_profile(tjx::get_face(candidate), normal) && normal.isEqualTo(profileNormal)) {
      coedge = candidate;
      return true;
    }
  return false;
}

BLxResult PKxContourRollUtil::ExtrudeAndBend(TJxBODY const& body, PKxRollMotion const& motion,
                                             TJxTagManager* names,
                                             OzeRef<PKxUnfoldStyleState> const& unfoldStyle)
{
  // Both ways change the body in place. A single straight leg is turned directly about the axis,
  // while any other section goes through a slab. Centring has to wait for the finished roll.
  BLxResult const rolled = (motion.singleSegment ? TurnIntoBend : RollSlab)(body, motion, names, unfoldStyle);
  return rolled.IsOk() ? CentreIfSymmetric(body, motion) : rolled;
}

// ---- Previews

BLxResult PKxContourRollUtil::CreateContourRollForPreview(PKxRollPath const& path,
                                                          PKxRollMotion const& motion, TJxBODY& preview)
{
  BLxResultMessageParent messages;
  KyGeVector3d sideVector;
  // No tag table and no profile are given, so a fault in a preview cannot make a feature comatose.
  BLxResult result =
      BuildContourRollWire(path, TJxScratchPartition::GetScratchPartition(), {}, {}, preview, sideVector);
  if (result.IsOk()) {
    // The section still carries the tags that building it has set, and they must go before the
    // roll is made from it.
    WDxNameUtil::StripAttribs(preview);
    result = ExtrudeAndBend(preview, motion, nullptr, {});
  }
  messages.AbortMessages();
  return result;
}

BLxResult PKxContourRollUtil::CreateNeutralSurfacePreview(KyGeCurve3d const& neutralCurve,
                                                          PKxRollMotion const& motion, TJxBODY& preview)
{
  KyGePoint3d start, end;
  // Leaves before anything is built, so `preview` is as the caller passed it.
  if (!neutralCurve.hasStartPoint(start) || !neutralCurve.hasEndPoint(end))
    return {};
  BLxResultMessageParent messages;
  (void)tjx::build_wire(false, {start, end}, {}, preview, TJxScratchPartition::GetScratchPartition());
  // The signed angle goes in as it is, where TurnIntoBend has to move the sign into the axis.
  BLxResult result =
      tjx::sweep_profile_axis(preview, motion.axis.pointOnLine(), SweepAxis(motion), motion.angle);
  if (result.IsOk())
    result = CentreIfSymmetric(preview, motion);
  messages.AbortMessages();
  return result;
}
