#include "Plekt/FlatPattern/PKxDeformation.h"

#include "Plekt/Styles/PKxSheetMetalUnfoldStyle.h"

bool PKxDeformation::operator==(TJxDeformation const& other) const
{
  auto const* const ours = dynamic_cast<PKxDeformation const*>(&other);
  return ours && ours->m_style == m_style;
}

// The style's messages are kept: what goes wrong while unfolding must reach the user.
double PKxDeformation::k_factor(double radius, double thickness, double angle, std::uint32_t& error)
{
  error = m_style ? 0 : kNoStyle;
  return m_style ? m_style->k_factor(radius, thickness, angle, m_fragment, m_units, error, false)
                 : PKxSheetMetalUnfoldStyle::kFallbackKFactor;
}

double PKxDeformation::k_factor_ruled(TJxFACE const& face, std::int32_t index, std::uint32_t& error)
{
  error = m_style ? 0 : kNoStyle;
  return m_style ? m_style->k_factor_ruled(face, index, m_fragment, m_units, error, false)
                 : PKxSheetMetalUnfoldStyle::kFallbackSplineFactor;
}
