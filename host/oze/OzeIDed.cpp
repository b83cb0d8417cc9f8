#include "host/oze/OzeIDed.h"

#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"

OZE_CLASS(OzeIDed, OzeVMeta, 0, 0x8F18, "{6D1F0B52-3C47-4E0A-9B65-0F2A7C81D4E3}")

std::wstring OzeIDed::Dump_Name() const
{
  return GetMeta()->GetName();
}

bool OzeIDed::OkToDelete() const
{
  return true;
}

std::uint32_t OzeIDed::GetId() const
{
  return OzeRefBase(this).GetTargetIndex();
}

void IDumpObj::Dump_Children(std::uint32_t /*type*/, OzeDumpChildren& /*children*/) const {}

void IDumpObj::Dump_Attributes(OzeDumpAttrs& /*attributes*/) const {}

bool IDumpObj::Dump_IsTemporary() const
{
  return false;
}

void OzeDumpAttrs::Add(std::wstring const& name, std::wstring const& text)
{
  entries.emplace_back(name, text);
}

void OzeDumpAttrs::Add(std::wstring const& name, wchar_t const* text)
{
  entries.emplace_back(name, text);
}

void OzeDumpAttrs::Add(std::wstring const& name, bool value)
{
  Add(name, value ? L"true" : L"false");
}

std::wstring OzeDumpAttrs::GetName(OzeRefBase const& object)
{
  if (OzeRef<OzeIDed> const inspected = OzeCast<OzeIDed>(object))
    return inspected->Dump_Name();
  return object ? object.GetTarget()->GetMeta()->GetName() : L"NULL";
}

void OzeDumpChildren::Add(OzeRefBase const& child)
{
  if (child)
    objects.push_back(child);
}

OzeDumpChildren& OzeDumpChildren::AddTemporary(std::wstring const& name)
{
  return groups.emplace_back(OzeDumpChildren{.heading = name});
}
