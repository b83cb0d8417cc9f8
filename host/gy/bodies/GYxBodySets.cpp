#include <algorithm>
#include <functional>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/gy/bodies/GYxBody.h"
#include "host/gy/bodies/GYxBodySet.h"
#include "host/gy/bodies/GYxBodyStateSet.h"
#include "host/gy/bodies/GYxMatchedBody.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxNode.h"
#include "host/gy/core/GYxState.h"
#include "host/gy/core/GYxStateSet.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeRef.h"
#include "host/tjx/building/TJxBodies.h"
#include "host/tjx/entities/OzeKernelEntityWrapper.h"
#include "host/tjx/entities/TJxENTITY.h"
#include "host/tjx/entities/TJxPartition.h"

OZE_CLASS(GYxBodyStateSet, GYxStateSet, 0, 0, "{37D6F73D-F4DF-4940-95D6-C0133B604986}")
OZE_CLASS(GYxMatchedBody, GYxState, 0, 0, "{DBB9A22D-6898-416E-94F7-77376B4F716D}")
OZE_CLASS(GYxBodySet, GYxState, 0, 0, "{EC4BBB0C-4235-436C-88AC-7A3357A3962F}")

namespace {

void AppendLive(std::vector<OzeRef<GYxBody>> const& bodies, GYxNodes& nodes)
{
  std::ranges::copy_if(bodies, std::back_inserter(nodes), &OzeRefBase::HasTarget);
}

}  // namespace

void GYxBodyStateSet::Fields(OzeFields& f)
{
  f(m_bodies);
}

void GYxBodyStateSet::Add(OzeRef<GYxState> state)
{
  if (OzeRef<GYxBody> const body = OzeCast<GYxBody>(state))
    m_bodies.push_back(body);
}

void GYxBodyStateSet::Clear()
{
  GYxStateSet::Clear();
  m_bodies.clear();
}

bool GYxBodyStateSet::GetBodyNodes(GYxNodes& nodes) const
{
  AppendLive(m_bodies, nodes);
  return true;
}

void GYxMatchedBody::Fields(OzeFields& f)
{
  f(m_bodies);
}

OzeRef<GYxBody> GYxMatchedBody::GetBody() const
{
  return m_bodies.empty() ? nullptr : m_bodies.front();
}

void GYxMatchedBody::SetBodies(std::vector<OzeRef<GYxBody>> const& bodies)
{
  if (!bodies.empty())
    Change(m_bodies, bodies);
}

void GYxMatchedBody::SetBody(OzeRef<GYxBody> const& body)
{
  if (body)
    SetBodies({body});
}

bool GYxMatchedBody::GetBodyNodes(GYxNodes& nodes) const
{
  AppendLive(m_bodies, nodes);
  return true;
}

GYxBodySet::GYxBodySet(OzeRef<GYxFragment> const& fragment, std::vector<TJxBODY> const& bodies)
    : GYxState(fragment)
{
  SetBodies(bodies);
}

void GYxBodySet::Fields(OzeFields& f)
{
  f(m_bodies);
}

void GYxBodySet::SetBodies(std::vector<TJxBODY> const& bodies)
{
  std::vector<TJxBODY> own = bodies;
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (bodies[i] && !tjx::GetEntityOzeSegment(bodies[i]))
      tjx::copy_body(bodies[i], own[i], tjx::PartitionOfOzeSegmented(this));
  }
  Change(m_bodies, own);
}

std::vector<TJxBODY> GYxBodySet::HeldBodies() const
{
  return m_bodies;
}

std::function<void()> GYxBodySet::KeepHolding()
{
  return [this, bodies = m_bodies] { m_bodies = bodies; };
}

void GYxBodySet::RewindBodies()
{
  m_bodies.clear();
}
