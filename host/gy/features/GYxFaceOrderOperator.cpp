#include "host/gy/features/GYxFaceOrderOperator.h"

#include "host/gy/core/GYxFragment.h"
#include "host/wd/WDxNameUtil.h"

GYxFaceOrderOperator::GYxFaceOrderOperator(OzeRef<GYxFragment> const& fragment) : m_featureOrder(fragment) {}

// Such a name says nothing about its maker.
bool GYxFaceOrderOperator::ComputesPriorTo(OzeRef<WDxProtoFeatureFaceName> const&,
                                           OzeRef<WDxProtoFeatureFaceName> const&) const
{
  return false;
}

bool GYxFaceOrderOperator::ComputesPriorTo(WDxNameTagAttribCurrency const& a,
                                           WDxNameTagAttribCurrency const& b) const
{
  return m_featureOrder.ComputesPriorTo(WDxNameUtil::GetFeatureTag(a), WDxNameUtil::GetFeatureTag(b));
}

bool GYxFaceOrderOperator::ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const
{
  return ComputesPriorTo(WDxNameUtil::FindNameTagAttrib(a), WDxNameUtil::FindNameTagAttrib(b));
}

// The kernel joins the marks of merged faces by itself.
void GYxFaceOrderOperator::MergeAuxiliaryAttributes(TJxFACE const&, TJxFACE const&) const {}
