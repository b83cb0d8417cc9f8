#pragma once

#include "host/gy/core/GYxAttribute.h"

class GYxFeature;

// Whether a feature is unfolded with the part.
class GYxUnfoldableFeatureAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxUnfoldableFeatureAttribute)
public:
  GYxUnfoldableFeatureAttribute(OzeRef<GYxFeature> const&, bool unfoldable);
  explicit GYxUnfoldableFeatureAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  bool IsUnfoldable() const { return m_unfoldable; }
  void Dump_Attributes(OzeDumpAttrs&) const override;

private:
  void Fields(OzeFields&);

  bool m_unfoldable = false;
};

// What the flat pattern shows of one punch, whatever the part's default.
class GYxPunchRepOverrideAttribute : public GYxAttribute {
  OZE_PERSISTENT(GYxPunchRepOverrideAttribute)
public:
  GYxPunchRepOverrideAttribute(OzeRef<GYxFeature> const&, bool showFormed, bool showSketch,
                               bool showCenterMark);
  explicit GYxPunchRepOverrideAttribute(OzeStream const* stream) : GYxAttribute(stream) {}

  bool ShowsFormed() const { return m_showFormed; }
  bool ShowsSketch() const { return m_showSketch; }
  bool ShowsCenterMark() const { return m_showCenterMark; }
  void Dump_Attributes(OzeDumpAttrs&) const override;

private:
  void Fields(OzeFields&);

  bool m_showFormed = false;
  bool m_showSketch = false;
  bool m_showCenterMark = false;
};
