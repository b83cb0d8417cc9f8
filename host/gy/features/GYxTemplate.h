#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxStringResource.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxObject.h"
#include "host/gy/interfaces/IFxFeatExtLibUtil.h"

class GYxState;

namespace HoKernel {
// What a compute does with an argument: reads it, changes the bodies in it, or writes it.
enum EArgKind : std::int32_t { kInput = 0, kInOut = 1, kOutput = 2 };
}  // namespace HoKernel

// One position in the argument list of a template.
class GYxTemplateArg : public GYxObject {
  OZE_PERSISTENT(GYxTemplateArg)

public:
  // An instance starts with a copy of `defaultValue` at this position.
  GYxTemplateArg(OzeMetaType const* type, HoKernel::EArgKind kind, OzeRef<GYxState> const& defaultValue = {});
  explicit GYxTemplateArg(OzeStream const* stream) : GYxObject(stream) {}

  OzeMetaType const* GetType() const { return m_type; }
  HoKernel::EArgKind GetKind() const { return m_kind; }
  bool IsOutput() const { return m_kind == HoKernel::kOutput; }
  OzeRef<GYxState> const& GetDefaultValue() const { return m_defaultValue; }

  // In a template with a fragment: the parameter there that takes an instance's value. May be empty.
  OzeRef<GYxState> const& GetParameter() const { return m_parameter; }
  void SetParameter(OzeRef<GYxState> const& parameter) { m_parameter = parameter; }

private:
  void Fields(OzeFields& f);

  OzeMetaType const* m_type = nullptr;
  HoKernel::EArgKind m_kind = HoKernel::kInput;
  OzeRef<GYxState> m_defaultValue, m_parameter;
};

// The label under which the user sees an argument. Attaches itself to the argument.
class GYxTemplateArgInfo : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateArgInfo)

public:
  GYxTemplateArgInfo(OzeRef<GYxTemplateArg> const& argument, BLxStringResource const& label,
                     std::wstring internalName = L" ");
  explicit GYxTemplateArgInfo(OzeStream const* stream) : GYxAttribute(stream) {}

  std::wstring GetLabel() const { return m_label; }
  std::wstring const& GetInternalName() const { return m_internalName; }

private:
  BLxStringResource m_label;
  std::wstring m_internalName;
};

// A kind of feature: typed, ordered arguments under a GUID. The templates of modules lie in the template
// segment, which is never saved; documents refer to them by GUID.
class GYxTemplate : public GYxObject {
  OZE_PERSISTENT(GYxTemplate)

public:
  static constexpr std::uint32_t kBuiltIn = 0x10;
  static constexpr std::uint32_t kMadeByUser = 0x20;

  GYxTemplate(BLxGUID const& guid, std::uint32_t resourceId, std::uint32_t flags);
  explicit GYxTemplate(OzeStream const* stream) : GYxObject(stream) {}

  BLxGUID const& GetGuid() const { return m_guid; }
  std::uint32_t GetFlags() const { return m_templateFlags; }
  // The text by which feature kinds are told apart; empty for a template without resource id.
  std::wstring GetDisplayName() const;

  void AddArg(OzeRef<GYxTemplateArg> const& argument) { m_arguments.push_back(argument); }
  // Makes the argument beside the template and adds it, with a label unless `labelId` is 0.
  void AddArg(OzeMetaType const* type, HoKernel::EArgKind kind, std::uint32_t labelId = 0);
  std::vector<OzeRef<GYxTemplateArg>> const& GetArgs() const { return m_arguments; }

  void SetIcon(std::uint32_t resourceId) { m_icon = resourceId; }

private:
  void Fields(OzeFields& f);

  BLxGUID m_guid;
  std::uint32_t m_resourceId = 0;
  std::uint32_t m_templateFlags = 0;
  std::uint32_t m_icon = 0;
  std::vector<OzeRef<GYxTemplateArg>> m_arguments;
};

// Its presence on a template says that a user made it.
class GYxTemplateInfoAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateInfoAttribute)

public:
  using GYxAttribute::GYxAttribute;
  GYxTemplateInfoAttribute(OzeRef<GYxObject> const& owner, std::wstring name, BLxGUID const& original)
      : GYxAttribute(owner), m_name(std::move(name)), m_original(original)
  {
  }

  std::wstring const& GetName() const { return m_name; }
  // What tells it from the other templates of its kind, which all have that kind's GUID.
  BLxGUID const& GetOriginalTemplateGUID() const { return m_original; }

  // What instances from an older document need when the template has changed since.
  bool HasPostMigrate() const { return m_postMigrateAction.has_value(); }
  IFxFeatExtLibUtil::PostMigrateAction GetPostMigrateAction() const
  {
    return m_postMigrateAction.value_or(IFxFeatExtLibUtil::kNoAction);
  }
  void SetPostMigrateAction(IFxFeatExtLibUtil::PostMigrateAction action) { m_postMigrateAction = action; }

private:
  void Fields(OzeFields& f);

  std::wstring m_name;
  BLxGUID m_original;
  std::optional<IFxFeatExtLibUtil::PostMigrateAction> m_postMigrateAction;
};
