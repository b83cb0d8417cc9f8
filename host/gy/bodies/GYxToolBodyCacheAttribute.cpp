#include "host/gy/bodies/GYxToolBodyCacheAttribute.h"

#include "host/gy/features/GYxFeature.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeSegment.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/TJxPartition.h"

OZE_CLASS(GYxToolBodyCacheAttribute, GYxAttribute, 0, 0, "{B23F72EF-59D7-4F5E-A188-2AF95CF6C344}")

GYxToolBodyCacheAttribute::GYxToolBodyCacheAttribute(OzeRef<GYxFeature> const& feature)
    : GYxAttribute(feature)
{
}

void GYxToolBodyCacheAttribute::ClearData()
{
  m_tools.clear();
  m_walls = nullptr;
}

BLxResult GYxToolBodyCacheAttribute::PushData(TJxBODY const& tool, std::uint32_t operation,
                                              OzeSegment* segment)
{
  if (!tool)
    return {};
  Entry entry{{}, operation};
  BLxResult const copied =
      tjx::copy_body(tool, entry.body, tjx::PartitionOfOzeSegmented(segment ? segment : GetSegment()));
  if (copied.IsOk())
    m_tools.push_back(entry);
  return copied;
}

std::vector<TJxBODY> GYxToolBodyCacheAttribute::HeldBodies() const
{
  std::vector<TJxBODY> bodies;
  for (Entry const& tool : m_tools)
    bodies.push_back(tool.body);
  return bodies;
}

std::function<void()> GYxToolBodyCacheAttribute::KeepHolding()
{
  return [this, tools = m_tools, walls = m_walls] {
    m_tools = tools;
    m_walls = walls;
  };
}

void GYxToolBodyCacheAttribute::RewindBodies()
{
  ClearData();
}
