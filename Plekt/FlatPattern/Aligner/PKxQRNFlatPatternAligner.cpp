/*
 * Stores an aligner that takes its line from one edge or from two vertices, and tells the shared
 * base how the line should lie. Compute in the base asks WantedAlignment, which looks up the
 * geometry afresh each time. Fields keeps older saves readable by testing the version, and
 * PostRestoreMigrate queues aligners that still need the compute-first mark.
 */
#include "Plekt/FlatPattern/Aligner/PKxQRNFlatPatternAligner.h"

#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/bodies/GYxMatchedVertex.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/features/GYxFeature.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegmentMigrator.h"

// The parent named here is GYxDirectedConstraint and not the shared base, so Fields below has to
// store m_feature and m_currentTransform itself. The 4 agrees with kVersionWithTransform; a new
// field needs a higher number in both places.
OZE_CLASS(PKxQRNFlatPatternAligner, GYxDirectedConstraint, 4, 0xF18, "{4D022958-D0AB-46E5-95DA-4D2192077BD8}")

namespace {

constexpr std::uint16_t kVersionWithFlip = 1, kVersionWithVertices = 2, kVersionComputedFirst = 3,
                        kVersionWithTransform = 4;

}  // namespace

// Leaves both vertices empty, as the constructor below leaves the edge id empty. WantedAlignment
// tells the two kinds apart by that.
PKxQRNFlatPatternAligner::PKxQRNFlatPatternAligner(OzeRef<GYxFragment> const& fragment,
                                                   OzeRef<GYxFeature> const& feature,
                                                   OzeRef<GYxEdgeId> const& edgeId,
                                                   OzeRef<GYxBool> const& horizontal,
                                                   OzeRef<GYxBool> const& flip)
    : PKxFlatPatternAlignerBase(fragment, feature), m_edgeId(edgeId), m_horizontal(horizontal), m_flip(flip)
{
}

PKxQRNFlatPatternAligner::PKxQRNFlatPatternAligner(OzeRef<GYxFragment> const& fragment,
                                                   OzeRef<GYxFeature> const& feature,
                                                   OzeRef<GYxMatchedVertex> const& start,
                                                   OzeRef<GYxMatchedVertex> const& end,
                                                   OzeRef<GYxBool> const& horizontal,
                                                   OzeRef<GYxBool> const& flip)
    : PKxFlatPatternAlignerBase(fragment, feature),
      m_start(start),
      m_end(end),
      m_horizontal(horizontal),
      m_flip(flip)
{
}

void PKxQRNFlatPatternAligner::GetDependencies(GYxDependencies* inputs) const
{
  // The matched edge is what WantedAlignment reads, so the aligner depends on it and not on the id
  // that leads to it.
  if (m_edgeId)
    inputs->insert(m_edgeId->GetEdge());
  for (OzeRef<GYxNode> const& input : GYxNodes{m_feature, m_horizontal, m_flip, m_start, m_end})
    inputs->insert(input);
}

PKxFlatPatternAlignerBase::Alignment PKxQRNFlatPatternAligner::WantedAlignment() const
{
  // An edge id whose edge can't be found does not fall back on the vertices: the line is then
  // empty and the compute refuses.
  return {.line = m_edgeId ? LineAlong(FindEdge(m_edgeId->GetEdge()))
                           : LineThrough(FindVertex(m_start), FindVertex(m_end)),
          .horizontal = !m_horizontal || m_horizontal->GetValue(),
          .flip = m_flip && m_flip->GetValue(),
          .aboutOrigin = m_edgeId.HasTarget()};
}

void PKxQRNFlatPatternAligner::Fields(OzeFields& fields)
{
  // The order is the stored format. m_reserved has to keep its place, or the fields after it would
  // be read from the wrong spot.
  fields(m_edgeId, m_horizontal, m_reserved, m_feature);
  // An aligner of version 0 has no flip, and an empty one reads as false.
  if (fields.Version() >= kVersionWithFlip)
    fields(m_flip);
  if (fields.Version() >= kVersionWithVertices)
    fields(m_start, m_end);
  // Kept with the blank, so that the next compute after a load can take the old turn out first.
  if (fields.Version() >= kVersionWithTransform)
    fields(m_currentTransform);
}

BLxResult PKxQRNFlatPatternAligner::PostRestoreMigrate(OzeMetaContext& context)
{
  // Versions 0 to 2 wait for the migrator; the 2 passed on is the last version that needs it.
  if (context.GetMT()->GetVersion() < kVersionComputedFirst)
    Oze::SegmentMigrationContextOzeRef(GetSegment(), context.GetMT(), kVersionComputedFirst - 1)->Add(this);
  return {};
}
