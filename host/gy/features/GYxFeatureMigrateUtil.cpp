#include "host/gy/features/GYxFeatureMigrateUtil.h"

#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/oze/OzeNew.h"

void GYxFeatureMigrateUtil::ChangeFeatureStateForMultiBody(OzeRef<GYxFeature> const& feature,
                                                           int bodyArgument, int setArgument)
{
  auto const body = feature->GetState<GYxBody>(bodyArgument);
  if (!body)
    return;
  if (setArgument == kNoSet) {
    auto const matched = OzeNew<GYxMatchedBody>(feature, feature->GetFragment());
    matched->SetBody(body);
    feature->SetState(bodyArgument, matched);
    return;
  }
  auto const bodies = OzeNew<GYxBodyStateSet>(feature, feature->GetFragment());
  bodies->SetBodies({body});
  feature->SetState(setArgument, bodies);
  feature->SetNullState(bodyArgument);
}

void GYxFeatureMigrateUtil::ChangeQuiddetStateForMultiBody(OzeRef<GYxFeature> const& feature)
{
  OzeRef<GYxTemplate> const itsTemplate = feature->GetTemplate();
  for (std::size_t position = 0; itsTemplate && position < itsTemplate->GetArgs().size(); ++position) {
    if (itsTemplate->GetArgs()[position]->GetType() == OzeMeta<GYxMatchedBody>::Get())
      ChangeFeatureStateForMultiBody(feature, static_cast<int>(position), kNoSet);
  }
}

void GYxFeatureMigrateUtil::MarkMigrateOnCompute(OzeRef<GYxFeature> const& feature, int /*conversion*/)
{
  feature->MarkBehind();
}

void GYxFeatureMigrateUtil::MigrationMarkEdited(OzeRef<GYxFeature> const& feature,
                                                IFxFeatExtLibUtil::PostMigrateAction action)
{
  feature->MarkEdited(action == IFxFeatExtLibUtil::kRecomputeAfterLoad);
}
