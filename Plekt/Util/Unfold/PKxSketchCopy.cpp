/*
 * Brings the copy of a planar sketch into line with its source. SynchronizeSketchGeometry looks up
 * each source geometry in the map: one with a marked copy is refreshed through the visitor, one
 * without any is cloned, and marked copies whose source is gone are removed. The map is the
 * caller's and ties one run to the next, so the same one has to come back for the same pair of
 * sketches.
 */
#include "Plekt/Util/Unfold/PKxSketchCopy.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/sketches/GYxBlocks.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/PKxURCopyAttributes.h"
#include "host/oze/OzeCloneCommander.h"
#include "host/oze/OzeNew.h"
#include "host/oze/OzeNotifier.h"

namespace {

using Geometries = std::vector<OzeRef<GYxGeometry2>>;

// A copy of a block places the same definition.
void ClonePlainGeometry(Geometries const& sources, OzeRef<GYxPlanarSketch> const& into, GeomMapWrapper& map,
                        GYxNodeSet& created)
{
  // The calls to front() below need at least one source, and its fragment and segment stand for
  // those of all.
  if (sources.empty())
    return;
  OzeCloneCommander commander;
  commander.Map(sources.front()->GetFragment(), into->GetFragment());
  commander.MapSegment(sources.front()->GetSegment(), into->GetSegment());
  for (OzeRef<GYxGeometry2> const& source : sources)
    commander.Add(source);
  commander.CloneObjects();

  for (OzeRef<GYxGeometry2> const& source : sources) {
    OzeRef<GYxGeometry2> clone;
    if (!commander.CloneOf(source, clone))
      continue;
    GYxDerivedPartUtil::Adopt(source, clone, map, into);
    created.insert(clone);
    if (auto const block = OzeCast<GYxRigidSetInstance2>(source))
      CopyFlexibleInstanceOverrides(block, OzeCast<GYxRigidSetInstance2>(clone));
  }
}

}  // namespace

OzeRef<GYxGeometry2> SketchGeomMap::GetMappedGeometry(Geometry source) const
{
  auto const found = m_map.find(source);
  // An entry whose copy is dead counts as none, so the source is cloned afresh.
  return found != m_map.end() && found->second ? found->second : nullptr;
}

void SketchGeomMap::AddCopyAttribute(Geometry source, Geometry copy)
{
  OzeNew<PKxURCopyGeomAttribute>(copy, copy, source);
}

void SketchGeomMap::RemoveDeadEntries()
{
  std::erase_if(m_map, [](auto const& entry) { return !entry.first || !entry.second; });
}

void PKxSketchGeometryVisitor::Visit(OzeRef<GYxRigidSetInstance2> const& copy)
{
  auto const source = OzeCast<GYxRigidSetInstance2>(GetGeom2Src());
  if (!source || !copy)
    return;
  copy->MarkEdited(false);
  copy->SetInstanceTransform(source->GetInstanceTransform());
  CopyFlexibleInstanceOverrides(source, copy);
}

void CopyFlexibleInstanceOverrides(OzeRef<GYxRigidSetInstance2> const& source,
                                   OzeRef<GYxRigidSetInstance2> const& copy)
{
  // A rigid source also clears what the copy kept from a time when it was flexible.
  if (!source->IsFlexible()) {
    copy->UnsetFlag(GYxRigidSetInstance2::kFlexible);
    copy->RemoveFlexibleInstanceAttribute();
    return;
  }
  copy->SetFlag(GYxRigidSetInstance2::kFlexible);
  auto const given = source->GetFlexibleInstanceAttribute(false),
             taken = copy->GetFlexibleInstanceAttribute(true);
  // Emptied before the source's attribute is tested, so positions that the source has dropped
  // don't linger, even when it has no overrides at all.
  taken->Reset();
  if (!given)
    return;
  for (GYxInstancePath path : given->GetAllOverrideInstPaths()) {
    if (path.empty())
      return;
    KyGeMatrix2d position;
    given->GetOverridePosition(path, position);
    // The position is read first, as the source knows only its own path. Then {source, inner}
    // becomes {copy, inner}, and the override lands on the copy's instance.
    std::ranges::replace(path, source, copy);
    taken->SetOverridePosition(path, position);
    OzeNotifier::NotifyOf(
        GYxRigidSetInstance2Event(copy, GYxRigidSetInstance2Event::kOverrideSet, path, position));
  }
}

void SynchronizeSketchGeometry(OzeRef<GYxPlanarSketch> const& source, OzeRef<GYxPlanarSketch> const& copy,
                               SketchGeomMap& map, GYxNodeSet& created)
{
  map.RemoveDeadEntries();
  PKxSketchGeometryVisitor visitor(created);
  Geometries const sources = source->GetGeometries();
  // The orphans are listed before anything is cloned, so new clones are not among them.
  Geometries plain, splines, orphans = copy->GetGeometries();
  GYxNodeSet followers;
  for (OzeRef<GYxGeometry2> const& geometry : sources) {
    OzeRef<GYxGeometry2> const follower = map.GetMappedGeometry(geometry);
    followers.insert(follower);
    if (!follower) {
      (GYxDerivedUtil::IsSplineCurve(geometry) ? splines : plain).push_back(geometry);
    } else if (map.IsCopiedGeometry(follower)) {
      // The visitor takes its source from here, so this has to come before Accept.
      visitor.SetGeom2Src(geometry);
      follower->Accept(visitor);
      follower->SetFlag(GYxGeometry2::kRefreshed);
    }
  }

  ClonePlainGeometry(plain, copy, map, created);
  for (OzeRef<GYxGeometry2> const& spline : splines)
    GYxDerivedPartUtil::CreateAndAddEachSpline(spline, map, visitor, copy);
  // First, so that a curve which has changed its point doesn't go with the old one.
  GYxDerivedPartUtil::UpdateCurveKeyPoints(map, sources);

  // Say the copy holds a, whose source remains, c, whose source is gone, and x, which has no copy
  // mark. Only c is left to delete.
  std::erase_if(orphans, [&](auto const& geometry) {
    return followers.contains(geometry) || !map.IsCopiedGeometry(geometry);
  });
  copy->DeleteOrBreakLinkGeometries(orphans);
  map.RemoveDeadEntries();
}
