/*
 * Puts an unfold or a refold into the browser as a collector whose first child is the working
 * feature and whose sketches come along as further children. The template of that child tells an
 * unfold from a refold. Health flows from the child to the entry: dependencies leave the sketches
 * out, and Compute then lets the entry speak for the feature.
 */
#include "Plekt/Main/Unfold/PKxURBaseFeature.h"

#include "Plekt/Main/Feature/PKxBrowserEntry.h"
#include "Plekt/Main/Feature/PKxFeatureKinds.h"
#include "Plekt/Main/Unfold/PKxURCopySketchConstraint.h"
#include "Plekt/Main/Unfold/PKxUnBend.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxFeature.h"
#include "host/gy/sketches/GYxPlanarSketch.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxURBaseFeature, GYxBrowserCollector, 0, 0x8F18, "{4CA69BC5-45EC-47FA-9B10-A646158FDC41}")
OZE_CLASS(PKxUnBendFeature, PKxURBaseFeature, 0, 0xF18, "{F3DBA9D8-EEF7-4D88-9106-9C9E5210D239}")
OZE_CLASS(PKxRefoldFeature, PKxURBaseFeature, 0, 0xF18, "{3902E4D1-38B9-41EA-AB97-1F31F4D738DC}")

namespace {

OzeRef<GYxFeature> OfTemplate(OzeRef<GYxFeature> const& feature, BLxGUID const& guid)
{
  // Compares the template of the working feature, which has a GUID of its own, not that of the
  // entry's class.
  return feature && feature->GetTemplateGUID() == guid ? feature : nullptr;
}

}  // namespace

OzeRef<GYxFeature> PKxURBaseFeature::GetFeature() const
{
  // No later child is looked at, so the working feature has to stay in front.
  return GetChildren().empty() ? nullptr : OzeCast<GYxFeature>(GetChildren().front());
}

OzeRef<GYxFeature> PKxURBaseFeature::GetUnfold() const
{
  return OfTemplate(GetFeature(), PKxUnBend::g_guid);
}

OzeRef<GYxFeature> PKxURBaseFeature::GetRefold() const
{
  return OfTemplate(GetFeature(), PKxRefold::g_guid);
}

void PKxURBaseFeature::GetSketches(GYxNodes& sketches) const
{
  for (OzeRef<GYxNode> const& child : GetChildren())
    if (OzeCast<GYxPlanarSketch>(child))
      sketches.push_back(child);
}

void PKxURBaseFeature::GetDependencies(GYxDependencies* dependencies) const
{
  for (OzeRef<GYxNode> const& child : GetChildren())
    if (!OzeCast<GYxPlanarSketch>(child))
      dependencies->insert(child);
}

// The constraints of its copies read the first child, which would stay for their sake.
GYxNodeSet PKxURBaseFeature::GetDeleteNominees() const
{
  GYxNodeSet nominees = GYxBrowserCollector::GetDeleteNominees();
  // Adds to the base's nominees the copy constraints that directly follow the working feature.
  GetFragment()->GetImmediateKindOfSuccessors(GetFeature(), OzeMeta<PKxURCopySketchConstraint>::Get(),
                                              nominees);
  return nominees;
}

BLxResult PKxURBaseFeature::Compute(GYxComputeContext* context)
{
  PropagateHealthToSelf();
  // An entry without a working feature is comatose, whatever health was propagated before.
  if (!GetFeature())
    SetComatose();
  return PKxBrowserEntry::SpeakFor({GetFeature()}, this, context);
}

std::int32_t PKxUnBendFeature::GetObjectType() const
{
  return KindOf(PKxFeatureKind::kUnfold).objectType;
}

void PKxUnBendFeature::MakeDefaultBrowserLabel()
{
  PKxBrowserEntry::Label(*this, PKxUnBend::kDisplayName);
}

std::int32_t PKxRefoldFeature::GetObjectType() const
{
  return KindOf(PKxFeatureKind::kRefold).objectType;
}

void PKxRefoldFeature::MakeDefaultBrowserLabel()
{
  PKxBrowserEntry::Label(*this, PKxRefold::kDisplayName);
}
