#pragma once

#include <memory>
#include <new>
#include <utility>

#include "host/oze/OzeRef.h"

// How objects come into a segment and leave it. The segment owns them; owners delete what they own.

// Where a new object goes: into a segment, or beside another object. Throws std::logic_error when that is no
// place: null, deleted, or outside all segments.
class OzePlace {
public:
  OzePlace(OzeSegmented const* segmentOrObject);
  OzePlace(OzeRefBase const& beside);

  OzeSegment& Segment() const { return *m_segment; }

private:
  OzeSegment* m_segment;
};

// The storage and the handle of an object while its constructor runs. The first OzeVMeta that is constructed
// within the storage takes the handle; embedded members come later and find it taken.
class OzeBirth {
public:
  OzeBirth(OzePlace place, std::size_t size);
  // For a stored object, whose handle has been set aside under its id.
  OzeBirth(OzeHandle& reserved, std::size_t size);
  OzeBirth(OzeBirth const&) = delete;
  OzeBirth& operator=(OzeBirth const&) = delete;
  // Gives the storage back unless the constructor came to its end.
  ~OzeBirth();

  void* Storage() const { return m_storage; }
  void Succeed() { m_succeeded = true; }

private:
  friend class OzeVMeta;
  static OzeHandle* TakeHandleFor(OzeVMeta const* object);

  OzeBirth* m_outer;
  void* m_storage;
  std::size_t m_size;
  OzeHandle* m_handle;
  bool m_succeeded = false;
};

// Makes a T in a segment; never answers an empty reference. Within its constructor the object already knows
// its segment and can be referred to.
//
//   OzeRef<PKxFlangeExtent> extent = OzeNew<PKxFlangeExtent>(fragment, edge, width);
template <class T, class... A>
OzeRef<T> OzeNew(OzePlace place, A&&... arguments)
{
  static_assert(std::is_same_v<typename T::OzeSelf, T>, "the class lacks OZE_PERSISTENT");
  OzeBirth birth(place, sizeof(T));
  T* const object = ::new (birth.Storage()) T(std::forward<A>(arguments)...);
  birth.Succeed();
  return object;
}

namespace Oze {

// Segments outside all documents: never saved, and there as long as the process. Diagnoses and scratch data
// lie in the transient one (there is no undo, so `transacted` makes no difference), feature templates in the
// other.
OzeSegment* TransientSegment();
OzeSegment* TemplateSegment();

// Null for an object in no document.
OzeDatabase* DatabaseOf(OzeRefBase const& object);

// Deletes the target at once. Harmless without a target, and for one that is being deleted already.
void Delete(OzeRefBase const& object);
// Deletes it when the outermost OzeDeferDeletions ends; outside of one, at once.
void DeleteASAP(OzeRefBase const& object);

}  // namespace Oze

// The scope of a load or a compute, which Oze::DeleteASAP waits for.
class OzeDeferDeletions {
public:
  OzeDeferDeletions();
  OzeDeferDeletions(OzeDeferDeletions const&) = delete;
  OzeDeferDeletions& operator=(OzeDeferDeletions const&) = delete;
  ~OzeDeferDeletions();
};
