#pragma once

#include "host/gy/core/GYxStateCollector.h"

class GYxBool;
class GYxMatchedEdge;
class GYxMatchedVertex;
class GYxReal;

// One way to lay the blank: an edge or two vertices, never both; two flags; a further angle.
//
//   inputs -> PKxQRNFlatPatternAlignerDataCollector -> this -> PKxQRNFlatPatternNamedAligner
class PKxQRNFlatPatternAlignerData : public GYxStateSet {
  OZE_PERSISTENT(PKxQRNFlatPatternAlignerData)

public:
  using GYxStateSet::GYxStateSet;

  bool HasEdge() const { return m_inputs.edge.HasTarget(); }
  OzeRef<GYxMatchedEdge> GetEdge() const { return m_inputs.edge; }
  OzeRef<GYxMatchedVertex> GetStartVertex() const { return m_inputs.start; }
  OzeRef<GYxMatchedVertex> GetEndVertex() const { return m_inputs.end; }
  OzeRef<GYxBool> GetHorizontal() const { return m_inputs.horizontal; }
  OzeRef<GYxBool> GetFlip() const { return m_inputs.flip; }
  OzeRef<GYxReal> GetAngle() const { return m_inputs.angle; }

  // The class of the state tells what it is. The first vertex is the start, the first flag "horizontal";
  // every later one is the end, or the flip.
  void Add(OzeRef<GYxState>) override;
  void Clear() override;
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;

private:
  struct Inputs {
    OzeRef<GYxMatchedEdge> edge;
    OzeRef<GYxMatchedVertex> start, end;
    OzeRef<GYxBool> horizontal, flip;
    OzeRef<GYxReal> angle;
  };

  void Fields(OzeFields&);
  BLxResult PostRestoreMigrate(OzeMetaContext&);

  Inputs m_inputs;
};

// Is as healthy as the worst of its inputs, also between computes.
class PKxQRNFlatPatternAlignerDataCollector : public GYxStateCollector {
  OZE_PERSISTENT(PKxQRNFlatPatternAlignerDataCollector)

public:
  using GYxStateCollector::GYxStateCollector;

  std::uint32_t GetHealthFlags() const override;
};
