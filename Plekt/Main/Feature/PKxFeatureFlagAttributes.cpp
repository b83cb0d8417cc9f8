#include "Plekt/Main/Feature/PKxFeatureFlagAttributes.h"

#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(GYxUnfoldableFeatureAttribute, GYxAttribute, 0, 0xF18, "{BF1B1095-EF94-4577-B0D2-AF5A1558D28F}")
OZE_CLASS(GYxPunchRepOverrideAttribute, GYxAttribute, 0, 0xF18, "{327D097B-E067-4223-96C3-EB6974B8643C}")

GYxUnfoldableFeatureAttribute::GYxUnfoldableFeatureAttribute(OzeRef<GYxFeature> const& feature,
                                                             bool unfoldable)
    : GYxAttribute(feature), m_unfoldable(unfoldable)
{
}

void GYxUnfoldableFeatureAttribute::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxAttribute::Dump_Attributes(attributes);
  attributes.Add(L"Unfoldable", m_unfoldable);
}

void GYxUnfoldableFeatureAttribute::Fields(OzeFields& fields)
{
  fields(m_unfoldable);
}

GYxPunchRepOverrideAttribute::GYxPunchRepOverrideAttribute(OzeRef<GYxFeature> const& feature, bool showFormed,
                                                           bool showSketch, bool showCenterMark)
    : GYxAttribute(feature),
      m_showFormed(showFormed),
      m_showSketch(showSketch),
      m_showCenterMark(showCenterMark)
{
}

void GYxPunchRepOverrideAttribute::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxAttribute::Dump_Attributes(attributes);
  attributes.Add(L"ShowFormed", m_showFormed);
  attributes.Add(L"ShowSketch", m_showSketch);
  attributes.Add(L"ShowCenterMark", m_showCenterMark);
}

void GYxPunchRepOverrideAttribute::Fields(OzeFields& fields)
{
  fields(m_showFormed, m_showSketch, m_showCenterMark);
}
