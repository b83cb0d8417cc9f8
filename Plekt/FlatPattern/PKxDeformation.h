#pragma once

#include "host/oze/OzeRef.h"
#include "host/tjx/sheet/TJxDeformation.h"

class GYxFragment;
class GYxUnitManager;
class PKxSheetMetalUnfoldStyle;

// Answers the unfolder's questions for K-factors by an unfold style, whose expressions are evaluated in the
// fragment. It keeps no answer: an edited style is seen by the next unfold.
class PKxDeformation : public TJxDeformation {
public:
  static constexpr std::uint32_t kNoStyle =
      1;  // the error without a style; the answers are then 0.44 and 0.5

  PKxDeformation(OzeRef<PKxSheetMetalUnfoldStyle> const& style, OzeRef<GYxFragment> const& fragment,
                 OzeRef<GYxUnitManager> const& units)
      : m_style(style), m_fragment(fragment), m_units(units)
  {
  }

  OzeRef<PKxSheetMetalUnfoldStyle> UnfoldStyle() const { return m_style; }

  // True for the same style, in whatever fragment.
  bool operator==(TJxDeformation const&) const override;
  // `error`: 0, or the id of the message that tells why the answer is only a stand-in.
  double k_factor(double radius, double thickness, double angle, std::uint32_t& error) override;
  double k_factor_ruled(TJxFACE const&, std::int32_t index, std::uint32_t& error) override;

private:
  OzeRef<PKxSheetMetalUnfoldStyle> m_style;
  OzeRef<GYxFragment> m_fragment;
  OzeRef<GYxUnitManager> m_units;
};
