#include "host/gy/core/GYxChosenState.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxChosenState, GYxState, 0, 0, "{6C1E7A40-52D3-4B0E-9A61-3F7D0C5B8E03}")

void GYxChosenState::Fields(OzeFields& fields)
{
  fields(m_chosen);
}
