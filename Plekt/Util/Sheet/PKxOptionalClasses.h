#pragma once

#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeRef.h"

// Classes of feature kinds that a build of the module need not have. They go by their persistent names: where
// one is not registered, no object is of it.
namespace PKxOptionalClass {

// The object is of that class or a derived one.
inline bool Is(std::wstring_view className, OzeRefBase const& object)
{
  OzeMetaType const* const type = OzeMetaType::Find(className);
  return type && object && type->IsMetaBaseOf(object.GetTarget()->GetMeta());
}

}  // namespace PKxOptionalClass
