// The marks of sketches that are shown on the flat pattern.
#pragma once

#include "host/gy/core/GYxAttribute.h"

class GYxDirectedConstraint;
class GYxPlanarSketch;

// On a sketch of the folded part that is to be shown. Constraint and copy are empty until the flat pattern
// has made them.
class GYxFPTransSourceSketchAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxFPTransSourceSketchAttribute)

public:
  using GYxAttribute::GYxAttribute;

  OzeRef<GYxDirectedConstraint> GetConstraint() const { return m_constraint; }
  void SetConstraint(OzeRef<GYxDirectedConstraint> const& constraint) { m_constraint = constraint; }
  OzeRef<GYxPlanarSketch> GetCopiedSketch() const { return m_copy; }
  void SetCopiedSketch(OzeRef<GYxPlanarSketch> const& copy) { m_copy = copy; }
  // That of the sketch when it was last copied.
  std::uint32_t GetCheckSumValue() const { return m_checkSum; }
  void SetCheckSumValue(std::uint32_t sum) { m_checkSum = sum; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxDirectedConstraint> m_constraint;
  OzeRef<GYxPlanarSketch> m_copy;
  std::uint32_t m_checkSum = 0;
};

// On its copy in the flat-pattern part.
class GYxFPTransCloneSketchAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxFPTransCloneSketchAttribute)

public:
  using GYxAttribute::GYxAttribute;
};

// On each geometry, text and picture of that copy which was copied, not drawn there.
class PKxTransposeSketchCopyNodeAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxTransposeSketchCopyNodeAttribute)

public:
  PKxTransposeSketchCopyNodeAttribute(OzeRef<GYxNode> const& copy, OzeRef<GYxNode> const& source);
  explicit PKxTransposeSketchCopyNodeAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<GYxNode> GetSourceNode() const { return m_source; }

private:
  void Fields(OzeFields& f);

  OzeRef<GYxNode> m_source;
};
