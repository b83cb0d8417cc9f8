/*
 * Registers each factory for as long as it lives and finds templates by GUID, creating a template
 * in the template segment the first time it is asked for.
 */
#include "host/gy/features/GYxTemplateFactory.h"

#include <algorithm>

#include "host/gy/features/GYxTemplate.h"
#include "host/oze/OzeNew.h"

namespace {

std::vector<GYxTemplateFactory*>& Registry()
{
  // Made on first use, so factories that are static objects elsewhere can register whatever the
  // order of initialization.
  static std::vector<GYxTemplateFactory*> factories;
  return factories;
}

}  // namespace

GYxTemplateFactory::GYxTemplateFactory(BLxGUID const& guid, std::uint32_t resourceId, Creator creator)
    : m_guid(guid), m_resourceId(resourceId), m_creator(std::move(creator))
{
  Registry().push_back(this);
}

GYxTemplateFactory::~GYxTemplateFactory()
{
  std::erase(Registry(), this);
}

OzeRef<GYxTemplate> GYxTemplateFactory::Find(BLxGUID const& guid)
{
  auto const found = std::ranges::find(Registry(), guid, &GYxTemplateFactory::m_guid);
  if (found == Registry().end())
    return {};
  GYxTemplateFactory& factory = **found;
  // Later calls share this template. Should the creator return an empty reference, the next call
  // tries again.
  if (!factory.m_template)
    factory.m_template = factory.m_creator(Oze::TemplateSegment());
  return factory.m_template;
}

std::vector<GYxTemplateFactory*> const& GYxTemplateFactory::All()
{
  return Registry();
}
