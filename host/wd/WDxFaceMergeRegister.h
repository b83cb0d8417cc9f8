#pragma once

#include <string>
#include <utility>
#include <vector>

// The merges that happened while it was installed (WDxNameUtil::SetFaceMergeRegister).
class WDxFaceMergeRegister {
public:
  std::vector<std::pair<std::string, std::string>> merged;  // the key that stayed, the key that went
};
