#pragma once

#include "Plekt/Main/Feature/PKxStateConstraint.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"

class PKxTransitionConstraint;

// How the end of a bend passes into the plate beside it in the blank.
class PKxTransitionState : public GYxState {
  OZE_PERSISTENT(PKxTransitionState)

public:
  PKxTransitionState() = default;
  // The radius is empty at first.
  PKxTransitionState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBool> const& globalFlag,
                     OzeRef<PKxBendTransitionType> const& type);
  explicit PKxTransitionState(OzeStream const* stream) : GYxState(stream) {}

  OzeRef<PKxBendTransitionType> GetType() const { return m_type; }
  void SetType(OzeRef<PKxBendTransitionType> const& type) { Change(m_type, type); }
  // True: the transition follows the part's settings.
  OzeRef<GYxBool> GetGlobalFlag() const { return m_globalFlag; }
  void SetGlobalFlag(OzeRef<GYxBool> const& flag) { Change(m_globalFlag, flag); }
  OzeRef<GYxReal> GetTransitionRadius() const { return m_radius; }
  void SetTransitionRadius(OzeRef<GYxReal> const& radius) { Change(m_radius, radius); }

  OzeRef<PKxTransitionConstraint> GetConstraint() const;

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  void Clear() override;

private:
  friend class PKxTransitionConstraint;

  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<PKxBendTransitionType> m_type;
  OzeRef<GYxBool> m_globalFlag;
  OzeRef<GYxReal> m_radius;
};

// Fills type and radius of a transition state; the global flag is the state's own.
class PKxTransitionConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxTransitionConstraint)

public:
  // The radius is empty at first.
  PKxTransitionConstraint(OzeRef<GYxFragment> const& fragment, OzeRef<PKxBendTransitionType> const& type,
                          OzeRef<PKxTransitionState> const& state);
  explicit PKxTransitionConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  OzeRef<PKxTransitionState> GetState() const { return m_state; }
  void SetType(OzeRef<PKxBendTransitionType> const& type) { Change(m_type, type); }
  void SetTransitionRadius(OzeRef<GYxReal> const& radius) { Change(m_radius, radius); }

  void GetDependencies(GYxDependencies* dependencies) const override;
  // With it goes the state's global flag.
  GYxNodeSet GetDeleteNominees() const override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  void Fill() override;
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);

  OzeRef<PKxTransitionState> m_state;
  OzeRef<PKxBendTransitionType> m_type;
  OzeRef<GYxReal> m_radius;
};
