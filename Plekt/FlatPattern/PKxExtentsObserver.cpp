#include "Plekt/FlatPattern/PKxExtentsObserver.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "Plekt/Util/Sheet/PKxUtil.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/documents/IFxDocument.h"
#include "host/gy/features/GYxPart.h"
#include "host/gy/interfaces/IFxPart.h"
#include "host/gy/units/GYxUnitManager.h"
#include "host/gy/units/GYxUnitUtil.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeNotifier.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxPropertyManager.h"
#include "host/tjx/queries/TJxMeasure.h"

OZE_CLASS(PKxExtentsObserver, GYxNode, 0, 0xF18, "{3AB895E9-EE42-482F-AEAC-91BA4E9DC0C2}")

namespace {

using namespace QHxPartProperties;

QHxPropertyManager* PropertiesOf(OzeRef<GYxPart> const& part)
{
  auto* const document = Oze::InterfaceSet(part)->Find<IFxDocument>(BLxGuidForIFxDocument());
  return document ? document->GetPropertyManager() : nullptr;
}

// The size follows from the model, so writing it is no change of the document. False without properties.
bool WriteExtents(OzeRef<GYxPart> const& part, KyGeVector3d const& size)
{
  QHxPropertyManager* const properties = PropertiesOf(part);
  if (!properties)
    return false;
  QHxPropertySuspendDirty const noChange(*properties);
  for (auto const& [id, value] :
       {std::pair{kFlatExtentX, size.x}, {kFlatExtentY, size.y}, {kFlatArea, size.x * size.y}}) {
    if (QHxProperty* const property = properties->Find(kSet, id))
      property->RawDataDouble(value);
  }
  PKxUtil::UpdateCustomProperties(part, size, true);
  return true;
}

}  // namespace

PKxExtentsObserver::PKxExtentsObserver(OzeRef<GYxFragment> const& fragment, OzeRef<GYxPart> const& flatPart)
    : GYxNode(fragment), m_part(flatPart)
{
  Subscribe();
}

PKxExtentsObserver::~PKxExtentsObserver()
{
  if (!GetSegment()->IsClosing())
    WriteExtents(m_part, {});
}

void PKxExtentsObserver::Subscribe()
{
  if (m_part)
    OzeNotifier::NotifyOnEventTo(m_part, OzeNotifier::After(OzeEvent::kPartChanged), this);
}

bool PKxExtentsObserver::Notify(OzeEvent const& event)
{
  if (event.Event() == OzeEvent::kPartChanged && event.ModelChanged())
    UpdateExtentsProperties(OzeCast<GYxPart>(event.Subject()));
  return false;
}

void PKxExtentsObserver::UpdateExtentsProperties(OzeRef<GYxPart> const& flatPart)
{
  OzeRef<GYxBody> const blank = flatPart ? flatPart->GetStoredSolidBody() : nullptr;
  KyGePoint3d minimum, maximum;
  bool const measured = blank && ComputeBodyExtents(blank->GetModelerBody(), minimum, maximum);
  m_outOfDate = !WriteExtents(flatPart, maximum - minimum) || !measured;
}

bool PKxExtentsObserver::ComputeBodyExtents(TJxBODY const& body, KyGePoint3d& minimum, KyGePoint3d& maximum)
{
  KyGeExtents3d const box = tjx::get_entity_box(body);
  if (box.minPoint.x > box.maxPoint.x)
    return false;
  minimum = box.minPoint;
  maximum = box.maxPoint;
  return true;
}

void PKxExtentsObserver::Fields(OzeFields& fields)
{
  fields(m_part);
}

BLxResult PKxExtentsObserver::PostRestore(OzeMetaContext&)
{
  Subscribe();
  OzeRef<GYxBody> const blank = m_part ? m_part->GetStoredSolidBody() : nullptr;
  m_outOfDate = !blank || !blank->GetModelerBody();
  return {};
}

void PKxUtil::UpdateCustomProperties(OzeRef<GYxPart> const& part, KyGeVector3d const& extents, bool create)
{
  QHxPropertyManager* const properties = PropertiesOf(part);
  auto* const document = Oze::InterfaceSet(part)->Find<IFxPart>(BLxGuidForIFxPart());
  if (!properties || !document || !GetMetalBendSettings(document->GetPart()))
    return;

  QHxPropertySuspendDirty const noChange(*properties);
  GYxUnitContext const context(GYxUnitManager::LookupUnitManager(part));
  auto const write = [&](std::uint32_t id, double value, GYxUnitComplex const& unit) {
    QHxProperty* const property = create ? properties->Create(kSet, id, {}, {}) : properties->Find(kSet, id);
    std::wstring text;
    if (property && GYxUnitUtil::ConvertAndDisplayDouble(context, nullptr, unit, value, text))
      property->ChangeTypeAndValue(QHxProperty::kText, text);
  };
  GYxLengthDocDef const length;
  write(kFlatExtentYText, extents.y, length);
  write(kFlatExtentXText, extents.x, length);
  write(kFlatAreaText, extents.x * extents.y, {length, length});
}
