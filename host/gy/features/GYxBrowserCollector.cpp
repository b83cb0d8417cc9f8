#include "host/gy/features/GYxBrowserCollector.h"

#include "host/blx/BLxGUID.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxBrowserCollector, GYxDirectedConstraint, 0, 0, "{0BDE11AF-5909-4BA7-9F30-6E3BA117720D}")

void GYxBrowserCollector::Fields(OzeFields& f)
{
  f(m_children);
}

OzeRef<GYxBrowserCollector> GYxBrowserCollector::ParentOf(GYxNode const& child)
{
  auto const mark = child.FindAttribute<GYxBrowserCollectorChildAttribute>();
  return mark ? mark->GetParent() : nullptr;
}

void GYxBrowserCollector::GetSketches(GYxNodes& sketches) const
{
  for (OzeRef<GYxNode> const& child : m_children) {
    if (auto const feature = OzeCast<GYxFeature>(child))
      feature->GetSketches(sketches);
  }
}

void GYxBrowserCollector::EnableAdaptive(bool adaptive)
{
  if (adaptive)
    SetFlag(GYxFeature::kAdaptive);
  else
    UnsetFlag(GYxFeature::kAdaptive);
}

void GYxBrowserCollector::AddChild(OzeRef<GYxNode> child)
{
  if (OzeRef<GYxBrowserCollector> const former = ParentOf(*child))
    former->RemoveChild(child);
  m_children.push_back(child);
  OzeNew<GYxBrowserCollectorChildAttribute>(this, child, this);
  if (child->GetBrowserLabel().empty())
    child->MakeDefaultBrowserLabel();
  MarkEdited();
}

void GYxBrowserCollector::RemoveChild(OzeRef<GYxNode> child)
{
  if (std::erase(m_children, child) == 0)
    return;
  if (child)
    child->DeleteAttribute(child->FindAttribute<GYxBrowserCollectorChildAttribute>());
  MarkEdited();
}

void GYxBrowserCollector::Suppress(bool suppressed)
{
  SetDirectlySuppressed(suppressed);
  for (OzeRef<GYxNode> const& child : m_children) {
    if (child)
      child->SetDirectlySuppressed(suppressed);
  }
}

void GYxBrowserCollector::GetDependencies(GYxDependencies* dependencies) const
{
  for (OzeRef<GYxNode> const& child : m_children)
    dependencies->insert(child);
}

GYxNodeSet GYxBrowserCollector::GetDeleteNominees() const
{
  GYxNodeSet nominees = GYxDirectedConstraint::GetDeleteNominees();
  GYxBrowserCollector::GetDependencies(&nominees);
  return nominees;
}
