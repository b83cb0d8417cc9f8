#include "host/gy/features/GYxTemplate.h"

#include "host/blx/BLxText.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxTemplateArg, GYxObject, 0, 0, "{9550411B-AD76-4BCB-9023-F3FDF7A995B4}")
OZE_CLASS(GYxTemplateArgInfo, GYxAttribute, 0, 0, "{841BF5B3-BBEE-441A-9A59-FBCFAA4E4F14}")
OZE_CLASS(GYxTemplate, GYxObject, 0, 0, "{56C8FB6C-2BCB-4576-BC6F-ACDEB1FD7718}")
OZE_CLASS(GYxTemplateInfoAttribute, GYxAttribute, 0, 0, "{7F7E912B-9A9C-468D-A265-3B29BEDED722}")

GYxTemplateArg::GYxTemplateArg(OzeMetaType const* type, HoKernel::EArgKind kind,
                               OzeRef<GYxState> const& defaultValue)
    : m_type(type), m_kind(kind), m_defaultValue(defaultValue)
{
}

GYxTemplateArgInfo::GYxTemplateArgInfo(OzeRef<GYxTemplateArg> const& argument, BLxStringResource const& label,
                                       std::wstring internalName)
    : GYxAttribute(argument), m_label(label), m_internalName(std::move(internalName))
{
}

GYxTemplate::GYxTemplate(BLxGUID const& guid, std::uint32_t resourceId, std::uint32_t flags)
    : m_guid(guid), m_resourceId(resourceId), m_templateFlags(flags)
{
}

std::wstring GYxTemplate::GetDisplayName() const
{
  return m_resourceId ? BLx::LoadBLxMessage(m_resourceId) : std::wstring();
}

void GYxTemplate::AddArg(OzeMetaType const* type, HoKernel::EArgKind kind, std::uint32_t labelId)
{
  auto const argument = OzeNew<GYxTemplateArg>(this, type, kind);
  AddArg(argument);
  if (labelId)
    OzeNew<GYxTemplateArgInfo>(this, argument, BLxStringResource(labelId));
}
