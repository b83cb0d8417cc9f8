/*
 * Builds templates from ordered arguments and streams them together with their labels and user
 * information. The Fields methods serve both reading and writing, so the order of the values in
 * them is the stored format, and the class version decides which values are present.
 */
#include "host/gy/features/GYxTemplate.h"

#include <algorithm>

#include "host/blx/BLxText.h"
#include "host/gy/core/GYxState.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxTemplateArg, GYxObject, 1, 0, "{9550411B-AD76-4BCB-9023-F3FDF7A995B4}")
OZE_CLASS(GYxTemplateArgInfo, GYxAttribute, 0, 0, "{841BF5B3-BBEE-441A-9A59-FBCFAA4E4F14}")
OZE_CLASS(GYxTemplate, GYxObject, 1, 0, "{56C8FB6C-2BCB-4576-BC6F-ACDEB1FD7718}")
OZE_CLASS(GYxTemplateInfoAttribute, GYxAttribute, 2, 0, "{7F7E912B-9A9C-468D-A265-3B29BEDED722}")

GYxTemplateArg::GYxTemplateArg(OzeMetaType const* type, HoKernel::EArgKind kind,
                               OzeRef<GYxState> const& defaultValue)
    : m_type(type), m_kind(kind), m_defaultValue(defaultValue)
{
}

void GYxTemplateArg::Fields(OzeFields& f)
{
  if (f.Version() < 1)
    return;
  // A type pointer holds only within one run, so the name is stored and the pointer is looked up
  // from it. The lookup also runs after writing, with the name just written.
  std::wstring type = m_type ? m_type->GetName() : L"";
  f(type, m_kind, m_defaultValue, m_parameter);
  m_type = OzeMetaType::Find(type);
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
  // The label hangs on the argument as an attribute, so the argument has to exist first.
  if (labelId)
    OzeNew<GYxTemplateArgInfo>(this, argument, BLxStringResource(labelId));
}

void GYxTemplate::Fields(OzeFields& f)
{
  if (f.Version() < 1)
    return;
  f(m_guid, m_resourceId, m_templateFlags, m_icon, m_arguments);
  // Compute functions get their states by position. Dropping just the null entries would shift the
  // later ones, so one unresolved argument empties the whole list.
  if (f.Reading() && std::ranges::count(m_arguments, nullptr) > 0)
    m_arguments.clear();
}

void GYxTemplateInfoAttribute::Fields(OzeFields& f)
{
  if (f.Version() >= 1)
    f(m_name, m_original);
  if (f.Version() >= 2)
    f(m_postMigrateAction);
}
