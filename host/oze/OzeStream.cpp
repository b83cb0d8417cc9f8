/*
 * Writes and reads records in a buffer of bytes. TransferObject goes through the class levels of
 * an object, TransferLevel frames each as a block headed by its length, and RunLevel lets the
 * class's own operations or its Fields handle the content. While reading, m_end marks the
 * innermost block, and the checks of size and count are made against it.
 */
#include "host/oze/OzeStream.h"

#include <cstring>
#include <limits>

#include "host/oze/OzeFields.h"

OzeStream::OzeStream(std::vector<std::uint8_t> bytes) : m_bytes(std::move(bytes))
{
  Rewind();
}

void OzeStream::Rewind()
{
  m_reading = true;
  m_position = 0;
  m_end = m_bytes.size();
}

void OzeStream::WriteBytes(void const* data, std::size_t size)
{
  auto const* const first = static_cast<std::uint8_t const*>(data);
  m_bytes.insert(m_bytes.end(), first, first + size);
}

void OzeStream::ReadBytes(void* data, std::size_t size)
{
  if (size > BytesLeft())
    throw OzeStreamError("a record is cut off");
  // An empty buffer may answer a null pointer, which memcpy must not get even for size 0.
  if (size > 0)
    std::memcpy(data, m_bytes.data() + m_position, size);
  m_position += size;
}

void OzeStream::WriteCount(std::size_t count)
{
  if (count > std::numeric_limits<std::uint32_t>::max())
    throw OzeStreamError("there are too many items to store");
  Write(static_cast<std::uint32_t>(count));
}

std::uint32_t OzeStream::ReadCount(std::size_t leastBytesEach)
{
  std::uint32_t count = 0;
  Read(count);
  // With 20 bytes left and at least 8 for each item, 20 / 8 = 2 and a count of 3 throws. Dividing
  // avoids the overflow that a product could have.
  if (count > BytesLeft() / std::max<std::size_t>(leastBytesEach, 1))
    throw OzeStreamError("a count goes beyond the rest of its record");
  return count;
}

void OzeStream::TransferObject(OzeVMeta& object)
{
  for (OzeMetaType const* level : object.GetMeta()->Levels())
    TransferLevel(object, *level);
}

void OzeStream::TransferLevel(OzeVMeta& object, OzeMetaType const& level)
{
  OzeMetaContext const outerLevel = std::exchange(m_level, OzeMetaContext(LayoutOf(level)));
  if (m_reading) {
    // ReadCount checks the length against the enclosing block, so the inner end cannot lie beyond
    // the outer one.
    std::uint32_t const length = ReadCount();
    std::size_t const outerEnd = std::exchange(m_end, m_position + length);
    RunLevel(object, level);
    // Jumps to the end of this block, however little the level has read, and puts the outer end
    // back.
    m_position = std::exchange(m_end, outerEnd);
  } else {
    std::uint32_t length = 0;
    // Holds the place of the length until the level is written. The buffer may move meanwhile, so
    // the place is kept as an offset.
    Write(length);
    std::size_t const start = m_bytes.size();
    RunLevel(object, level);
    length = static_cast<std::uint32_t>(m_bytes.size() - start);
    std::memcpy(m_bytes.data() + start - sizeof length, &length, sizeof length);
  }
  m_level = outerLevel;
}

// What a class does by hand goes before its Fields, except in cloning: only Fields knows what a clone shares.
void OzeStream::RunLevel(OzeVMeta& object, OzeMetaType const& level)
{
  OzeMetaType::Operations const& own = level.GetOperations();
  bool const byHand = !m_commander || !own.fields;
  if (byHand && !m_reading && own.save)
    return own.save(object, *this);
  // Has to be asked before `load`, which would otherwise get the old layout too.
  if (byHand && m_reading && own.loadMigrate && Version() < level.GetVersion())
    return own.loadMigrate(object, *this);
  if (byHand && m_reading && own.load)
    return own.load(object, *this);
  if (own.fields) {
    OzeFields fields(*this);
    own.fields(object, fields);
  }
}

OzeMetaType const* OzeStream::LayoutOf(OzeMetaType const& level)
{
  return &level;
}

void OzeStream::WriteReference(OzeRefBase const& /*reference*/)
{
  Write(false);
}

OzeVMeta* OzeStream::ReadReference()
{
  bool hasTarget = false;
  Read(hasTarget);
  if (hasTarget)
    throw OzeStreamError("a reference stands outside a document");
  return nullptr;
}
