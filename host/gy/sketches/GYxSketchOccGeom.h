#pragma once

#include "host/gy/sketches/GYxPoint2.h"

// A piece of sketch geometry as loops and features refer to it. A value; may be null.
class GYxSketchOccGeom : public OzeVMeta {
  OZE_PERSISTENT(GYxSketchOccGeom)
public:
  GYxSketchOccGeom() = default;
  template <class T>
  GYxSketchOccGeom(OzeRef<T> const& geometry) : m_geometry(geometry)
  {
  }

  bool IsNull() const { return !m_geometry; }
  OzeRef<GYxGeometry2> GetGeometry() const { return m_geometry; }
  OzeRef<GYxGeometry2> FindGeomOrInstGeom() const { return m_geometry; }
  GYxGeometry::GeomEnum GetGeometryEnum() const;
  OzeRef<GYxPlanarSketch> GetPlanarSketch() const;
  WDxGenTag GetProfileTag() const;

  friend bool operator==(GYxSketchOccGeom const& a, GYxSketchOccGeom const& b)
  {
    return a.m_geometry == b.m_geometry;
  }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxGeometry2> m_geometry;
};

using GYxIGeometry2 = GYxSketchOccGeom;

// The same, seen as a point: null, and at the origin, when it is none.
class GYxIPoint2 : public GYxSketchOccGeom {
public:
  GYxIPoint2(GYxSketchOccGeom const& geometry = {});

  KyGePoint2d GetPosition() const;
  KyGePoint3d GetPosition3d() const;
};
