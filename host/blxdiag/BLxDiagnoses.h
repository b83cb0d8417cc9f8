#pragma once

#include "host/blxdiag/BLxDiagnosis.h"

// A record with children. It answers name, error and result as its first child does, and the descriptions of
// all of them, one a line; without any it says in general words that inputs have failed. It deletes the
// children that have no other keeper and are not in the hospital.
class BLxDiagnoses : public BLxDiagnosis {
  OZE_PERSISTENT(BLxDiagnoses)

public:
  BLxDiagnoses() = default;
  explicit BLxDiagnoses(OzeStream const* stream) : BLxDiagnosis(stream) {}
  ~BLxDiagnoses() override;

  // Null, the record itself and a child that it has already are ignored.
  void AddChild(BLxDiagnosis* child);
  std::size_t ChildCount() const;
  // Those that still exist, in the order of AddChild.
  std::vector<BLxDiagnosis*> Children() const;

  BLxStringResource GetName() const override;
  std::wstring GetDescription() const override;
  BLxError GetError() const override;
  BLxResult GetResult() override;

private:
  void Fields(OzeFields& fields);
  BLxResult Clone(BLxDiagnoses& target, OzeCloneCommander& commander) const;

  bool Contains(BLxDiagnosis const* record) const;

  std::vector<OzeRef<BLxDiagnosis>> m_children;
};
