// The size of the blank, as the settings tell it.

#include "Plekt/FlatPattern/PKxExtentsObserver.h"
#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/documents/IFxDocument.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxFlatPattern.h"
#include "host/qh/QHxPropertyManager.h"

bool PKxUserSettingsAttribute::ReadFlatPatternExtents(OzeRef<GYxPart> const& part, double& width,
                                                      double& height)
{
  using namespace QHxPartProperties;
  auto* const document = Oze::InterfaceSet(part)->Find<IFxDocument>(BLxGuidForIFxDocument());
  QHxPropertyManager* const properties = document ? document->GetPropertyManager() : nullptr;
  QHxProperty const* const x = properties ? properties->Find(kSet, kFlatExtentX) : nullptr;
  QHxProperty const* const y = properties ? properties->Find(kSet, kFlatExtentY) : nullptr;
  if (!x || !y || x->RawDataDouble() <= 0)
    return false;
  width = x->RawDataDouble();
  height = y->RawDataDouble();
  return true;
}

bool PKxUserSettingsAttribute::GetFlatPatternExtents(OzeRef<GYxPart> const& flatPart, double& width,
                                                     double& height) const
{
  auto* const flatPatterns = Oze::InterfaceSet(this)->Find<IFxFlatPattern>(BLxGuidForIFxFlatPattern());
  if (!flatPatterns || !flatPart || !flatPatterns->IsFlatPatternPart(flatPart->GetFragment()) ||
      !flatPart->GetStoredSolidBody())
    return false;
  if (ReadFlatPatternExtents(flatPart, width, height))
    return true;

  KyGePoint3d minimum;
  KyGePoint3d maximum;
  PKxExtentsObserver::ComputeBodyExtents(flatPart->GetStoredSolidBody()->GetModelerBody(), minimum, maximum);
  width = maximum.x - minimum.x;
  height = maximum.y - minimum.y;
  return true;
}
