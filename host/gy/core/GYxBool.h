#pragma once

#include "host/gy/core/GYxScalar.h"
#include "host/gy/core/GYxValueStack.h"

class GYxBool : public GYxVariable {
  OZE_PERSISTENT(GYxBool)
public:
  explicit GYxBool(OzeRef<GYxFragment> const& = {}, bool value = false);
  explicit GYxBool(OzeStream const* stream) : GYxVariable(stream) {}

  bool GetValue() const { return m_value; }
  void SetValue(bool);
  // The user's edit: SetValue, then MarkEdited.
  void EditValue(bool);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  void CacheValue() override;
  void RestoreValue() override;

private:
  void Fields(OzeFields&);

  bool m_value = false;
  GYxValueStack<bool> m_cached;
};
