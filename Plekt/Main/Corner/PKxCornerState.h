#pragma once

#include "Plekt/Main/Feature/PKxStateConstraint.h"
#include "Plekt/Styles/PKxOptionTypes.h"
#include "host/gy/core/GYxBool.h"
#include "host/gy/core/GYxReal.h"

class PKxCornerStateConstraint;

// The parameters of a corner that are shared with others; any of them may be missing. "Ombrel" is the method
// for corners where three bends meet.
struct PKxCornerParameters {
  void AddTo(GYxNodeSet& nodes) const;

  OzeRef<GYxReal> gapSize;
  OzeRef<GYxReal> reliefSize;
  OzeRef<PKxReliefType> reliefType;
  OzeRef<PKxCornerTypeEnum> seamType;
  OzeRef<PKxReliefType> ombrelReliefType;
  OzeRef<GYxReal> ombrelRadiusSize;
};

// How two flanges meet at a corner. The two flags belong to the state and are deleted with it.
class PKxCornerState : public GYxState {
  OZE_PERSISTENT(PKxCornerState)

public:
  PKxCornerState() = default;
  // For all corners of a feature: also makes the constraint that fills it. It has no percent overlap at
  // first.
  PKxCornerState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxBool> const& globalFlag,
                 OzeRef<GYxReal> const& gapSize, OzeRef<PKxReliefType> const& reliefType,
                 OzeRef<GYxReal> const& reliefSize, OzeRef<PKxCornerTypeEnum> const& seamType,
                 OzeRef<PKxReliefType> const& ombrelReliefType, OzeRef<GYxReal> const& ombrelRadiusSize,
                 OzeRef<GYxBool> const& ombrelGlobalFlag);
  // For a single corner, see PKxCornerOverrideState: without a constraint.
  PKxCornerState(OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& gapSize,
                 OzeRef<PKxReliefType> const& reliefType, OzeRef<GYxReal> const& reliefSize,
                 OzeRef<PKxCornerTypeEnum> const& seamType, OzeRef<PKxReliefType> const& ombrelReliefType,
                 OzeRef<GYxReal> const& ombrelRadiusSize, OzeRef<GYxReal> const& percentOverlap,
                 OzeRef<GYxBool> const& globalFlag, OzeRef<GYxBool> const& ombrelGlobalFlag);
  // Without any parameter yet.
  explicit PKxCornerState(OzeRef<GYxFragment> const& fragment) : GYxState(fragment) {}
  explicit PKxCornerState(OzeStream const* stream) : GYxState(stream) {}
  ~PKxCornerState() override;

  PKxCornerParameters const& GetParameters() const { return m_parameters; }
  OzeRef<PKxReliefType> GetReliefType() const { return m_parameters.reliefType; }
  void SetReliefType(OzeRef<PKxReliefType> const& type) { Change(m_parameters.reliefType, type); }
  OzeRef<GYxReal> GetReliefSize() const { return m_parameters.reliefSize; }
  void SetReliefSize(OzeRef<GYxReal> const& size) { Change(m_parameters.reliefSize, size); }
  OzeRef<GYxReal> GetGapSize() const { return m_parameters.gapSize; }
  void SetGapSize(OzeRef<GYxReal> const& gap) { Change(m_parameters.gapSize, gap); }
  OzeRef<PKxCornerTypeEnum> GetSeamType() const { return m_parameters.seamType; }
  void SetSeamType(OzeRef<PKxCornerTypeEnum> const& type) { Change(m_parameters.seamType, type); }
  OzeRef<PKxReliefType> GetOmbrelReliefType() const { return m_parameters.ombrelReliefType; }
  void SetOmbrelReliefType(OzeRef<PKxReliefType> const& type) { Change(m_parameters.ombrelReliefType, type); }
  OzeRef<GYxReal> GetOmbrelRadiusSize() const { return m_parameters.ombrelRadiusSize; }
  void SetOmbrelRadiusSize(OzeRef<GYxReal> const& radius) { Change(m_parameters.ombrelRadiusSize, radius); }
  // How much of the other flange's thickness an overlapping flange covers, as a fraction.
  OzeRef<GYxReal> GetPercentOverlap() const { return m_percentOverlap; }
  void SetPercentOverlap(OzeRef<GYxReal> const& overlap) { Change(m_percentOverlap, overlap); }
  OzeRef<GYxBool> GetGlobalFlag() const { return m_globalFlag; }
  void SetGlobalFlag(OzeRef<GYxBool> const& flag) { Change(m_globalFlag, flag); }
  OzeRef<GYxBool> GetOmbrelGlobalFlag() const { return m_ombrelGlobalFlag; }
  void SetOmbrelGlobalFlag(OzeRef<GYxBool> const& flag) { Change(m_ombrelGlobalFlag, flag); }

  // False without a seam type.
  bool GetAutoMiterFlag() const;
  // Edits the seam type; does nothing to a state without a constraint.
  void SetAutoMiterFlag(bool miter);

  OzeRef<PKxCornerStateConstraint> GetConstraint() const;

  // The target shares the parameters. The flags it takes by value, into nodes of its own: else whichever of
  // the two states went first would delete those of the other.
  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection direction) const override;
  // Deletes no node.
  void Clear() override;

private:
  friend class PKxCornerStateConstraint;

  void TakeFlag(OzeRef<GYxBool>& own, OzeRef<GYxBool> const& source);
  void Fields(OzeFields& fields);
  BLxResult PostRestoreMigrate(OzeMetaContext& context);
  BLxResult PostClone(PKxCornerState& clone, OzeCloneCommander& commander) const;

  PKxCornerParameters m_parameters;
  OzeRef<GYxReal> m_percentOverlap;
  OzeRef<GYxBool> m_globalFlag;
  OzeRef<GYxBool> m_ombrelGlobalFlag;
};

// Fills the shared parameters of a corner state; flags and percent overlap are the state's own.
class PKxCornerStateConstraint : public PKxStateConstraint {
  OZE_PERSISTENT(PKxCornerStateConstraint)

public:
  PKxCornerStateConstraint(OzeRef<GYxFragment> const& fragment, PKxCornerParameters parameters,
                           OzeRef<PKxCornerState> const& state);
  explicit PKxCornerStateConstraint(OzeStream const* stream) : PKxStateConstraint(stream) {}

  void SetType(OzeRef<PKxReliefType> const& type) { Change(m_parameters.reliefType, type); }
  void SetSeamType(OzeRef<PKxCornerTypeEnum> const& type) { Change(m_parameters.seamType, type); }
  void SetOmbrelReliefType(OzeRef<PKxReliefType> const& type) { Change(m_parameters.ombrelReliefType, type); }
  void SetOmbrelRadiusSize(OzeRef<GYxReal> const& radius) { Change(m_parameters.ombrelRadiusSize, radius); }

  // Also the state's percent overlap, which nothing else would watch.
  void GetDependencies(GYxDependencies* dependencies) const override;

private:
  OzeRef<GYxState> FilledState() const override { return m_state; }
  void Fill() override;
  void Fields(OzeFields& fields);

  OzeRef<PKxCornerState> m_state;
  PKxCornerParameters m_parameters;
};
