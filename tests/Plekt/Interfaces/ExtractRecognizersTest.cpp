// Which transforms place a feature, and which of them a user has to give: by the path from the feature.

#include <gtest/gtest.h>

#include "Plekt/Interfaces/PKxExtractRecognizers.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/interfaces/GYxApplicationNodes.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxPath.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxString.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeMetaType.h"

namespace {

// Empty nodes of these classes, which is all that the recognizers look at.
GYxNodes NodesOf(OzeDatabase& document, std::vector<OzeMetaType const*> const& classes)
{
  GYxNodes nodes;
  for (OzeMetaType const* each : classes)
    nodes.push_back(OzeCast<GYxNode>(each->Construct(document.GetMainSegment())));
  return nodes;
}

template <class... Nodes>
std::vector<OzeMetaType const*> Path()
{
  return {OzeMeta<Nodes>::Get()...};
}

struct Case {
  std::vector<OzeMetaType const*> path;  // after the feature
  bool recognized, input;
};

using Feature = GYxFeature;
using Sketch = GYxPlanarSketch;
using Geometry = GYxPoint2;
using Transform = GYxTransform;
using OnFace = GYxFaceAligner;
using OnPlane = GYxPlaneAligner;
using Multiplier = GYxMultiplier;

std::vector<Case> const& Cases()
{
  static std::vector<Case> const cases{
      // The content of a sketch, and its texts.
      {Path<GYxState, GYxSketchCurve, Transform>(), true, true},
      {Path<GYxPoint2dSet, GYxNode, Transform>(), true, true},
      {Path<GYxPath, Transform, OnFace>(), true, true},
      {Path<GYxString, GYxTextPointConstraint, Transform>(), true, true},
      {Path<GYxString, GYxTextCurveConstraint, Transform, OnFace>(), true, true},
      {Path<GYxSolvedSketch, GYxSolvedSketchExtractor, Transform, OnFace, Transform>(), true, false},
      {Path<GYxSolvedSketch, GYxSolvedSketchExtractor, Transform>(), true, true},
      // The feature's own transform.
      {Path<Transform>(), true, false},
      {Path<Transform, GYxPunchToolTransformMap>(), true, false},
      {Path<Transform, OnPlane, Transform>(), true, false},
      {Path<Transform, Multiplier, Transform, OnFace, Transform>(), true, false},
      {Path<Transform, Multiplier, Transform>(), true, false},
      {Path<Transform, GYxHolePlacement>(), false, false},
      // A sketch that is aligned: to a face, or to what its geometry is projected from.
      {Path<Sketch, Transform, OnFace>(), false, true},
      {Path<Sketch, Geometry, GYxReferenceGeom, Transform, OnFace>(), true, false},
      {Path<Sketch, Geometry, GYxReferenceWorkAxisId, Transform, OnPlane>(), true, false},
      {Path<Sketch, Geometry, GYxReferenceWorkPlaneId, Transform, OnFace>(), true, false},
      {Path<Sketch, Geometry, GYxReferenceWorkPointId, Transform, OnFace>(), true, false},
      {Path<Sketch, Geometry, GYxReferenceCurveId, Transform, OnPlane>(), true, false},
      {Path<Sketch, Geometry, GYxProjectedSilhoutteEdge, Transform, OnFace>(), true, false},
      {Path<Sketch, Geometry, GYxProjectedSilhoutteVertex, Transform, OnFace>(), true, false},
      {Path<GYxNode, OnFace, Transform, OnPlane>(), true, false},
      {Path<OnFace, Transform, OnPlane>(), false, true},  // too short for a chain
      // The direction of the feature.
      {Path<GYxVector3, Sketch, Transform>(), true, true},
      {Path<GYxVector3, Sketch, Geometry, GYxReferenceSketchGeomId, Sketch, Transform>(), true, false},
      {Path<GYxVector3, Sketch, Geometry, GYxEdgeId, Transform>(), true, true},
      {Path<Geometry, GYxReferenceSketchGeomId, Transform>(), true, false},
      // What a pattern repeats is its own business.
      {Path<Sketch, Transform, OnFace, Multiplier>(), false, false},
      {Path<GYxSketchCurve, Transform, OnFace, GYxNode, Multiplier>(), false, false},
      {Path<GYxTextPointConstraint, Transform, OnFace, Multiplier>(), false, false},
      {Path<Sketch, Geometry, GYxReferenceGeom, Transform, OnFace, Multiplier>(), false, false},
      {Path<Sketch, Geometry, GYxReferenceCurveId, Transform, OnFace, Multiplier>(), false, false},
      {Path<Sketch, Transform, OnFace, Multiplier, Transform>(), false, false},
      {Path<GYxTextPointConstraint, Transform, OnFace, Multiplier, Transform>(), false, false},
      {Path<Sketch, Geometry, GYxReferenceGeom, Transform, OnFace, Multiplier, Transform>(), false, false},
      {Path<Sketch, Geometry, GYxReferenceCurveId, Transform, OnFace, Multiplier, Transform>(), false, false},
      // Something else.
      {Path<GYxNode, Transform>(), false, true},
  };
  return cases;
}

TEST(FeatureTransformRecognizer, KnowsEveryPathToATransform)
{
  OzeDatabase document;
  GYxFtrTransformRecognizer recognizer;
  GYxTemplateExtractionContext context;
  recognizer.SetContext(&context);
  auto const node = OzeCast<GYxNode>(OzeMeta<Transform>::Get()->Construct(document.GetMainSegment()));
  for (Case const& each : Cases()) {
    SCOPED_TRACE(&each - Cases().data());
    context.nodeStack = NodesOf(document, Path<Feature>());
    for (OzeRef<GYxNode> const& next : NodesOf(document, each.path))
      context.nodeStack.push_back(next);
    EXPECT_EQ(recognizer.Recognize(node), each.recognized);
    EXPECT_EQ(recognizer.InputNode(node) == node, each.input);
  }

  context.nodeStack = NodesOf(document, Path<GYxPattern, Transform>());
  EXPECT_FALSE(recognizer.Recognize(node) || recognizer.InputNode(node));
  context.nodeStack = NodesOf(document, Path<Feature, GYxNode, Transform>());
  node->SetFlag(GYxFlag::kNull);
  EXPECT_FALSE(recognizer.InputNode(node));
}

TEST(PatternRecognizers, LeaveThePlacementOfPunchesToTheirOwn)
{
  OzeDatabase document;
  GYxTemplateExtractionContext context;
  context.nodeStack = NodesOf(document, Path<Feature, Transform, GYxPunchToolTransformMap, GYxVector3>());
  GYxPtnPunchToolTransformRecognizer punches;
  GYxPtnDesElTransformRecognizer others;
  punches.SetContext(&context);
  others.SetContext(&context);
  OzeRef<GYxNode> const transform = context.nodeStack[1], map = context.nodeStack[2];

  EXPECT_TRUE(punches.Recognize(map));
  EXPECT_EQ(punches.InputNode(map), map);
  EXPECT_FALSE(punches.InputNode(transform));

  BLxGUID const anyone("{1B0B6D0C-3C0D-4A9E-8C55-0D5B2F0A7C11}");
  auto const own =
      OzeNew<GYxFeature>(document.GetMainSegment(), nullptr,
                         OzeNew<GYxTemplate>(document.GetMainSegment(), anyone, 0, GYxTemplate::kMadeByUser));
  EXPECT_TRUE(punches.MatchesSourceAndSearch(own, map));
  EXPECT_FALSE(others.MatchesSourceAndSearch(own, transform));
  context.nodeStack.pop_back();
  context.nodeStack.pop_back();
  EXPECT_TRUE(others.MatchesSourceAndSearch(own, transform));
}

TEST(MatchedEdgeRecognizer, KnowsTheHostsRoundsAndChamfersToo)
{
  OzeDatabase document;
  GYxFtrMatchedEdgeRecognizer recognizer;
  GYxTemplateExtractionContext context;
  recognizer.SetContext(&context);
  BLxGUID const another("{1B0B6D0C-3C0D-4A9E-8C55-0D5B2F0A7C11}");
  for (auto const& [kind, isInput] :
       {std::pair(GYxFillet::g_guid, false), {GYxChamfer::g_guid, false}, {another, true}}) {
    auto const feature =
        OzeNew<GYxFeature>(document.GetMainSegment(), nullptr,
                           OzeNew<GYxTemplate>(document.GetMainSegment(), kind, 0, GYxTemplate::kBuiltIn));
    context.nodeStack = NodesOf(document, Path<GYxEdgeSet, GYxMatchedEdge, GYxEdgeId>());
    context.nodeStack.insert(context.nodeStack.begin(), feature);
    OzeRef<GYxNode> const edge = context.nodeStack[2];
    EXPECT_TRUE(recognizer.Recognize(edge));
    EXPECT_EQ(recognizer.InputNode(edge) == edge, isInput);
  }
}

}  // namespace
