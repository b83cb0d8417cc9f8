#include "host/gy/core/GYxComputeContext.h"

#include <algorithm>

#include "host/gy/core/GYxComputeContextAttributes.h"

GYxComputeContextAttribute::~GYxComputeContextAttribute() = default;

void GYxComputeContextAttribute::PreComputePreRollback(GYxNodeSet const&) {}

void GYxComputeContextAttribute::PostComputeAll(GYxNodeSet const&) {}

void GYxComputeContextAttribute::PreCompute(GYxNodeSet const&) {}

void GYxComputeContextAttribute::PostCompute(GYxNodeSet const&) {}

BLxResult GYxComputeContextAttribute::PreNodeCompute(OzeRef<GYxNode>)
{
  return {};
}

BLxResult GYxComputeContextAttribute::PostNodeCompute(OzeRef<GYxNode>)
{
  return {};
}

void GYxComputeContextAttribute::PostNodeComputeFailed(OzeRef<GYxNode>) {}

GYxComputeContext::GYxComputeContext(bool nested) : m_nested(nested) {}

GYxComputeContext::~GYxComputeContext() = default;

bool GYxComputeContext::IsSurrogateCompute() const
{
  return GetAttribute<GYxComputeContextSurrogateAttrib>() != nullptr;
}

void GYxComputeContext::AddAttribute(GYxComputeContextAttribute* attribute)
{
  if (attribute)
    m_attributes.emplace_back(attribute);
}

std::unique_ptr<GYxComputeContextAttribute> GYxComputeContext::RemoveAttribute(
    GYxComputeContextAttribute* attribute)
{
  auto const place =
      std::ranges::find_if(m_attributes, [&](auto const& own) { return own.get() == attribute; });
  if (place == m_attributes.end())
    return nullptr;
  std::unique_ptr<GYxComputeContextAttribute> removed = std::move(*place);
  m_attributes.erase(place);
  return removed;
}

WDxFeatureId GYxComputeContextFeatureTagAttribute::PopFeatureId()
{
  if (m_tag.empty())
    return {};
  WDxFeatureId const id = m_tag.back();
  m_tag.pop_back();
  return id;
}

WDxName GYxComputeContextFeatureTagAttribute::Substituted(WDxName const& name) const
{
  auto const partner = m_partners.find(name.Id());
  return partner == m_partners.end() ? name : partner->second;
}
