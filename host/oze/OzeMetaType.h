#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/oze/OzeNew.h"

// The record of a persistent class: name, GUID, version, base. OZE_CLASS makes it, OzeMeta<T>::Get() answers
// it. "Exactly this class" compares GetMeta() with that record; "this or a derived one" is OzeCast or
// IsMetaBaseOf.
class OzeMetaType {
public:
  static constexpr std::uint32_t kStoredVersion = 0x40, kDefaultConstructible = 0x80, kAbstract = 0x8000;

  // What ONE level of a class does by itself, without its base. Null where it does nothing.
  struct Operations {
    OzeVMeta* (*constructEmpty)(void* storage) = nullptr;
    OzeVMeta* (*constructDefault)(void* storage) = nullptr;
    void (*fields)(OzeVMeta&, OzeFields&) = nullptr;
    void (*save)(OzeVMeta const&, OzeStream&) = nullptr;
    void (*load)(OzeVMeta&, OzeStream&) = nullptr;
    void (*loadMigrate)(OzeVMeta&, OzeStream&) = nullptr;
    BLxResult (*postRestore)(OzeVMeta&, OzeMetaContext&) = nullptr;
    BLxResult (*postRestoreMigrate)(OzeVMeta&, OzeMetaContext&) = nullptr;
    BLxResult (*clone)(OzeVMeta const&, OzeVMeta&, OzeCloneCommander&) = nullptr;
    BLxResult (*postClone)(OzeVMeta const&, OzeVMeta&, OzeCloneCommander&) = nullptr;
  };

  // Registers the class. Throws std::logic_error when its name is taken.
  OzeMetaType(wchar_t const* name, BLxGUID const& guid, std::uint16_t version, std::uint32_t flags,
              std::size_t size, std::initializer_list<OzeMetaType const*> baseAndEmbedded,
              Operations const& operations);

  std::wstring const& GetName() const { return m_name; }
  BLxGUID const& GetClassGuid() const { return m_guid; }
  std::uint16_t GetVersion() const { return m_version; }
  std::uint32_t GetFlags() const { return m_flags; }
  std::size_t GetSize() const { return m_size; }
  // That of the OzeModule in the same library; nil for the host's own classes.
  BLxGUID const& GetModuleGuid() const;
  Operations const& GetOperations() const { return m_operations; }

  // Null for OzeVMeta.
  OzeMetaType const* GetBase() const { return m_contained.empty() ? nullptr : m_contained.front(); }
  // The base, then the classes of the embedded members.
  std::vector<OzeMetaType const*> const& GetContainedTypes() const { return m_contained; }
  // True for the class itself as well.
  bool IsMetaBaseOf(OzeMetaType const* other) const;
  // OzeVMeta first, this class last.
  std::vector<OzeMetaType const*> const& Levels() const { return m_levels; }

  // An object waiting to be filled, by the load constructor; empty for an abstract class.
  OzeRef<OzeVMeta> Construct(OzeSegment* segment) const;
  // By the default constructor, or for want of one the load constructor; empty without the flag
  // kDefaultConstructible.
  OzeRef<OzeVMeta> New(OzePlace beside) const;
  // `count` single objects in order of creation; none where the single forms answer none.
  std::vector<OzeRef<OzeVMeta>> Construct(OzeSegment* segment, std::uint32_t count) const;
  std::vector<OzeRef<OzeVMeta>> New(OzePlace beside, std::uint32_t count) const;

  // The record of this class as a document stored it, and from such a record the way back.
  std::unique_ptr<OzeMetaType> MakeStoredVersionMT(std::uint16_t version) const;
  OzeMetaType const* GetClassMT() const { return m_class; }

  // Null for an unknown class.
  static OzeMetaType const* Find(std::wstring_view persistentName);
  // By name.
  static std::vector<OzeMetaType const*> All();

private:
  OzeMetaType(OzeMetaType const&) = default;

  std::wstring m_name;
  BLxGUID m_guid;
  std::uint16_t m_version;
  std::uint32_t m_flags;
  std::size_t m_size;
  std::vector<OzeMetaType const*> m_contained;
  std::vector<OzeMetaType const*> m_levels;
  Operations m_operations;
  OzeMetaType const* m_class = this;
};

// The class level that is being read or restored. GetMT()->GetVersion() is the version it was stored with.
class OzeMetaContext {
public:
  explicit OzeMetaContext(OzeMetaType const* stored = nullptr) : m_stored(stored) {}

  OzeMetaType const* GetMT() const { return m_stored; }

private:
  OzeMetaType const* m_stored;
};

// One static object in a module gives all persistent classes of that shared library their module GUID.
class OzeModule {
public:
  explicit OzeModule(BLxGUID const& guid);
};
