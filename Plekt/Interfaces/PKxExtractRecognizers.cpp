#include "Plekt/Interfaces/PKxExtractRecognizers.h"

#include <algorithm>
#include <vector>

#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxBrepId.h"
#include "host/gy/bodies/GYxEdgeRad.h"
#include "host/gy/bodies/GYxEdgeSet.h"
#include "host/gy/bodies/GYxMatchedEdge.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/features/GYxBlends.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/interfaces/GYxApplicationNodes.h"
#include "host/gy/patterns/GYxHole.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxFaceAligner.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPlaneAligner.h"
#include "host/gy/sketches/GYxSketch2dGeomTraverser.h"
#include "host/gy/sketches/GYxString.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeVMeta.h"

namespace {

using Filter = GYxExtractionNodeFilter;
using Pattern = GYxExtractionMetaPattern;

// One node of one of these classes.
template <class... Nodes>
Filter OneOf()
{
  return Filter::OneOf({OzeMeta<Nodes>::Get()...});
}

// The paths that the recognizers know, from the feature towards its inputs.
struct Paths {
  Filter any = Filter::Open();
  Filter feature = OneOf<GYxFeature>();
  Filter transform = OneOf<GYxTransform>();
  Filter sketch = OneOf<GYxPlanarSketch>();
  Filter normal = OneOf<GYxVector3>();
  Filter geometry = OneOf<GYxGeometry2>();
  Filter multiplier = OneOf<GYxMultiplier>();
  Filter punchMap = OneOf<GYxPunchToolTransformMap>();
  Filter sketchReference = OneOf<GYxReferenceSketchGeomId>();
  Filter aligner = OneOf<GYxFaceAligner, GYxPlaneAligner>();
  Filter sketchContent =
      OneOf<GYxSketch2dGeomTraverser, GYxSketchCurve, GYxPoint2dSet, GYxSolvedSketchExtractor>();
  Filter reference =
      OneOf<GYxReferenceGeom, GYxReferenceWorkAxisId, GYxReferenceWorkPlaneId, GYxReferenceSketchGeomId>();
  Filter projection = OneOf<GYxReferenceWorkPointId, GYxReferenceCurveId, GYxProjectedSilhoutteEdge,
                            GYxProjectedSilhoutteVertex>();
  Filter curveOrText = OneOf<GYxSketchCurve, GYxTextPointConstraint>();

  Pattern cornerEdge{feature, OneOf<GYxEdgeRadSet, GYxEdgePointSet, GYxEdgeSet>(), any,
                     OneOf<GYxMatchedEdge>(), OneOf<GYxBrepId>()};
  Pattern ownTransform{feature, transform, any};
  Pattern punchPlacement{feature, transform, punchMap, any};
  Pattern holePlacement{feature, transform, OneOf<GYxHolePlacement>()};
  Pattern throughSketchContent{feature, any, sketchContent, any, transform, any};
  Pattern sketchAligner{feature, any, sketch, transform, aligner};
  Pattern throughSketchReference{
      feature, any, geometry, sketchReference, OneOf<GYxPlanarSketch, GYxTransform>(), any};

  std::vector<Pattern> alignedToReference{{feature, any, sketch, geometry, reference, transform, aligner},
                                          {feature, any, sketch, geometry, projection, transform, aligner}};
  std::vector<Pattern> throughNormalOrText{
      {feature, normal, sketch, transform, any},
      {feature, normal, sketch, geometry, sketchReference, sketch, transform, any},
      {feature, normal, sketch, geometry, OneOf<GYxBrepId, GYxReferenceSketchGeomId>(), transform, any},
      {feature, any, OneOf<GYxString>(), OneOf<GYxTextPointConstraint, GYxTextCurveConstraint>(), transform,
       any}};
  std::vector<Pattern> toMultiplier{
      {feature, any, sketch, transform, aligner, any, multiplier},
      {feature, any, curveOrText, transform, aligner, any, multiplier},
      {feature, any, sketch, geometry, reference, transform, aligner, any, multiplier},
      {feature, any, sketch, geometry, projection, transform, aligner, any, multiplier}};
  std::vector<Pattern> pastMultiplier = Extended(toMultiplier, transform);
  // Other such paths begin with the feature's own transform, and `ownTransform` covers them.
  Pattern solvedSketch{feature,
                       OneOf<GYxSolvedSketch>(),
                       OneOf<GYxSolvedSketchExtractor>(),
                       any,
                       transform,
                       aligner,
                       transform,
                       any};

  static std::vector<Pattern> Extended(std::vector<Pattern> patterns, Filter const& last)
  {
    for (Pattern& pattern : patterns)
      pattern.push_back(last);
    return patterns;
  }
};

Paths const& KnownPaths()
{
  static Paths const paths;
  return paths;
}

bool IsDefinedByUser(OzeRef<GYxNode> const& node)
{
  auto const feature = OzeCast<GYxFeature>(node);
  return feature && feature->GetTemplate() && (feature->GetTemplate()->GetFlags() & GYxTemplate::kMadeByUser);
}

OzeRef<GYxNode> UnlessNull(OzeRef<GYxNode> const& node)
{
  return node && !(node->Flags() & GYxFlag::kNull) ? node : nullptr;
}

std::vector<GYxExtractRecognizerBase*> Recognizers()
{
  static GYxPtnPunchToolTransformRecognizer punchTool;
  static GYxPtnDesElTransformRecognizer designElement;
  static GYxFtrTransformRecognizer featureTransform;
  static GYxFtrMatchedEdgeRecognizer matchedEdge;
  return {&punchTool, &designElement, &featureTransform, &matchedEdge};
}

}  // namespace

void AddExtractRecognizers()
{
  GYxTemplateExtractRecognizerPriorityMgr::AddRecognizers(Recognizers());
}

void RemoveExtractRecognizers()
{
  GYxTemplateExtractRecognizerPriorityMgr::RemoveRecognizers(Recognizers());
}

// ---- Punches

GYxPtnPunchToolTransformRecognizer::GYxPtnPunchToolTransformRecognizer()
    : GYxExtractRecognizerBase(OzeMeta<GYxFeature>::Get(), OzeMeta<GYxPunchToolTransformMap>::Get(),
                               kPatterning, 5000)
{
}

bool GYxPtnPunchToolTransformRecognizer::Recognize(OzeRef<GYxNode> const&)
{
  return MatchesPattern(KnownPaths().punchPlacement);
}

OzeRef<GYxNode> GYxPtnPunchToolTransformRecognizer::InputNode(OzeRef<GYxNode> const& node)
{
  return KnownPaths().punchMap.Accepts(node) ? node : nullptr;
}

bool GYxPtnPunchToolTransformRecognizer::MatchesSourceAndSearch(OzeRef<GYxNode> const& source,
                                                                OzeRef<GYxNode> const& search)
{
  return GYxExtractRecognizerBase::MatchesSourceAndSearch(source, search) && IsDefinedByUser(source);
}

// ---- Design elements

GYxPtnDesElTransformRecognizer::GYxPtnDesElTransformRecognizer()
    : GYxExtractRecognizerBase(OzeMeta<GYxFeature>::Get(), OzeMeta<GYxTransform>::Get(), kPatterning, 4500)
{
}

bool GYxPtnDesElTransformRecognizer::Recognize(OzeRef<GYxNode> const&)
{
  return MatchesPattern(KnownPaths().ownTransform);
}

OzeRef<GYxNode> GYxPtnDesElTransformRecognizer::InputNode(OzeRef<GYxNode> const& node)
{
  return Recognize(node) ? UnlessNull(node) : nullptr;
}

bool GYxPtnDesElTransformRecognizer::MatchesSourceAndSearch(OzeRef<GYxNode> const& source,
                                                            OzeRef<GYxNode> const& search)
{
  return GYxExtractRecognizerBase::MatchesSourceAndSearch(source, search) &&
         !HasPredecessor(OzeMeta<GYxPunchToolTransformMap>::Get()) && IsDefinedByUser(source);
}

// ---- Transforms of features

GYxFtrTransformRecognizer::GYxFtrTransformRecognizer()
    : GYxExtractRecognizerBase(OzeMeta<GYxFeature>::Get(), OzeMeta<GYxTransform>::Get(), kExtraction, 2000)
{
}

bool GYxFtrTransformRecognizer::MatchesAny(std::span<GYxExtractionMetaPattern const> patterns) const
{
  return std::ranges::any_of(patterns, [this](Pattern const& pattern) { return MatchesPattern(pattern); });
}

// The path ends in a face aligner that is itself placed by an aligner.
bool GYxFtrTransformRecognizer::IsAlignerChain() const
{
  constexpr std::size_t kShortestChain = 5;
  auto const top = Stack().rbegin();
  return Stack().size() >= kShortestChain && KnownPaths().aligner.Accepts(top[0]) &&
         OzeCast<GYxTransform>(top[1]) && OzeCast<GYxFaceAligner>(top[2]);
}

bool GYxFtrTransformRecognizer::IsAlignedToReference() const
{
  return MatchesAny(KnownPaths().alignedToReference) || IsAlignerChain();
}

bool GYxFtrTransformRecognizer::SourceIsPattern() const
{
  return OzeCast<GYxPattern>(StackFront()).HasTarget();
}

bool GYxFtrTransformRecognizer::Recognize(OzeRef<GYxNode> const&)
{
  Paths const& paths = KnownPaths();
  if (MatchesAny(paths.toMultiplier))
    return false;
  if (MatchesPattern(paths.throughSketchContent))
    return true;
  if (MatchesPattern(paths.holePlacement))
    return false;
  bool const places = MatchesPattern(paths.ownTransform) ? !SourceIsPattern()
                                                         : MatchesPattern(paths.throughSketchReference) ||
                                                               MatchesAny(paths.throughNormalOrText);
  return places || IsAlignedToReference();
}

// Something that is extracted with the feature gives the transform its value, so the user need not.
bool GYxFtrTransformRecognizer::IsPlacedFromWithin() const
{
  Paths const& paths = KnownPaths();
  return IsAlignedToReference() || MatchesPattern(paths.throughSketchReference) ||
         MatchesPattern(paths.ownTransform) || SourceIsPattern() || MatchesPattern(paths.solvedSketch) ||
         MatchesAny(paths.toMultiplier) || MatchesAny(paths.pastMultiplier);
}

OzeRef<GYxNode> GYxFtrTransformRecognizer::InputNode(OzeRef<GYxNode> const& node)
{
  OzeRef<GYxPlanarSketch> sketch;
  auto const* const extraction = dynamic_cast<GYxFeatureExtractionContext const*>(Context());
  if (extraction && MatchesPattern(KnownPaths().sketchAligner)) {
    sketch = OzeCast<GYxPlanarSketch>(Stack().rbegin()[2]);
    if (!extraction->IsInterfaceSketch(sketch) && !extraction->IsLinkedSketch(sketch))
      return {};
  }
  if (IsPlacedFromWithin() || !UnlessNull(node))
    return {};
  if (int index = 0; Context() && Context()->IsNodeOneOfManyInterfaceSketches(node, sketch, index))
    Context()->InsertTransformToIndexMap({node, index});
  return node;
}

// ---- Picked edges

GYxFtrMatchedEdgeRecognizer::GYxFtrMatchedEdgeRecognizer()
    : GYxExtractRecognizerBase(OzeMeta<GYxFeature>::Get(), OzeMeta<GYxMatchedEdge>::Get(), kExtraction, 5000)
{
}

// An edge that the user has chosen as an input is one in any case.
bool GYxFtrMatchedEdgeRecognizer::IsCornerEdge(OzeRef<GYxNode> const& node) const
{
  auto const* const extraction = dynamic_cast<GYxFeatureExtractionContext const*>(Context());
  if ((extraction && extraction->chosenInputs.contains(node)) || !MatchesPattern(KnownPaths().cornerEdge))
    return false;
  BLxGUID const kind = OzeCast<GYxFeature>(StackFront())->GetTemplateGUID();
  return kind == KindOf(PKxFeatureKind::kCornerRound).templateGuid ||
         kind == KindOf(PKxFeatureKind::kCornerChamfer).templateGuid || kind == GYxFillet::g_guid ||
         kind == GYxChamfer::g_guid;
}

bool GYxFtrMatchedEdgeRecognizer::Recognize(OzeRef<GYxNode> const& node)
{
  if (IsCornerEdge(node))
    Context()->internalEdges.insert(node);
  return true;
}

OzeRef<GYxNode> GYxFtrMatchedEdgeRecognizer::InputNode(OzeRef<GYxNode> const& node)
{
  return IsCornerEdge(node) ? nullptr : node;
}
