/*
 * Brings aligners and aligner data from older saves up to what the present classes expect. The
 * nodes queue themselves in PostRestoreMigrate, and the migrator for their class then walks those
 * that wait. One marks an aligner and its inputs to be computed first; the other makes a zero
 * angle and hooks it up to the data and its collector.
 */
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAligner.h"
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAlignerData.h"
#include "Plekt/Main/Migration/PKxMigrator.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"

namespace {

// Old aligners, and what they read, computed before all else that follows the flat pattern. They go on doing
// so.
class PKxQRNFlatPatternAlignerMigrator final : public PKxMigrator {
public:
  PKxQRNFlatPatternAlignerMigrator() : PKxMigrator(L"PKxQRNFlatPatternAlignerMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& aligner : Waiting<PKxQRNFlatPatternAligner>(context)) {
      ComputeFirst(aligner);
      if (OzeRef<GYxEdgeId> const edgeId = aligner->GetEdgeId()) {
        ComputeFirst(edgeId);
        ComputeFirst(edgeId->GetEdge());
      }
      for (OzeRef<GYxMatchedVertex> const& vertex : {aligner->GetStartVertex(), aligner->GetEndVertex()}) {
        ComputeFirst(vertex);
        // A matched vertex hangs on a vertex id, its immediate predecessor in the fragment, so
        // that id is marked too.
        if (vertex && vertex->GetFragment())
          ComputeFirst(vertex->GetFragment()->ImmediatePredecessor<GYxVertexId>(vertex));
      }
    }
  }

private:
  static void ComputeFirst(OzeRef<GYxNode> const& node)
  {
    // Null is normal here: an aligner made with vertices has no edge id, and one made with an edge
    // has no vertices.
    if (node)
      OzeNew<GYxComputeFirstAttr>(node, node);
  }
} alignerMigrator;

// Gives old aligner data the parameter for its further angle.
class PKxQRNFlatPatternAlignerDataMigrator final : public PKxMigrator {
public:
  PKxQRNFlatPatternAlignerDataMigrator() : PKxMigrator(L"PKxQRNFlatPatternAlignerDataMigrator") {}

  void Migrate(OzeSegmentMigrationContextOzeRef* context) override
  {
    for (auto const& data : Waiting<PKxQRNFlatPatternAlignerData>(context)) {
      GYxUnitContext const units(GYxUnitManager::LookupUnitManager(data));
      OzeRef<GYxReal> angle;
      OzeRef<GYxEquation> equation;
      // Data whose angle can't be made stays without one. The named aligner reads a missing angle
      // as 0, so the blank lies the same way.
      if (!GYxUnitUtil::CreateRealAndEqn(L"0.0", units, data->GetFragment(), &units.Angle(), {}, angle,
                                         equation)
               .IsOk())
        continue;
      data->Add(angle);
      if (auto const collector = OzeCast<PKxQRNFlatPatternAlignerDataCollector>(data->GetCollector()))
        collector->Add(angle);
    }
  }
} alignerDataMigrator;

}  // namespace
