#include "host/oze/OzeDocumentFormat.h"

#include <algorithm>
#include <limits>

#include "host/blx/BLxText.h"
#include "host/oze/OzeCodes.h"
#include "host/oze/OzeFields.h"
#include "host/oze/OzeSegmentMigrator.h"

namespace {

using Signature = std::array<char, 8>;
constexpr Signature kSignature{'O', 'z', 'e', 'D', 'o', 'c', '0', '1'};
constexpr std::size_t kMostSegments = std::numeric_limits<std::uint8_t>::max();
// Leaves a loaded segment room to count on without running over.
constexpr std::uint32_t kHighestNextId = std::numeric_limits<std::int32_t>::max();
constexpr char const* kFile = "oze/OzeDocumentFormat";

}  // namespace

OzeDocumentWriter::OzeDocumentWriter(OzeDatabase const& document, OzeDatabase::Versions const& older)
    : m_document(document), m_older(older)
{
}

std::vector<std::uint8_t> OzeDocumentWriter::WriteDocument()
{
  if (m_document.m_segments.size() > kMostSegments)
    throw OzeStreamError("the document has too many segments");

  // The records go first, for only they tell which classes occur.
  std::size_t const objectsBefore = CountObjects();
  for (auto const& segment : m_document.m_segments) {
    Write(segment->m_roots);
    for (OzeRef<OzeVMeta> const& object : segment->Objects())
      TransferObject(*object);
  }
  if (CountObjects() != objectsBefore)
    return {};

  OzeStream whole;
  whole.Write(kSignature);
  WriteClasses(whole);
  whole.WriteCount(m_document.m_segments.size());
  for (auto const& segment : m_document.m_segments)
    WriteObjectTable(*segment, whole);
  whole.WriteBytes(Bytes().data(), Bytes().size());
  return whole.Bytes();
}

std::size_t OzeDocumentWriter::CountObjects() const
{
  std::size_t count = 0;
  for (auto const& segment : m_document.m_segments)
    count += segment->Objects().size();
  return count;
}

void OzeDocumentWriter::WriteClasses(OzeStream& tables) const
{
  tables.WriteCount(m_layoutsInOrder.size());
  for (OzeMetaType const* layout : m_layoutsInOrder) {
    tables.Write(layout->GetName());
    tables.Write(layout->GetVersion());
  }
}

void OzeDocumentWriter::WriteObjectTable(OzeSegment const& segment, OzeStream& tables) const
{
  std::vector<OzeRef<OzeVMeta>> const objects = segment.Objects();
  tables.Write(segment.GetName());
  tables.Write(segment.GetObjectIds());
  tables.WriteCount(objects.size());
  for (OzeRef<OzeVMeta> const& object : objects) {
    OzeMetaType const* const record = object->GetMeta();
    if (!record->GetOperations().constructEmpty)
      throw OzeStreamError("an object is of the abstract class " + BLx::MakeNarrowString(record->GetName()));
    tables.Write(object.GetTargetIndex());
    tables.Write(m_classes.at(record).index);
  }
}

OzeMetaType const* OzeDocumentWriter::LayoutOf(OzeMetaType const& level)
{
  StoredClass& stored = m_classes[&level];
  if (!stored.layout) {
    auto const older = m_older.find(level.GetName());
    stored.layout = level.MakeStoredVersionMT(older != m_older.end() ? older->second : level.GetVersion());
    stored.index = static_cast<std::uint32_t>(m_layoutsInOrder.size());
    m_layoutsInOrder.push_back(stored.layout.get());
  }
  return stored.layout.get();
}

void OzeDocumentWriter::WriteReference(OzeRefBase const& reference)
{
  auto const& segments = m_document.m_segments;
  auto const home = std::find_if(segments.begin(), segments.end(), [&](auto const& segment) {
    return segment.get() == reference.GetTargetSegment();
  });
  if (home == segments.end())
    return Write(std::uint8_t{0});
  Write(static_cast<std::uint8_t>(home - segments.begin() + 1));
  Write(reference.GetTargetIndex());
}

OzeDocumentReader::OzeDocumentReader(std::vector<std::uint8_t> bytes, OzeDatabase& emptyDocument)
    : OzeStream(std::move(bytes)), m_document(emptyDocument)
{
}

bool OzeDocumentReader::HasSignature(std::vector<std::uint8_t> const& bytes)
{
  return bytes.size() >= kSignature.size() && std::equal(kSignature.begin(), kSignature.end(), bytes.begin());
}

BLxResult OzeDocumentReader::ReadHead()
{
  if (!HasSignature(Bytes()))
    return BLxError(OzeCode::kNotADocument, kFile);
  Signature skipped{};
  Read(skipped);

  for (std::uint32_t left = ReadCount(); left > 0; --left) {
    std::wstring name;
    std::uint16_t version = 0;
    Read(name);
    Read(version);
    OzeMetaType const* const record = OzeMetaType::Find(name);
    if (!record)
      return BLxError(OzeCode::kUnknownClass, kFile, {name});
    if (version > record->GetVersion())
      return BLxError(OzeCode::kNewerThanClass, kFile,
                      {name, std::to_wstring(version), std::to_wstring(record->GetVersion())});
    m_classes.push_back(record);
    m_layouts[record] = record->MakeStoredVersionMT(version);
  }
  return {};
}

void OzeDocumentReader::ReadObjects()
{
  std::uint32_t const segments = ReadCount();
  if (segments == 0 || segments > kMostSegments)
    throw OzeStreamError("the number of segments is impossible");
  while (m_segments.size() < segments)
    ReadObjectTable();

  for (StoredSegment const& stored : m_segments) {
    Read(stored.segment->m_roots);
    for (OzeRef<OzeVMeta> const& object : stored.objects)
      TransferObject(*object);
  }
  if (BytesLeft() > 0)
    throw OzeStreamError("there are bytes behind the last record");
}

void OzeDocumentReader::ReadObjectTable()
{
  std::wstring name;
  Read(name);
  OzeSegment& segment = *m_document.MakeSegment(name);
  if (m_document.m_segments.size() != m_segments.size() + 1 || !segment.m_handles.empty())
    throw OzeStreamError("the main segment is not the first, or two segments have one name");
  Read(segment.m_nextId);
  if (segment.m_nextId == 0 || segment.m_nextId > kHighestNextId)
    throw OzeStreamError("the next id of a segment is impossible");

  // All ids are set aside first: what a load constructor makes beside its object gets a fresh one.
  std::vector<std::pair<OzeHandle*, OzeMetaType const*>> reserved;
  std::uint32_t previous = 0;
  for (std::uint32_t left = ReadCount(2 * sizeof(std::uint32_t)); left > 0; --left) {
    std::uint32_t id = 0;
    std::uint32_t classIndex = 0;
    Read(id);
    Read(classIndex);
    if (id <= std::exchange(previous, id) || id >= segment.m_nextId)
      throw OzeStreamError("the ids of the objects are out of order");
    if (classIndex >= m_classes.size() || !m_classes[classIndex]->GetOperations().constructEmpty)
      throw OzeStreamError("the class of an object lies outside the table, or is abstract");
    reserved.emplace_back(&segment.ReserveHandle(id), m_classes[classIndex]);
  }

  StoredSegment& stored = m_segments.emplace_back(StoredSegment{&segment, {}});
  for (auto const& [handle, record] : reserved) {
    OzeBirth birth(*handle, record->GetSize());
    OzeVMeta* const object = record->GetOperations().constructEmpty(birth.Storage());
    birth.Succeed();
    stored.objects.emplace_back(object);
  }
}

BLxResult OzeDocumentReader::Restore()
{
  BLxResult result;
  for (StoredSegment const& stored : m_segments) {
    for (OzeRef<OzeVMeta> const& object : stored.objects)
      result.KeepFirst(RestoreObject(object));
  }
  for (StoredSegment const& stored : m_segments)
    Oze::RunMigrators(*stored.segment);
  return result;
}

// A step may delete objects, also its own.
BLxResult OzeDocumentReader::RestoreObject(OzeRef<OzeVMeta> const& object)
{
  if (!object)
    return {};
  BLxResult result;
  for (OzeMetaType const* level : object->GetMeta()->Levels()) {
    OzeMetaContext context(LayoutOf(*level));
    OzeMetaType::Operations const& own = level->GetOperations();
    auto const step = context.GetMT() == level ? own.postRestore : own.postRestoreMigrate;
    if (step && object)
      result.KeepFirst(step(*object, context));
  }
  return result;
}

OzeMetaType const* OzeDocumentReader::LayoutOf(OzeMetaType const& level)
{
  auto const stored = m_layouts.find(&level);
  if (stored == m_layouts.end())
    throw OzeStreamError("a class is missing from the table");
  return stored->second->GetVersion() == level.GetVersion() ? &level : stored->second.get();
}

OzeVMeta* OzeDocumentReader::ReadReference()
{
  std::uint8_t segment = 0;
  Read(segment);
  if (segment == 0)
    return nullptr;
  std::uint32_t id = 0;
  Read(id);
  OzeHandle const* const handle =
      segment <= m_segments.size() ? m_segments[segment - 1].segment->FindHandle(id) : nullptr;
  if (!handle)
    throw OzeStreamError("a reference leads outside the table of objects");
  return handle->object;
}
