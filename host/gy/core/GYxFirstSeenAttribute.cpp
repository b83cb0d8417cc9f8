#include "host/gy/core/GYxFirstSeenAttribute.h"

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxFirstSeenAttribute, GYxAttribute, 2, 0, "{1BF58CE7-EC68-407B-9891-5E6CAFE8FEA7}")

void GYxFirstSeenAttribute::Fields(OzeFields& fields)
{
  fields(m_number);
  std::vector<double> measures;
  if (fields.Version() == 1)
    fields(measures);
}
