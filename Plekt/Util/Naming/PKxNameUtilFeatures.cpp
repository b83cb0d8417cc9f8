/*
 * Answers questions about which feature made a face, how flange features and their parts belong
 * together, and where tagged entities are, and puts edges and entities into a repeatable order.
 * Owners are read from the names on the faces and turned into nodes through the fragment. Lookups
 * that find nothing give 0, null or an empty handle, or leave the output as it was.
 */
#include <set>

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Flange/PKxFlangeFeature.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxBrowserCollector.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxFeatureUtil.h"
#include "host/gy/sketches/GYxProfileTagAttribute.h"
#include "host/kyge/KyGePlane.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrSingleEdgeFlangeExtrude.h"

namespace {

OzeRef<GYxBrowserCollector> ParentOf(OzeRef<GYxFeature> const& feature)
{
  auto const child = feature ? feature->FindAttribute<GYxBrowserCollectorChildAttribute>() : nullptr;
  return child ? child->GetParent() : nullptr;
}

// Ascending. The mark of the flat pattern's copy is no feature.
std::set<std::uint32_t> OwnerIdsOf(TJxFACE const& face)
{
  std::set<std::uint32_t> ids;
  for (WDxFeatureId const& id : WDxNameUtil::GetOwnerFeature(face))
    ids.insert(id.NodeId());
  ids.erase(WDxFeatureId::kFlatPatternCopy);
  return ids;
}

// The last one with that tag.
template <class Handle>
Handle FindTagged(std::vector<Handle> const& entities, WDxGenTag const& tag)
{
  // Searches from the back, so that of several entities with an equal tag the last one is found.
  auto const found = std::find_if(entities.rbegin(), entities.rend(), [&](Handle const& entity) {
    return WDxNameUtil::GetGenTag(WDxNameUtil::FindLeafGenTagAttrib(entity)) == tag;
  });
  return found == entities.rend() ? Handle() : *found;
}

TJxVERTEX ProfileVertex(TJxBODY const& body, std::uint32_t number)
{
  WDxGenTag tag;
  tag.SetProfileVertexTag(number);
  return FindTagged(tjx::get_all_vertices(body), tag);
}

}  // namespace

std::uint32_t PKxNameUtil::GetFeatureNodeIdFromFace(TJxFACE const& face)
{
  std::set<std::uint32_t> const ids = OwnerIdsOf(face);
  // Takes the lowest owner id, while GetOwnerFeatureNode takes the highest: for a face owned by 5
  // and 12 this gives 5 and the other looks up node 12.
  return ids.empty() ? 0 : *ids.begin();
}

OzeRef<GYxFeature> PKxNameUtil::GetOwnerFeatureNode(OzeRef<GYxFragment> const& fragment, TJxFACE const& face)
{
  std::set<std::uint32_t> const ids = OwnerIdsOf(face);
  return ids.empty() || !fragment ? nullptr : OzeCast<GYxFeature>(fragment->GetNode(*ids.rbegin()));
}

GYxNodeSet PKxNameUtil::GetMakers(OzeRef<GYxFragment> const& fragment, std::vector<TJxFACE> const& faces)
{
  GYxNodeSet makers;
  for (TJxFACE const& face : faces)
    if (OzeRef<GYxNode> const feature =
            GYxFeatureUtil::GetFeature(WDxNameUtil::GetOwnerFeature(face), fragment)) {
      // A feature inside a browser collector is replaced by the collector, so faces made by two
      // children of the same one give a single entry in the set.
      OzeRef<GYxNode> const entry = GYxBrowserCollector::ParentOf(*feature);
      makers.insert(entry ? entry : feature);
    }
  return makers;
}

std::wstring PKxNameUtil::GetLabels(GYxNodeSet const& entries)
{
  std::wstring labels;
  for (OzeRef<GYxNode> const& entry : entries)
    labels += (labels.empty() ? L"" : L", ") + entry->GetBrowserLabel();
  return labels;
}

void PKxNameUtil::GetFlangeSubFeatures(OzeRef<GYxFeature> const& feature, PKxFeatureTagEntry& plate,
                                       PKxFeatureTagEntry& bend, PKxFeatureTagEntry& corner)
{
  auto const flange = OzeCast<PKxBaseFlangeFeature>(ParentOf(feature));
  if (!flange)
    return;
  // A missing child leaves its entry untouched, as does a feature without a flange parent. Callers
  // have to set the entries beforehand to recognise that.
  auto const enter = [](OzeRef<GYxFeature> const& child, PKxFeatureTagEntry& entry) {
    if (child)
      entry = child->GetNodeId();
  };
  enter(flange->GetPlate(), plate);
  enter(flange->GetBend(), bend);
  enter(flange->GetCorner(), corner);
}

void PKxNameUtil::GetFlangeSubFeatureNodeIds(PKxFeatureTagEntry feature, OzeRef<GYxFragment> const& fragment,
                                             PKxFeatureTagEntry& plate, PKxFeatureTagEntry& bend,
                                             PKxFeatureTagEntry& corner)
{
  GetFlangeSubFeatures(GYxFeatureUtil::GetFeature({feature}, fragment), plate, bend, corner);
}

bool PKxNameUtil::IsFlangeSubFeature(OzeRef<GYxFeature> const& feature)
{
  OzeRef<GYxBrowserCollector> const parent = ParentOf(feature);
  if (!OzeCast<PKxFlangeFeature>(parent) && !OzeCast<PKxContourFlangeFeature>(parent))
    return false;
  // Only plates and bends count. A flange's corner, which GetFlangeSubFeatures does report, is not
  // accepted by these two GUIDs.
  return feature->GetTemplateGUID() == PKxPlate::g_guid || feature->GetTemplateGUID() == PKxBend::g_guid;
}

bool PKxNameUtil::HasFlangeParentFeature(PKxTagBuilderData const* data)
{
  return data && IsFlangeSubFeature(OzeCast<GYxFeature>(data->owner));
}

std::uint32_t PKxNameUtil::GetReferencedNodeId(OzeRef<GYxNode> const& geometry)
{
  auto const attribute = geometry ? geometry->FindAttribute<GYxProfileTagAttribute>() : nullptr;
  return attribute ? attribute->GetTag().first : 0;
}

std::uint32_t PKxNameUtil::GetNearEdgeProfileNumber(OzeRef<GYxBody> const& wire)
{
  return wire ? WDxTagMgrSingleEdgeFlangeExtrude::GetNearEdgeProfileNumber(wire->GetModelerBody()) : 0;
}

TJxFACE PKxNameUtil::FindProfileVertexEdge(TJxBODY const& body)
{
  TJxEDGE const edge = tjx::find_common_edge(ProfileVertex(body, 1), ProfileVertex(body, 2));
  WDxNameTagAttribCurrency const name = WDxNameUtil::FindLeafGenTagAttrib(edge);
  if (!name)
    return {};
  WDxGenTag swept;
  // A lateral face carries the number of the edge it was swept from as its second number. If the
  // edge between profile vertices 1 and 2 has the number 3, the face (0, 3) next to that edge is
  // returned.
  swept.SetLateralFaceTag(0, WDxNameUtil::GetGenTag(name).first);
  return FindTagged(tjx::get_ordered_faces_on_edge(edge), swept);
}

void PKxNameUtil::OrderEdgesAlongEdge(TJxEDGE const& reference, KyGePlanarEnt const& plane,
                                      KyGeVector3d const& direction, std::vector<TJxEDGE>& edges)
{
  KyGePoint3d const start = tjx::edge_start_position(reference);
  KyGeVector3d along = (tjx::edge_end_position(reference) - start).normal();
  // Makes the order independent of which way the reference edge runs. With the normal (0, 0, 1)
  // and the direction (1, 0, 0) the cross product is (0, 1, 0), so a reference running towards
  // negative y is turned round. The start point can stay, because it shifts all the distances
  // equally.
  if (plane.normal().crossProduct(direction).dotProduct(along) < tjx::get_resabs())
    along.negate();

  std::map<double, TJxEDGE> byLowerEnd;
  // The key is the smaller of both end distances, so an edge running from 5 to 2 is filed under 2,
  // whichever way it points.
  for (TJxEDGE const& edge : edges)
    byLowerEnd.emplace(std::min((tjx::edge_start_position(edge) - start).dotProduct(along),
                                (tjx::edge_end_position(edge) - start).dotProduct(along)),
                       edge);
  edges.clear();
  for (auto const& [lowerEnd, edge] : byLowerEnd)
    edges.push_back(edge);
}

void PKxNameUtil::OrderEntitiesByGenTag(std::vector<TJxENTITY>& entities)
{
  std::multimap<std::size_t, TJxENTITY> byNumber;
  for (TJxENTITY const& entity : entities) {
    WDxNameTagAttribCurrency const name = WDxNameUtil::FindLeafGenTagAttrib(entity);
    // An entity without a name is filed under the count of those before it. With the numbers 4,
    // none and 0 the keys are 4, 1 and 0, which reverses the list. Equal keys keep their order of
    // arrival.
    byNumber.emplace(name ? WDxNameUtil::GetGenTag(name).first : byNumber.size(), entity);
  }
  entities.clear();
  for (auto const& [number, entity] : byNumber)
    entities.push_back(entity);
}
