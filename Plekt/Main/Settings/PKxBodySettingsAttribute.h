#pragma once

#include "host/gy/core/GYxAttribute.h"
#include "host/qh/QHxStyleRef.h"

class GYxBody;
class PKxSheetMetalRuleStyle;

// On a body: names the rule style that it has instead of the part's.
class PKxBodySettingsAttribute : public GYxAttribute {
  OZE_PERSISTENT(PKxBodySettingsAttribute)
public:
  PKxBodySettingsAttribute(OzeRef<GYxBody> const&, OzeRef<PKxSheetMetalRuleStyle> const&);
  explicit PKxBodySettingsAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  OzeRef<PKxSheetMetalRuleStyle> GetSheetMetalRuleStyle() const;
  void SetSheetMetalRuleStyle(OzeRef<PKxSheetMetalRuleStyle> const&);

  void Dump_Attributes(OzeDumpAttrs&) const override;

private:
  void Fields(OzeFields&);

  QHxStyleRef<JZxStyle> m_ruleStyle{this};
};
