#pragma once

#include "host/gy/sketches/GYxBlocks.h"
#include "host/gy/sketches/GYxPoint2.h"

// A piece of sketch geometry as loops and features refer to it: drawn in the sketch itself, or in a block and
// reached through its instances. A value; may be null.
class GYxSketchOccGeom : public OzeVMeta {
  OZE_PERSISTENT(GYxSketchOccGeom)
public:
  GYxSketchOccGeom() = default;
  template <class T>
  GYxSketchOccGeom(OzeRef<T> const& geometry) : m_geometry(geometry)
  {
  }

  GYxSketchOccGeom(GYxInstancePath path, OzeRef<GYxGeometry2> const& geometry)
      : m_path(std::move(path)), m_geometry(geometry)
  {
  }

  // Also when an instance on its path was deleted.
  bool IsNull() const;
  OzeRef<GYxGeometry2> GetGeometry() const { return m_geometry; }
  // Empty for what is drawn in the sketch itself.
  GYxInstancePath const& GetSketchOccPath() const { return m_path; }
  OzeRef<GYxGeometry2> FindGeomOrInstGeom() const { return m_geometry; }
  GYxGeometry::GeomEnum GetGeometryEnum() const;
  OzeRef<GYxPlanarSketch> GetPlanarSketch() const;
  WDxGenTag GetProfileTag() const;

  friend bool operator==(GYxSketchOccGeom const& a, GYxSketchOccGeom const& b)
  {
    return a.m_geometry == b.m_geometry && a.m_path == b.m_path;
  }

private:
  void Fields(OzeFields& f);

  GYxInstancePath m_path;
  OzeRef<GYxGeometry2> m_geometry;
};

// The same, seen as a point: null, and at the origin, when it is none.
class GYxIPoint2 : public GYxSketchOccGeom {
public:
  GYxIPoint2(GYxSketchOccGeom const& geometry = {});

  KyGePoint2d GetPosition() const;
  KyGePoint3d GetPosition3d() const;
};
