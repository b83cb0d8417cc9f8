#pragma once

#include <compare>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <type_traits>
#include <utility>

#include "host/oze/OzeVMeta.h"

// What all references to one object share. It outlives the object, so nothing dangles; and it does not keep
// the object alive, so no cycle leaks.
struct OzeHandle {
  OzeVMeta* object = nullptr;     // null once deleted
  OzeSegment* segment = nullptr;  // null for objects on the stack and embedded members
  std::uint64_t age = 0;          // counts the creations of the process
  std::uint32_t id = 0;
  std::uint32_t users = 0;  // the references, the segment and the living object
  bool dying = false;       // its destructor is running, or has run
};

// A reference that owns nothing and knows when its target was deleted. References are ordered by the age of
// their targets, never by address; within a segment that order is the same again after a reload.
class OzeRefBase {
public:
  OzeRefBase() noexcept = default;
  OzeRefBase(OzeVMeta const* object);
  OzeRefBase(OzeRefBase const& other) noexcept;
  OzeRefBase(OzeRefBase&& other) noexcept;
  OzeRefBase& operator=(OzeRefBase other) noexcept;
  ~OzeRefBase();

  // Both: the target exists.
  explicit operator bool() const noexcept { return HasTarget(); }
  bool HasTarget() const noexcept { return m_handle && m_handle->object; }
  // Refers to nothing; false when the target was deleted.
  bool IsNull() const noexcept { return !m_handle; }

  // Both null without a target.
  OzeVMeta* GetTarget() const noexcept { return m_handle ? m_handle->object : nullptr; }
  OzeSegment* GetTargetSegment() const noexcept { return HasTarget() ? m_handle->segment : nullptr; }

  // The target's id within its segment.
  std::uint32_t GetTargetIndex() const noexcept { return m_handle ? m_handle->id : 0; }
  std::size_t HashVal() const noexcept { return m_handle ? m_handle->age : 0; }

  friend bool operator==(OzeRefBase const& a, OzeRefBase const& b) noexcept
  {
    return a.m_handle == b.m_handle;
  }
  friend bool operator==(OzeRefBase const& a, std::nullptr_t) noexcept { return !a.HasTarget(); }
  friend std::strong_ordering operator<=>(OzeRefBase const& a, OzeRefBase const& b) noexcept
  {
    return a.HashVal() <=> b.HashVal();
  }

protected:
  // Throws std::logic_error without a target.
  OzeVMeta* RequireTarget() const;

private:
  OzeHandle* m_handle = nullptr;
};

// To convert OzeRef<Derived> to OzeRef<Base>, and to follow a reference, include the headers of the classes:
// a forward declaration is enough only to hold and to pass one.
template <class T>
class OzeRef : public OzeRefBase {
public:
  OzeRef() noexcept = default;
  OzeRef(std::nullptr_t) noexcept {}
  OzeRef(T* object) : OzeRefBase(object) {}
  template <class U>
  requires std::is_convertible_v<U*, T*> OzeRef(OzeRef<U> const& other)
  noexcept : OzeRefBase(other) {}

  // Null without a target.
  T* Get() const noexcept { return static_cast<T*>(GetTarget()); }
  // Both throw std::logic_error without a target; whoever runs a compute catches it.
  T* operator->() const { return static_cast<T*>(RequireTarget()); }
  T& operator*() const { return *static_cast<T*>(RequireTarget()); }
};

template <class T>
using OzeRefConst = OzeRef<T const>;

bool OzeIsKind(OzeVMeta const* object, OzeMetaType const* type);

// Empty unless the target is a T. The class records tell that much faster than a dynamic_cast would, but not
// every class has one.
template <class T>
OzeRef<T> OzeCast(OzeRefBase const& reference)
{
  using Class = std::remove_cv_t<T>;
  OzeVMeta* const target = reference.GetTarget();
  if constexpr (std::is_same_v<typename Class::OzeSelf, Class>)
    return OzeIsKind(target, OzeMeta<Class>::Get()) ? static_cast<T*>(target) : nullptr;
  else
    return dynamic_cast<T*>(target);
}

// A reference to `this` in a const operation.
template <class T>
OzeRef<T> OzeRefTo(T const* object)
{
  return const_cast<T*>(object);
}

template <>
struct std::hash<OzeRefBase> {
  std::size_t operator()(OzeRefBase const& reference) const noexcept { return reference.HashVal(); }
};
template <class T>
struct std::hash<OzeRef<T>> : std::hash<OzeRefBase> {
};
