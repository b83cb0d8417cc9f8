#include "host/gy/bodies/TJxPunchData.h"

#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeFields.h"

TJxPunchData::Tolerance TJxPunchData::Tolerance::Of(IFxHoleDataToleranceInfo const& info)
{
  return {info.Upper(),   info.Lower(), info.Precision(), info.Kind(),
          info.HasText(), info.Text1(), info.Text2()};
}

void TJxPunchData::Tolerance::Fields(OzeFields& f)
{
  f(upper, lower, precision, kind, hasText, first, second);
}

void TJxPunchData::Argument::Fields(OzeFields& f)
{
  f(type, value, text);
}

void TJxPunchData::Fields(OzeFields& f)
{
  f(punchId, punchIdValid, depth, depthValid, foldedAngle, angleTolerance, currentTemplate, originalTemplate,
    arguments);
}

void TJxCenterData::Fields(OzeFields& f)
{
  f(number, robustId, first, second);
}
