#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/wd/WDxGenTag.h"

// The tag of a sketch point or curve, from which the faces swept from it get their names.
class GYxProfileTagAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxProfileTagAttribute)

public:
  GYxProfileTagAttribute(OzeRef<GYxObject> const& owner, WDxGenTag const& tag);
  explicit GYxProfileTagAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  WDxGenTag GetTag() const { return m_tag; }

private:
  void Fields(OzeFields& f);

  WDxGenTag m_tag;
};
