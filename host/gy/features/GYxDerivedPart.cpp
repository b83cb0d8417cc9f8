#include "host/gy/features/GYxDerivedPart.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/units/IFxSheetMetalPartUtil.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxDerivedPart, GYxState, 0, 0, "{3D0B6A52-7C41-4E8F-B2A9-5F16C08E4D71}")
OZE_CLASS(GYxDerivedPartCopier, GYxDirectedConstraint, 0, OzeMetaType::kAbstract,
          "{3D0B6A52-7C41-4E8F-B2A9-5F16C08E4D72}")

OzeRef<GYxDerivedPartCopier> GYxDerivedPart::GetDerivedPartCopier() const
{
  return GetFragment() ? GetFragment()->ImmediateSuccessor<GYxDerivedPartCopier>(OzeRefTo(this)) : nullptr;
}

GYxDerivedPartCopier::GYxDerivedPartCopier(OzeRef<GYxFragment> const& fragment,
                                           OzeRef<GYxDerivedPart> const& derivedPart)
    : GYxDirectedConstraint(fragment), m_derivedPart(derivedPart)
{
}

void GYxDerivedPartCopier::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(m_derivedPart);
}

BLxResult GYxDerivedPartCopier::Compute(GYxComputeContext* context)
{
  if (auto* const sheetMetal =
          Oze::StaticInterfaceSet()->Find<IFxSheetMetalPartUtil>(BLxGuidForIFxSheetMetalPartUtil()))
    sheetMetal->RegisterDerivedPart(context, m_derivedPart);
  return CopyBodies();
}

void GYxDerivedPartCopier::Fields(OzeFields& fields)
{
  fields(m_derivedPart);
}
