#include "host/gy/bodies/GYxBody.h"

#include "host/gy/core/GYxFragment.h"
#include "host/gy/features/GYxPart.h"
#include "host/oze/OzeClass.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/entities/TJxBodyState.h"
#include "host/tjx/entities/TJxPartition.h"

OZE_CLASS(GYxBody, GYxState, 0, 0, "{169E5418-5D93-48DE-95CE-3898AC87B5CC}")

GYxBody::GYxBody(OzeRef<GYxFragment> const& fragment, TJxBODY const& body, std::uint32_t type)
    : GYxState(fragment), m_body(body), m_type(type)
{
  if (OzeRef<GYxPart> const part = GYxPart::Of(fragment))
    part->m_bodies.emplace_back(this);
}

void GYxBody::Fields(OzeFields& f)
{
  f(m_body, m_start, m_type);
}

void GYxBody::SetModelerBody(TJxBODY const& body)
{
  m_body = body;
  if (!FollowsHistory())
    Touch();
}

void GYxBody::TransformBy(KyGeMatrix3d const& motion)
{
  if (m_body && tjx::transform_body(m_body, motion).IsOk())
    SetModelerBody(m_body);
}

std::vector<TJxENTITY> GYxBody::Match(WDxName const& name) const
{
  return GetModelerBody() ? Names().Match(name) : std::vector<TJxENTITY>();
}

WDxNameIndex const& GYxBody::Names() const
{
  TJxBODY const body = GetModelerBody();
  std::pair const state(body.Id(), tjx::get_stamp(body));
  if (!m_names || state != m_indexedState) {
    m_names = std::make_shared<WDxNameIndex>(body);
    m_indexedState = state;
  }
  return *m_names;
}

bool GYxBody::FollowsHistory() const
{
  return GetMeta() == OzeMeta<GYxBody>::Get();
}

std::vector<TJxBODY> GYxBody::HeldBodies() const
{
  return {m_body};
}

std::function<void()> GYxBody::KeepHolding()
{
  return [this, body = m_body] { m_body = body; };
}

void GYxBody::RewindBodies()
{
  m_body = {};
  if (m_start)
    tjx::copy_body(m_start, m_body, tjx::PartitionOf(m_start));
}
