// The geometry of a contour roll. Its section is drawn out into a slab as long as the neutral arc, and the
// slab is rolled about the axis:
//
//        axis                 |  section
//          :                  |
//          :<----- radius --->N          N: the neutral point, whose arc keeps its length in the blank
//          :      <-- V   ____|          V: the roll vector
//
// The profile normal points out of this drawing, the way that a roll of direction kAlong sets out.
#pragma once

#include <cstdint>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/blx/BLxResult.h"
#include "host/kyge/KyGeLine3d.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxDirectedConstraint;
class GYxGeometry;
class GYxLoop;
class GYxPlanarSketch;
class GYxWire;
class PKxUnfoldStyleState;
class TJxPartition;
class TJxTagManager;
class WDiSketchTagTable;

// What a section is made from.
struct PKxRollPath {
  std::int32_t version = 0;  // the birthday of the profile
  OzeRef<GYxLoop> loop;
  double thickness = 0, bendRadius = 0;
  PKxOffsetDirectionType::Value offsetDirection = PKxOffsetDirectionType::kAlong;
  KyGeVector3d profileNormal;
};

// How a section is rolled.
struct PKxRollMotion {
  KyGeVector3d profileNormal;
  KyGeLine3d axis;
  double angle = 0;
  PKxOffsetDirectionType::Value direction = PKxOffsetDirectionType::kAlong;
  double radius = 0;
  KyGePoint3d neutralPoint;
  KyGeVector3d rollVector;
  bool singleSegment = false;  // an ordinary bend, which is turned about the axis

  // About this the section turns right-handed when it sets out along the profile normal.
  KyGeVector3d ForwardAxis() const;
};

class PKxContourRollUtil {
public:
  // The birthdays from which a profile does so.
  static constexpr std::int32_t kUpdatesTags = 3;
  static constexpr std::int32_t kFollowsProjectedEdges = 4;

  // ---- Checks. Each runs to its end and answers its last fault. With a profile, every fault leaves a record
  // there and makes it comatose.

  // The sheet lies on the side tangent x `offsetVector` of the wire; with a zero vector no arc is too tight.
  static BLxResult ValidateProfile(TJxBODY const& wire, bool refuseSplines, double thickness,
                                   KyGeVector3d const& offsetVector, OzeRef<GYxPlanarSketch> const& sketch,
                                   OzeRef<GYxDirectedConstraint> const& profile);
  static BLxResult ValidateOffsetProfile(TJxBODY const& section, OzeRef<GYxPlanarSketch> const& sketch,
                                         OzeRef<GYxDirectedConstraint> const& profile);
  // The axis lies in the section's plane, and beside the section.
  static BLxResult ValidateOffsetProfileAndAxis(TJxBODY const& section, KyGeVector3d const& profileNormal,
                                                KyGeLine3d const& axis);
  // The section is that of one straight line.
  static bool SingleLinearSegment(OzeRef<GYxWire> const& section);

  // ---- The neutral point

  static BLxResult CalculateProfileCentroid(KyGePoint3d& centroid, TJxBODY const& section);
  // The unit vector from the point square to the axis; zero for a point on it.
  static KyGeVector3d CalculateRollVector(KyGeLine3d const& axis, KyGePoint3d const& point);
  // The point itself for kCentroid, else where its radial line is `radius` from the axis.
  static KyGePoint3d CalculateNeutralPoint(KyGePoint3d const& point, KyGeLine3d const& axis,
                                           PKxContourRollType::Value type, KyGeVector3d const& rollVector,
                                           double radius);

  // ---- Section and solid

  // The closed section, its corners rounded, with the tags that name the roll's faces. `sideVector` is the
  // profile normal as the offset direction turns it, zero for kSymmetric. Table and profile may be empty.
  static BLxResult BuildContourRollWire(PKxRollPath const& path, OzeRef<TJxPartition> const& partition,
                                        OzeRef<WDiSketchTagTable> const& tagTable,
                                        OzeRef<GYxDirectedConstraint> const& profile, TJxBODY& section,
                                        KyGeVector3d& sideVector);
  // Of a curve that was projected from an edge: that edge's coedge in the face with this normal.
  static bool FindProfileCoedge(OzeRef<GYxGeometry> const& curve, KyGeVector3d const& profileNormal,
                                TJxCOEDGE& coedge);
  // Turns the section behind the handle into the roll. Names and unfold style may be left out.
  static BLxResult ExtrudeAndBend(TJxBODY const& body, PKxRollMotion const& motion, TJxTagManager* names,
                                  OzeRef<PKxUnfoldStyleState> const& unfoldStyle);

  // ---- Previews: scratch bodies without names or marks. They post no message.

  static BLxResult CreateContourRollForPreview(PKxRollPath const& path, PKxRollMotion const& motion,
                                               TJxBODY& preview);
  // The sheet that the chord of the curve sweeps. A curve that lacks an end is a success without a body.
  static BLxResult CreateNeutralSurfacePreview(KyGeCurve3d const& neutralCurve, PKxRollMotion const& motion,
                                               TJxBODY& preview);
};
