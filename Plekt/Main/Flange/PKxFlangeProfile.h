#pragma once

#include "Plekt/Util/Flange/PKxFlangeUtil.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxBody;
class GYxBodyStateSet;
class GYxBool;
class GYxEdge;
class GYxFeatureDimInfo;
class GYxPart;
class GYxPlanarSketch;
class GYxPlane;
class GYxPlaneAligner;
class GYxPoint2;
class GYxPoint3;
class GYxProfile;
class GYxReal;
class GYxVector3;
class GYxWire3d;
class GYxWireSet;
class PKxBendConnectionState;
class PKxEdgeSetFlangeSet;
class PKxFlangeExtent;
class PKxOffsetDirectionType;
class WDiSketchTagTable;

// Keeps the shape of a flange up to date with its edge, its extent and its parameters, and hands it to the
// plate.
//
//   3 +-----------+ 2     The flange's face is outlined in a sketch of the profile's own, in the flange
//   plane.
//     |           |       The plate takes the side line 0-3 with the bend rounded in (the wire). Old flanges,
//   0 +-----------+ 1     of a birthday below 0, have no wire: their plate is swept from the outline itself.
//   ====== edge ======
//
// A command constructs it, gives it the edge set and the body set, and completes it with CreateSketchAndWire.
// The setters don't tell the graph: mark the profile edited after changing an option.
class PKxFlangeProfile : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxFlangeProfile)

public:
  // Birthdays. Before the first, the plate was swept from the outline; from the second on it gets a wire with
  // the bend in it; from the third on that wire keeps the names of its side line.
  static constexpr std::int32_t kFirstWithSideLine = 0;
  static constexpr std::int32_t kFirstWithBend = 1;
  static constexpr std::int32_t kCurrentBirthday = 3;

  PKxFlangeProfile(OzeRef<GYxFragment> const& fragment, OzeRef<PKxFlangeExtent> extent,
                   OzeRef<GYxReal> distance, OzeRef<GYxReal> angle, OzeRef<GYxReal> thickness,
                   OzeRef<GYxReal> radius, OzeRef<GYxReal> reliefWidth, OzeRef<GYxBool> reverseDistance,
                   OzeRef<GYxBool> bendTangentToSide, OzeRef<GYxVector3> offsetDir,
                   bool heightDistanceAligned, PKxFlangeUtil::PKxBendLocationType bendLocation,
                   PKxFlangeUtil::PKxHeightType heightType,
                   OzeRef<PKxOffsetDirectionType> offsetDirectionType, std::int32_t creationVersion);
  explicit PKxFlangeProfile(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // ---- Inputs

  OzeRef<GYxReal> GetDistance() const { return m_distance; }
  OzeRef<GYxReal> GetAngle() const { return m_angle; }
  void SetThickness(OzeRef<GYxReal> thickness) { m_thickness = std::move(thickness); }
  OzeRef<GYxReal> GetRadius() const { return m_radius; }
  void SetRadius(OzeRef<GYxReal> radius) { m_radius = std::move(radius); }
  // By how much an old flange is pulled in where its edge ends freely.
  OzeRef<GYxReal> GetReliefWidth() const { return m_reliefWidth; }
  void SetReliefWidth(OzeRef<GYxReal> width) { m_reliefWidth = std::move(width); }
  // True: the flange goes to the other side.
  OzeRef<GYxBool> GetRevDist() const { return m_reverseDistance; }
  // Without an extent the flange runs over the whole first edge.
  OzeRef<PKxFlangeExtent> GetExtents() const { return m_extent; }
  void SetExtents(OzeRef<PKxFlangeExtent> extent) { m_extent = std::move(extent); }
  OzeRef<GYxBool> GetBendTangentToSide() const { return m_bendTangentToSide; }
  void SetBendTangentToSide(OzeRef<GYxBool> tangent) { m_bendTangentToSide = std::move(tangent); }
  // Gives the body when the part doesn't know that of the edge.
  OzeRef<GYxBodyStateSet> GetBodySet() const { return m_bodySet; }
  void SetBodySet(OzeRef<GYxBodyStateSet> bodies) { m_bodySet = std::move(bodies); }
  OzeRef<PKxOffsetDirectionType> GetOffsetDirectionType() const { return m_offsetDirectionType; }
  void SetOffsetDirectionType(OzeRef<PKxOffsetDirectionType> type)
  {
    m_offsetDirectionType = std::move(type);
  }
  PKxFlangeUtil::PKxBendLocationType GetBendLocationType() const { return m_bendLocation; }
  void SetBendLocationType(PKxFlangeUtil::PKxBendLocationType location) { m_bendLocation = location; }
  PKxFlangeUtil::PKxHeightType GetHeightType() const { return m_heightType; }
  void SetHeightType(PKxFlangeUtil::PKxHeightType type) { m_heightType = type; }
  // True: the distance is measured along the flange; false: normal to the base face.
  bool IsHeightDistanceAligned() const { return m_heightDistanceAligned; }
  void SetHeightDistanceAligned(bool aligned) { m_heightDistanceAligned = aligned; }
  OzeRef<PKxEdgeSetFlangeSet> GetEdgeSet() const { return m_edgeSet; }
  void SetEdgeSet(OzeRef<PKxEdgeSetFlangeSet> edges) { m_edgeSet = std::move(edges); }
  // What a flange reaches up to when its height is given by a point. Without the point it is comatose.
  OzeRef<GYxPoint3> GetToPoint() const { return m_toPoint; }
  void SetToPoint(OzeRef<GYxPoint3> point) { m_toPoint = std::move(point); }
  OzeRef<GYxReal> GetToOffset() const { return m_toOffset; }
  void SetToOffset(OzeRef<GYxReal> offset) { m_toOffset = std::move(offset); }

  // ---- Outputs

  OzeRef<GYxPlane> GetSketchPlane() const { return m_sketchPlane; }
  OzeRef<GYxWireSet> GetWireSet() const { return m_wireSet; }
  // The normal of the wire's plane: the sheet lies on the side tangent × this.
  OzeRef<GYxVector3> GetOffsetDir() const { return m_offsetDir; }
  OzeRef<GYxWire3d> GetWire() const { return m_wire; }
  // Appends the corners 0 to 3.
  void GetWirePoints(std::vector<OzeRef<GYxPoint2>>& points) const;
  OzeRef<GYxPlanarSketch> GetSketch() const;
  OzeRef<WDiSketchTagTable> GetSketchTagTable() const;
  // That of the plate which is swept from the outline; empty for a flange with a wire.
  OzeRef<PKxBendConnectionState> GetBendConnectionState() const;

  // One of the two planes of the flange's sheet. Without a sketch the normal is zero.
  void GetPlaneDefinition(bool side, KyGeVector3d& normal, KyGePoint3d& point) const;
  // From the side line into the sheet, as long as the side line; zero while that isn't known.
  KyGeVector3d GetMaterialDir() const;
  // Appends the dimensions of distance and angle, which the caller then owns; none without a sketch.
  void GetFeatureDimensionInfo(std::vector<OzeRef<GYxFeatureDimInfo>>& dimensions) const;

  // ---- For commands (PKxFlangeProfileSketch.cpp)
  //
  // The first two make the output nodes; the other two move them to other edges of the part as it is now.
  // All check first and change the graph afterwards: a failure leaves no node behind. An edge that is no
  // sheet's, or an angle that the bend can't have, also makes the profile comatose, with a diagnosis.

  // The outline and, `withProfile`, a sketch profile over it that feeds the wire set.
  BLxResult CreateSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                   OzeRef<GYxProfile>& profile, OzeRef<GYxPlanarSketch>& sketch,
                                   bool withProfile);
  // The outline on the first edge, the wire and the offset direction.
  BLxResult CreateSketchAndWire(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part,
                                OzeRef<GYxWire3d>& wire, OzeRef<GYxPlanarSketch>& sketch);
  BLxResult EditSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                 OzeRef<GYxProfile> const& profile, OzeRef<GYxPlanarSketch> const& sketch,
                                 bool withProfile);
  BLxResult EditSketchAndWire(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part,
                              OzeRef<GYxPlanarSketch> const& sketch);

  // ---- In the graph

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  GYxNodeSet GetDeleteNominees() const override;
  bool IsPurgeable(GYxNodeSet const& deleted, GYxNodeSet* alsoGoing = nullptr) const override;
  void PreDeleteNotify(GYxNodeSet const& deleted) override;
  // After a failure the profile is comatose, and all outputs are those of the last good compute.
  BLxResult Compute(GYxComputeContext* context) override;

private:
  // The flange on one edge, worked out and not yet written into any node.
  struct Shape {
    KyGePlane plane;
    std::vector<KyGePoint3d> corners;
    std::vector<KyGePoint3d> dimensionPoints;
    TJxBODY wire;  // the side line, later the finished profile; empty for an outline alone
    KyGeVector3d offsetDir;
  };
  enum class Form { kOutline, kSideLine };

  // PKxFlangeProfileCompute.cpp
  bool ValidateInputs() const;
  BLxResult CheckInputs() const;
  std::vector<TJxEDGE> FindEdges(GYxComputeContext* context) const;
  PKxFlangeOptions Options() const;
  BLxResult BuildShape(std::vector<TJxEDGE> const& edges, Form form, Shape& shape) const;
  void TagWire(TJxBODY const& sideLine) const;
  BLxResult FinishWire(std::vector<TJxEDGE> const& edges, Shape& shape) const;
  BLxResult ThickenSideLine(TJxEDGE const& edge, TJxFACE const& broadFace, Shape& shape) const;
  void MoveSketchTo(Shape const& shape);
  void Publish(Shape const& shape, GYxComputeContext* context);
  BLxResult Refuse(BLxResult const& reason, TJxEDGE const& edge, GYxComputeContext* context);

  // PKxFlangeProfileSketch.cpp
  BLxResult PrepareShape(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part, Form form,
                         Shape& shape);
  OzeRef<GYxBody> BodyOf(TJxEDGE const& edge, OzeRef<GYxPart> const& part) const;
  void StandOn(TJxEDGE const& edge, OzeRef<GYxPart> const& part);
  OzeRef<GYxPlanarSketch> CreateSketch(Shape const& shape, OzeRef<GYxProfile> const& profile);
  void CreateProfileGeometry(Shape const& shape, OzeRef<GYxPlanarSketch> const& sketch,
                             OzeRef<GYxProfile> const& profile);
  BLxResult MoveToEdges(std::vector<TJxEDGE> const& edges, OzeRef<GYxPart> const& part, Form form,
                        OzeRef<GYxPlanarSketch> const& sketch, OzeRef<GYxProfile> const& profile);
  void VacuumNodes(GYxPlaneAligner& aligner, OzeRef<GYxPlanarSketch> const& sketch);

  // PKxFlangeProfile.cpp
  bool IsReversed() const;
  bool OffsetsAgainstDirection() const;
  std::optional<std::array<KyGePoint3d, 4>> Corners() const;

  // PKxFlangeProfileStorage.cpp
  void Fields(OzeFields& f);
  void RetiredReverseFlag(OzeFields& f);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<GYxReal> m_distance;
  OzeRef<GYxReal> m_angle;
  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_radius;
  OzeRef<GYxReal> m_reliefWidth;
  OzeRef<GYxBool> m_reverseDistance;
  OzeRef<GYxEdge> m_edge;  // its own, or that of its extent
  OzeRef<PKxFlangeExtent> m_extent;
  OzeRef<GYxBool> m_bendTangentToSide;
  OzeRef<GYxBodyStateSet> m_bodySet;
  OzeRef<PKxOffsetDirectionType> m_offsetDirectionType;
  PKxFlangeUtil::PKxBendLocationType m_bendLocation{};
  PKxFlangeUtil::PKxHeightType m_heightType{};
  bool m_heightDistanceAligned = true;
  OzeRef<PKxEdgeSetFlangeSet> m_edgeSet;
  OzeRef<GYxPoint3> m_toPoint;
  OzeRef<GYxReal> m_toOffset;

  std::vector<OzeRef<GYxPoint2>> m_wirePoints;
  OzeRef<GYxPlane> m_sketchPlane;
  OzeRef<GYxWireSet> m_wireSet;
  OzeRef<GYxVector3> m_offsetDir;
  OzeRef<GYxWire3d> m_wire;
  std::vector<KyGePoint3d> m_dimensionPoints;  // foot and top of the height; not stored
};
