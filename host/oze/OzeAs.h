#pragma once

#include "host/oze/OzeMetaType.h"

// Null unless the object is a T, as OzeCast tells it, but by the class records: for loops over whole
// fragments, where a dynamic_cast for each node takes longer than all the rest.
template <class T>
T* OzeAs(OzeVMeta const* object)
{
  static_assert(std::is_same_v<typename T::OzeSelf, T>, "the class has no record of its own");
  return object && OzeMeta<T>::Get()->IsMetaBaseOf(object->GetMeta())
             ? static_cast<T*>(const_cast<OzeVMeta*>(object))
             : nullptr;
}
template <class T>
T* OzeAs(OzeRefBase const& reference)
{
  return OzeAs<T>(reference.GetTarget());
}
