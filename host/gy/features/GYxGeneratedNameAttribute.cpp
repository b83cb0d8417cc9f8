#include "host/gy/features/GYxGeneratedNameAttribute.h"

#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(GYxGeneratedNameAttribute, GYxAttribute, 0, 0, "{4D0B7C52-8A1E-4F36-9B60-2E7C51A90D14}")

GYxGeneratedNameAttribute::GYxGeneratedNameAttribute(OzeRef<GYxFeature> const& feature)
    : GYxAttribute(feature)
{
}

void GYxGeneratedNameAttribute::Fields(OzeFields& f)
{
  f(m_names);
}
