/*
 * Makes a parameter whose equation is simply the driver's name, with the driver's unit type, so
 * that it takes the driver's value. The overload for a length finds the driver among the document
 * variables and leaves the null test to the first function.
 */
#include "Plekt/Main/Settings/PKxLinkedParameter.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxReal.h"
#include "host/gy/units/GYxEquation.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"

OzeRef<GYxReal> NewLinkedParameter(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& driver)
{
  if (!fragment || !driver)
    return nullptr;
  OzeRef<GYxReal> linked;
  OzeRef<GYxEquation> equation;
  BLxResult const made =
      GYxUnitUtil::CreateRealAndEqn(driver->GetName(), GYxUnitManager::LookupUnitManager(fragment), fragment,
                                    &driver->GetUnitType(), fragment->GetDimensionName(), linked, equation);
  // A failed creation yields an empty reference, as a missing driver does.
  return made.IsOk() ? linked : nullptr;
}

OzeRef<GYxReal> NewLinkedParameter(OzeRef<GYxFragment> const& fragment, PKxLength length)
{
  if (!fragment)
    return nullptr;
  return NewLinkedParameter(fragment, OzeCast<GYxReal>(fragment->FindDocumentVariable(InfoOf(length).guid)));
}
