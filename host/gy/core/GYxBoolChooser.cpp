#include "host/gy/core/GYxBoolChooser.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxBoolChooser, GYxDirectedConstraint, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B1901}")

BLxResult GYxBoolChooser::Compute(GYxComputeContext*)
{
  if (m_chosen && m_fed)
    m_fed->SetValue(m_chosen->GetValue());
  return {};
}

void GYxBoolChooser::Fields(OzeFields& fields)
{
  fields(m_chosen, m_fed);
}
