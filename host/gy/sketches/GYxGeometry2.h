#pragma once

#include "host/gy/core/GYxState.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/wd/WDxGenTag.h"

class GYxPlanarSketch;
class GYxSketchVisitor;

class GYxGeometry : public GYxState {
  OZE_PERSISTENT(GYxGeometry)

public:
  enum GeomEnum { kOther, kLine, kArc, kRigidSetInstance = 30 };

  using GYxState::GYxState;

  virtual GeomEnum GetGeometryEnum() const { return kOther; }
};

// A point or curve of a planar sketch. 2D values are in sketch coordinates, 3D values in model space.
// It counts as part of the sketch once that has taken it with AddGeometry.
class GYxGeometry2 : public GYxGeometry {
  OZE_PERSISTENT(GYxGeometry2)

public:
  static constexpr std::uint32_t kReference = 0x40;       // projected from the model, not drawn
  static constexpr std::uint32_t kLocator = 0x100;        // of a punch tool: it goes onto each centre
  static constexpr std::uint32_t kOwnerComatose = 0x200;  // a copy that can't follow its source
  static constexpr std::uint32_t kRefreshed = 0x80, kCopy = 0x10000;  // object flags of copies

  using Links = std::vector<OzeRef<GYxGeometry2>>;

  GYxGeometry2(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPlanarSketch> sketch);
  explicit GYxGeometry2(OzeStream const* stream) : GYxGeometry(stream) {}

  OzeRef<GYxPlanarSketch> GetPlanarSketch() const { return m_sketch; }
  // That of its GYxProfileTagAttribute; an empty tag without one.
  WDxGenTag GetProfileTag() const;
  // A word of its own, apart from the node's flags.
  std::uint32_t GeomFlags() const { return m_geomFlags; }
  void SetGeomFlags(std::uint32_t mask, bool on)
  {
    m_geomFlags = on ? m_geomFlags | mask : m_geomFlags & ~mask;
  }
  // It is the copy, on a blank, of geometry of the folded part.
  bool IsFPCopiedSketchGeometry() const;
  void UnsetFPCopiedSketchGeometry();

  // For a clone, before the sketch takes it.
  void SetSketch(OzeRef<GYxPlanarSketch> const& sketch) { m_sketch = sketch; }
  // It has a PKxURCopyGeomAttribute; and takes that off.
  bool IsCopiedURGeometry() const;
  void UnsetCopiedURGeometry();

  // All that makes its shape, for copies and check sums: its own numbers, and the geometry that it stands on,
  // with empty places. The setters take what the getters of the same class give.
  virtual std::vector<double> GetShapeValues() const { return {}; }
  virtual void SetShapeValues(std::vector<double> const&) {}
  virtual Links GetLinks() const { return {}; }
  virtual void SetLinks(Links const&) {}
  virtual void Accept(GYxSketchVisitor& visitor);

protected:
  // From sketch coordinates to model space.
  KyGeMatrix3d Placement() const;
  KyGePoint3d InModel(KyGePoint2d const& point) const;

private:
  void Fields(OzeFields& f);

  OzeRef<GYxPlanarSketch> m_sketch;
  std::uint32_t m_geomFlags = 0;
};
