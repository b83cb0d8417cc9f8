#include "Plekt/Main/Feature/PKxFaceOrderOperators.h"

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxFragment.h"
#include "host/tjx/entities/TJxAttrib.h"
#include "host/tjx/queries/TJxWalk.h"
#include "host/wd/WDxFaceOrderOperator.h"
#include "host/wd/WDxNameUtil.h"
#include "host/wd/WDxTagMgrBend.h"
#include "host/wd/WDxTagMgrFlangeExtrude.h"

PKxFaceMergeOrderScope::PKxFaceMergeOrderScope(WDxFaceOrderOperator* order)
    : m_former(WDxNameUtil::GetFaceMergeFaceOrderOperator())
{
  WDxNameUtil::SetFaceMergeFaceOrderOperator(order);
}

PKxFaceMergeOrderScope::~PKxFaceMergeOrderScope()
{
  WDxNameUtil::SetFaceMergeFaceOrderOperator(m_former);
}

bool PKxFaceOrderOperator::ComputesPriorTo(WDxNameTagAttribCurrency const& a,
                                           WDxNameTagAttribCurrency const& b) const
{
  TJxFACE const faceOfA(tjx::get_owner_ent(a));
  TJxFACE const faceOfB(tjx::get_owner_ent(b));
  return faceOfA && faceOfB ? ComputesPriorTo(faceOfA, faceOfB) : GYxFaceOrderOperator::ComputesPriorTo(a, b);
}

bool PKxFaceOrderOperator::WasMadeEarlier(TJxFACE const& a, TJxFACE const& b) const
{
  WDxNameTagAttribCurrency const nameOfA = WDxNameUtil::FindNameTagAttrib(a);
  WDxNameTagAttribCurrency const nameOfB = WDxNameUtil::FindNameTagAttrib(b);
  return nameOfA && nameOfB && GYxFaceOrderOperator::ComputesPriorTo(nameOfA, nameOfB);
}

PKxConnectionFaceOrderOperator::PKxConnectionFaceOrderOperator(OzeRef<GYxFragment> const& fragment,
                                                               TJxBODY first)
    : PKxFaceOrderOperator(fragment), m_first(std::move(first))
{
}

bool PKxConnectionFaceOrderOperator::ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const
{
  return tjx::get_body(a) == m_first || tjx::get_body(b) != m_first;
}

PKxConnectionBendOrderOperator::PKxConnectionBendOrderOperator(OzeRef<GYxFragment> const& fragment,
                                                               TJxBODY part)
    : PKxFaceOrderOperator(fragment), m_part(std::move(part))
{
}

bool PKxConnectionBendOrderOperator::ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const
{
  if (tjx::get_body(b) != m_part)
    return true;
  if (tjx::get_body(a) != m_part)
    return false;
  WDxNameTagAttribCurrency const nameOfA = WDxNameUtil::FindLeafGenTagAttrib(a);
  WDxNameTagAttribCurrency const nameOfB = WDxNameUtil::FindLeafGenTagAttrib(b);
  if (!nameOfA || !nameOfB)
    return true;
  auto const hasPathNumber = [](auto const& name) { return WDxNameUtil::GetGenTag(name).second != 0; };
  return hasPathNumber(nameOfA) ? hasPathNumber(nameOfB) : WasMadeEarlier(a, b);
}

bool PKxBendReliefOrderOperator::ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const
{
  return (WDxTagMgrBend::IsBendReliefFace(a) && WDxTagMgrBend::IsTrimExtendFace(b)) ||
         (WDxTagMgrFlangeExtrude::IsFlangeFace(a) && WDxTagMgrBend::IsBendReliefFace(b));
}

bool PKxFlangeFaceOrderOperator::ComputesPriorTo(TJxFACE const& a, TJxFACE const& b) const
{
  bool const aIsRelief = WDxTagMgrBend::IsBendReliefFace(a);
  if (aIsRelief == WDxTagMgrBend::IsBendReliefFace(b))
    return WasMadeEarlier(a, b);
  return !aIsRelief && !(WDxTagMgrFlangeExtrude::IsFlangeFace(a) && WDxTagMgrFlangeExtrude::IsFlangeFace(b));
}
