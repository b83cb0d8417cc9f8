#include "Plekt/FlatPattern/PKxTransformedFeatureListState.h"

#include "host/gy/features/GYxFeature.h"
#include "host/kyge/KyGeStream.h"
#include "host/oze/OzeClass.h"

OZE_CLASS(PKxTransformedFeatureListState, GYxState, 3, 0xF18, "{5CBF4E92-2A99-11D4-8D7F-0060B0FBA64A}")

namespace {

// A bare count and the names. They are read one by one, so a damaged count ends with the stream.
void NameList(OzeFields& fields, std::vector<WDxName>& names)
{
  auto count = static_cast<std::uint32_t>(names.size());
  fields(count);
  if (fields.Reading())
    names.clear();
  for (std::uint32_t i = 0; i < count; ++i)
    fields(fields.Reading() ? names.emplace_back() : names[i]);
}

}  // namespace

PKxTransformedFeatureListState::PKxTransformedFeatureListState(OzeRef<GYxFragment> const& fragment)
    : GYxState(fragment)
{
}

PKxTransformedFeatureListState::PKxTransformedFeatureListState(OzeStream const* stream) : GYxState(stream) {}

void PKxTransformedFeatureListState::TransformAll(KyGeMatrix3d const& motion)
{
  for (KyGeMatrix3d& transform : m_transforms)
    transform.preMultBy(motion);
}

void PKxTransformedFeatureListState::Clear()
{
  m_features.clear();
  m_transforms.clear();
  m_tags.clear();
  m_idLists.clear();
  m_planes.clear();
  m_frontFaceNames.clear();
  m_backFaceNames.clear();
}

void PKxTransformedFeatureListState::Fields(OzeFields& fields)
{
  fields(m_features, m_transforms, m_planes);
  if (std::vector<std::uint32_t> retired; fields.Version() == 1)
    fields(retired);
  fields(m_tags);
  if (fields.Version() >= 2)
    fields(m_idLists);
  fields(m_frontFaceId, m_backFaceId);
  NameList(fields, m_frontFaceNames);
  NameList(fields, m_backFaceNames);
}
