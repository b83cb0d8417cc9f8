// Where design elements and punches lie, in the folded part and in the blank.

#include <algorithm>

#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"
#include "Plekt/PunchTool/GYxPunchToolTransformMap.h"
#include "Plekt/PunchTool/PKGYxPunchToolFeature.h"
#include "Plekt/Util/Blank/PKxDeselInstance.h"
#include "Plekt/Util/Blank/PKxFlatPatternUtils.h"
#include "host/blx/BLxInterfaceGuids.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeSet.h"
#include "host/gy/features/GYxComponent.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/features/GYxTemplate.h"
#include "host/gy/features/GYxUserTemplates.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/gy/interfaces/IFxPunchFactory.h"
#include "host/gy/patterns/GYxPattern.h"
#include "host/gy/sketches/GYxGeometry2.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/gy/sketches/GYxPoint2.h"
#include "host/gy/sketches/GYxTransform.h"
#include "host/kyge/KyGeMatrix3d.h"
#include "host/kyge/KyGePoint3d.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/queries/TJxQueries.h"
#include "host/wd/WDxFeatureId.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrPunchToolHole.h"

namespace {

OzeRef<GYxPart> PartOfDocument(OzeRef<GYxPart> const& part, OzeRef<GYxPart> (IFxPart::*which)())
{
  auto* const document = part ? Oze::InterfaceSet(part)->Find<IFxPart>(BLxGuidForIFxPart()) : nullptr;
  return document ? (document->*which)() : nullptr;
}

KyGeMatrix3d WithOrigin(KyGeMatrix3d const& frame, KyGePoint3d const& origin)
{
  return KyGeMatrix3d::translation(origin - frame * KyGePoint3d::kOrigin) * frame;
}

bool IsPunch(PKxDeselInstance const& instance)
{
  return instance.isDesel && OzeCast<PKGYxPunchToolFeature>(instance.feature);
}

// Through the patterns to the first feature that is none.
bool Walk(WDxFeatureTag const& tag, OzeRef<GYxPart> const& part, PKxDeselInstance& found)
{
  found = {};
  OzeRef<GYxPart> holder = PartOfDocument(part, &IFxPart::GetPart);
  if (holder && !tag.empty() && !holder->GetFragment()->GetNode(tag.front().NodeId()))
    holder = PartOfDocument(part, &IFxPart::GetFlatPatternPart);
  if (!holder || tag.empty())
    return false;

  found.instanceId = tag.front().NodeId();
  for (WDxFeatureId const& id : tag) {
    found.feature = OzeCast<GYxFeature>(holder->GetFragment()->GetNode(id.NodeId()));
    auto const pattern = OzeCast<GYxPattern>(found.feature);
    std::uint32_t const number = pattern ? pattern->GetOccurrenceNumber(id.ArrayElemId()) : id.ArrayElemId();
    found.path.push_back(PKxDeselInstance::KeyOf(id.NodeId(), number));
    if (!pattern)
      break;
    found.patternTransform = found.patternTransform * pattern->GetOccurrenceTransform(number);
    found.mirrored ^= OzeCast<GYxMirrorPattern>(pattern).HasTarget();
  }
  OzeRef<GYxTemplate> const definition = found.feature ? found.feature->GetTemplate() : nullptr;
  found.isDesel = definition && definition->FindAttribute<GYxTemplateInfoAttribute>();
  return found.feature.HasTarget();
}

// For each face at the edge, with the other one beside it.
std::vector<PKxDeselInstance> InstancesAt(TJxEDGE const& edge, OzeRef<GYxPart> const& part)
{
  TJxFACE first, second;
  tjx::get_manifold_adjacent_faces(edge, first, second);
  std::vector<PKxDeselInstance> instances;
  for (auto const& [face, other] : {std::pair(first, second), std::pair(second, first)})
    if (PKxDeselInstance instance; PKxFlatPatternUtils::ResolveDeselOfFace(face, other, part, instance))
      instances.push_back(instance);
  return instances;
}

bool FrameInBlank(PKxDeselInstance const& punch, OzeRef<GYxPart> const& part, KyGeMatrix3d& frame,
                  KyGeMatrix3d& transform)
{
  if (!PKxFlatPatternUtils::GetFlatPatternTransform(part, punch, transform) ||
      !PKxFlatPatternUtils::GetDeselCoordinates(punch.feature, punch.instanceId, frame))
    return false;
  frame.preMultBy(transform);
  return true;
}

// Where the user has named no point, a template is held by the middle of the sketch that places it.
KyGePoint3d HeldPointOf(OzeRef<GYxTemplate> const& definition, KyGePoint3d const& initial)
{
  auto const identifier = definition->FindAttribute<GYxInterfaceSketchIdentifier>();
  auto const complex = OzeCast<GYxComplexTemplate>(definition);
  if (!initial.isEqualTo(KyGePoint3d::kOrigin) || !complex || !identifier || identifier->GetIds().empty())
    return initial;
  auto const sketch = OzeCast<GYxPlanarSketch>(complex->GetFragment()->GetNode(identifier->GetIds().front()));
  return sketch ? GYxFeatureExtractionContext::GetSketchCentroid(*sketch) : initial;
}

}  // namespace

// ---- Who made it

bool PKxFlatPatternUtils::ResolveDeselOfFace(TJxFACE const& face, TJxFACE const& other,
                                             OzeRef<GYxPart> const& part, PKxDeselInstance& found)
{
  if (!Walk(WithoutFlatPatternMark(WDxNameUtil::GetOwnerFeature(face)), part, found))
    return false;
  if (std::uint32_t centre = 0; IsPunch(found) && WDxTagMgrPunchToolHole::GetPunchToolHoleTag(face, centre)) {
    WDxFeatureTag const beside = WithoutFlatPatternMark(WDxNameUtil::GetOwnerFeature(other));
    found.instanceId = PKxDeselInstance::KeyOf(beside.empty() ? 0 : beside.front().NodeId(), centre);
  }
  return true;
}

bool PKxFlatPatternUtils::ResolveDeselOfTag(WDxFeatureTag const& tag, OzeRef<GYxPart> const& part,
                                            PKxDeselInstance& found)
{
  if (!Walk(WithoutFlatPatternMark(tag), part, found))
    return false;
  if (IsPunch(found))
    found.instanceId = found.path.back() & 0xFFFF;
  return true;
}

// ---- In the folded part

bool PKxFlatPatternUtils::GetDeselCoordinates(OzeRef<GYxFeature> const& feature, KyGeMatrix3d& frame)
{
  OzeRef<GYxTemplate> const definition = feature ? feature->GetTemplate() : nullptr;
  if (!definition || !definition->FindAttribute<GYxTemplateInfoAttribute>())
    return false;
  for (std::size_t position = 0; position < definition->GetArgs().size(); ++position) {
    auto const initial = definition->GetArgs()[position]->FindAttribute<GYxTransformInitialValueAttribute>();
    if (!initial)
      continue;
    auto const placement = feature->GetState<GYxTransform>(position);
    if (placement)
      frame = WithOrigin(placement->GetTransform(),
                         placement->GetTransform() * HeldPointOf(definition, initial->GetInitialPoint()));
    return placement.HasTarget();
  }
  return false;
}

bool PKxFlatPatternUtils::GetDeselCoordinates(OzeRef<GYxFeature> const& feature, std::uint32_t instanceId,
                                              KyGeMatrix3d& frame)
{
  auto const punch = OzeCast<PKGYxPunchToolFeature>(feature);
  OzeRef<GYxPunchToolTransformMap> const map = punch ? punch->GetTransformMap() : nullptr;
  OzeRef<GYxPlanarSketch> const sketch = map ? map->GetPlanarSketch() : nullptr;
  if (!sketch)
    return false;
  frame = sketch->GetTransform()->GetTransform();
  for (OzeRef<GYxGeometry2> const& geometry : sketch->GetGeometries())
    if (auto const point = OzeCast<GYxPoint2>(geometry);
        point && point->GetProfileTag().first == (instanceId & 0xFFFF)) {
      frame = WithOrigin(frame, point->GetPosition3d());
      return true;
    }
  return false;
}

bool PKxFlatPatternUtils::GetDeselCoordinates(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                              KyGePoint3d& origin)
{
  if (!tjx::get_face(edge))
    return false;
  for (PKxDeselInstance const& instance : InstancesAt(edge, part))
    if (KyGeMatrix3d frame; GetDeselCoordinates(instance.feature, instance.instanceId, frame)) {
      origin = instance.patternTransform * frame * KyGePoint3d::kOrigin;
      return true;
    }
  auto const described = IFxPunchFactory::Get().GetDescription(part, edge);
  if (described)
    origin = described->foldedCentre;
  return described.has_value();
}

// ---- In the blank

bool PKxFlatPatternUtils::GetFlatPatternTransform(OzeRef<GYxPart> const& part,
                                                  PKxDeselInstance const& instance, KyGeMatrix3d& transform)
{
  OzeRef<GYxPart> const flatPart = PartOfDocument(part, &IFxPart::GetFlatPatternPart);
  auto const list = flatPart ? flatPart->GetFragment()->FirstNode<PKxTransformedFeatureListState>() : nullptr;
  return list && list->FindFeatureTransform(instance.feature, instance.instanceId, instance.path, transform);
}

bool PKxFlatPatternUtils::GetDeselCoordinatesFromFlatBody(std::string const& name,
                                                          OzeRef<GYxPart> const& flatPart,
                                                          KyGeMatrix3d& frame, KyGeMatrix3d& net)
{
  KyGePoint3d const madeAt = frame * KyGePoint3d::kOrigin;
  KyGeMatrix3d tool;
  net = {};
  bool const found =
      flatPart && IFxPunchFactory::Get().FindMotion(flatPart->GetStoredSolidBody()->GetModelerBody(), name,
                                                    madeAt, tool, net);
  frame = net * WithOrigin(tool, madeAt);
  return found;
}

bool PKxFlatPatternUtils::GetDeselCoordinatesInFlatPattern(OzeRef<GYxFeature> const& feature,
                                                           OzeRef<GYxPart> const& part, KyGeMatrix3d& frame)
{
  if (!feature)
    return false;
  std::uint32_t const id = feature->GetNodeId();
  KyGeMatrix3d transform;
  if (!GetFlatPatternTransform(part, {feature, id, {PKxDeselInstance::KeyOf(id, WDxFeatureId::kNoElement)}},
                               transform) ||
      !GetDeselCoordinates(feature, frame))
    return false;
  frame.preMultBy(transform);
  return true;
}

bool PKxFlatPatternUtils::GetDeselCoordinatesInFlatPattern(TJxEDGE const& edge, OzeRef<GYxPart> const& part,
                                                           KyGeMatrix3d& frame)
{
  if (auto const described = IFxPunchFactory::Get().GetDescription(part, edge)) {
    if (described->hasFlatCentre)
      frame = WithOrigin(frame, described->flatCentre);
    return described->hasFlatCentre;
  }
  KyGeMatrix3d transform;
  return std::ranges::any_of(InstancesAt(edge, part), [&](PKxDeselInstance const& instance) {
    return FrameInBlank(instance, part, frame, transform);
  });
}

bool PKxFlatPatternUtils::GetDeselCoordinatesInFlatPattern(WDxFeatureTag const& tag,
                                                           OzeRef<GYxPart> const& part, KyGeMatrix3d& frame,
                                                           KyGeMatrix3d& motion)
{
  PKxDeselInstance instance;
  if (!ResolveDeselOfTag(tag, part, instance) || !FrameInBlank(instance, part, frame, motion))
    return false;
  motion = motion * instance.patternTransform.inverse();
  return true;
}

void PKxFlatPatternUtils::GetAllDeselCoordinatesInFlatPattern(OzeRef<GYxPart> const& flatPart,
                                                              std::vector<KyGeMatrix3d>& frames)
{
  IFxPunchFactory& factory = IFxPunchFactory::Get();
  GYxNodeSet described;
  for (IFxPunchFactory::Description const& punch : factory.GetDescriptions(flatPart)) {
    WDxFeatureTag const tag = factory.ToFeatureTag(punch.name);
    KyGeMatrix3d frame = WithOrigin({}, punch.madeAt), motion;
    if (GetDeselCoordinatesFromFlatBody(punch.name, flatPart, frame, motion) ||
        GetDeselCoordinatesInFlatPattern(tag, flatPart, frame, motion))
      frames.push_back(frame);
    if (PKxDeselInstance instance; ResolveDeselOfTag(tag, flatPart, instance))
      described.insert(instance.feature);
  }

  auto const list = flatPart->GetFragment()->FirstNode<PKxTransformedFeatureListState>();
  if (!list)
    return;
  for (PKxTransformedFeatureListState::Entry const& entry : list->GetEntries())
    if (KyGeMatrix3d frame;
        !described.contains(entry.feature) && GetDeselCoordinates(entry.feature, entry.key, frame))
      frames.push_back(entry.transform * frame);
}
