#pragma once

#include "Plekt/Main/Feature/PKxPrimitive.h"
#include "host/gy/core/GYxComputeContextAttributes.h"

// What one compute of a feature works with. It changes the part's bodies in place; when it ends comatose the
// graph puts them back.
class PKxFeatureCompute {
protected:
  PKxFeatureCompute(GYxComputeContext& context, GYxStates const& states)
      : m_context(context),
        m_states(states),
        m_tag(*context.GetAttribute<GYxComputeContextFeatureTagAttribute>()),
        m_feature(m_tag.GetFeatureIdentifier())
  {
  }

  template <class State>
  OzeRef<State> Argument(std::size_t position) const
  {
    return PKxPrimitive::InUse<State>(m_states, position);
  }

  GYxComputeContext& m_context;
  GYxStates const& m_states;
  GYxComputeContextFeatureTagAttribute const& m_tag;
  WDxFeatureIdentifier m_feature;
};
