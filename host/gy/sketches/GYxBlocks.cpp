#include "host/gy/sketches/GYxBlocks.h"

#include <algorithm>

#include "host/gy/sketches/GYxDerivedPartUtil.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"

OZE_CLASS(GYxSketchRigidSetDef, GYxNode, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001802}")
OZE_CLASS(GYxSketchFlexibleInstancesAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001803}")
OZE_CLASS(GYxRigidSetInstance2, GYxGeometry2, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001804}")

std::vector<GYxInstancePath> GYxSketchFlexibleInstancesAttribute::GetAllOverrideInstPaths() const
{
  std::vector<GYxInstancePath> paths;
  std::ranges::transform(m_overrides, std::back_inserter(paths), &Override::path);
  return paths;
}

bool GYxSketchFlexibleInstancesAttribute::GetOverridePosition(GYxInstancePath const& path,
                                                              KyGeMatrix2d& position) const
{
  auto const found = std::ranges::find(m_overrides, path, &Override::path);
  if (found != m_overrides.end())
    position = found->position;
  return found != m_overrides.end();
}

void GYxSketchFlexibleInstancesAttribute::SetOverridePosition(GYxInstancePath const& path,
                                                              KyGeMatrix2d const& position)
{
  auto const found = std::ranges::find(m_overrides, path, &Override::path);
  (found == m_overrides.end() ? m_overrides.emplace_back() : *found) = {path, position};
  if (auto const instance = OzeCast<GYxNode>(OwnerNode()))
    instance->MarkEdited();
}

void GYxSketchFlexibleInstancesAttribute::Override::Fields(OzeFields& f)
{
  f(path, position.entry);
}

void GYxSketchFlexibleInstancesAttribute::Fields(OzeFields& f)
{
  f(m_overrides);
}

OzeRef<GYxSketchFlexibleInstancesAttribute> GYxRigidSetInstance2::GetFlexibleInstanceAttribute(bool create)
{
  auto const found = FindAttribute<GYxSketchFlexibleInstancesAttribute>();
  return found || !create ? found : OzeNew<GYxSketchFlexibleInstancesAttribute>(this, this);
}

void GYxRigidSetInstance2::RemoveFlexibleInstanceAttribute()
{
  if (auto const found = GetFlexibleInstanceAttribute(false))
    DeleteAttribute(found);
}

KyGePoint2d GYxFromBlockToSketch(GYxInstancePath path, KyGePoint2d point)
{
  for (; !path.empty(); path.pop_back()) {
    KyGeMatrix2d place = path.back()->GetInstanceTransform();
    if (auto const overrides = path.front()->GetFlexibleInstanceAttribute(false);
        overrides && path.size() > 1 && path.front()->IsFlexible())
      overrides->GetOverridePosition(path, place);
    point = place * point;
  }
  return point;
}

std::vector<double> GYxRigidSetInstance2::GetShapeValues() const
{
  std::vector<double> values{IsFlexible() ? 1.0 : 0.0};
  auto const append = [&](KyGeMatrix2d const& matrix) {
    for (auto const& row : matrix.entry)
      values.insert(values.end(), row.begin(), row.end());
  };
  append(m_transform);
  if (auto const overrides = FindAttribute<GYxSketchFlexibleInstancesAttribute>())
    for (GYxInstancePath const& path : overrides->GetAllOverrideInstPaths())
      if (KyGeMatrix2d position; overrides->GetOverridePosition(path, position))
        append(position);
  return values;
}

void GYxRigidSetInstance2::Accept(GYxSketchVisitor& visitor)
{
  visitor.Visit(OzeRefTo(this));
}

void GYxRigidSetInstance2::Fields(OzeFields& f)
{
  f.Shared(m_definition);
  f(m_transform.entry);
}
