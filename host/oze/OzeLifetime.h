#pragma once

#include "host/oze/OzeRef.h"

// The counting of handles, for the sources of this library.
struct OzeLifetime {
  // A handle without users yet, younger than all others.
  static OzeHandle* NewHandle(OzeSegment* segment, std::uint32_t id);
  // An object on the stack or an embedded member gets its handle only here.
  static OzeHandle& HandleOf(OzeVMeta const& object);
  // The last user frees the handle.
  static void Release(OzeHandle* handle) noexcept;
};

// A static that is never destroyed, for what the destructors of other statics and of transient objects still
// use.
template <class T>
T& OzeImmortal()
{
  static T* const instance = new T();
  return *instance;
}
