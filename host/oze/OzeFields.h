#pragma once

#include <any>
#include <array>
#include <optional>
#include <type_traits>
#include <utility>

#include "host/oze/OzeStream.h"

// Visits the fields of ONE class level, to save, load or clone them. A field may be
//
//  - a number, a bool, an enumeration (32 bits), a wide or narrow string, a GUID, a result (its code alone);
//  - a reference, whose class must be complete where Fields is defined;
//  - a vector, ordered set, ordered map, pair, array or optional of fields;
//  - an embedded persistent member;
//  - a plain struct with a public `void Fields(OzeFields&)`;
//  - a value with these two functions beside it, which a clone gets by assignment unless there is the third:
//      void OzeSaveData(V const&, OzeStream&);
//      void OzeLoadData(V&, OzeStream&);
//      void OzeCloneData(V const& from, V& to, OzeCloneCommander&);
//
// A field that only old layouts have is a local variable of Fields. Cloning visits the source and then the
// clone, so Reading is true for an object that is being filled either way.
class OzeFields {
public:
  explicit OzeFields(OzeStream& stream) : m_stream(stream) {}

  // The layout being read or written.
  std::uint16_t Version() const { return m_stream.Version(); }
  bool Reading() const { return m_stream.Reading(); }
  bool Cloning() const { return m_stream.m_commander != nullptr; }

  // Stored; a clone refers to the clones of the targets.
  template <class... F>
  void operator()(F&... fields)
  {
    (Field<true>(fields), ...);
  }

  // Stored; a clone refers to the same targets.
  template <class... F>
  void Shared(F&... references)
  {
    bool const before = std::exchange(m_stream.m_sharingTargets, true);
    (Field<true>(references), ...);
    m_stream.m_sharingTargets = before;
  }

  // A clone keeps what its load constructor gave it.
  template <class... F>
  void OnlyStored(F&... fields)
  {
    if (!Cloning())
      (Field<true>(fields), ...);
  }

  // Takes any value that can be copied.
  template <class... F>
  void OnlyCloned(F&... fields)
  {
    if (Cloning())
      (Field<false>(fields), ...);
  }

private:
  // What stands before a container and, unless it is empty, for each kind of item in it.
  enum TypeCode : std::uint32_t {
    kNoItem = 0,
    kValue = 0x10000000,
    kReference = 0x20000000,
    kVector = 0x30000002,
    kSet = 0x30000004,
    kMap = 0x30000006,
  };

  template <class V>
  static constexpr TypeCode CodeOf()
  {
    if constexpr (std::is_base_of_v<OzeRefBase, V>)
      return kReference;
    else if constexpr (requires { typename V::mapped_type; })
      return kMap;
    else if constexpr (requires { typename V::key_type; })
      return kSet;
    else if constexpr (requires(V & items) { items.emplace_back(); })
      return kVector;
    else
      return kValue;
  }

  template <bool kStored, class V>
  void Field(V& value)
  {
    static_assert(!std::is_const_v<V> && !std::is_pointer_v<V>,
                  "a field is neither const nor a plain pointer");
    static_assert(
        !requires { typename V::hasher; }, "the order of a hashed container is left to chance");
    if constexpr (std::is_enum_v<V>)
      Enumeration(value);
    else if constexpr (requires(void(OzeFields::*simple)(V&)) { simple = &OzeFields::Simple; })
      Simple(value);
    else if constexpr (std::is_arithmetic_v<V>)
      Bytes(&value, sizeof value);
    else if constexpr (requires { OzeSaveData(value, m_stream); })
      Custom(value);
    else if constexpr (CodeOf<V>() == kReference)
      Reference(value);
    else if constexpr (std::is_base_of_v<OzeVMeta, V>)
      m_stream.TransferObject(value);
    else if constexpr (requires { value.Fields(*this); })
      value.Fields(*this);
    else if constexpr (CodeOf<V>() == kMap)
      Map<kStored>(value);
    else if constexpr (CodeOf<V>() != kValue)
      Items<kStored>(value);
    else
      Compound<kStored>(value);
  }

  void Bytes(void* data, std::size_t size);
  void Simple(bool& value);
  void Simple(std::string& text);
  void Simple(std::wstring& text);
  void Simple(BLxGUID& guid);
  void Simple(BLxResult& result);

  template <class V>
  void Enumeration(V& value)
  {
    static_assert(
        requires { V{std::underlying_type_t<V>()}; },
        "a stream can hold any number: give the enumeration an underlying type");
    auto number = static_cast<std::uint32_t>(value);
    Bytes(&number, sizeof number);
    if (Reading())
      value = static_cast<V>(number);
  }

  template <class T>
  void Reference(OzeRef<T>& reference)
  {
    if (!Reading())
      return m_stream.WriteReference(reference);
    OzeVMeta* const target = m_stream.ReadReference();
    reference = dynamic_cast<T*>(target);
    if (target && !reference)
      RefuseTarget();
  }
  void Reference(OzeRefBase& reference);
  void RefuseTarget() const;

  template <class V>
  void Custom(V& value)
  {
    if constexpr (std::is_copy_constructible_v<V> && std::is_copy_assignable_v<V>) {
      if (Cloning())
        return Copy(value);
    }
    if (Reading())
      OzeLoadData(value, m_stream);
    else
      OzeSaveData(std::as_const(value), m_stream);
  }

  template <class V>
  void Copy(V& value)
  {
    if (!Reading())
      return Hold(std::any(value));
    V const& original = std::any_cast<V const&>(NextHeld());
    if constexpr (requires { OzeCloneData(original, value, *m_stream.m_commander); })
      OzeCloneData(original, value, *m_stream.m_commander);
    else
      value = original;
  }
  void Hold(std::any copy);
  std::any const& NextHeld();

  // Writes or checks the head of a container, and answers the number of its items.
  std::size_t Head(TypeCode container, std::size_t count, TypeCode first, TypeCode second = kNoItem);

  // Deleted keys are left out: they would all come back as one empty reference.
  template <class K>
  static bool IsDeadKey(K const& key)
  {
    if constexpr (CodeOf<K>() == kReference)
      return !key.IsNull() && !key.HasTarget();
    else
      return false;
  }

  template <bool kStored, class C>
  void Items(C& items)
  {
    using Item = typename C::value_type;
    constexpr TypeCode kKind = CodeOf<C>();
    if (!Reading()) {
      std::size_t count = 0;
      for (Item const& item : std::as_const(items))
        count += kKind == kVector || !IsDeadKey(item);
      Head(kKind, count, CodeOf<Item>());
      for (Item const& item : std::as_const(items)) {
        if (kKind == kVector || !IsDeadKey(item))
          Field<kStored>(const_cast<Item&>(item));
      }
      return;
    }
    items.clear();
    for (std::size_t left = Head(kKind, 0, CodeOf<Item>()); left > 0; --left) {
      Item item = Item();
      Field<kStored>(item);
      if constexpr (kKind == kVector)
        items.push_back(std::move(item));
      else
        items.insert(std::move(item));
    }
  }

  template <bool kStored, class M>
  void Map(M& map)
  {
    using Key = typename M::key_type;
    using Value = typename M::mapped_type;
    if (!Reading()) {
      std::size_t count = 0;
      for (auto const& entry : map)
        count += !IsDeadKey(entry.first);
      Head(kMap, count, CodeOf<Key>(), CodeOf<Value>());
      for (auto& entry : map) {
        if (IsDeadKey(entry.first))
          continue;
        Field<kStored>(const_cast<Key&>(entry.first));
        Field<kStored>(entry.second);
      }
      return;
    }
    map.clear();
    for (std::size_t left = Head(kMap, 0, CodeOf<Key>(), CodeOf<Value>()); left > 0; --left) {
      Key key = Key();
      Value value = Value();
      Field<kStored>(key);
      Field<kStored>(value);
      map.emplace(std::move(key), std::move(value));
    }
  }

  template <bool kStored, class A, class B>
  void Compound(std::pair<A, B>& pair)
  {
    Field<kStored>(pair.first);
    Field<kStored>(pair.second);
  }

  template <bool kStored, class V, std::size_t kSize>
  void Compound(std::array<V, kSize>& items)
  {
    for (V& item : items)
      Field<kStored>(item);
  }

  template <bool kStored, class V>
  void Compound(std::optional<V>& optional)
  {
    bool present = optional.has_value();
    Simple(present);
    if (!present)
      return optional.reset();
    Field<kStored>(Reading() ? optional.emplace() : *optional);
  }

  template <bool kStored, class V>
  void Compound(V& value)
  {
    static_assert(!kStored, "this type needs OzeSaveData and OzeLoadData: is their header included?");
    Copy(value);
  }

  OzeStream& m_stream;
};

template <class V>
void OzeStream::Write(V const& value)
{
  OzeFields{*this}(const_cast<V&>(value));
}

template <class V>
void OzeStream::Read(V& value)
{
  OzeFields{*this}(value);
}
