#include "host/oze/OzeNew.h"

#include <stdexcept>
#include <vector>

#include "host/oze/OzeLifetime.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeSegment.h"

namespace {

OzeBirth* innermostBirth = nullptr;

struct Deferred {
  int scopes = 0;
  std::vector<OzeRefBase> objects;
};

struct ProcessSegments {
  OzeSegment transient{L"Transient"};
  OzeSegment templates{L"Templates"};
};

}  // namespace

OzePlace::OzePlace(OzeSegmented const* segmentOrObject)
    : m_segment(segmentOrObject ? segmentOrObject->GetSegment() : nullptr)
{
  if (!m_segment)
    throw std::logic_error("a new object needs a segment, or a living object in one to stand beside");
}

OzePlace::OzePlace(OzeRefBase const& beside) : OzePlace(beside.GetTargetSegment()) {}

OzeBirth::OzeBirth(OzePlace place, std::size_t size) : OzeBirth(place.Segment().NewHandle(), size) {}

OzeBirth::OzeBirth(OzeHandle& reserved, std::size_t size)
    : m_outer(innermostBirth), m_storage(::operator new(size)), m_size(size), m_handle(&reserved)
{
  ++m_handle->users;  // on behalf of the object
  innermostBirth = this;
}

OzeBirth::~OzeBirth()
{
  innermostBirth = m_outer;
  OzeLifetime::Release(m_handle);
  if (!m_succeeded)
    ::operator delete(m_storage);
}

OzeHandle* OzeBirth::TakeHandleFor(OzeVMeta const* object)
{
  if (!innermostBirth)
    return nullptr;
  auto const offset =
      reinterpret_cast<std::uintptr_t>(object) - reinterpret_cast<std::uintptr_t>(innermostBirth->m_storage);
  return offset < innermostBirth->m_size ? std::exchange(innermostBirth->m_handle, nullptr) : nullptr;
}

OzeVMeta::OzeVMeta() noexcept : m_handle(OzeBirth::TakeHandleFor(this))
{
  if (m_handle)
    m_handle->object = this;
}

OzeVMeta::~OzeVMeta()
{
  if (m_handle) {
    m_handle->object = nullptr;
    m_handle->dying = true;
  }
  OzeLifetime::Release(m_handle);
}

OzeSegment* OzeVMeta::GetSegment() const
{
  return m_handle ? m_handle->segment : nullptr;
}

OzeSegment* Oze::TransientSegment()
{
  return &OzeImmortal<ProcessSegments>().transient;
}

OzeSegment* Oze::TemplateSegment()
{
  return &OzeImmortal<ProcessSegments>().templates;
}

OzeDatabase* Oze::DatabaseOf(OzeRefBase const& object)
{
  OzeSegment const* const segment = object.GetTargetSegment();
  return segment ? segment->GetDatabase() : nullptr;
}

void Oze::Delete(OzeRefBase const& object)
{
  // An object outside all segments is not ours to free.
  if (!object.GetTargetSegment())
    return;
  OzeVMeta* const target = object.GetTarget();
  if (!std::exchange(OzeLifetime::HandleOf(*target).dying, true))
    delete target;
}

void Oze::DeleteASAP(OzeRefBase const& object)
{
  if (Deferred& deferred = OzeImmortal<Deferred>(); deferred.scopes > 0)
    deferred.objects.push_back(object);
  else
    Delete(object);
}

OzeDeferDeletions::OzeDeferDeletions()
{
  ++OzeImmortal<Deferred>().scopes;
}

OzeDeferDeletions::~OzeDeferDeletions()
{
  Deferred& deferred = OzeImmortal<Deferred>();
  if (--deferred.scopes > 0)
    return;
  for (OzeRefBase const& object : std::exchange(deferred.objects, {}))
    Oze::Delete(object);
}
