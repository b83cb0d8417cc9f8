// A block is drawn once, and placed in sketches any number of times. A *flexible* instance may place the
// blocks within it otherwise than the definition does.
#pragma once

#include <vector>

#include "host/gy/sketches/GYxGeometry2.h"
#include "host/kyge/KyGeMatrix2d.h"
#include "host/oze/OzeEvent.h"

class GYxRigidSetInstance2;

// From an instance of the sketch down to one within it.
using GYxInstancePath = std::vector<OzeRef<GYxRigidSetInstance2>>;

// What its instances have in common. Its geometry is made without a sketch, in the block's own coordinates.
class GYxSketchRigidSetDef : public GYxNode {
  OZE_PERSISTENT(GYxSketchRigidSetDef)

public:
  using GYxNode::GYxNode;
};

class GYxSketchFlexibleInstancesAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxSketchFlexibleInstancesAttribute)

public:
  using GYxAttribute::GYxAttribute;

  void Reset() { m_overrides.clear(); }
  // In order of setting.
  std::vector<GYxInstancePath> GetAllOverrideInstPaths() const;
  bool GetOverridePosition(GYxInstancePath const& path, KyGeMatrix2d& position) const;
  void SetOverridePosition(GYxInstancePath const& path, KyGeMatrix2d const& position);

private:
  struct Override {
    GYxInstancePath path;
    KyGeMatrix2d position;
    void Fields(OzeFields& f);
  };
  void Fields(OzeFields& f);

  std::vector<Override> m_overrides;
};

class GYxRigidSetInstance2 : public GYxGeometry2 {
  OZE_PERSISTENT(GYxRigidSetInstance2)

public:
  static constexpr std::uint32_t kFlexible = 0x10000000;  // object flag

  GYxRigidSetInstance2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> const& sketch,
                       OzeRef<GYxSketchRigidSetDef> const& definition)
      : GYxGeometry2(fragment, sketch), m_definition(definition)
  {
  }
  explicit GYxRigidSetInstance2(OzeStream const* stream) : GYxGeometry2(stream) {}

  OzeRef<GYxSketchRigidSetDef> GetDefinition() const { return m_definition; }
  KyGeMatrix2d GetInstanceTransform() const { return m_transform; }
  void SetInstanceTransform(KyGeMatrix2d const& transform) { Change(m_transform, transform); }
  // The user has given it none.
  bool IsDefaultName() const { return GetBrowserLabel().empty(); }

  bool IsFlexible() const { return (Flags() & kFlexible) != 0; }
  OzeRef<GYxSketchFlexibleInstancesAttribute> GetFlexibleInstanceAttribute(bool create);
  void RemoveFlexibleInstanceAttribute();

  GeomEnum GetGeometryEnum() const override { return kRigidSetInstance; }
  // The overrides too; only a visit copies them.
  std::vector<double> GetShapeValues() const override;
  void Accept(GYxSketchVisitor& visitor) override;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxSketchRigidSetDef> m_definition;
  KyGeMatrix2d m_transform;
};

// From the coordinates of the innermost block to those of the sketch.
KyGePoint2d GYxFromBlockToSketch(GYxInstancePath path, KyGePoint2d point);

struct GYxRigidSetInstance2Event : OzeEvent {
  static constexpr std::uint32_t kOverrideSet = 1;

  GYxRigidSetInstance2Event(OzeRef<GYxRigidSetInstance2> const& instance, std::uint32_t kind,
                            GYxInstancePath overridden, KyGeMatrix2d const& place)
      : OzeEvent(instance, kind), path(std::move(overridden)), position(place)
  {
  }

  GYxInstancePath path;
  KyGeMatrix2d position;
};
