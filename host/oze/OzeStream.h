#pragma once

#include <any>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <vector>

#include "host/blx/BLxGUID.h"
#include "host/blx/BLxResult.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeRef.h"

// A stream cannot be read on. Loading a document catches it and refuses the document.
class OzeStreamError : public std::runtime_error {
public:
  using std::runtime_error::runtime_error;
};

// The bytes of records, being either written or read. What is read is outside input: reading beyond the
// record, a count that the rest cannot hold and a reference of the wrong class all throw OzeStreamError.
//
// Write and Read take every kind of field that OzeFields does, and are defined in its header. A plain stream
// lives in memory and stores references as empty ones; documents and cloning derive their own.
class OzeStream {
public:
  OzeStream() = default;                                // to write
  explicit OzeStream(std::vector<std::uint8_t> bytes);  // to read
  OzeStream(OzeStream const&) = delete;
  OzeStream& operator=(OzeStream const&) = delete;
  virtual ~OzeStream() = default;

  template <class V>
  void Write(V const& value);
  template <class V>
  void Read(V& value);

  void WriteCount(std::size_t count);
  // Refuses more items than the rest of the record can hold.
  std::uint32_t ReadCount(std::size_t leastBytesEach = 1);
  void WriteBytes(void const* data, std::size_t size);
  void ReadBytes(void* data, std::size_t size);

  bool Reading() const { return m_reading; }
  std::size_t BytesLeft() const { return m_end - m_position; }
  std::vector<std::uint8_t> const& Bytes() const { return m_bytes; }

  // The class level at hand, and the version of its layout. Only within a record.
  std::uint16_t Version() const { return m_level.GetMT()->GetVersion(); }

protected:
  // Each of these writes or reads, whichever the stream does.

  // One block for each class level, base first. Its length keeps the levels in step, whatever each one reads.
  void TransferObject(OzeVMeta& object);
  void TransferLevel(OzeVMeta& object, OzeMetaType const& level);

  // The record that says in which layout `level` stands in this stream.
  virtual OzeMetaType const* LayoutOf(OzeMetaType const& level);
  virtual void WriteReference(OzeRefBase const& reference);
  virtual OzeVMeta* ReadReference();

  // From here on reads what has been written.
  void Rewind();

  // While an object is cloned through this stream: who does it, and the values that travel as copies.
  OzeCloneCommander* m_commander = nullptr;
  std::vector<std::any> m_copies;
  std::size_t m_nextCopy = 0;
  bool m_sharingTargets = false;

private:
  friend class OzeFields;

  void RunLevel(OzeVMeta& object, OzeMetaType const& level);

  std::vector<std::uint8_t> m_bytes;
  std::size_t m_position = 0;
  std::size_t m_end = 0;  // of the block being read
  bool m_reading = false;
  OzeMetaContext m_level;
};
