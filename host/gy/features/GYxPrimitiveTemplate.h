#pragma once

#include <cstdint>
#include <string>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxTemplate.h"

class GYxComputeContext;
class GYxInstance;

// Gets one state per argument of the template, in their order. An entry may be empty or of another class than
// the argument's; read it with GYxArgument.
using GYxComputeFunction = BLxResult (*)(GYxComputeContext*, GYxStates const&);

// How an instance shows in the browser.
struct GYxBrowserRep {
  BLxGUID guid;
  std::wstring text;
};
using GYxBrowserRepFunction = GYxBrowserRep (*)(OzeRef<GYxInstance>);

// The state at `position` when there is one and it is a T, else an empty reference.
template <class T>
OzeRef<T> GYxArgument(GYxStates const& states, std::size_t position)
{
  return position < states.size() ? OzeCast<T>(states[position]) : OzeRef<T>();
}

// A template whose instances are computed by a function.
class GYxPrimitiveTemplate : public GYxTemplate {
  OZE_PERSISTENT(GYxPrimitiveTemplate)

public:
  GYxPrimitiveTemplate(GYxComputeFunction compute, BLxGUID const& guid, std::uint32_t resourceId,
                       std::uint32_t flags, GYxBrowserRepFunction browserRep = nullptr);
  explicit GYxPrimitiveTemplate(OzeStream const* stream) : GYxTemplate(stream) {}

  GYxComputeFunction GetComputeFunction() const { return m_compute; }
  GYxBrowserRep GetBrowserRep(OzeRef<GYxInstance> const& instance) const;

private:
  GYxComputeFunction m_compute = nullptr;
  GYxBrowserRepFunction m_browserRep = nullptr;
};
