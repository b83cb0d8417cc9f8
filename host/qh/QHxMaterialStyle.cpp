/*
 * Registers materials with the styles library and supplies their names; a material adds no data to
 * the base style. The static factory lets QHxGlobalStylesManager build one from an XML record, and
 * its collection name is also the kind that a material reports.
 */
#include "host/qh/QHxMaterialStyle.h"

#include "host/blx/BLxText.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/qh/QHxCodes.h"
#include "host/qh/QHxStylesFactory.h"
#include "host/qh/QHxStylesManager.h"
#include "host/qh/QHxXmlElement.h"
#include "host/qh/QHxXmlKeys.h"

OZE_CLASS(QHxMaterialStyle, JZxStyle, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E15}")

namespace {

JZxStyle* CreateMaterial(QHxXmlElement const& record, int)
{
  // The name stays empty because CreateStyle sets the internal name first and the name after it.
  return OzeNew<QHxMaterialStyle>(Oze::TransientSegment(), L"", record.as_int(QHxXmlKeys::kEditFlag)).Get();
}

int FirstVersion()
{
  return 0;
}

QHxStylesFactory const kFactory(QHxStylesManager::c_MaterialCollection, CreateMaterial, FirstVersion,
                                FirstVersion);

}  // namespace

std::wstring QHxMaterialStyle::DefaultName()
{
  return BLx::LoadBLxMessage(QHxCodes::kDefaultMaterialName);
}

std::wstring QHxMaterialStyle::GetStylesCollectionName() const
{
  return BLx::LoadBLxMessage(QHxCodes::kMaterialCollectionName);
}

std::string const& QHxMaterialStyle::GetInternalStylesCollectionName() const
{
  return kFactory.Collection();
}
