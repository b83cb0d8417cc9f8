#pragma once

#include <map>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "host/oze/OzeIDed.h"

// Owns persistent objects: a part of a document, or one of the transient segments. When it goes, it deletes
// its objects, the youngest first.
class OzeSegment final : public OzeSegmented {
public:
  // Without a database the segment is transient.
  explicit OzeSegment(std::wstring name = {}, OzeDatabase* database = nullptr);
  OzeSegment(OzeSegment const&) = delete;
  OzeSegment& operator=(OzeSegment const&) = delete;
  ~OzeSegment();

  OzeSegment* GetSegment() const override { return const_cast<OzeSegment*>(this); }
  OzeDatabase* GetDatabase() const { return m_database; }
  std::wstring const& GetName() const { return m_name; }
  bool IsTransient() const { return !m_database; }
  // A document is always loaded whole, and its old names are converted at once.
  bool IsAvailable() const { return true; }
  bool DefersNameMigration() const { return false; }
  // All objects are being deleted: a destructor need not keep the others in order.
  bool IsClosing() const { return m_closing; }

  // The objects from which all others are reached; empty when none was set.
  OzeRef<OzeIDed> GetRoot(std::uint32_t index = 0) const;
  void SetRoot(std::uint32_t index, OzeRef<OzeIDed> const& root);

  // All ids lie below this one.
  std::uint32_t GetObjectIds() const { return m_nextId; }
  // Empty when the object was deleted or is no OzeIDed.
  OzeRef<OzeIDed> GetObject(std::uint32_t id) const;
  // The living objects, the oldest first.
  std::vector<OzeRef<OzeVMeta>> Objects() const;

  // Marks the document as changed.
  void AnnounceChange();

  // The one C of this segment: made on demand, never stored, destroyed after the segment's objects.
  template <class C>
  C& Companion()
  {
    std::shared_ptr<void>& companion = CompanionSlot(typeid(C));
    if (!companion)
      companion = std::make_shared<C>();
    return *static_cast<C*>(companion.get());
  }

private:
  friend class OzeBirth;
  friend class OzeDatabase;
  friend class OzeDocumentReader;
  friend class OzeDocumentWriter;

  std::shared_ptr<void>& CompanionSlot(std::type_index type);
  OzeHandle& NewHandle();
  OzeHandle& ReserveHandle(std::uint32_t id);
  OzeHandle* FindHandle(std::uint32_t id) const;
  void DropDeadHandles();
  void DeleteObjects();

  std::wstring m_name;
  OzeDatabase* m_database;
  std::vector<OzeHandle*> m_handles;  // by ascending id; gaps cost nothing
  std::size_t m_sweepAt = 0;          // number of handles at which the dead ones are dropped
  std::uint32_t m_nextId = 1;
  std::map<std::uint32_t, OzeRef<OzeIDed>> m_roots;
  std::map<std::type_index, std::shared_ptr<void>> m_companions;
  bool m_closing = false;
};

// Scopes that hold back a viewer and the recording of references. This host has neither.
struct OzePreventViewerChecks {
  OzePreventViewerChecks() {}  // written out, so that such a variable does not count as unused
};
