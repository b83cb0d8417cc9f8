#pragma once

#include <cstdint>

#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/gy/sketches/GYxWire.h"

class WDiSketchTagTable;

// What the profiles of a contour flange and of a contour roll have in common. Only in the code: documents
// know each as a directed constraint, and each stores these members in its own order.
//
//   path, thickness, bend radius, offset type -> profile -> wire, side vector
class PKxPathProfile : public GYxDirectedConstraint {
public:
  OzeRef<GYxPath> GetPath() const { return m_path; }
  OzeRef<GYxReal> GetThickness() const { return m_thickness; }
  OzeRef<GYxReal> GetBendRadius() const { return m_bendRadius; }
  OzeRef<PKxOffsetDirectionType> GetOffsetType() const { return m_offsetType; }
  OzeRef<GYxVector3> GetSketchNormal() const { return m_sketchNormal; }
  OzeRef<GYxBodyStateSet> GetBodySet() const { return m_bodySet; }
  OzeRef<GYxWire> GetWire() const { return m_wire; }
  OzeRef<WDiSketchTagTable> GetSketchTagTable() const;

  void SetPath(OzeRef<GYxPath> const& path) { m_path = path; }
  void SetThickness(OzeRef<GYxReal> const& thickness) { m_thickness = thickness; }
  void SetBodySet(OzeRef<GYxBodyStateSet> const& bodySet) { m_bodySet = bodySet; }
  // For a profile from before it had one: takes the body set from that argument of the first feature of this
  // template that reads its wire.
  void TakeBodySetFrom(BLxGUID const& templateGuid, std::size_t argument);

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;
  GYxNodeSet GetDeleteNominees() const override;

protected:
  PKxPathProfile(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPath> const& path,
                 OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& bendRadius,
                 OzeRef<PKxOffsetDirectionType> const& offsetType, OzeRef<GYxWire> const& wire,
                 std::int32_t birthday);
  explicit PKxPathProfile(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  // Empty unless the path has exactly one.
  OzeRef<GYxLoop> TheLoop() const;
  // Takes the health of its inputs. False, and comatose, when they have failed or one is missing.
  bool StartCompute(GYxComputeContext* context);
  // Comatose, with a record that gives the reason and shows the path.
  BLxResult Refuse(BLxResult const& reason, GYxComputeContext* context);

  OzeRef<GYxReal> m_thickness;
  OzeRef<GYxReal> m_bendRadius;
  OzeRef<PKxOffsetDirectionType> m_offsetType;
  OzeRef<GYxPath> m_path;
  OzeRef<GYxVector3> m_sketchNormal;
  OzeRef<GYxBodyStateSet> m_bodySet;
  OzeRef<GYxWire> m_wire;
  OzeRef<GYxVector3> m_side;  // its own
};
