#include "Plekt/Main/Fold/PKxFoldAttributes.h"

#include <algorithm>
#include <map>

#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Fold/PKxFoldUtil.h"
#include "Plekt/Util/Naming/PKxNameUtil.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/queries/TJxQueries.h"

OZE_CLASS(PKxFoldAttribute, GYxAttribute, 0, 0xF18, "{F4786069-D09B-11D4-9721-0010B50A9FAB}")
OZE_CLASS(PKxFoldFeatureTagAttribute, GYxAttribute, 0, 0xF18, "{D938B973-5B02-4991-8D37-6DBE26D5A9F1}")

PKxFoldAttribute::PKxFoldAttribute(OzeRef<GYxObject> const& owner, std::vector<OzeRef<GYxFeature>> features,
                                   KyGeMatrix3d const& motion)
    : GYxAttribute(owner), m_features(std::move(features)), m_matrices{motion}
{
}

void PKxFoldAttribute::SetFoldData(std::vector<OzeRef<GYxFeature>> features, KyGeMatrix3d const& motion)
{
  m_features = std::move(features);
  m_matrices = {motion};
}

void PKxFoldAttribute::Fields(OzeFields& fields)
{
  fields(m_features, m_matrices);
}

PKxFoldFeatureTagAttribute::PKxFoldFeatureTagAttribute(OzeRef<GYxObject> const& owner,
                                                       std::vector<WDxFeatureTag> paths,
                                                       KyGeMatrix3d const& motion)
    : GYxAttribute(owner), m_paths(std::move(paths)), m_matrix(motion)
{
}

void PKxFoldFeatureTagAttribute::SetFeatureTags(std::vector<WDxFeatureTag> paths, KyGeMatrix3d const& motion)
{
  m_paths = std::move(paths);
  m_matrix = motion;
}

void PKxFoldFeatureTagAttribute::Fields(OzeFields& fields)
{
  fields(m_paths, m_matrix);
}

namespace {

// The plate on which a fold was sketched stays, and what lies beyond the bend moves. The youngest fold on the
// way tells: what older ones were sketched on may have moved since. A way that comes back over its bend tells
// nothing.
bool IsCarriedAway(OzeRef<GYxFragment> const& fragment, TJxFACE const& piece, TJxFACE const& from)
{
  std::vector<TJxFACE> way;
  PKxUtil::BuildConnectedFaceStack(from, piece, way);
  std::map<std::uint32_t, int> movesByAge;
  for (std::size_t i = 1; i + 1 < way.size(); ++i) {
    OzeRef<GYxFeature> const fold = PKxNameUtil::GetOwnerFeatureNode(fragment, way[i]);
    if (tjx::is_PlanarFace(way[i]) || !fold || fold->GetTemplateGUID() != PKxFold::g_guid)
      continue;
    auto const lines = fragment->FirstPredecessor<GYxPlanarSketch>(fold->GetState<GYxState>(PKxFold::kLines));
    auto const stays = [&](TJxFACE const& plate) {
      return lines && tjx::is_PlanarFace(plate) &&
             tjx::plane_normal(plate).isParallelTo(lines->GetNormal()->GetVector());
    };
    movesByAge[fold->GetChronoId()] += stays(way[i - 1]) - stays(way[i + 1]);
  }
  return !movesByAge.empty() && movesByAge.rbegin()->second > 0;
}

}  // namespace

void PKxFoldUtil::KeepUnmoved(OzeRef<GYxFragment> const& fragment, std::vector<TJxFACE>& pieces)
{
  std::vector<TJxFACE> const all = pieces;
  std::erase_if(pieces, [&](TJxFACE const& piece) {
    return std::ranges::any_of(
        all, [&](TJxFACE const& other) { return other != piece && IsCarriedAway(fragment, piece, other); });
  });
}

void RecordMovedFeatures(OzeRef<GYxFeature> const& fold, std::vector<OzeRef<GYxFeature>> const& features,
                         std::vector<WDxFeatureTag> const& paths, KyGeMatrix3d const& motion)
{
  if (auto const byReference = fold->FindAttribute<PKxFoldAttribute>())
    byReference->SetFoldData(features, motion);
  else if (!features.empty())
    OzeNew<PKxFoldAttribute>(fold, fold, features, motion);

  if (auto const byPath = fold->FindAttribute<PKxFoldFeatureTagAttribute>())
    byPath->SetFeatureTags(paths, motion);
  else if (!paths.empty())
    OzeNew<PKxFoldFeatureTagAttribute>(fold, fold, paths, motion);
}

bool PKxFoldUtil::GetInstanceTransform(OzeRef<GYxFeature> const& feature, WDxFeatureTag const& path,
                                       KyGeMatrix3d& motion)
{
  motion = {};
  bool found = false;
  for (OzeRef<GYxFeature> const& later : PKxFlatPatternUtils::GetTopLevelNodesInComputeOrder(feature)) {
    auto const record = later->FindAttribute<PKxFoldFeatureTagAttribute>();
    if (!record || !PKxFold::IsInEffect(later))
      continue;
    found = true;
    for (WDxFeatureTag const& moved : record->GetFeatureTags())
      if (moved == path)
        motion.preMultBy(record->GetMatrix());
  }
  return found;
}
