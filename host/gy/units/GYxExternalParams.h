#pragma once

#include <string>
#include <vector>

#include "host/gy/core/GYxAttribute.h"

class GYxScalar;

// The parameters that a part takes from one other document. Which those are, and their values, is up to the
// application. They stay in the part's fragment, where expressions find them.
class GYxExternalParamFolder : public GYxAttribute {
  OZE_PERSISTENT(GYxExternalParamFolder)
public:
  // Hangs itself on the part.
  GYxExternalParamFolder(OzeRef<GYxObject> const& part, std::wstring const& source);
  explicit GYxExternalParamFolder(OzeStream const* stream) : GYxAttribute(stream) {}

  // Without those that were deleted.
  std::vector<OzeRef<GYxScalar>> GetParams() const;
  // From now on it is a linked parameter.
  void AddParam(OzeRef<GYxScalar> const&);
  // Its marks stay: whoever takes it out says what it is now.
  void RemoveParam(OzeRef<GYxScalar> const&);

private:
  void Fields(OzeFields&);

  std::wstring m_source;
  std::vector<OzeRef<GYxScalar>> m_params;
};

struct GYxExternalParamMgr {
  // Empty when the parameter is in none.
  static OzeRef<GYxExternalParamFolder> FindFolderContaining(OzeRef<GYxScalar> const&);
};
