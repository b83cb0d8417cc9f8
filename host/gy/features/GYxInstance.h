#pragma once

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxDirectedConstraint.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/features/GYxPrimitiveTemplate.h"

class GYxFragment;
class GYxTemplate;

// A use of a template: a constraint with one state per argument. It reads the states of input and in-out
// arguments and writes those of output arguments.
class GYxInstance : public GYxDirectedConstraint {
  OZE_PERSISTENT(GYxInstance)

public:
  // Starts with the arguments' default values, else with null states.
  GYxInstance(OzeRef<GYxFragment> const& fragment, OzeRef<GYxTemplate> const& itsTemplate);
  explicit GYxInstance(OzeStream const* stream) : GYxDirectedConstraint(stream) {}
  ~GYxInstance() override;

  // Empty after a load when no module offers the template.
  OzeRef<GYxTemplate> GetTemplate() const;
  BLxGUID GetTemplateGUID() const { return m_templateGuid; }

  GYxStates const& GetStates() const { return m_states; }
  // The state at `index` when there is one and it is a T.
  template <class T>
  OzeRef<T> GetState(std::size_t index) const
  {
    return GYxArgument<T>(m_states, index);
  }
  void SetStates(GYxStates const& states);
  // The next two lengthen the list when needed and are legal inside the instance's own compute.
  void SetState(std::size_t index, OzeRef<GYxState> const& state);
  // A fresh state of the argument's class that counts as absent. For bodies and sets of bodies an empty
  // reference, since computes take any body for a real one.
  void SetNullState(std::size_t index);
  // Every argument has a state of its class, be it a null state.
  bool FitsItsTemplate() const;

  void GetDependencies(GYxDependencies* dependencies) const override;
  void GetDependents(GYxDependencies* dependents) const override;

private:
  void Fields(OzeFields& f);
  void StatesExchanged();
  bool IsOutput(std::size_t index) const;

  BLxGUID m_templateGuid;
  OzeRef<GYxTemplate> m_template;
  GYxStates m_states;
  GYxStates m_nullStates;  // it owns them
};
