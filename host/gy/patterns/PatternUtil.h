// The moved recompute: a feature is computed once more as if all that places it lay elsewhere. Patterns
// repeat features so, and a flat pattern makes them anew on its blank.
#pragma once

#include <map>

#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"
#include "host/kyge/KyGeMatrix3d.h"

// Finds what places a feature, by walking upstream to the first transforms, planes, points and vectors, or to
// what a recognizer of patterns names in their place.
class GYxFeaturePatternExtractionContext : public GYxTemplateExtractionContext {
public:
  explicit GYxFeaturePatternExtractionContext(OzeRef<GYxFeature> const& feature);

  GYxNodeSet const& GetInputNodes() const { return m_inputs; }
  // The constraints between those and the feature in their order of computing, the feature last.
  GYxNodes const& GetExtractedNodes() const { return m_extracted; }

private:
  bool IdentifyNodesToExtract(OzeRef<GYxNode> const& node);
  OzeRef<GYxNode> InputFor(OzeRef<GYxNode> const& node);
  OzeRef<GYxNode> Recognized(OzeRef<GYxNode> const& node);

  GYxNodeSet m_inputs;
  GYxNodes m_extracted;
  std::map<OzeRef<GYxNode>, bool> m_moves;  // of the nodes seen
};

struct PatternUtil {
  static IFxFeatExtLibUtil::ComputeStrategy DetermineComputeStrategy(OzeRef<GYxNode> const& node,
                                                                     bool optimized);

  // Changes the feature's solids, or their surrogates, and names the new faces under the context's owner
  // path. All else is afterwards as before, to the last bit: no node is stale or ill by it, the history has
  // no step of it, and no diagnosis or message is left. The answer is the first result that is not OK; after
  // an error the solids are unchanged too. A motion that mirrors makes the mirror image.
  static BLxResult RecomputeMoved(GYxComputeContext& context, OzeRef<GYxFeature> const& feature,
                                  KyGeMatrix3d const& motion);

private:
  static void TransformInputNodes(GYxNodeSet const& inputs, KyGeMatrix3d const& motion);
};
