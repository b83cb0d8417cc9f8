// The steps by which the geometry of one sketch is kept in another. Whoever owns the copy keeps the map.
#pragma once

#include <vector>

#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/sketches/GYxGeometry2.h"

class GYxCurve2;
class GYxRigidSetInstance2;

class GeomMapWrapper {
public:
  using Geometry = OzeRef<GYxGeometry2> const&;

  virtual ~GeomMapWrapper() = default;
  // Empty when it has no copy, or that is gone.
  virtual OzeRef<GYxGeometry2> GetMappedGeometry(Geometry source) const = 0;
  virtual void AddMappedGeometry(Geometry source, Geometry copy) = 0;
  virtual void RemoveMappedGeometry(Geometry source) = 0;
  virtual void AddCopyAttribute(Geometry source, Geometry copy) = 0;
  virtual bool IsCopiedGeometry(Geometry geometry) const = 0;
};

class GYxSketchVisitor {
public:
  virtual ~GYxSketchVisitor() = default;
  virtual void Visit(OzeRef<GYxRigidSetInstance2> const& block) = 0;
  // Every other kind.
  virtual void VisitShape(OzeRef<GYxGeometry2> const& geometry) = 0;
};

// A visit gives a copy the numbers of the present source. Blocks are left to a derived class.
class GYxDerivedPartGeometryVisitor : public GYxSketchVisitor {
public:
  explicit GYxDerivedPartGeometryVisitor(GYxNodeSet& created) : m_created(created) {}

  void SetGeom2Src(OzeRef<GYxGeometry2> const& source) { m_source = source; }
  OzeRef<GYxGeometry2> GetGeom2Src() const { return m_source; }
  GYxNodeSet& Created() const { return m_created; }

  void VisitShape(OzeRef<GYxGeometry2> const& copy) override;

private:
  GYxNodeSet& m_created;
  OzeRef<GYxGeometry2> m_source;
};

struct GYxDerivedUtil {
  static bool IsSplineCurve(OzeRef<GYxGeometry2> const& geometry);
};

struct GYxDerivedPartUtil {
  using Sketch = OzeRef<GYxPlanarSketch> const&;

  // Puts a new copy into its sketch and into the map, and marks it.
  static void Adopt(OzeRef<GYxGeometry2> const& source, OzeRef<GYxGeometry2> const& copy, GeomMapWrapper& map,
                    Sketch into);
  // Makes and adopts its copy, through the copies of its points.
  static void CreateAndAddEachSpline(OzeRef<GYxGeometry2> const& source, GeomMapWrapper& map,
                                     GYxDerivedPartGeometryVisitor& visitor, Sketch into);
  // A curve that was cloned by itself still stands on its source's points: it gets their copies.
  static void UpdateCurvePointUses(GYxGeometry2 const& source, GYxGeometry2& copy, GeomMapWrapper const& map);
  // The same for the copies of all these.
  static void UpdateCurveKeyPoints(GeomMapWrapper const& map,
                                   std::vector<OzeRef<GYxGeometry2>> const& sources);
  // The copy's profile gets the loops that are new in the source's, and loses those whose curves are all
  // gone.
  static void UpdateProfile(GeomMapWrapper const& map, Sketch source, Sketch copy);
};
