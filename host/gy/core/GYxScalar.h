#pragma once

#include "host/gy/core/GYxState.h"

// A state whose value the user can give.
class GYxVariable : public GYxState {
  OZE_PERSISTENT(GYxVariable)
public:
  using GYxState::GYxState;

  bool IsExportedParameter() const { return m_exported; }
  void SetExportedParameter(bool exported) { m_exported = exported; }

private:
  void Fields(OzeFields&);

  bool m_exported = false;
};

// A parameter: a variable with a name by which expressions know it.
class GYxScalar : public GYxVariable {
  OZE_PERSISTENT(GYxScalar)
public:
  explicit GYxScalar(OzeRef<GYxFragment> const& = {}, std::wstring const& name = {});
  explicit GYxScalar(OzeStream const* stream) : GYxVariable(stream) {}
  ~GYxScalar() override;

  std::wstring const& GetName() const { return m_name; }
  // Expressions follow, for they refer by identity.
  void SetName(std::wstring const&);
  std::wstring const& GetBrowserTooltip() const override;

  // Registered under a GUID in its fragment.
  bool IsDocumentParameter() const;
  bool IsLinkedParameter() const { return m_linked; }
  void SetLinked(bool linked) { m_linked = linked; }
  void SetBroken(bool broken) { m_broken = broken; }
  bool IsUserParameter() const { return m_user; }
  void SetUserParameter(bool user) { m_user = user; }
  // Hidden from the user.
  bool IsInternalParameter() const { return m_internal; }
  void SetInternalParameter(bool internal) { m_internal = internal; }
  bool IsKeyParameter() const { return m_key; }
  void SetKeyParameter(bool key) { m_key = key; }

private:
  friend class GYxFragment;
  void Fields(OzeFields&);
  BLxResult PostClone(GYxScalar& clone, OzeCloneCommander&) const;

  std::wstring m_name;
  bool m_linked = false;
  bool m_broken = false;
  bool m_user = false;
  bool m_internal = false;
  bool m_key = false;
};
