// The marks of punches and their tools.
#pragma once

#include "host/blx/BLxGUID.h"
#include "host/gy/core/GYxAttribute.h"
#include "host/gy/core/GYxObject.h"

// On every punch.
class GYxPunchToolFeatureInfoAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxPunchToolFeatureInfoAttribute)
public:
  using GYxAttribute::GYxAttribute;
};

// On the argument of a tool that says whether it is punched across bends.
class GYxTemplateArgPunchAcrossBendsAttr : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateArgPunchAcrossBendsAttr)
public:
  using GYxAttribute::GYxAttribute;
};

// The template that its owner was made from.
class GYxTemplateSourceGUIDAttr : public GYxAttribute {
  OZE_PERSISTENT(GYxTemplateSourceGUIDAttr)
public:
  GYxTemplateSourceGUIDAttr(OzeRef<GYxObject> const& owner, BLxGUID const& source)
      : GYxAttribute(owner), m_source(source)
  {
  }
  explicit GYxTemplateSourceGUIDAttr(OzeStream const* stream) : GYxAttribute(stream) {}

  BLxGUID const& GetSourceTemplateGUID() const { return m_source; }
  void SetSourceTemplateGUID(BLxGUID const& source) { m_source = source; }

private:
  void Fields(OzeFields& fields);

  BLxGUID m_source;
};
