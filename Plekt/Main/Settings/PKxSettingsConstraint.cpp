/*
 * Ties the parameters of the settings into the dependency graph through one node. It reports them
 * as its dependencies, refuses to be purged, and stores its reference to the settings.
 */
#include "Plekt/Main/Settings/PKxSettingsConstraint.h"

#include "Plekt/Main/Settings/PKxUserSettingsAttribute.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxSettingsConstraint, GYxDirectedConstraint, 0, 0xF18, "{526B3F3D-8C88-11D3-B2F2-0060B0EF6E1D}")

PKxSettingsConstraint::PKxSettingsConstraint(OzeRef<GYxFragment> const& fragment,
                                             OzeRef<PKxUserSettingsAttribute> const& settings)
    : GYxDirectedConstraint(fragment), m_settings(settings)
{
}

void PKxSettingsConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  if (!m_settings)
    return;
  // Must come before GetParameters, so that the parameters are gathered with the state in place.
  m_settings->GetUnfoldStyleState();  // makes it when it is missing
  dependencies->insert(m_settings->GetParameters());
}

bool PKxSettingsConstraint::IsPurgeable(GYxNodeSet const&, GYxNodeSet*) const
{
  return false;
}

void PKxSettingsConstraint::Fields(OzeFields& fields)
{
  fields(m_settings);
}
