#pragma once

#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/oze/OzeRef.h"

class GYxFeature;

// What the migration functions of feature kinds share (GYxFeatExtLib::MigrationFunction). In older documents
// a feature worked on one body; today it has a set of them, or was told which one to match.
struct GYxFeatureMigrateUtil {
  static constexpr int kNoSet = -1;

  // The body in argument `bodyArgument` moves into a new body set at `setArgument`. For kNoSet it becomes a
  // matched body at its place. Without a body all stays as it is.
  static void ChangeFeatureStateForMultiBody(OzeRef<GYxFeature> const& feature, int bodyArgument,
                                             int setArgument);
  // For an instance of a user's template: makes a matched body of each body where that is asked for.
  static void ChangeQuiddetStateForMultiBody(OzeRef<GYxFeature> const& feature);
  // The next update computes the feature, though nothing that it reads has changed. The number tells a
  // compute what to convert; the host's own have nothing to convert.
  static void MarkMigrateOnCompute(OzeRef<GYxFeature> const& feature, int conversion);
  // Tells that the feature was changed; kRecomputeAfterLoad also makes the next update compute it.
  static void MigrationMarkEdited(OzeRef<GYxFeature> const& feature,
                                  IFxFeatExtLibUtil::PostMigrateAction action);
};
