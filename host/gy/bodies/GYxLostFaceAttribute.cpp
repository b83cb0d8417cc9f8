#include "host/gy/bodies/GYxLostFaceAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxLostFaceAttribute, GYxAttribute, 0, 0, "{6D1F0B83-27C5-4E9A-B4F6-90A3E5C87D12}")

void GYxLostFaceAttribute::Fields(OzeFields& fields)
{
  fields(m_face);
}
