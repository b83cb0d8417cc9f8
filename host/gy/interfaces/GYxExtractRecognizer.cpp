#include "host/gy/interfaces/GYxExtractRecognizer.h"

#include <algorithm>
#include <span>

#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeMetaType.h"

namespace {

std::vector<GYxExtractRecognizerBase*>& Registry()
{
  static std::vector<GYxExtractRecognizerBase*> recognizers;
  return recognizers;
}

bool Covers(std::span<GYxExtractionNodeFilter const> pattern, std::span<OzeRef<GYxNode> const> path)
{
  if (pattern.empty())
    return path.empty();
  if (pattern.front().IsOpen())
    return Covers(pattern.subspan(1), path) || (!path.empty() && Covers(pattern, path.subspan(1)));
  return !path.empty() && pattern.front().Accepts(path.front()) &&
         Covers(pattern.subspan(1), path.subspan(1));
}

}  // namespace

GYxExtractionNodeFilter GYxExtractionNodeFilter::OneOf(std::vector<OzeMetaType const*> kinds)
{
  GYxExtractionNodeFilter filter;
  filter.m_open = false;
  filter.m_kinds = std::move(kinds);
  return filter;
}

bool GYxExtractionNodeFilter::Accepts(OzeRef<GYxNode> const& node) const
{
  auto const isOfKind = [&](OzeMetaType const* kind) { return kind && kind->IsMetaBaseOf(node->GetMeta()); };
  return m_open || (node && std::ranges::any_of(m_kinds, isOfKind));
}

bool GYxTemplateExtractionContext::IsInterfaceSketch(OzeRef<GYxPlanarSketch> const& sketch) const
{
  return std::ranges::count(interfaceSketches, sketch) > 0;
}

bool GYxTemplateExtractionContext::IsNodeOneOfManyInterfaceSketches(OzeRef<GYxNode> const& node,
                                                                    OzeRef<GYxPlanarSketch> const& sketch,
                                                                    int& index) const
{
  auto const found = std::ranges::find_if(interfaceSketches, [&](OzeRef<GYxPlanarSketch> const& candidate) {
    return sketch ? candidate == sketch : candidate && candidate->GetTransform() == node;
  });
  if (interfaceSketches.size() < 2 || found == interfaceSketches.end())
    return false;
  index = static_cast<int>(found - interfaceSketches.begin());
  return true;
}

bool GYxFeatureExtractionContext::IsLinkedSketch(OzeRef<GYxPlanarSketch> const& sketch) const
{
  return linkedSketches.contains(sketch);
}

KyGePoint3d GYxFeatureExtractionContext::GetSketchCentroid(GYxPlanarSketch const& sketch)
{
  KyGePoint3d centroid = sketch.GetTransform()->GetTransform() * KyGePoint3d::kOrigin;
  int count = 0;
  for (OzeRef<GYxGeometry2> const& geometry : sketch.GetGeometries())
    if (auto const point = OzeCast<GYxPoint2>(geometry))
      centroid = centroid + (point->GetPosition3d() - centroid) / ++count;
  return centroid;
}

GYxExtractRecognizerBase::GYxExtractRecognizerBase(OzeMetaType const* source, OzeMetaType const* target,
                                                   Group group, int priority)
    : m_source(GYxExtractionNodeFilter::OneOf({source})),
      m_target(GYxExtractionNodeFilter::OneOf({target})),
      m_group(group),
      m_priority(priority)
{
}

bool GYxExtractRecognizerBase::MatchesSourceAndSearch(OzeRef<GYxNode> const& source,
                                                      OzeRef<GYxNode> const& search)
{
  return m_source.Accepts(source) && m_target.Accepts(search);
}

GYxNodes const& GYxExtractRecognizerBase::Stack() const
{
  static GYxNodes const none;
  return m_context ? m_context->nodeStack : none;
}

bool GYxExtractRecognizerBase::MatchesPattern(GYxExtractionMetaPattern const& pattern) const
{
  return m_context && Covers(pattern, Stack());
}

OzeRef<GYxNode> GYxExtractRecognizerBase::StackFront() const
{
  return Stack().empty() ? nullptr : Stack().front();
}

bool GYxExtractRecognizerBase::HasPredecessor(OzeMetaType const* kind) const
{
  auto const filter = GYxExtractionNodeFilter::OneOf({kind});
  return std::ranges::any_of(Stack(), [&](OzeRef<GYxNode> const& node) { return filter.Accepts(node); });
}

void GYxTemplateExtractRecognizerPriorityMgr::AddRecognizers(
    std::vector<GYxExtractRecognizerBase*> const& recognizers)
{
  RemoveRecognizers(recognizers);
  Registry().insert(Registry().end(), recognizers.begin(), recognizers.end());
}

void GYxTemplateExtractRecognizerPriorityMgr::RemoveRecognizers(
    std::vector<GYxExtractRecognizerBase*> const& recognizers)
{
  for (GYxExtractRecognizerBase* gone : recognizers)
    std::erase_if(Registry(),
                  [&](GYxExtractRecognizerBase* added) { return typeid(*added) == typeid(*gone); });
}

std::vector<GYxExtractRecognizerBase*> const& GYxTemplateExtractRecognizerPriorityMgr::All()
{
  return Registry();
}
