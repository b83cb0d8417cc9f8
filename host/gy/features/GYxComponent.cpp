#include "host/gy/features/GYxComponent.h"

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxComputeContextBodyAttributes.h"
#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"
#include "host/gy/core/GYxComputeContextAttributes.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxKeptBodies.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"
#include "host/gy/features/GYxToolCodes.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/wd/WDxNameTable.h"
#include "host/wd/WDxNameUtil.h"

OZE_CLASS(GYxComplexTemplate, GYxTemplate, 0, 0, "{0DB8D511-8A7F-4F46-8559-93283FDDF72D}")
OZE_CLASS(GYxDesignUnit, GYxComplexTemplate, 0, 0, "{F083D22D-533D-47ED-952D-F19C6D8FD39B}")
OZE_CLASS(GYxComponent, GYxDesignUnit, 1, 0, "{E1A8AB76-5A5A-4DE8-8FE8-740CD92639BA}")

GYxComplexTemplate::GYxComplexTemplate(BLxGUID const& guid, std::uint32_t flags, std::uint32_t resourceId)
    : GYxTemplate(guid, resourceId, flags),
      m_fragment(OzeNew<GYxFragment>(this)),
      m_nameTable(OzeNew<WDxNameTable>(this))
{
  m_fragment->SetContainer(this);
}

GYxComplexTemplate::~GYxComplexTemplate()
{
  if (m_fragment)
    m_fragment->SetContainer({});
  Oze::Delete(m_fragment);
  Oze::Delete(m_nameTable);
}

void GYxComplexTemplate::Fields(OzeFields& f)
{
  f(m_fragment, m_nameTable);
}

std::vector<GYxStamp> GYxComplexTemplate::Stamps() const
{
  std::vector<GYxStamp> stamps;
  for (OzeRef<GYxNode> const& node : m_fragment->GetNodes())
    stamps.push_back(node->GetStamp());
  return stamps;
}

BLxResult GYxComplexTemplate::GetTools(std::vector<OzeRef<GYxState>> const& arguments,
                                       std::vector<Tool>& tools)
{
  if (!m_fragment)
    return BLxError(kTemplateWithoutFeatures, "gy/GYxComponent");
  for (std::size_t position = 0; position < GetArgs().size(); ++position) {
    auto const parameter = OzeCast<GYxReal>(GetArgs()[position]->GetParameter());
    if (auto const given = GYxArgument<GYxReal>(arguments, position); parameter && given && !given->IsNull())
      parameter->SetValue(given->GetValue());
  }
  BLxResult const result = m_tools.empty() || Stamps() != m_stampsOfTools ? BuildTools() : BLxResult();
  tools = m_tools;
  return result;
}

BLxResult GYxComplexTemplate::BuildTools()
{
  m_tools.clear();
  GYxComputeContext context(true);
  context.Emplace<GYxComputeContextTrialAttribute>();
  auto& made = context.Emplace<GYxComputeContextBodyAccumulatorAttribute>()->GetDataStack();

  // Features come last and as they were made, for that is the order of their tools.
  GYxNodes nodes = m_fragment->SortNodesComputeOrder(m_fragment->GetNodes());
  std::erase_if(nodes, [](OzeRef<GYxNode> const& node) { return node->IsFeature(); });
  GYxNodes const features = GYxBrowserUtil::GetTopLevelBrowserNodes(m_fragment);
  nodes.insert(nodes.end(), features.begin(), features.end());
  if (BLxResult computed = m_fragment->ComputeSetNoSort(nodes, &context); !computed.IsOk())
    return computed;
  if (made.empty() || made.size() != features.size())
    return BLxError(features.empty() ? kTemplateWithoutFeatures : kFeatureNotBuilt, "gy/GYxComponent");

  for (GYxComputeContextBodyAccumulatorData const& tool : made) {
    WDxNameUtil::KeepMakersInNames(tool.body);
    m_tools.push_back({tool.body, tool.operation});
  }
  m_stampsOfTools = Stamps();
  return {};
}

void GYxComponent::CreateChildTransaction()
{
  GYxKeptBodies::Holders holders;
  std::vector<std::pair<TJxBODY, TJxKept>> surrogates;
  if (OzeRef<GYxPart> const part = GYxPart::Of(GetFragment()))
    for (OzeRef<GYxBody> const& body : part->GetBodies()) {
      holders.emplace_back(body);
      if (body->HasSurrogateBody())
        surrogates.emplace_back(body->GetModelerBody(), tjx::keep(body->GetModelerBody()));
    }
  if (OzeRef<GYxNode> const computing = GetFragment()->GetComputingNode())
    if (auto const cache = computing->FindAttribute<GYxToolBodyCacheAttribute>())
      holders.emplace_back(cache);

  m_waysBack.emplace_back([kept = GYxKeptBodies(holders), holders, surrogates] {
    kept.PutBack(holders);
    tjx::put_back(surrogates);
  });
}

void GYxComponent::CommitChildTransaction()
{
  m_waysBack.pop_back();
}

void GYxComponent::AbortChildTransaction()
{
  m_waysBack.back()();
  m_waysBack.pop_back();
}

void GYxComponent::Fields(OzeFields& f)
{
  if (f.Version() >= 1)
    f(m_records);
}

TJxBrepComponent* GYxFeatureTypeUtil::GetBrepComponent(OzeRef<GYxComponent> const& component)
{
  return component ? &component->GetBrepComponent() : nullptr;
}
