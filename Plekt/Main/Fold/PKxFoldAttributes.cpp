#include "Plekt/Main/Fold/PKxFoldAttributes.h"

#include "Plekt/Main/Fold/PKxFold.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "Plekt/Util/Fold/PKxFoldUtil.h"
#include "host/gy/features/GYxFeature.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"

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
