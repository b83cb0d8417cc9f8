// What the features of the folded part ask for at an edge of the blank.
#include <algorithm>

#include "Plekt/Main/Bend/PKxTransitionState.h"
#include "Plekt/Main/Feature/PKxPrimitiveGraph.h"
#include "Plekt/Main/Seam/PKxCornerSeam.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/tjx/entities/TJxMarks.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxNameUtil.h"

namespace {

// A mark whose type has this value counts as no mark, so both lookups then go on to the features
// behind the edge.
constexpr std::int32_t kNoTypeInMark = -1;
// Older features that changed a face are not trusted to have shaped its transition.
constexpr std::int32_t kModifierShapesTransition = 37;

// The kinds that have a transition, in the order in which they count where two meet.
struct TransitionArgument {
  PKxFeatureKind::Id kind;
  std::size_t position;
};
// ShaperOfTransition walks this table in its outer loop, so a corner seam on the second face beats
// a bend on the first. TransitionOf reads a feature's state at the position given here, which
// therefore has to match the argument order of that kind.
constexpr TransitionArgument kTransitionArguments[] = {
    {PKxFeatureKind::kCornerSeam, PKxCornerSeam::kTransition},
    {PKxFeatureKind::kBend, 7},
    {PKxFeatureKind::kFold, 13}};

bool IsOfKind(OzeRef<GYxFeature> const& feature, PKxFeatureKind::Id kind)
{
  return feature && feature->GetTemplateGUID() == KindOf(kind).templateGuid;
}

// The nodes of an owner path that still exist, outermost first.
GYxNodes NodesOf(WDxFeatureTag const& path, GYxFragment const& fragment)
{
  GYxNodes nodes;
  for (WDxFeatureId const& id : path)
    if (OzeRef<GYxNode> const node = fragment.GetNode(id.NodeId()))
      nodes.push_back(node);
  return nodes;
}

// Patterns are stepped over, so a patterned face counts for the next node in its path. The first
// node that is no pattern decides, even if it is no feature; the result is then empty.
OzeRef<GYxFeature> OutermostOwnerOf(TJxFACE const& face, GYxFragment const& fragment)
{
  for (OzeRef<GYxNode> const& node : NodesOf(WDxNameUtil::GetOwnerFeature(face), fragment))
    if (!OzeCast<GYxPattern>(node))
      return OzeCast<GYxFeature>(node);
  return {};
}

// Takes the last surviving node as it is, without the step over patterns that OutermostOwnerOf
// makes.
OzeRef<GYxFeature> InnermostOwnerOf(TJxFACE const& face, GYxFragment const& fragment)
{
  GYxNodes const nodes = NodesOf(WDxNameUtil::GetOwnerFeature(face), fragment);
  return nodes.empty() ? nullptr : OzeCast<GYxFeature>(nodes.back());
}

OzeRef<PKxTransitionState> TransitionOf(OzeRef<GYxFeature> const& feature)
{
  for (TransitionArgument const& argument : kTransitionArguments)
    if (IsOfKind(feature, argument.kind))
      return PKxPrimitive::InUse<PKxTransitionState>(feature->GetStates(), argument.position);
  return {};
}

OzeRef<GYxFeature> ShaperOfTransition(TJxEDGE const& edge, GYxFragment const& fragment)
{
  TJxFACE first, second;
  tjx::get_manifold_adjacent_faces(edge, first, second);
  std::array const owners{OutermostOwnerOf(first, fragment), OutermostOwnerOf(second, fragment)};
  // Both faces need a surviving owner; otherwise not even a modifier is considered.
  if (!owners[0] || !owners[1])
    return {};

  // The first face has precedence: the second is asked only when the first has no modifier, even
  // if its own would be the later one. A modifier born before the threshold is dropped, and the
  // owners decide.
  OzeRef<GYxFeature> modifier = PKxFlatPatternUtils::GetTransitionModifierOfFace(first, fragment);
  if (!modifier)
    modifier = PKxFlatPatternUtils::GetTransitionModifierOfFace(second, fragment);
  if (modifier && modifier->GetBirthday() >= kModifierShapesTransition)
    return modifier;
  for (TransitionArgument const& argument : kTransitionArguments)
    for (OzeRef<GYxFeature> const& owner : owners)
      if (IsOfKind(owner, argument.kind))
        return owner;
  return {};
}

}  // namespace

PKxFlatPatternUtils::TransitionKind PKxFlatPatternUtils::TransitionKindOf(std::int32_t transitionType)
{
  switch (transitionType) {
    case PKxBendTransitionType::kSmooth:
      return kSmoothTransition;
    case PKxBendTransitionType::kStraightLine:
      return kLineTransition;
    case PKxBendTransitionType::kArc:
      return kArcTransition;
    default:
      return kNoTransition;
  }
}

// Only features with a transition state in use compete, and the highest id wins, so the order of
// the paths has no effect.
OzeRef<GYxFeature> PKxFlatPatternUtils::GetTransitionModifierOfFace(TJxFACE const& face,
                                                                    GYxFragment const& fragment)
{
  OzeRef<GYxFeature> latest;
  for (WDxFeatureTag const& path : WDxNameUtil::GetLocalModifierFeatures(face))
    for (OzeRef<GYxNode> const& node : NodesOf(path, fragment))
      if (auto const feature = OzeCast<GYxFeature>(node);
          TransitionOf(feature) && (!latest || latest->GetId() < feature->GetId()))
        latest = feature;
  return latest;
}

// A mark on the edge goes before the feature that shaped it. On false, kind and radius keep the
// caller's values. The radius also stays as it was when a feature answers with no arc, or with an
// arc that has no radius state.
bool PKxFlatPatternUtils::GetBendDataOfEdge(GYxFragment const& fragment, TJxEDGE const& edge,
                                            TransitionKind& kind, double& radius)
{
  std::int32_t type = kNoTypeInMark;
  if (double marked = 0; tjx::get_smoothbendedge_attrib_data(edge, type, marked) && type != kNoTypeInMark) {
    kind = TransitionKindOf(type);
    radius = marked;
    return true;
  }
  OzeRef<PKxTransitionState> const state = TransitionOf(ShaperOfTransition(edge, fragment));
  // A missing global flag counts like a set one: the feature has no say of its own and the caller
  // gets false.
  if (!state || !state->GetType() || !state->GetGlobalFlag() || state->GetGlobalFlag()->GetValue())
    return false;
  kind = TransitionKindOf(state->GetType()->GetValue());
  if (kind == kArcTransition && state->GetTransitionRadius())
    radius = state->GetTransitionRadius()->GetValue();
  return true;
}

// The type and size count only on true. The version is filled in as soon as a seam is found, so
// even a false result can carry the seam's birthday; -1 then means that neither face led to a
// corner seam.
bool PKxFlatPatternUtils::GetCornerDataOfEdge(GYxFragment const& fragment, TJxEDGE const& edge,
                                              std::int32_t& type, double& size, std::int32_t& version)
{
  if (tjx::get_corner_attrib_data(edge, type, size, version) && type != kNoTypeInMark)
    return true;
  version = -1;
  TJxFACE first, second;
  tjx::get_manifold_adjacent_faces(edge, first, second);
  // The second face is asked first, so its seam is taken where both faces have one.
  OzeRef<GYxFeature> seam = InnermostOwnerOf(second, fragment);
  if (!IsOfKind(seam, PKxFeatureKind::kCornerSeam))
    seam = InnermostOwnerOf(first, fragment);
  if (!IsOfKind(seam, PKxFeatureKind::kCornerSeam))
    return false;

  version = seam->GetBirthday();
  auto const followsPart = PKxPrimitive::InUse<GYxBool>(seam->GetStates(), PKxCornerSeam::kFollowsSettings);
  auto const ownType = PKxPrimitive::InUse<PKxReliefType>(seam->GetStates(), PKxCornerSeam::kReliefType);
  auto const ownSize = PKxPrimitive::InUse<GYxReal>(seam->GetStates(), PKxCornerSeam::kReliefSize);
  if ((followsPart && followsPart->GetValue()) || !ownType || !ownSize)
    return false;
  type = ownType->GetValue();
  size = ownSize->GetValue();
  return true;
}
