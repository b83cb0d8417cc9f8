#include "host/gy/features/GYxBrowserUtil.h"

#include <algorithm>

#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxAssociatedNodeAttribute.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxAssociatedNodeAttribute, GYxAttribute, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D2000000190B}")

void GYxAssociatedNodeAttribute::Fields(OzeFields& f)
{
  f(m_parent);
}

OzeRef<GYxNode> GYxBrowserUtil::GetStopNode(OzeRef<GYxFragment> const& fragment)
{
  OzeRef<GYxPart> const part = GYxPart::Of(fragment);
  return part ? part->GetStopNode() : nullptr;
}

GYxNodes GYxBrowserUtil::GetTopLevelBrowserNodes(OzeRef<GYxFragment> const& fragment)
{
  if (OzeRef<GYxPart> const part = GYxPart::Of(fragment)) {
    GYxNodes nodes = part->GetBrowserNodes();
    std::erase(nodes, part->GetStopNode());
    return nodes;
  }
  // A template has no browser of its own: it shows its features in order of creation.
  GYxNodes nodes = fragment ? fragment->GetNodes() : GYxNodes();
  std::erase_if(nodes, [](OzeRef<GYxNode> const& node) {
    return GYxBrowserCollector::ParentOf(*node) || !(node->IsFeature() || OzeCast<GYxBrowserCollector>(node));
  });
  return nodes;
}

std::uint32_t GYxBrowserUtil::GetPlace(OzeRef<GYxNode> const& node)
{
  if (!node || !node->GetFragment())
    return 0;
  if (std::uint32_t const own = node->GetChronoId())
    return own;
  OzeRef<GYxFeature> const user = node->GetFragment()->FirstSuccessor<GYxFeature>(node);
  return user ? user->GetChronoId() : 0;
}

bool GYxBrowserUtil::IsAnyNode1AboveAnyNode2(OzeRef<GYxNode> const& first, OzeRef<GYxNode> const& second)
{
  std::uint32_t const place = GetPlace(first);
  return place != 0 && place < GetPlace(second);
}

bool GYxBrowserUtil::IsAnyNodeAboveStopNode(OzeRef<GYxNode> const& node)
{
  return node && IsAnyNode1AboveAnyNode2(node, GetStopNode(node->GetFragment()));
}

bool GYxBrowserUtil::IsNodeJustAboveStopNode(OzeRef<GYxNode> const& node)
{
  std::uint32_t const place = GetPlace(node);
  return place != 0 && place + 1 == GetPlace(GetStopNode(node->GetFragment()));
}

bool GYxBrowserUtil::DoesBrowserLabelExist(OzeRef<GYxFragment> const& fragment, std::wstring const& label)
{
  return std::ranges::any_of(fragment->GetNodes(),
                             [&](OzeRef<GYxNode> const& node) { return node->GetBrowserLabel() == label; });
}

void GYxBrowserUtil::NestBrowserNode(OzeRef<GYxNode> const& parent, OzeRef<GYxNode> const& child)
{
  Oze::Delete(child->FindAttribute<GYxAssociatedNodeAttribute>());
  OzeNew<GYxAssociatedNodeAttribute>(child, child, parent);
  if (OzeRef<GYxPart> const part = GYxPart::Of(*parent))
    part->MakeBrowserVisible(child, parent, kAfter);
}
