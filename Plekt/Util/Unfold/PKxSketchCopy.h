// Keeps the geometry of one sketch in another, point for point and curve for curve, in sketch coordinates.
// For the copies of unfold and refold, and for those on the blank.
#pragma once

#include <map>

#include "host/gy/sketches/GYxDerivedPartUtil.h"

// Over a map from each source to its copy, which its owner stores. It marks copies as those of an unfold.
class SketchGeomMap : public GeomMapWrapper {
public:
  using Map = std::map<OzeRef<GYxGeometry2>, OzeRef<GYxGeometry2>>;

  explicit SketchGeomMap(Map* map) : m_map(*map) {}

  OzeRef<GYxGeometry2> GetMappedGeometry(Geometry source) const override;
  // An entry that is there stays.
  void AddMappedGeometry(Geometry source, Geometry copy) override { m_map.emplace(source, copy); }
  void RemoveMappedGeometry(Geometry source) override { m_map.erase(source); }
  void AddCopyAttribute(Geometry source, Geometry copy) override;
  bool IsCopiedGeometry(Geometry geometry) const override
  {
    return geometry && geometry->IsCopiedURGeometry();
  }

  void RemoveDeadEntries();

private:
  Map& m_map;
};

class PKxSketchGeometryVisitor : public GYxDerivedPartGeometryVisitor {
public:
  explicit PKxSketchGeometryVisitor(GYxNodeSet& created) : GYxDerivedPartGeometryVisitor(created) {}

  // Its place, and the places of the blocks within it.
  void Visit(OzeRef<GYxRigidSetInstance2> const& copy) override;
};

// An override whose path is empty ends the copying.
void CopyFlexibleInstanceOverrides(OzeRef<GYxRigidSetInstance2> const& source,
                                   OzeRef<GYxRigidSetInstance2> const& copy);

// Copies follow their sources, new sources get one, those without a source go. What was drawn into `copy`
// itself stays. The two may lie in different parts of a document. `created` receives the new copies.
void SynchronizeSketchGeometry(OzeRef<GYxPlanarSketch> const& source, OzeRef<GYxPlanarSketch> const& copy,
                               SketchGeomMap& map, GYxNodeSet& created);
