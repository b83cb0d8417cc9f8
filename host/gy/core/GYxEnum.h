#pragma once

#include "host/gy/core/GYxScalar.h"
#include "host/gy/core/GYxValueStack.h"

#include <utility>

// One of a few options, as a 16-bit number.
class GYxEnum : public GYxVariable {
  OZE_PERSISTENT(GYxEnum)
public:
  using ValueDescription = std::vector<std::pair<std::uint16_t, std::wstring>>;

  explicit GYxEnum(OzeRef<GYxFragment> const& = {}, std::uint16_t defaultValue = 0, std::uint16_t value = 0);
  explicit GYxEnum(OzeStream const* stream) : GYxVariable(stream) {}

  std::uint16_t GetValue() const { return m_value; }
  std::uint16_t GetDefault() const { return m_default; }
  void SetValue(std::uint16_t);
  // The user's edit: SetValue, then MarkEdited.
  void EditValue(std::uint16_t);

  void PassValue(OzeRef<GYxState> target, GYxPassValueDirection) const override;
  void CacheValue() override;
  void RestoreValue() override;
  // Names of the values. Null: bare numbers.
  virtual ValueDescription const* GetValueDescription() const;
  // A new object of the same class beside this one, without fragment and without the value.
  virtual OzeRef<GYxObject> Clone() const;
  void Dump_Attributes(OzeDumpAttrs&) const override;

protected:
  std::uint16_t m_default = 0;
  std::uint16_t m_value = 0;

private:
  void Fields(OzeFields&);

  GYxValueStack<std::uint16_t> m_cached;
};

enum GYxOperationEnumValue : std::uint16_t { kNewBody = 1, kCut = 2, kJoin = 3, kIntersect = 4 };

// What a feature does with its tool body: a GYxOperationEnumValue.
class GYxOperationEnum : public GYxEnum {
  OZE_PERSISTENT(GYxOperationEnum)
public:
  GYxOperationEnum(OzeRef<GYxFragment> const& fragment, std::uint16_t value) : GYxEnum(fragment, kJoin, value)
  {
  }
  explicit GYxOperationEnum(OzeStream const* stream) : GYxEnum(stream) {}
};
