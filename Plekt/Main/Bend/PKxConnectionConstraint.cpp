#include "Plekt/Main/Bend/PKxConnectionConstraint.h"

PKxBendConnectionConstraint::PKxBendConnectionConstraint(
    OzeRef<GYxFragment> const& fragment, OzeRef<GYxReal> const& thickness, OzeRef<GYxReal> const& radius,
    OzeRef<GYxReal> const& reliefWidth, OzeRef<GYxReal> const& minTol,
    OzeRef<PKxBendConnectionState> const& state, std::int32_t birthday)
    : PKxStateConstraint(fragment),
      m_state(state),
      m_thickness(thickness),
      m_radius(radius),
      m_reliefWidth(reliefWidth),
      m_minTol(minTol),
      m_flipFixedEdge(state ? state->GetFlipFixedEdge() : nullptr),
      m_extendAligned(state ? state->GetBendExtendAligned() : nullptr)
{
  SetBirthday(birthday);
}

void PKxBendConnectionConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(
      GYxNodeSet{m_thickness, m_radius, m_reliefWidth, m_minTol, m_flipFixedEdge, m_extendAligned});
}

GYxNodeSet PKxBendConnectionConstraint::GetDeleteNominees() const
{
  GYxNodeSet nominees = PKxStateConstraint::GetDeleteNominees();
  if (m_state)
    nominees.insert(m_state->OwnNodes());
  return nominees;
}

bool PKxBendConnectionConstraint::CanFill() const
{
  return m_state && !m_state->IsNull();
}

void PKxBendConnectionConstraint::Fill()
{
  m_state->m_flipFixedEdge = m_flipFixedEdge;
  m_state->m_extendAligned = m_extendAligned;
  m_state->TakeLengths(m_thickness, m_radius, m_reliefWidth, m_minTol);
}

void PKxCFlangeConnectionConstraint::GetDependencies(GYxDependencies* dependencies) const
{
  dependencies->insert(GYxNodeSet{m_thickness, m_radius, m_reliefWidth, m_minTol});
}

bool PKxCFlangeConnectionConstraint::CanFill() const
{
  return m_state && !m_state->IsNull();
}

void PKxCFlangeConnectionConstraint::Fill()
{
  m_state->TakeLengths(m_thickness, m_radius, m_reliefWidth, m_minTol);
}
