#include "host/gy/features/GYxFeatureUtil.h"

#include <algorithm>
#include <cmath>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/core/GYxDeletion.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/oze/OzeNew.h"
#include "host/tjx/queries/TJxEdgeQueries.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxNameUtil.h"

namespace {

bool IsPartOf(WDxFeatureTag const& tag, WDxFeatureTag const& owner)
{
  bool const beginsWithTag = owner.size() >= tag.size() && std::equal(tag.begin(), tag.end(), owner.begin());
  return beginsWithTag || std::ranges::count(owner, tag.back()) > 0;
}

bool HadAHandIn(WDxFeatureTag const& tag, TJxFACE const& face)
{
  for (auto hand = WDxNameUtil::FindTagAttrib(face); hand; hand = WDxNameUtil::FindNextTagAttrib(hand)) {
    if (IsPartOf(tag, WDxNameUtil::GetFeatureTag(hand)))
      return true;
  }
  return false;
}

void CollectUpstream(OzeRef<GYxNode> const& node, GYxNodeSet& seen, GYxNodes& causesFirst)
{
  GYxNodeSet inputs;
  if (node->GetFragment())
    node->GetFragment()->GetImmediateDependencies(node, inputs);
  for (OzeRef<GYxNode> const& input : inputs) {
    auto const body = OzeCast<GYxBody>(input);
    if (!input->IsFeature() && !(body && body->FollowsHistory()) && seen.insert(input))
      CollectUpstream(input, seen, causesFirst);
  }
  causesFirst.push_back(node);
}

}  // namespace

BLxResult GYxFeatureUtil::DeleteNodes(GYxNodeSet const& nodes, bool notify)
{
  GYxDeletion::Delete(nodes, notify);
  return {};
}

BLxResult GYxFeatureUtil::DisconnectNodes(GYxNodeSet const& nodes, GYxNodeSet const& keep)
{
  GYxNodeSet unused = nodes;
  auto const isStillRead = [&](OzeRef<GYxNode> const& node) {
    GYxNodeSet readers;
    if (node && node->GetFragment())
      node->GetFragment()->GetImmediateDependents(node, readers);
    return std::ranges::any_of(
        readers, [&](auto const& reader) { return !unused.contains(reader) && !keep.contains(reader); });
  };
  // A node that stays keeps what feeds it, so look again from the start.
  for (auto stays = std::ranges::find_if(unused, isStillRead); stays != unused.end();
       stays = std::ranges::find_if(unused, isStillRead))
    unused.erase(OzeRef<GYxNode>(*stays));

  for (OzeRef<GYxNode> const& node : unused)
    Oze::Delete(node);
  return {};
}

OzeRef<GYxFeature> GYxFeatureUtil::GetFeature(WDxFeatureTag const& tag, OzeRef<GYxFragment> const& fragment)
{
  for (auto entry = tag.rbegin(); fragment && entry != tag.rend(); ++entry) {
    OzeRef<GYxNode> const node = fragment->GetNode(entry->NodeId());
    if (!OzeCast<GYxPattern>(node))
      return OzeCast<GYxFeature>(node);
  }
  return {};
}

void GYxFeatureUtil::GetFeatureFaces(TJxBODY const& body, WDxFeatureTag const& tag,
                                     std::vector<TJxFACE>& faces)
{
  if (!tag.empty())
    std::ranges::copy_if(tjx::get_all_faces(body), std::back_inserter(faces),
                         [&](TJxFACE const& face) { return HadAHandIn(tag, face); });
}

GYxNodes GYxFeatureUtil::GetUpstreamNodes(OzeRef<GYxNode> const& node)
{
  GYxNodeSet seen{node};
  GYxNodes nodes;
  if (node)
    CollectUpstream(node, seen, nodes);
  return nodes;
}

void GYxFeatureUtil::GetInputBrepIds(OzeRef<GYxNode> const& selection, GYxNodes& identifiers)
{
  std::ranges::copy_if(GetUpstreamNodes(selection), std::back_inserter(identifiers),
                       [](OzeRef<GYxNode> const& node) { return OzeCast<GYxBrepId>(node).HasTarget(); });
}

bool GYxFeatureUtil::GenerateToleranceInfo(IFxHoleDataToleranceInfo& info, OzeRef<GYxReal> const& real)
{
  auto const limits = real ? real->FindAttribute<GYxRealToleranceAttribute>() : nullptr;
  if (limits)
    info.Set(true, limits->upper, limits->lower);
  return limits.HasTarget();
}

void GYxFeatureUtil::RecordUnits(OzeRef<GYxComponent> const& component)
{
  TJxBrepComponent* const records = GYxFeatureTypeUtil::GetBrepComponent(component);
  OzeRef<GYxUnitManager> const units = GYxUnitManager::LookupUnitManager(component);
  if (!records || !units)
    return;
  std::wstring length, angle;
  units->LengthUnit().ReconstructString(units, length, 1.0, GYxUnit::kPlain);
  units->AngleUnit().ReconstructString(units, angle, 1.0, GYxUnit::kPlain);
  records->SetUnitLength(length);
  records->SetUnitAngle(angle);
}

// Lengths are rounded to the kernel's resolution, so that noise does not decide between equal edges.
void GYxFeatureUtil::GetEdgeMapForFace(TJxFACE const& face, std::map<TJxEDGE, double>& weights)
{
  for (TJxEDGE const& edge : tjx::get_all_edges(face))
    weights[edge] = std::round(tjx::edge_length(edge) / tjx::get_resabs()) * tjx::get_resabs();
}
