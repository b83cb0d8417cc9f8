/*
 * Registers an attribute for sketch points and stores its feature ids, then its index.
 */
#include "Plekt/FlatPattern/Projection/PKxFeatureTagAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(PKxFeatureTagAttribute, GYxAttribute, 0, 0xF18, "{DBFBB3FD-46D1-4667-A40F-A4AEE0DAF9B1}")

void PKxFeatureTagAttribute::Fields(OzeFields& fields)
{
  fields(m_featureIds, m_index);
}
