#include "host/gy/features/GYxPart.h"

#include <algorithm>

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureCodes.h"
#include "host/gy/features/GYxRemains.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeAs.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeEvent.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeRoots.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/entities/TJxPartition.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxBodyManager.h"

OZE_CLASS(GYxPart, GYxComponent, 0, 0, "{00DF4CA8-EF2B-468D-8EE0-97B9D7C2090E}")

namespace {

// Counts the updates that run inside each other: two parts that update each other would never end.
class UpdateDepth {
public:
  UpdateDepth() { ++s_depth; }
  UpdateDepth(UpdateDepth const&) = delete;
  ~UpdateDepth() { --s_depth; }
  bool IsTooDeep() const { return s_depth > kLimit; }

private:
  static constexpr int kLimit = 8;
  static inline int s_depth = 0;
};

// A feature that has failed tells the same as one that has not, but all its bodies are still there.
void EnterConsumedBodies(OzeRef<GYxFeature> const& feature, WDxBodyManager& manager)
{
  using namespace GYxFeatExtLib;
  GYxFeatureInterface* const kind =
      feature ? GYxFeatureInterfaceMap::Find(feature->GetTemplateGUID()) : nullptr;
  Bodies consumed, targets;
  if (kind)
    kind->GetConsumedBodies(feature, consumed);
  if (!consumed.empty())
    kind->GetTargetBodies(feature, targets);
  for (OzeRef<GYxBody> const& body : consumed) {
    if (!targets.empty() && !body->GetModelerBody())
      manager.Consume(body->GetNodeId(), targets.front()->GetNodeId());
  }
}

}  // namespace

GYxPart::GYxPart(std::wstring name, OzeSegment* brep, TJxBODY const& body)
    : m_name(std::move(name)), m_brep(brep ? brep : GetSegment()), m_brepName(m_brep->GetName())
{
  m_stopNode = OzeNew<GYxNode>(this, GetFragment());
  m_browser.push_back(m_stopNode);
  m_solidBody = OzeNew<GYxBody>(this, GetFragment(), body);
  if (body)
    tjx::copy_body(body, m_solidBody->m_start, tjx::PartitionOfOzeSegmented(m_brep));
}

void GYxPart::Fields(OzeFields& f)
{
  f(m_name, m_brepName, m_solidBody, m_bodies, m_stopNode, m_browser, m_lastComputedFeature);
}

BLxResult GYxPart::PostRestore(OzeMetaContext&)
{
  OzeSegment* const brep = GetSegment()->GetDatabase()->FindSegment(m_brepName);
  m_brep = brep ? brep : GetSegment();
  HistoryWalked();
  return {};
}

OzeRef<GYxPart> GYxPart::Of(OzeRef<GYxFragment> const& fragment)
{
  return fragment ? OzeCast<GYxPart>(fragment->GetContainer()) : nullptr;
}

OzeRef<GYxPart> GYxPart::Of(GYxNode const& node)
{
  return Of(node.GetFragment());
}

std::vector<OzeRef<GYxBody>> GYxPart::GetBodies() const
{
  std::erase_if(m_bodies, [](OzeRef<GYxBody> const& body) { return !body || !body->FollowsHistory(); });
  return m_bodies;
}

std::vector<OzeRef<GYxBody>> GYxPart::GetSolidBodies() const
{
  std::vector<OzeRef<GYxBody>> solids = GetBodies();
  std::erase_if(solids, [](OzeRef<GYxBody> const& body) { return body->GetType() != GYxBody::kSolid; });
  return solids;
}

OzeRef<GYxBody> GYxPart::GetBody(std::uint32_t bodyId) const
{
  return OzeCast<GYxBody>(GetFragment()->GetNode(bodyId));
}

OzeRef<GYxBody> GYxPart::GetBody(TJxENTITY const& entity) const
{
  TJxBODY const holder = tjx::get_body(entity);
  for (OzeRef<GYxBody> const& body : GetBodies()) {
    if (holder && body->GetModelerBody() == holder)
      return body;
  }
  return {};
}

bool GYxPart::IsTruncated(OzeRef<GYxBody> const& body) const
{
  for (OzeRef<GYxFeature> const& feature : GetAllFeatures()) {
    std::vector<OzeRef<GYxBody>> itsBodies;
    IFxFeatExtLibUtil::Get().GetBodies(feature, itsBodies);
    if (std::ranges::count(itsBodies, body) > 0)
      return !GYxBrowserUtil::IsAnyNodeAboveStopNode(feature);
  }
  return false;
}

GYxNodes GYxPart::GetBrowserNodes() const
{
  GYxNodes nodes = m_browser;
  std::erase(nodes, nullptr);
  return nodes;
}

// Each collector follows its children, as it does in computing.
GYxNodes GYxPart::ExpandedBrowser() const
{
  GYxNodes nodes;
  for (OzeRef<GYxNode> const& entry : m_browser) {
    if (auto const collector = OzeCast<GYxBrowserCollector>(entry))
      nodes.insert(nodes.end(), collector->GetChildren().begin(), collector->GetChildren().end());
    nodes.push_back(entry);
  }
  std::erase(nodes, nullptr);
  return nodes;
}

std::vector<OzeRef<GYxFeature>> GYxPart::GetAllFeatures() const
{
  std::vector<OzeRef<GYxFeature>> features;
  for (OzeRef<GYxNode> const& node : ExpandedBrowser()) {
    if (auto const feature = OzeCast<GYxFeature>(node))
      features.push_back(feature);
  }
  return features;
}

GYxNodes GYxPart::GetActiveFeatures() const
{
  GYxNodes features = ExpandedBrowser();
  features.erase(std::ranges::find(features, m_stopNode), features.end());
  std::erase_if(features, [](OzeRef<GYxNode> const& node) { return !node->IsFeature(); });
  return features;
}

std::map<OzeRef<GYxNode>, GYxNodes> GYxPart::GetSketchesByFeature() const
{
  std::map<OzeRef<GYxNode>, GYxNodes> sketches;
  OzeRef<GYxNode> feature;
  for (OzeRef<GYxNode> const& node : ExpandedBrowser()) {
    if (node == m_stopNode)
      break;
    if (node->IsFeature())
      feature = node;
    else if (feature && OzeCast<GYxPlanarSketch>(node))
      sketches[feature].push_back(node);
  }
  return sketches;
}

void GYxPart::GetAllSketches(std::vector<OzeRef<GYxPlanarSketch>>& sketches) const
{
  for (OzeRef<GYxNode> const& node : GetFragment()->GetNodes()) {
    if (auto* const sketch = OzeAs<GYxPlanarSketch>(node))
      sketches.push_back(sketch);
  }
}

std::uint32_t GYxPart::GetChronoId(OzeRef<GYxNode> const& node) const
{
  GYxNodes const nodes = ExpandedBrowser();
  auto const found = std::ranges::find(nodes, node);
  return found == nodes.end() ? 0 : static_cast<std::uint32_t>(found - nodes.begin()) + 1;
}

bool GYxPart::IsInBrowser(OzeRef<GYxNode> const& node) const
{
  return GetChronoId(node) != 0;
}

GYxNodeSet GYxPart::GetRemains(GYxNodeSet const& going) const
{
  bool const isOfHistory = std::ranges::any_of(
      going, [](OzeRef<GYxNode> const& node) { return node->IsFeature() || node->IsBrowserVisible(); });
  return isOfHistory ? GYxRemains::Of(going) : GYxNodeSet();
}

BLxResult GYxPart::MakeBrowserVisible(OzeRef<GYxNode> const& node, OzeRef<GYxNode> const& target,
                                      GYxBrowserUtil::EInsertionLocationType location)
{
  bool const after = location == GYxBrowserUtil::kAfter;
  if (!node || (after && (target == node || std::ranges::count(m_browser, target) == 0)))
    return BLxError(kNotInBrowser, "gy/GYxPart");

  std::erase(m_browser, node);
  auto const place =
      after ? std::ranges::find(m_browser, target) + 1 : std::ranges::find(m_browser, m_stopNode);
  m_browser.insert(place, node);
  if (node == m_stopNode)
    node->MarkEdited();
  if (node->GetBrowserLabel().empty())
    node->MakeDefaultBrowserLabel();
  return {};
}

std::vector<std::uint64_t> GYxPart::SolidStamps() const
{
  std::vector<std::uint64_t> stamps;
  for (OzeRef<GYxBody> const& solid : GetSolidBodies())
    stamps.push_back(tjx::get_stamp(solid->GetModelerBody()));
  return stamps;
}

BLxResult GYxPart::UpdateComponent(GYxComputeContext* context)
{
  UpdateDepth const depth;
  if (depth.IsTooDeep())
    return BLxError(kPartsUpdateEachOther, "gy/GYxPart", {m_name});

  std::vector<std::uint64_t> const before = SolidStamps();
  GYxComputeContext own;
  BLxResult const result = GetFragment()->Update(context ? *context : own);
  bool const solidChanged = SolidStamps() != before;
  if (solidChanged)
    GetSegment()->AnnounceChange();
  OzeNotifier::NotifyOf(OzeEvent(this, OzeEvent::kPartChanged, solidChanged));
  return result;
}

void GYxPart::HistoryReached(OzeRef<GYxNode> const& feature)
{
  m_lastComputedFeature = feature ? feature->GetNodeId() : 0;
}

// The document's body manager knows the solids of the document's own part, not those of its flat pattern.
void GYxPart::HistoryWalked()
{
  WDxBodyManager* const manager = WDxPartResultUtil::GetBodyManager(GetSegment()->GetDatabase());
  if (!manager || GetSegment()->GetRoot(OzeRoots::kPart).Get() != this)
    return;
  manager->Clear();
  for (OzeRef<GYxBody> const& body : GetBodies()) {
    if (body->GetModelerBody())
      manager->Enter(body->GetNodeId(), body->GetType() == GYxBody::kSolid, true);
  }
  for (OzeRef<GYxNode> const& feature : GetActiveFeatures())
    EnterConsumedBodies(OzeCast<GYxFeature>(feature), *manager);
}
