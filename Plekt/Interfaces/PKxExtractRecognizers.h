#pragma once

#include <span>

#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/oze/OzeRef.h"

class GYxNode;

// The four recognizers by which the module's constructions are extracted into templates and patterned.

// The placement of a patterned punch, through its transform map, which becomes the input.
class GYxPtnPunchToolTransformRecognizer final : public GYxExtractRecognizerBase {
public:
  GYxPtnPunchToolTransformRecognizer();

  bool Recognize(OzeRef<GYxNode> const&) override;
  OzeRef<GYxNode> InputNode(OzeRef<GYxNode> const& node) override;
  bool MatchesSourceAndSearch(OzeRef<GYxNode> const& source, OzeRef<GYxNode> const& search) override;
};

// The placement of any other patterned feature that a user has defined.
class GYxPtnDesElTransformRecognizer final : public GYxExtractRecognizerBase {
public:
  GYxPtnDesElTransformRecognizer();

  bool Recognize(OzeRef<GYxNode> const&) override;
  OzeRef<GYxNode> InputNode(OzeRef<GYxNode> const& node) override;
  bool MatchesSourceAndSearch(OzeRef<GYxNode> const& source, OzeRef<GYxNode> const& search) override;
};

// The transforms that place a feature and its sketches.
class GYxFtrTransformRecognizer final : public GYxExtractRecognizerBase {
public:
  GYxFtrTransformRecognizer();

  bool Recognize(OzeRef<GYxNode> const&) override;
  OzeRef<GYxNode> InputNode(OzeRef<GYxNode> const& node) override;

private:
  bool MatchesAny(std::span<GYxExtractionMetaPattern const> patterns) const;
  bool IsAlignerChain() const;
  bool IsAlignedToReference() const;
  bool SourceIsPattern() const;
  bool IsPlacedFromWithin() const;
};

// Picked edges are inputs, except those of corner rounds and chamfers.
class GYxFtrMatchedEdgeRecognizer final : public GYxExtractRecognizerBase {
public:
  GYxFtrMatchedEdgeRecognizer();

  bool Recognize(OzeRef<GYxNode> const& node) override;
  OzeRef<GYxNode> InputNode(OzeRef<GYxNode> const& node) override;

private:
  bool IsCornerEdge(OzeRef<GYxNode> const& node) const;
};

void AddExtractRecognizers();
void RemoveExtractRecognizers();
