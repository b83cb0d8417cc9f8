#pragma once

#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "host/oze/OzeDatabase.h"
#include "host/oze/OzeStream.h"

// How a document lies in a stream. The tables come first, so that all objects can be made before the first
// record is read and every reference is whole at once.
//
//   signature
//   classes    count, then for each: name, version     bases and embedded classes too
//   segments   count, then for each: name, next id, count, then for each object: id, index of its class
//   records    for each segment: its roots, then for each object one block a class level: length, fields
//
// A reference is one byte for the segment (counted from 1; 0 is the empty reference) and then the id.

class OzeDocumentWriter final : private OzeStream {
public:
  OzeDocumentWriter(OzeDatabase const& document, OzeDatabase::Versions const& older);

  // Throws OzeStreamError for an object that could not be loaded again. Empty when an object has made others
  // while it was written, which then lack their records.
  std::vector<std::uint8_t> WriteDocument();

private:
  struct StoredClass {
    std::uint32_t index;
    std::unique_ptr<OzeMetaType> layout;
  };

  OzeMetaType const* LayoutOf(OzeMetaType const& level) override;
  void WriteReference(OzeRefBase const& reference) override;
  std::size_t CountObjects() const;
  void WriteClasses(OzeStream& tables) const;
  void WriteObjectTable(OzeSegment const& segment, OzeStream& tables) const;

  OzeDatabase const& m_document;
  OzeDatabase::Versions const& m_older;
  std::unordered_map<OzeMetaType const*, StoredClass> m_classes;
  std::vector<OzeMetaType const*> m_layoutsInOrder;
};

class OzeDocumentReader final : private OzeStream {
public:
  OzeDocumentReader(std::vector<std::uint8_t> bytes, OzeDatabase& emptyDocument);

  static bool HasSignature(std::vector<std::uint8_t> const& bytes);

  // Reads the signature and the table of classes: can this program understand the rest?
  BLxResult ReadHead();
  // Throws OzeStreamError when the stream is damaged.
  void ReadObjects();
  // Runs the restore steps and the migrators, and answers the first failure.
  BLxResult Restore();

private:
  struct StoredSegment {
    OzeSegment* segment;
    std::vector<OzeRef<OzeVMeta>> objects;
  };

  OzeMetaType const* LayoutOf(OzeMetaType const& level) override;
  OzeVMeta* ReadReference() override;
  void ReadObjectTable();
  BLxResult RestoreObject(OzeRef<OzeVMeta> const& object);

  OzeDatabase& m_document;
  std::vector<OzeMetaType const*> m_classes;
  std::unordered_map<OzeMetaType const*, std::unique_ptr<OzeMetaType>> m_layouts;
  std::vector<StoredSegment> m_segments;
};
