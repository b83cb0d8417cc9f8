#pragma once

#include "host/wd/WDxGenTag.h"
#include "host/wd/WDxTagMgr.h"

#include <optional>

// Names a plate that is swept from a sketch loop. Its caps are what WDxNameUtil::GetFrontFace and GetBackFace
// answer. Hand it to a sweep that takes a tag manager, or switch its annotations on for those that take none:
// the names are written as the kernel reports the faces.
class WDxTagMgrSweep : public WDxTagMgr {
public:
  WDxTagMgrSweep(TJxTaggingScope scope, WDxFeatureIdentifier const& feature, std::uint32_t loopId);
  WDxTagMgrSweep(WDxTagMgrSweep const&) = delete;
  WDxTagMgrSweep& operator=(WDxTagMgrSweep const&) = delete;
  ~WDxTagMgrSweep() override;

  // Listens to plain sweeps until AnnotationsOff or the end of its life; then the former listener is back.
  void AnnotationsOn();
  void AnnotationsOff();

  // The tag that a vertex of a swept body has from its profile.
  static std::optional<WDxGenTag> GetGenTag(TJxVERTEX const& vertex);

private:
  std::optional<TJxTagManager*> m_formerListener;
};
