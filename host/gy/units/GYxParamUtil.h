#pragma once

#include <string>

#include "host/oze/OzeRef.h"

class GYxFragment;

struct GYxParamUtil {
  // The text itself when no parameter of the fragment is called so, else the first free of text1, text2, ...
  static std::wstring GetUniqueParamName(std::wstring const& text, OzeRef<GYxFragment> const&);
};
