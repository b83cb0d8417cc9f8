#include "Plekt/Main/Rip/PKxSafeFaceEdgeDir.h"

#include "host/gy/sketches/GYxVector3.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxSafeFaceEdgeDir, GYxFaceEdgeDir, 0, 0xF18, "{F67F0488-59CF-44BF-9359-D4570AE097B9}")

void PKxSafeFaceEdgeDir::Fields(OzeFields& f)
{
  f(m_lastDirection.x, m_lastDirection.y, m_lastDirection.z);
}

BLxResult PKxSafeFaceEdgeDir::Compute(GYxComputeContext* context)
{
  BLxResult const result = GYxFaceEdgeDir::Compute(context);
  if (!result.IsOk())
    return result;
  KyGeVector3d const found = DirectionOutput()->GetVector();
  if (m_lastDirection.length() > tjx::get_resabs() && !found.isPerpendicularTo(m_lastDirection))
    DirectionOutput()->SetVector(m_lastDirection);
  else
    m_lastDirection = found;
  return result;
}
