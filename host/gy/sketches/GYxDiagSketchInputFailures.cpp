#include "host/gy/sketches/GYxDiagSketchInputFailures.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxDiagSketchInputFailures, BLxDiagnoses, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001503}")

void GYxDiagSketchInputFailures::Fields(OzeFields& f)
{
  f(m_sketch);
}
