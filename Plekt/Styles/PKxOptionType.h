#pragma once

#include "host/gy/core/GYxEnum.h"

// A choice of the user as a value of the graph. `Values` names the choices and the default of the type:
//
//   OzeRef<PKxReliefType> relief = OzeNew<PKxReliefType>(fragment, fragment, PKxReliefType::kRound);
//   if (relief->GetValue() == PKxReliefType::kTear) ...
//
// The numbers are stored in documents. A document may hold one that has no name here.
template <class Values>
class PKxOptionType : public GYxEnum, public Values {
public:
  using Value = typename Values::Value;

  explicit PKxOptionType(OzeRef<GYxFragment> const& fragment = {}, Value value = Value{})
      : GYxEnum(fragment, Values::kTypeDefault, static_cast<std::uint16_t>(value))
  {
  }
  explicit PKxOptionType(OzeStream const* stream) : GYxEnum(stream) {}

  Value GetValue() const { return static_cast<Value>(GYxEnum::GetValue()); }
  void SetValue(Value value) { GYxEnum::SetValue(static_cast<std::uint16_t>(value)); }
};
