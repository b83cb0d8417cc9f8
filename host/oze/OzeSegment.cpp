/*
 * Keeps the objects of a segment through a list of handles sorted by id: new ones are appended,
 * and ids are found by bisection. The segment counts as one user of each handle in the list, so a
 * handle outlasts its object until a sweep or the end of the segment releases it.
 */
#include "host/oze/OzeSegment.h"

#include <algorithm>

#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeLifetime.h"

OzeSegment::OzeSegment(std::wstring name, OzeDatabase* database)
    : m_name(std::move(name)), m_database(database)
{
}

OzeSegment::~OzeSegment()
{
  DeleteObjects();
  m_companions.clear();
}

OzeRef<OzeIDed> OzeSegment::GetRoot(std::uint32_t index) const
{
  auto const root = m_roots.find(index);
  return root != m_roots.end() ? root->second : nullptr;
}

void OzeSegment::SetRoot(std::uint32_t index, OzeRef<OzeIDed> const& root)
{
  m_roots[index] = root;
}

OzeRef<OzeIDed> OzeSegment::GetObject(std::uint32_t id) const
{
  OzeHandle const* const handle = FindHandle(id);
  return handle ? dynamic_cast<OzeIDed*>(handle->object) : nullptr;
}

std::vector<OzeRef<OzeVMeta>> OzeSegment::Objects() const
{
  std::vector<OzeRef<OzeVMeta>> objects;
  for (OzeHandle const* handle : m_handles) {
    // Leaves out deleted objects and those whose handle is only reserved.
    if (handle->object)
      objects.emplace_back(handle->object);
  }
  return objects;
}

void OzeSegment::AnnounceChange()
{
  if (m_database)
    m_database->m_changed = true;
}

std::shared_ptr<void>& OzeSegment::CompanionSlot(std::type_index type)
{
  return m_companions[type];
}

OzeHandle& OzeSegment::NewHandle()
{
  // The first creation sweeps an empty list and sets the mark to 64; a sweep that leaves 100
  // handles sets it to 264.
  if (m_handles.size() >= m_sweepAt)
    DropDeadHandles();
  return ReserveHandle(m_nextId++);
}

OzeHandle& OzeSegment::ReserveHandle(std::uint32_t id)
{
  // Appended without sorting, so callers must reserve ids in ascending order, or FindHandle misses
  // them.
  OzeHandle& handle = *m_handles.emplace_back(OzeLifetime::NewHandle(this, id));
  handle.users = 1;
  return handle;
}

OzeHandle* OzeSegment::FindHandle(std::uint32_t id) const
{
  auto const found = std::partition_point(m_handles.begin(), m_handles.end(),
                                          [&](OzeHandle const* handle) { return handle->id < id; });
  return found != m_handles.end() && (*found)->id == id ? *found : nullptr;
}

// A handle that is reserved for an object still to be constructed has no object either, but it is not dead.
void OzeSegment::DropDeadHandles()
{
  // Only the segment's own use ends here; a handle that references still use lives on outside the
  // list.
  std::erase_if(m_handles, [](OzeHandle* handle) {
    bool const dead = !handle->object && handle->dying;
    if (dead)
      OzeLifetime::Release(handle);
    return dead;
  });
  // Sweeping only after the list has doubled keeps a creation at constant cost.
  m_sweepAt = 2 * m_handles.size() + 64;
}

// A destructor may delete other objects, and even make some.
void OzeSegment::DeleteObjects()
{
  m_closing = true;
  while (!m_handles.empty()) {
    // Off the list before its object is deleted, so that whatever the destructor creates lands at
    // the back and goes next. The segment's use keeps the handle valid until Release.
    OzeHandle* const youngest = m_handles.back();
    m_handles.pop_back();
    Oze::Delete(youngest->object);
    OzeLifetime::Release(youngest);
  }
}
