#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"

#include <algorithm>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/sketches/GYxAltRepWire.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxSketchOccGeom.h"
#include "host/gy/sketches/GYxSketchUtil.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"

OZE_CLASS(GYxPunchToolTransformMap, GYxDirectedConstraint, 1, 0xF18, "{FABE1977-77CC-11D5-9761-0010B50A9FAB}",
          GYxSketchOccGeom)

namespace {

// Object flag of the sketch that holds the locator, and of all that is drawn in it.
constexpr std::uint32_t kOfPunchTool = 0x1000;

BLxResult NotComputed()
{
  return BLxResultCode{kConstraintComatose};
}

bool IsPlaced(GYxSketchOccGeom const& point)
{
  OzeRef<GYxPlanarSketch> const sketch = point.GetPlanarSketch();
  return sketch && sketch->GetTransform() && sketch->GetNormal();
}

// The point, and the blocks through which it is seen.
GYxNodeSet DrawnBy(GYxSketchOccGeom const& point)
{
  GYxNodeSet nodes{point.GetGeometry()};
  for (OzeRef<GYxRigidSetInstance2> const& instance : point.GetSketchOccPath())
    nodes.insert(instance);
  return nodes;
}

void MarkAsPunchTool(OzeRef<GYxPlanarSketch> const& plan)
{
  if (!plan)
    return;
  plan->SetFlag(kOfPunchTool);
  for (OzeRef<GYxGeometry2> const& geometry : plan->GetGeometries())
    geometry->SetFlag(kOfPunchTool);
}

}  // namespace

GYxPunchToolTransformMap::GYxPunchToolTransformMap(OzeRef<GYxFragment> const& fragment,
                                                   OzeRef<GYxPoint2> const& locator,
                                                   OzeRef<GYxReal> const& angle,
                                                   OzeRef<GYxTransform> const& original)
    : GYxDirectedConstraint(fragment), m_locator(locator), m_angle(angle), m_original(original)
{
}

void GYxPunchToolTransformMap::Fields(OzeFields& fields)
{
  if (fields.Version() >= 1) {
    fields(m_centres);
  } else {
    std::vector<OzeRef<GYxGeometry2>> points;
    for (GYxSketchOccGeom const& centre : m_centres)
      points.push_back(centre.GetGeometry());
    fields(points);
    m_centres.assign(points.begin(), points.end());
  }
  fields(m_transforms, m_locator, m_angle, m_original);
  m_transforms.resize(m_centres.size());
}

// ---- The points

void GYxPunchToolTransformMap::PointsChanged()
{
  MarkEdited();
  GetFragment()->DependencyChange(this);
}

BLxResult GYxPunchToolTransformMap::AddPoint(GYxSketchOccGeom const& point)
{
  if (std::ranges::count(m_centres, point) > 0)
    return {};
  if (!m_centres.empty() && point.GetPlanarSketch() != GetPlanarSketch())
    return NotComputed();
  if (OzeRef<GYxPlanarSketch> const sketch = point.GetPlanarSketch())
    sketch->TagInBlock(point);
  m_transforms.push_back(OzeNew<GYxTransform>(this, GetFragment()));
  m_centres.push_back(point);
  PointsChanged();
  return {};
}

BLxResult GYxPunchToolTransformMap::Remove(GYxSketchOccGeom const& point)
{
  auto const found = std::ranges::find(m_centres, point);
  if (found == m_centres.end())
    return {};
  auto const transform = m_transforms.begin() + (found - m_centres.begin());
  Oze::Delete(*transform);
  m_transforms.erase(transform);
  m_centres.erase(found);
  PointsChanged();
  return {};
}

BLxResult GYxPunchToolTransformMap::RemoveAll()
{
  while (!m_centres.empty())
    Remove(m_centres.front());
  return {};
}

OzeRef<GYxTransform> GYxPunchToolTransformMap::GetTransform(GYxSketchOccGeom const& point) const
{
  auto const found = std::ranges::find(m_centres, point);
  return found == m_centres.end() ? nullptr : m_transforms[found - m_centres.begin()];
}

OzeRef<GYxPlanarSketch> GYxPunchToolTransformMap::GetPlanarSketch() const
{
  return m_centres.empty() ? nullptr : m_centres.front().GetPlanarSketch();
}

double GYxPunchToolTransformMap::GetAngleValue() const
{
  return m_angle ? m_angle->GetValue() : 0;
}

// ---- The placements

KyGeMatrix3d GYxPunchToolTransformMap::ComputeTransform(GYxSketchOccGeom const& centre,
                                                        OzeRef<GYxPoint2> const& locator, double angle)
{
  OzeRef<GYxPlanarSketch> const sketch = centre.GetPlanarSketch();
  KyGeMatrix3d plane = sketch->GetTransform()->GetTransform();
  if (auto const onFace = OzeCast<GYxFaceAligner>(GYxSketchUtil::SketchAligner(sketch));
      onFace && onFace->GetTransformIn())
    plane = plane * onFace->GetTransformIn()->GetTransform().inverse();

  KyGePoint3d const held = plane * KyGePoint3d(locator->GetPosition().x, locator->GetPosition().y, 0);
  KyGePoint3d const target = GYxIPoint2(centre).GetPosition3d();
  return KyGeMatrix3d::rotation(angle, sketch->GetNormal()->GetVector(), target) *
         KyGeMatrix3d::translation(target - held) * plane;
}

OzeRef<GYxPoint2> GYxPunchToolTransformMap::FindLocator() const
{
  OzeRef<GYxFragment> const fragment = m_original ? m_original->GetFragment() : nullptr;
  auto const plan = fragment ? fragment->ImmediateSuccessor<GYxPlanarSketch>(m_original) : nullptr;
  return plan ? GYxLocatorOf(*plan) : nullptr;
}

BLxResult GYxPunchToolTransformMap::ComputeMap(double angle)
{
  if (!m_locator)
    m_locator = FindLocator();
  if (!m_locator || !std::ranges::all_of(m_centres, IsPlaced))
    return NotComputed();
  for (std::size_t i = 0; i < m_centres.size(); ++i) {
    KyGeMatrix3d const placement = ComputeTransform(m_centres[i], m_locator, angle);
    if (i == 0 && m_original)
      m_original->SetTransform(placement);
    if (m_transforms[i])
      m_transforms[i]->SetTransform(placement);
  }
  return {};
}

BLxResult GYxPunchToolTransformMap::Compute(GYxComputeContext*)
{
  PropagateHealthToSelf();
  if (!m_locator)
    SetComatose();
  else if ((m_locator->Flags() & kOfPunchTool) == 0)
    MarkAsPunchTool(m_locator->GetPlanarSketch());

  if (m_centres.empty())
    SetSick();
  if (m_centres.empty() || IsComatose())
    return NotComputed();
  // The plan stands on what this makes, so its own turn comes later.
  BLxResult result = m_locator->GetPlanarSketch() ? m_locator->GetPlanarSketch()->Solve() : BLxResult();
  if (result.IsOk())
    result = ComputeMap(GetAngleValue());
  if (!result.IsOk())
    SetComatose();
  return result;
}

// ---- Its place in the graph

// Without points, the first sketch of the punch.
OzeRef<GYxNode> GYxPunchToolTransformMap::PlacementSketch() const
{
  if (!m_centres.empty() || !m_original)
    return GetPlanarSketch();
  GYxNodes sketches;
  if (auto const punch = GetFragment()->ImmediateSuccessor<GYxFeature>(m_original))
    punch->GetSketches(sketches);
  return sketches.empty() ? nullptr : sketches.front();
}

// Without points there is no sketch to wait for: the punch's plan stands on what the map makes.
void GYxPunchToolTransformMap::GetDependencies(GYxDependencies* dependencies) const
{
  for (GYxSketchOccGeom const& centre : m_centres)
    dependencies->insert(DrawnBy(centre));
  dependencies->insert(GetPlanarSketch());
  dependencies->insert({m_angle, m_locator});
}

void GYxPunchToolTransformMap::GetDependents(GYxDependencies* dependents) const
{
  for (OzeRef<GYxTransform> const& transform : m_transforms)
    dependents->insert(transform);
  dependents->insert(m_original);
}

GYxNodeSet GYxPunchToolTransformMap::GetDeleteNominees() const
{
  GYxNodeSet nominees{PlacementSketch(), m_locator ? m_locator->GetPlanarSketch() : nullptr, m_angle};
  GetDependents(&nominees);
  return nominees;
}

void GYxPunchToolTransformMap::PreDeleteNotify(GYxNodeSet const& deleted)
{
  for (GYxSketchOccGeom const& centre : std::vector(m_centres))
    if (std::ranges::any_of(DrawnBy(centre), [&](auto const& node) { return deleted.contains(node); }))
      Remove(centre);
}

void GYxPunchToolTransformMap::CacheValue()
{
  for (OzeRef<GYxTransform> const& transform : m_transforms)
    if (transform)
      transform->CacheValue();
}

void GYxPunchToolTransformMap::RestoreValue()
{
  for (OzeRef<GYxTransform> const& transform : m_transforms)
    if (transform)
      transform->RestoreValue();
}
