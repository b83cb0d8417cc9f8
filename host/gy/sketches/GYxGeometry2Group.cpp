#include "host/gy/sketches/GYxGeometry2Group.h"

#include <set>

#include "host/oze/OzeClass.h"

OZE_CLASS(GYxGeometry2Group, GYxGeometry2, 0, 0, "{5C0E7A10-3B41-4D6E-9A27-D20000001D01}")

void GYxGeometry2Group::Add(OzeRef<GYxGeometry2> const& member)
{
  m_members.push_back(member);
  Touch();
}

std::vector<OzeRef<GYxGeometry2>> GYxGeometry2Group::GetMembers(bool expandInner) const
{
  std::vector<OzeRef<GYxGeometry2>> members, waiting(m_members.rbegin(), m_members.rend());
  std::set<OzeRef<GYxGeometry2>> opened{OzeRefTo(this)};  // in a damaged document a group may hold itself
  while (!waiting.empty()) {
    OzeRef<GYxGeometry2> const member = waiting.back();
    waiting.pop_back();
    auto const inner = OzeCast<GYxGeometry2Group>(member);
    if (!member || (inner && !opened.insert(inner).second))
      continue;
    if (inner && expandInner)
      waiting.insert(waiting.end(), inner->m_members.rbegin(), inner->m_members.rend());
    else
      members.push_back(member);
  }
  return members;
}

void GYxGeometry2Group::Fields(OzeFields& f)
{
  f(m_members);
}
