#pragma once

#include <gtest/gtest.h>

#include "host/oze/OzeDatabase.h"

// Saving and loading in memory. Both throw when they fail.

inline std::vector<std::uint8_t> BytesOf(OzeDatabase const& document, OzeDatabase::Versions const& older = {})
{
  std::vector<std::uint8_t> bytes;
  if (BLxResult const result = document.SaveToBytes(bytes, older); !result.IsOk())
    throw std::runtime_error(testing::PrintToString(result));
  return bytes;
}

inline std::unique_ptr<OzeDatabase> DocumentFrom(std::vector<std::uint8_t> bytes)
{
  BLxResult result;
  auto document = OzeDatabase::LoadFromBytes(std::move(bytes), result);
  if (!result.IsOk())
    throw std::runtime_error(testing::PrintToString(result));
  return document;
}

// What has become of an object of the main segment in a copy of its document.
template <class T>
OzeRef<T> CounterpartIn(OzeDatabase const& copy, OzeRefBase const& object)
{
  for (OzeRef<OzeVMeta> const& candidate : copy.GetMainSegment()->Objects()) {
    if (candidate.GetTargetIndex() == object.GetTargetIndex())
      return OzeCast<T>(candidate);
  }
  return nullptr;
}
