#include "host/gy/core/GYxMeaningAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxMeaningAttribute, GYxAttribute, 0, 0, "{7A1C52E4-90D3-4B6F-8E15-2C64F0B7A931}")

bool GYxMeaning::Admits(double value) const
{
  switch (range) {
    case kNotNegative:
      return value >= 0;
    case kPositive:
      return value > 0;
    case kZeroToOne:
      return value >= 0 && value <= 1;
    default:
      return true;
  }
}

void GYxMeaningAttribute::Fields(OzeFields& f)
{
  f(m_meaning.nameId, m_meaning.range);
}
