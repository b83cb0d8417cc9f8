#include "host/oze/OzeMetaType.h"

#include <dlfcn.h>

#include <map>
#include <stdexcept>

#include "host/blx/BLxText.h"
#include "host/oze/OzeSegment.h"

namespace {

std::map<std::wstring, OzeMetaType const*, std::less<>>& Classes()
{
  static std::map<std::wstring, OzeMetaType const*, std::less<>> byName;
  return byName;
}

std::map<void const*, BLxGUID>& Modules()
{
  static std::map<void const*, BLxGUID> byLibrary;
  return byLibrary;
}

// Where the library or program begins that holds a static object.
void const* LibraryOf(void const* object)
{
  Dl_info found{};
  return dladdr(object, &found) != 0 ? found.dli_fbase : nullptr;
}

OzeRef<OzeVMeta> Make(OzePlace place, std::size_t size, OzeVMeta* (*construct)(void*))
{
  if (!construct)
    return nullptr;
  OzeBirth birth(place, size);
  OzeVMeta* const object = construct(birth.Storage());
  birth.Succeed();
  return object;
}

std::vector<OzeRef<OzeVMeta>> MakeMany(OzePlace place, std::size_t size, OzeVMeta* (*construct)(void*),
                                       std::uint32_t count)
{
  std::vector<OzeRef<OzeVMeta>> objects;
  while (construct && objects.size() < count)
    objects.push_back(Make(place, size, construct));
  return objects;
}

}  // namespace

OzeMetaType const* OzeVMeta::OzeClassRecord()
{
  static OzeMetaType const record(L"OzeVMeta", BLxGUID("{2A9C4E17-85B0-4D3F-A1C6-7E50B93F6A28}"), 0,
                                  OzeMetaType::kAbstract, sizeof(OzeVMeta), {}, {});
  return &record;
}

OzeMetaType::OzeMetaType(wchar_t const* name, BLxGUID const& guid, std::uint16_t version, std::uint32_t flags,
                         std::size_t size, std::initializer_list<OzeMetaType const*> baseAndEmbedded,
                         Operations const& operations)
    : m_name(name),
      m_guid(guid),
      m_version(version),
      m_flags(flags),
      m_size(size),
      m_contained(baseAndEmbedded),
      m_operations(operations)
{
  if (OzeMetaType const* const base = GetBase())
    m_levels = base->m_levels;
  m_levels.push_back(this);
  if (!Classes().emplace(m_name, this).second)
    throw std::logic_error("two persistent classes are called " + BLx::MakeNarrowString(m_name));
}

BLxGUID const& OzeMetaType::GetModuleGuid() const
{
  static constexpr BLxGUID kHost;
  auto const module = Modules().find(LibraryOf(m_class));
  return module != Modules().end() ? module->second : kHost;
}

bool OzeMetaType::IsMetaBaseOf(OzeMetaType const* other) const
{
  std::size_t const depth = m_levels.size() - 1;
  return other && depth < other->m_levels.size() && other->m_levels[depth] == m_class;
}

bool OzeIsKind(OzeVMeta const* object, OzeMetaType const* type)
{
  return object && type->IsMetaBaseOf(object->GetMeta());
}

OzeRef<OzeVMeta> OzeMetaType::Construct(OzeSegment* segment) const
{
  return Make(segment, m_size, m_operations.constructEmpty);
}

OzeRef<OzeVMeta> OzeMetaType::New(OzePlace beside) const
{
  return Make(beside, m_size, m_operations.constructDefault);
}

std::vector<OzeRef<OzeVMeta>> OzeMetaType::Construct(OzeSegment* segment, std::uint32_t count) const
{
  return MakeMany(segment, m_size, m_operations.constructEmpty, count);
}

std::vector<OzeRef<OzeVMeta>> OzeMetaType::New(OzePlace beside, std::uint32_t count) const
{
  return MakeMany(beside, m_size, m_operations.constructDefault, count);
}

std::unique_ptr<OzeMetaType> OzeMetaType::MakeStoredVersionMT(std::uint16_t version) const
{
  std::unique_ptr<OzeMetaType> stored(new OzeMetaType(*this));
  stored->m_version = version;
  stored->m_flags |= kStoredVersion;
  return stored;
}

OzeMetaType const* OzeMetaType::Find(std::wstring_view persistentName)
{
  auto const found = Classes().find(persistentName);
  return found != Classes().end() ? found->second : nullptr;
}

std::vector<OzeMetaType const*> OzeMetaType::All()
{
  std::vector<OzeMetaType const*> records;
  for (auto const& [name, record] : Classes())
    records.push_back(record);
  return records;
}

OzeModule::OzeModule(BLxGUID const& guid)
{
  Modules()[LibraryOf(this)] = guid;
}
