#pragma once

#include "host/oze/OzeFields.h"
#include "host/oze/OzeIDed.h"
#include "host/oze/OzeMetaType.h"

// All that the source of a persistent class needs.
//
//   class PKxFlangeExtent : public GYxDirectedConstraint {                          // in the header
//     OZE_PERSISTENT(PKxFlangeExtent)
//     explicit PKxFlangeExtent(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
//     void Fields(OzeFields& fields);
//   };
//
//   OZE_CLASS(PKxFlangeExtent, GYxDirectedConstraint, 5, 0xF18, "{97DBCF9C-06B2-11D4-AA08-0060B0EFCC9D}")
//   void PKxFlangeExtent::Fields(OzeFields& fields)                                 // in the source
//   {
//     fields(m_type, m_body, m_edge);
//     if (fields.Version() >= 2)
//       fields(m_gap);
//   }
//
// A class T may declare the members below, private and not virtual. The host calls those that T ITSELF
// declares, always after those of its base, and each level with the version that it was stored with:
//
//   explicit T(OzeStream const*);         an empty object to be filled; without one the default constructor
//   serves void Fields(OzeFields&);              T's own fields: saving, loading and cloning follow from it
//   void Save(OzeStream&) const;          these four each instead of Fields, where that cannot say it
//   void Load(OzeStream&);
//   void LoadMigrate(OzeStream&);         a record of an older version
//   BLxResult Clone(T& target, OzeCloneCommander&) const;
//   BLxResult PostRestore(OzeMetaContext&);                    when all records are read
//   BLxResult PostRestoreMigrate(OzeMetaContext&);             instead of it, after an older record
//   BLxResult PostClone(T& clone, OzeCloneCommander&) const;   on the source, when all clones are filled

// Defines and registers the class record. After the GUID come the classes of embedded persistent members.
#define OZE_CLASS(Class, Base, version, flags, guid, ...)                                                    \
  OzeMetaType const* Class::OzeClassRecord()                                                                 \
  {                                                                                                          \
    static OzeMetaType const* const record =                                                                 \
        OzeMeta<Class>::Members::Register<(flags), Base __VA_OPT__(, ) __VA_ARGS__>(L"" #Class,              \
                                                                                    BLxGUID(guid), version); \
    return record;                                                                                           \
  }                                                                                                          \
  [[maybe_unused]] static OzeMetaType const* const kOzeRecordOf##Class = Class::OzeClassRecord();

// The type of &T::Fields names T only when T itself declares the member; an inherited one names the base.
template <class Owner, class R, class... A>
Owner* OzeOwnerOf(R (Owner::*)(A...));
template <class Owner, class R, class... A>
Owner* OzeOwnerOf(R (Owner::*)(A...) const);
template <class Owner>
Owner* OzeOwnerOfSave(void (Owner::*)(OzeStream&) const);
template <class Owner>
Owner* OzeOwnerOfLoad(void (Owner::*)(OzeStream&));

// Save, Load and Clone are looked for by their whole signature, for classes have other members of these
// names. The rest are looked for by name, so that a wrong signature does not compile instead of never being
// called.
template <class T>
struct OzeMeta<T>::Members {
  template <std::uint32_t kFlags, class Base, class... Embedded>
  static OzeMetaType const* Register(wchar_t const* name, BLxGUID const& guid, std::uint16_t version)
  {
    static_assert(std::is_same_v<typename T::OzeSelf, T>, "the class lacks OZE_PERSISTENT");
    static_assert(std::is_base_of_v<Base, T> && !std::is_same_v<Base, T>, "that is no base of the class");

    OzeMetaType::Operations operations;
    if constexpr ((kFlags & OzeMetaType::kAbstract) == 0 && !std::is_abstract_v<T>)
      AddConstructors<kFlags>(operations);
    AddStorage(operations);
    AddLaterSteps(operations);
    static OzeMetaType const record(name, guid, version, kFlags, sizeof(T),
                                    {OzeMeta<Base>::Get(), OzeMeta<Embedded>::Get()...}, operations);
    return &record;
  }

private:
  static T& Self(OzeVMeta& object) { return static_cast<T&>(object); }
  static T const& Self(OzeVMeta const& object) { return static_cast<T const&>(object); }

  static OzeVMeta* ConstructEmpty(void* storage)
  {
    if constexpr (requires(OzeStream const* none) { T(none); })
      return ::new (storage) T(static_cast<OzeStream const*>(nullptr));
    else
      return ::new (storage) T();  // if this fails to compile, the class needs a load constructor
  }

  template <std::uint32_t kFlags>
  static void AddConstructors(OzeMetaType::Operations& operations)
  {
    operations.constructEmpty = ConstructEmpty;
    if constexpr ((kFlags & OzeMetaType::kDefaultConstructible) == 0)
      return;
    else if constexpr (requires { T(); })
      operations.constructDefault = [](void* storage) -> OzeVMeta* { return ::new (storage) T(); };
    else
      operations.constructDefault = ConstructEmpty;
  }

  static void AddStorage(OzeMetaType::Operations& operations)
  {
    if constexpr (requires(T * self) { self = OzeOwnerOf(&T::Fields); })
      operations.fields = [](OzeVMeta& object, OzeFields& fields) { Self(object).T::Fields(fields); };
    if constexpr (requires(T * self) { self = OzeOwnerOfSave(&T::Save); })
      operations.save = [](OzeVMeta const& object, OzeStream& stream) { Self(object).T::Save(stream); };
    if constexpr (requires(T * self) { self = OzeOwnerOfLoad(&T::Load); })
      operations.load = [](OzeVMeta& object, OzeStream& stream) { Self(object).T::Load(stream); };
    if constexpr (requires(T * self) { self = OzeOwnerOf(&T::LoadMigrate); })
      operations.loadMigrate = [](OzeVMeta& object, OzeStream& stream) {
        Self(object).T::LoadMigrate(stream);
      };
  }

  static void AddLaterSteps(OzeMetaType::Operations& operations)
  {
    using CloneMember = BLxResult (T::*)(T&, OzeCloneCommander&) const;
    if constexpr (requires(T * self) { self = OzeOwnerOf(&T::PostRestore); })
      operations.postRestore = [](OzeVMeta& object, OzeMetaContext& context) -> BLxResult {
        return Self(object).T::PostRestore(context);
      };
    if constexpr (requires(T * self) { self = OzeOwnerOf(&T::PostRestoreMigrate); })
      operations.postRestoreMigrate = [](OzeVMeta& object, OzeMetaContext& context) -> BLxResult {
        return Self(object).T::PostRestoreMigrate(context);
      };
    if constexpr (requires { static_cast<CloneMember>(&T::Clone); })
      operations.clone = [](OzeVMeta const& source, OzeVMeta& clone,
                            OzeCloneCommander& commander) -> BLxResult {
        return Self(source).T::Clone(Self(clone), commander);
      };
    if constexpr (requires(T * self) { self = OzeOwnerOf(&T::PostClone); })
      operations.postClone = [](OzeVMeta const& source, OzeVMeta& clone,
                                OzeCloneCommander& commander) -> BLxResult {
        return Self(source).T::PostClone(Self(clone), commander);
      };
  }
};
