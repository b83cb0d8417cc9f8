#pragma once

#include "Plekt/FlatPattern/Aligner/PKxFlatPatternAlignerBase.h"

class GYxBool;
class GYxEdgeId;

// Aligns the blank by an edge, turning it about the origin, or by two vertices, turning it about their
// middle.
class PKxQRNFlatPatternAligner : public PKxFlatPatternAlignerBase {
  OZE_PERSISTENT(PKxQRNFlatPatternAligner)

public:
  // An empty flip counts as false, an empty `horizontal` as true.
  PKxQRNFlatPatternAligner(OzeRef<GYxFragment> const&, OzeRef<GYxFeature> const&, OzeRef<GYxEdgeId> const&,
                           OzeRef<GYxBool> const& horizontal, OzeRef<GYxBool> const& flip);
  PKxQRNFlatPatternAligner(OzeRef<GYxFragment> const&, OzeRef<GYxFeature> const&,
                           OzeRef<GYxMatchedVertex> const& start, OzeRef<GYxMatchedVertex> const& end,
                           OzeRef<GYxBool> const& horizontal, OzeRef<GYxBool> const& flip);
  explicit PKxQRNFlatPatternAligner(OzeStream const* stream) : PKxFlatPatternAlignerBase(stream) {}

  // With an edge the vertices don't count.
  OzeRef<GYxEdgeId> GetEdgeId() const { return m_edgeId; }
  void SetEdgeId(OzeRef<GYxEdgeId> const& edgeId) { m_edgeId = edgeId; }
  OzeRef<GYxMatchedVertex> GetStartVertex() const { return m_start; }
  void SetStartVertex(OzeRef<GYxMatchedVertex> const& vertex) { m_start = vertex; }
  OzeRef<GYxMatchedVertex> GetEndVertex() const { return m_end; }
  void SetEndVertex(OzeRef<GYxMatchedVertex> const& vertex) { m_end = vertex; }
  OzeRef<GYxBool> GetHorizontal() const { return m_horizontal; }
  void SetHorizontal(OzeRef<GYxBool> const& horizontal) { m_horizontal = horizontal; }
  OzeRef<GYxBool> GetFlip() const { return m_flip; }
  void SetFlip(OzeRef<GYxBool> const& flip) { m_flip = flip; }

  void GetDependencies(GYxDependencies*) const override;

private:
  Alignment WantedAlignment() const override;
  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  OzeRef<GYxEdgeId> m_edgeId;
  OzeRef<GYxMatchedVertex> m_start;
  OzeRef<GYxMatchedVertex> m_end;
  OzeRef<GYxBool> m_horizontal;
  OzeRef<GYxBool> m_flip;
  OzeRefBase m_reserved;  // of other programs: only kept
};
