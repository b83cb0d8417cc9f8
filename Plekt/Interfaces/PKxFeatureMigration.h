#pragma once

#include <cstdint>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/oze/OzeRef.h"

class GYxFeature;
class OzeMetaType;

// Brings the features of older documents up to date. `storedVersion` is that of GYxFeature in the document.
struct PKxFeatureMigration {
  // Gives the feature today's arguments by the steps of its kind; true when one of the steps says so.
  static bool Migrate(GYxFeature* feature, std::uint32_t storedVersion,
                      IFxFeatExtLibUtil::PostMigrateAction* action);

  // Hands the feature to the migrators that a feature of this kind and age needs.
  static void Enrol(PKxFeatureKind::Id kind, OzeRef<GYxFeature> const& feature, OzeMetaType const* stored,
                    std::uint32_t storedVersion);
};
