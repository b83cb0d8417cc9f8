// The wire by which a blank shows a punch in place of its faces: all curves of the tool's plan.
#pragma once

#include <cstdint>
#include <vector>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxWire.h"
#include "host/wd/WDxFeatureId.h"

class GYxPart;

// On that wire. It lies at one centre of one punch.
class GYxAltRepWireAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxAltRepWireAttribute)
public:
  GYxAltRepWireAttribute(OzeRef<GYxObject> const& wire, WDxFeatureTag punch)
      : GYxAttribute(wire), m_punch(std::move(punch))
  {
  }
  explicit GYxAltRepWireAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  WDxFeatureTag const& GetFeatureTag() const { return m_punch; }
  // The number of the centre.
  std::uint32_t GetHoleIndex() const { return m_holeIndex; }
  void SetHoleIndex(std::uint32_t centre) { m_holeIndex = centre; }

private:
  void Fields(OzeFields& f);

  WDxFeatureTag m_punch;
  std::uint32_t m_holeIndex = 0;
};

// Makes the wire from the sketch; its edges belong to the punch that the wire's attribute names. A sketch
// without curves gives no kernel body.
class GYxAltRepWireBuilder : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxAltRepWireBuilder)
public:
  GYxAltRepWireBuilder(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> const& plan,
                       OzeRef<GYxWire3d> const& wire)
      : GYxDirectedConstraint(fragment), m_plan(plan), m_wire(wire)
  {
  }
  explicit GYxAltRepWireBuilder(OzeStream const* stream) : GYxDirectedConstraint(stream) {}

  void GetDependencies(GYxDependencies* dependencies) const override { dependencies->insert(m_plan); }
  void GetDependents(GYxDependencies* dependents) const override { dependents->insert(m_wire); }
  BLxResult Compute(GYxComputeContext* context) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_plan;
  OzeRef<GYxWire3d> m_wire;
};

// The point of a tool's plan that goes onto each centre; of several the last. May be empty.
OzeRef<GYxPoint2> GYxLocatorOf(GYxPlanarSketch const& plan);

struct VUxDerivedPunchFolderSrcKey {
  // Those of all punches of the part.
  static std::vector<OzeRef<GYxWire>> GetVisiblePunchWires(OzeRef<GYxPart> const& part);
};
