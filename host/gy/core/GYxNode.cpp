#include "host/gy/core/GYxNode.h"

#include "host/gy/core/GYxCountAsLoaded.h"
#include "host/gy/core/GYxFragment.h"
#include "host/gy/core/GYxFragmentContainer.h"
#include "host/gy/core/GYxLinks.h"
#include "host/gy/core/GYxNodeEvent.h"
#include "host/oze/OzeAs.h"
#include "host/oze/OzeClass.h"
#include "host/oze/OzeDump.h"
#include "host/oze/OzeNotifier.h"

OZE_CLASS(GYxNode, GYxObject, 0, 0xF18, "{7A1C0E00-5B2D-4C61-9E30-6C0DE0000010}")

GYxStamp GYxNode::NewStamp()
{
  static GYxStamp last = 0;
  return ++last;
}

GYxNode::GYxNode(OzeRef<GYxFragment> const& fragment) : m_stamp(GYxCountAsLoaded::IsActive() ? 0 : NewStamp())
{
  if (fragment)
    fragment->Enter(*this);
}

GYxNode::GYxNode(OzeStream const* stream) : GYxObject(stream) {}

GYxNode::~GYxNode()
{
  for (auto const& [age, reader] : m_readers) {
    // Nodes of private fragments come and go with every run; that is no news for the part.
    if (reader->m_fragment == m_fragment || (m_fragment && m_fragment->GetContainer()))
      reader->SetFlag(GYxFlag::kBehind);
    GYxLinks::Unsettle(*reader);
  }
  if (m_fragment)
    m_fragment->Leave(*this);
}

OzeRef<GYxFragment> GYxNode::GetFragment() const
{
  return m_fragment;
}

std::uint32_t GYxNode::GetChronoId() const
{
  GYxFragmentContainer const* container = m_fragment ? m_fragment->Host() : nullptr;
  return container ? container->GetChronoId(OzeRefTo(this)) : 0;
}

BLxGUID GYxNode::GetContainerGuid() const
{
  GYxFragmentContainer const* container = m_fragment ? m_fragment->Host() : nullptr;
  return container ? container->GetContainerGuid() : BLxGUID();
}

bool GYxNode::IsBrowserVisible() const
{
  GYxFragmentContainer const* container = m_fragment ? m_fragment->Host() : nullptr;
  return container && container->IsInBrowser(OzeRefTo(this));
}

void GYxNode::Touch()
{
  if (GYxCountAsLoaded::IsActive())
    return;
  m_stamp = NewStamp();
  GYxLinks::UnsettleReaders(*this);
}

void GYxNode::MarkEdited(bool compute)
{
  if (compute) {
    Touch();
    if (auto* constraint = OzeAs<GYxDirectedConstraint>(this)) {
      SetFlag(GYxFlag::kEdited);
      GYxLinks::Unsettle(*constraint);
    }
  }
  Announce(GYxNodeEvent::kEdited);
}

void GYxNode::MarkBehind()
{
  if (auto* constraint = OzeAs<GYxDirectedConstraint>(this)) {
    SetFlag(GYxFlag::kBehind);
    GYxLinks::Unsettle(*constraint);
  } else if (m_fragment) {
    m_fragment->m_links->MarkMakersBehind(*this);
  }
}

void GYxNode::Announce(std::uint32_t eventCode) const
{
  if (m_fragment && m_fragment->GetContainer())
    OzeNotifier::NotifyOf(GYxNodeEvent(m_fragment->GetContainer(), OzeRefTo(this), GetMeta(), eventCode));
}

void GYxNode::SetSick()
{
  GYxObject::SetSick();
  Announce(GYxNodeEvent::kHealthChanged);
}

void GYxNode::SetComatose()
{
  GYxObject::SetComatose();
  Announce(GYxNodeEvent::kHealthChanged);
}

void GYxNode::SetHealthy()
{
  GYxObject::SetHealthy();
  Announce(GYxNodeEvent::kHealthChanged);
}

void GYxNode::SetHealth(std::uint32_t healthFlags)
{
  if ((healthFlags & GYxFlag::kComatose) != 0)
    SetComatose();
  else if ((healthFlags & GYxFlag::kSick) != 0)
    SetSick();
  else
    SetHealthy();
}

void GYxNode::SetDirectlySuppressed(bool suppressed)
{
  if (std::exchange(m_directlySuppressed, suppressed) == suppressed)
    return;
  MarkEdited();
  Announce(GYxNodeEvent::kRecomputed);
}

void GYxNode::SetIndirectlySuppressed(bool suppressed)
{
  m_indirectlySuppressed = suppressed;
}

void GYxNode::SetBrowserLabel(std::wstring const& label)
{
  m_label = label;
}

std::wstring const& GYxNode::GetBrowserTooltip() const
{
  return m_label;
}

bool GYxNode::IsPurgeable(GYxNodeSet const&, GYxNodeSet*) const
{
  return false;
}

GYxNodeSet GYxNode::GetDeleteNominees() const
{
  return {};
}

void GYxNode::PreDeleteNotify(GYxNodeSet const&) {}

void GYxNode::CacheValue() {}

void GYxNode::RestoreValue() {}

bool GYxNode::IsComputeFirst() const
{
  return FindAttribute<GYxComputeFirstAttr>().HasTarget();
}

bool GYxNode::IsFeature() const
{
  return false;
}

bool GYxNode::GetBodyNodes(GYxNodes&) const
{
  return false;
}

void GYxNode::Dump_Attributes(OzeDumpAttrs& attributes) const
{
  GYxObject::Dump_Attributes(attributes);
  attributes.Add(L"NodeId", std::to_wstring(m_id));
}

void GYxNode::Fields(OzeFields& fields)
{
  fields(m_fragment, m_id, m_label, m_visible, m_directlySuppressed, m_indirectlySuppressed);
}

BLxResult GYxNode::PostClone(GYxNode& clone, OzeCloneCommander&) const
{
  clone.m_stamp = NewStamp();
  if (OzeRef<GYxFragment> const fragment = clone.m_fragment)
    fragment->Enter(clone);
  return {};
}
