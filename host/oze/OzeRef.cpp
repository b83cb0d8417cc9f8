/*
 * Counts the users of the handles through which references reach objects. A reference adds one
 * when it is constructed or copied, a move hands its count over, and the last user to let go
 * deletes the handle.
 */
#include "host/oze/OzeRef.h"

#include <stdexcept>

#include "host/oze/OzeLifetime.h"

OzeHandle* OzeLifetime::NewHandle(OzeSegment* segment, std::uint32_t id)
{
  static std::uint64_t creations = 0;
  return new OzeHandle{.segment = segment, .age = ++creations, .id = id};
}

OzeHandle& OzeLifetime::HandleOf(OzeVMeta const& object)
{
  // An object that has no handle yet gets one without a segment; its one user stands for the
  // living object itself.
  if (!object.m_handle) {
    object.m_handle = NewHandle(nullptr, 0);
    object.m_handle->object = const_cast<OzeVMeta*>(&object);
    object.m_handle->users = 1;
  }
  return *object.m_handle;
}

void OzeLifetime::Release(OzeHandle* handle) noexcept
{
  if (handle && --handle->users == 0)
    delete handle;
}

OzeRefBase::OzeRefBase(OzeVMeta const* object) : m_handle(object ? &OzeLifetime::HandleOf(*object) : nullptr)
{
  if (m_handle)
    ++m_handle->users;
}

OzeRefBase::OzeRefBase(OzeRefBase const& other) noexcept : m_handle(other.m_handle)
{
  if (m_handle)
    ++m_handle->users;
}

OzeRefBase::OzeRefBase(OzeRefBase&& other) noexcept : m_handle(std::exchange(other.m_handle, nullptr)) {}

// Taken by value: after the swap `other` holds the old handle and releases it, which also makes
// self-assignment harmless.
OzeRefBase& OzeRefBase::operator=(OzeRefBase other) noexcept
{
  std::swap(m_handle, other.m_handle);
  return *this;
}

OzeRefBase::~OzeRefBase()
{
  OzeLifetime::Release(m_handle);
}

OzeVMeta* OzeRefBase::RequireTarget() const
{
  if (!HasTarget())
    throw std::logic_error(IsNull() ? "an empty reference was followed"
                                    : "a reference to a deleted object was followed");
  return m_handle->object;
}
