/*
 * Groups the features that make up one flange under a single browser entry and answers the
 * browser's questions from them. The entry finds its parts by place and template among its
 * children, so the order in which they are added matters. Object types and labels come from a
 * small table, while sketches, adaptivity and profiles are looked up through the first child on
 * each call. Adding a child to a flange or contour flange also swaps the host's mark on it for one
 * that carries parameters, and for contour and lofted flanges the deletion nominees later read the
 * offset from such a mark.
 */
#include "Plekt/Main/Flange/PKxFlangeFeature.h"

#include "Plekt/Main/Bend/PKxBend.h"
#include "Plekt/Main/Contour/PKxContourFlangeProfile.h"
#include "Plekt/Main/Corner/PKxFlangeCorner.h"
#include "Plekt/Main/Feature/PKxBrowserEntry.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Flange/PKxFlangeProfile.h"
#include "Plekt/Main/Flange/PKxPlate.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/core/GYxComputeContext.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/features/GYxBrowserCollectorChildAttribute.h"
#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"

OZE_CLASS(PKxBaseFlangeFeature, GYxBrowserCollector, 0, 0x8F18, "{32895890-97D0-11D3-A9A7-0060B0EFCC9D}")
OZE_CLASS(PKxFaceFeature, PKxBaseFlangeFeature, 1, 0xF18, "{C4C14B90-28FF-11D3-A94D-0060B0EFCC9D}")
OZE_CLASS(PKxFlangeFeature, PKxBaseFlangeFeature, 0, 0xF18, "{C3DDDC08-97D0-11D3-A9A7-0060B0EFCC9D}")
OZE_CLASS(PKxContourFlangeFeature, PKxBaseFlangeFeature, 0, 0xF18, "{A03874B0-1238-11D4-AA18-0060B0EFCC9D}")
OZE_CLASS(PKxLoftedFlangeFeature, PKxBaseFlangeFeature, 0, 0xF18, "{03CC1996-AE0E-41EC-B8E9-1E51A0B617A2}")

namespace {

// One row per kind of entry: the number that GetObjectType returns and the text id from which the
// default label is made.
struct BrowserEntry {
  std::int32_t objectType;
  std::uint32_t label;
};
constexpr BrowserEntry kFace{0x09001700, 0x6026059B};
constexpr BrowserEntry kFlange{0x09001900, 0x60260597};
constexpr BrowserEntry kContourFlange{0x09001B00, 0x600400EE};
constexpr BrowserEntry kLoftedFlange{0x09005100, 0x600400D8};

void AppendSketches(OzeRef<GYxFeature> const& child, GYxNodes& sketches)
{
  // An entry whose child is absent or of another template adds no sketches.
  if (child)
    child->GetSketches(sketches);
}

}  // namespace

OzeRef<GYxFeature> PKxBaseFlangeFeature::ChildAt(std::size_t place, BLxGUID const& templateGuid) const
{
  // A place past the end, an empty child or a node that is no feature gives null.
  auto const child = place < GetChildren().size() ? OzeCast<GYxFeature>(GetChildren()[place]) : nullptr;
  // The place alone is not enough. With a plate and a corner but no bend, the corner sits at place
  // 1; GetBend rejects it by its template, and GetCorner finds nothing at place 2.
  return child && child->GetTemplateGUID() == templateGuid ? child : nullptr;
}

OzeRef<GYxFeature> PKxBaseFlangeFeature::GetPlate() const
{
  return ChildAt(0, PKxPlate::g_guid);
}

OzeRef<GYxFeature> PKxBaseFlangeFeature::GetBend() const
{
  return ChildAt(1, PKxBend::g_guid);
}

OzeRef<GYxFeature> PKxBaseFlangeFeature::GetCorner() const
{
  return ChildAt(2, PKxFlangeCorner::g_guid);
}

// The children are what it depends on, so their worst health is already its own.
BLxResult PKxBaseFlangeFeature::Compute(GYxComputeContext* context)
{
  PropagateHealthToSelf();
  return PKxBrowserEntry::SpeakFor(GetChildren(), this, context);
}

void PKxBaseFlangeFeature::EnableAdaptive(bool)
{
  // The argument is not stored, as IsAdaptive reads the flag from the plate. The entry is
  // announced as recomputed, and it must be in a fragment for that.
  OzeNotifier::NotifyOf(
      GYxNodeEvent(GetFragment()->GetContainer(), this, GetMeta(), GYxNodeEvent::kRecomputed),
      OzeNotifier::kBefore);
}

bool PKxBaseFlangeFeature::IsAdaptive() const
{
  // Without a plate the entry is not adaptive.
  return GetPlate() && (GetPlate()->Flags() & GYxFeature::kAdaptive);
}

bool PKxBaseFlangeFeature::IsSketchAdaptive() const
{
  return GetPlate() && GetPlate()->IsSketchAdaptive();
}

void PKxBaseFlangeFeature::LabelWith(std::uint32_t textId)
{
  PKxBrowserEntry::Label(*this, textId);
}

GYxNodeSet PKxBaseFlangeFeature::NomineesWithOffset() const
{
  GYxNodeSet nominees = GYxBrowserCollector::GetDeleteNominees();
  // The first child alone is asked for its mark. Without a child or a mark the host's nominees go
  // back unchanged.
  if (!GetChildren().empty() && GetChildren().front()) {
    if (auto const mark = GetChildren().front()->FindAttribute<GYxBrowserCFlangeChildAttribute>())
      nominees.insert(mark->GetOffsetDistance());
  }
  return nominees;
}

// ---- Face

std::int32_t PKxFaceFeature::GetObjectType() const
{
  return kFace.objectType;
}

void PKxFaceFeature::MakeDefaultBrowserLabel()
{
  LabelWith(kFace.label);
}

void PKxFaceFeature::GetSketches(GYxNodes& sketches) const
{
  AppendSketches(GetPlate(), sketches);
}

// ---- Flange

OzeRef<PKxFlangeProfile> PKxFlangeFeature::GetFlangeProfile() const
{
  return PKxUtil::GetPlateFlangeProfile(GetPlate());
}

std::int32_t PKxFlangeFeature::GetObjectType() const
{
  return kFlange.objectType;
}

void PKxFlangeFeature::MakeDefaultBrowserLabel()
{
  LabelWith(kFlange.label);
}

void PKxFlangeFeature::AddChild(OzeRef<GYxNode> child)
{
  // Must come first: GetFlangeProfile goes through the child at place 0, so a plate can be found
  // there only once it has been added.
  GYxBrowserCollector::AddChild(child);
  // The host's general mark makes way for the flange's own. If the plate has no profile yet, the
  // child ends up with neither.
  child->DeleteAttribute(child->FindAttribute<GYxBrowserCollectorChildAttribute>());
  if (OzeRef<PKxFlangeProfile> const profile = GetFlangeProfile())
    OzeNew<GYxBrowserFlangeChildAttribute>(this, child, this, profile->GetDistance(), profile->GetAngle());
}

// ---- Contour flange

OzeRef<PKxContourFlangeProfile> PKxContourFlangeFeature::GetFlangeProfile() const
{
  return PKxUtil::GetPlateContourProfile(GetPlate());
}

void PKxContourFlangeFeature::AddChild(OzeRef<GYxNode> const& child, OzeRef<GYxReal> const& offset)
{
  // The same order as for the flange: add, remove the general mark, then look for the profile
  // through the plate. Without a profile the offset is not recorded, and NomineesWithOffset will
  // not find it later.
  GYxBrowserCollector::AddChild(child);
  child->DeleteAttribute(child->FindAttribute<GYxBrowserCollectorChildAttribute>());
  if (GetFlangeProfile())
    OzeNew<GYxBrowserCFlangeChildAttribute>(this, child, this, offset);
}

std::int32_t PKxContourFlangeFeature::GetObjectType() const
{
  return kContourFlange.objectType;
}

void PKxContourFlangeFeature::MakeDefaultBrowserLabel()
{
  LabelWith(kContourFlange.label);
}

void PKxContourFlangeFeature::GetSketches(GYxNodes& sketches) const
{
  AppendSketches(GetPlate(), sketches);
}

// ---- Lofted flange

OzeRef<GYxFeature> PKxLoftedFlangeFeature::GetLoftedFlangeFeature() const
{
  // Place 0 holds the lofted flange itself, where the other kinds have their plate.
  return ChildAt(0, KindOf(PKxFeatureKind::kLoftedFlange).templateGuid);
}

std::int32_t PKxLoftedFlangeFeature::GetObjectType() const
{
  return kLoftedFlange.objectType;
}

void PKxLoftedFlangeFeature::MakeDefaultBrowserLabel()
{
  LabelWith(kLoftedFlange.label);
}

void PKxLoftedFlangeFeature::GetSketches(GYxNodes& sketches) const
{
  // The sketches come from the lofted feature, since GetPlate would look for the plate's template
  // at the same place.
  AppendSketches(GetLoftedFlangeFeature(), sketches);
}
