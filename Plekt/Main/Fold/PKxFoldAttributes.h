// What a fold has moved, and by which motion. Whoever needs a hole or a cut at its place in the flat sheet
// undoes the motions of all folds that list it. Both attributes hang on the fold.
#pragma once

#include <vector>

#include "host/gy/core/GYxAttribute.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/wd/WDxFeatureId.h"

class GYxFeature;

// The moved features by reference. One that was deleted since stays as an empty entry.
class PKxFoldAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFoldAttribute)

public:
  PKxFoldAttribute(OzeRef<GYxObject> const& owner, std::vector<OzeRef<GYxFeature>> features,
                   KyGeMatrix3d const& motion);
  explicit PKxFoldAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  void SetFoldData(std::vector<OzeRef<GYxFeature>> features, KyGeMatrix3d const& motion);
  std::vector<OzeRef<GYxFeature>> const& GetFeatures() const { return m_features; }
  // The first is the motion; a fold writes no more.
  std::vector<KyGeMatrix3d> const& GetMatrices() const { return m_matrices; }

private:
  void Fields(OzeFields& fields);

  std::vector<OzeRef<GYxFeature>> m_features;
  std::vector<KyGeMatrix3d> m_matrices;
};

// The same by path, which tells the occurrences of a pattern apart.
class PKxFoldFeatureTagAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxFoldFeatureTagAttribute)

public:
  PKxFoldFeatureTagAttribute(OzeRef<GYxObject> const& owner, std::vector<WDxFeatureTag> paths,
                             KyGeMatrix3d const& motion);
  explicit PKxFoldFeatureTagAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  void SetFeatureTags(std::vector<WDxFeatureTag> paths, KyGeMatrix3d const& motion);
  std::vector<WDxFeatureTag> const& GetFeatureTags() const { return m_paths; }
  KyGeMatrix3d const& GetMatrix() const { return m_matrix; }

private:
  void Fields(OzeFields& fields);

  std::vector<WDxFeatureTag> m_paths;
  KyGeMatrix3d m_matrix;
};

// Renews both attributes of the fold. One that it lacks is made only when its list is not empty.
void RecordMovedFeatures(OzeRef<GYxFeature> const& fold, std::vector<OzeRef<GYxFeature>> const& features,
                         std::vector<WDxFeatureTag> const& paths, KyGeMatrix3d const& motion);
