#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/wd/WDiSketchTagTable.h"

// On the profile node of a feature: the table through which the tags of its sketch go.
class GYxSketchTagAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxSketchTagAttribute)

public:
  GYxSketchTagAttribute(OzeRef<GYxObject> const& owner, OzeRef<WDiSketchTagTable> table);
  explicit GYxSketchTagAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<WDiSketchTagTable> GetSketchTagTable() const { return m_table; }

private:
  void Fields(OzeFields& f);

  OzeRef<WDiSketchTagTable> m_table;
};
