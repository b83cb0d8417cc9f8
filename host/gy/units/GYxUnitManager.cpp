#include "host/gy/units/GYxUnitManager.h"

#include "host/oze/OzeClass.h"
#include "host/oze/OzeRoots.h"

OZE_CLASS(GYxUnitManager, OzeIDed, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E01}")

GYxUnitContext::GYxUnitContext(OzeRef<GYxUnitManager> const& manager)
{
  if (!manager)
    return;
  m_length = manager->LengthUnit();
  m_angle = manager->AngleUnit();
}

OzeRef<GYxUnitManager> GYxUnitManager::LookupUnitManager(OzeRefBase const& object)
{
  OzeDatabase* const document = Oze::DatabaseOf(object);
  return document ? Of(*document) : nullptr;
}

OzeRef<GYxUnitManager> GYxUnitManager::Of(OzeDatabase& document)
{
  return OzeRoots::Ensure<GYxUnitManager>(document, OzeRoots::kUnits);
}

OzeRef<GYxUnitManager> GYxUnitManager::Make(OzeSegment* segment)
{
  return OzeNew<GYxUnitManager>(segment);
}

bool GYxUnitManager::SetUnits(GYxUnit const& length, GYxUnit const& angle)
{
  if (length.LengthExponent() != 1 || length == GYxLengthDocDef() || angle.AngleExponent() != 1)
    return false;
  m_length = length;
  m_angle = angle;
  return true;
}

void GYxUnitManager::Fields(OzeFields& fields)
{
  GYxUnitComplex length = LengthUnit(), angle = AngleUnit();
  fields(length, angle);
  if (!SetUnits(length, angle))
    throw OzeStreamError("the units of a document are a length and an angle");
}
