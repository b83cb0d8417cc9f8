#pragma once

#include <memory>
#include <vector>

#include "Plekt/Util/Hem/PKxHemSection.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/tjx/entities/TJxENTITY.h"

class GYxBody;
class GYxBool;
class GYxFeatureDimInfo;
class GYxMatchedBody;
class GYxMatchedEdge;
class GYxPart;
class GYxPlanarSketch;
class GYxPlane;
class GYxPoint2;
class GYxProfile;
class GYxReal;
class GYxWireSet;
class KyGeCurve2d;
class KyGePlane;

// Keeps the cross-section of a hem drawn across the end of its edge. This class is the single hem, a flange
// folded back by half a turn; the three below it are the other shapes (see PKxHemSection).
//
//   edge, parameters -> hem profile -> plane -> ... -> sketch -> profile -> ... -> wire -> hem
//
// Parameters that give no hem leave the sketch as it is and the profile healthy: the hem tells the user.
class PKxHemProfile : public GYxDirectedConstraint {
  OZE_PERSISTENT(PKxHemProfile)

public:
  enum PKxHemType : std::int32_t { kSingle = 0, kTearDrop = 1, kRolled = 2, kDouble = 3 };
  using Dimensions = std::vector<OzeRef<GYxFeatureDimInfo>>;

  // Length and gap serve the single and the double hem, radius and angle the other two.
  struct Parameters {
    OzeRef<GYxReal> thickness, radius, length, gap, angle;
    OzeRef<GYxBool> reverseSide;
  };

  PKxHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters)
      : PKxHemProfile(fragment, parameters, kSingle)
  {
  }
  explicit PKxHemProfile(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  PKxHemType GetType() const { return m_type; }
  // Over all, from the outside of the fold.
  OzeRef<GYxReal> GetLength() const { return m_length; }
  OzeRef<GYxReal> GetGap() const { return m_gap; }
  OzeRef<GYxReal> GetAngle() const { return m_angle; }
  // Inside.
  OzeRef<GYxReal> GetRadius() const { return m_radius; }
  OzeRef<GYxBool> GetRevDist() const { return m_reverseSide; }
  OzeRef<GYxMatchedBody> GetMatchedBody() const { return m_matchedBody; }

  void SetThickness(OzeRef<GYxReal> const& thickness) { m_thickness = thickness; }
  void SetBody(OzeRef<GYxBody> const& body) { m_body = body; }
  void SetMatchedBody(OzeRef<GYxMatchedBody> const& body);

  // Makes the sketch on the edge, and the profile that feeds its wire set. Fails, and makes nothing, unless
  // that is a straight edge between a broad face and a side face.
  BLxResult CreateSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                   OzeRef<GYxProfile>& profile, OzeRef<GYxPlanarSketch>& sketch);
  // Moves them to another edge; after a failure all is as it was.
  BLxResult EditSketchAndProfile(TJxEDGE const& edge, OzeRef<GYxPart> const& part);

  // What is wrong with the parameters, if anything.
  virtual BLxResult Validate() const;
  // They are valid, or at worst the hem's end reaches the sheet.
  bool HasSection() const;
  // Appends one dimension for each of the shape's two parameters, in the plane through the point.
  void GetFeatureDimensionInfo(KyGePoint3d const& pick, Dimensions& dims) const;

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  GYxNodeSet GetDeleteNominees() const override;
  BLxResult Compute(GYxComputeContext* context) override;

protected:
  PKxHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters, PKxHemType type);

  // With the radius that the trim of the sheet takes too, PKxUtil::kMinimumLength at least.
  PKxHemSection SectionWith(double radius, double angle) const;
  // The corners of the section in the order of its loop, placed by the frame.
  std::vector<KyGePoint3d> Corners(KyGeMatrix3d const& frame) const;
  OzeRef<GYxPlanarSketch> GetSketch() const;

private:
  using Loop = std::vector<std::unique_ptr<KyGeCurve2d>>;

  virtual PKxHemSection Section() const;
  virtual void AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const;

  BLxResult BuildLoop(TJxEDGE const& edge, KyGePlane& plane, Loop& loop) const;
  BLxResult StandOn(TJxEDGE const& edge, GYxPart const& part, KyGePlane& plane, Loop& loop);
  void DeleteEdgeInputs();
  void AddSketchGeometry(Loop const& loop, OzeRef<GYxPlanarSketch> const& sketch, GYxProfile& profile);
  BLxResult UpdateSketch(KyGePlane const& plane, Loop const& loop);
  bool MoveSketchGeometry(Loop const& loop);
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<GYxReal> m_length;
  OzeRef<GYxReal> m_gap;
  OzeRef<GYxReal> m_angle;
  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_radius;
  OzeRef<GYxBool> m_reverseSide;
  OzeRef<GYxBody> m_body;
  OzeRef<GYxMatchedEdge> m_edge;
  PKxHemType m_type = kSingle;
  std::vector<OzeRef<GYxPoint2>> m_points;  // the start of each curve of the loop
  OzeRef<GYxPlane> m_sketchPlane;
  OzeRef<GYxWireSet> m_wireSet;
  OzeRef<GYxMatchedBody> m_matchedBody;
};

// Folded twice, so that the raw edge lies inside.
class PKxDoubleHemProfile : public PKxHemProfile {
  OZE_PERSISTENT(PKxDoubleHemProfile)

public:
  PKxDoubleHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters)
      : PKxHemProfile(fragment, parameters, kDouble)
  {
  }
  explicit PKxDoubleHemProfile(OzeStream const* stream) : PKxHemProfile(stream) {}

  BLxResult Validate() const override;

private:
  PKxHemSection Section() const override;
  void AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const override;
};

// One bend through the angle.
class PKxRolledHemProfile : public PKxHemProfile {
  OZE_PERSISTENT(PKxRolledHemProfile)

public:
  PKxRolledHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters)
      : PKxHemProfile(fragment, parameters, kRolled)
  {
  }
  explicit PKxRolledHemProfile(OzeStream const* stream) : PKxHemProfile(stream) {}

  BLxResult Validate() const override;

private:
  PKxHemSection Section() const override;
  void AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const override;
};

// One bend through the angle, and a straight run back towards the sheet.
class PKxTearDropHemProfile : public PKxHemProfile {
  OZE_PERSISTENT(PKxTearDropHemProfile)

public:
  PKxTearDropHemProfile(OzeRef<GYxFragment> const& fragment, Parameters const& parameters)
      : PKxHemProfile(fragment, parameters, kTearDrop)
  {
  }
  explicit PKxTearDropHemProfile(OzeStream const* stream) : PKxHemProfile(stream) {}

  BLxResult Validate() const override;

private:
  PKxHemSection Section() const override;
  void AddDimensions(KyGeMatrix3d const& frame, Dimensions& dims) const override;
};
