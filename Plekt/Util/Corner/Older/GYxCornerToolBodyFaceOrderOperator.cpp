/*
 * Decides which of two face names wins, by rules tried in turn; the first that either name meets
 * settles it, and the base class has the last word.
 */
#include "Plekt/Util/Corner/Older/GYxCornerToolBodyFaceOrderOperator.h"

#include "Plekt/Util/Corner/Older/PKxOlderSeam.h"
#include "host/wd/WDxNameUtil.h"

bool GYxCornerToolBodyFaceOrderOperator::ComputesPriorTo(WDxNameTagAttribCurrency const& a,
                                                         WDxNameTagAttribCurrency const& b) const
{
  if (m_birthday < PKxOlderCorner::Since::kFlangeNames)
    return GYxFaceOrderOperator::ComputesPriorTo(a, b);
  if (!a || !b)
    return static_cast<bool>(a);
  // If both names meet this rule or the next, the first argument wins.
  if (WDxNameUtil::HasLocalCornerModifier(a) > 0 || WDxNameUtil::HasLocalCornerModifier(b) > 0)
    return WDxNameUtil::HasLocalCornerModifier(a) > 0;
  if (WDxNameUtil::GetFeatureTag(a) == m_seam || WDxNameUtil::GetFeatureTag(b) == m_seam)
    return WDxNameUtil::GetFeatureTag(a) == m_seam;
  return GYxFaceOrderOperator::ComputesPriorTo(a, b);
}
