#include "host/oze/OzeFields.h"

#include <bit>

static_assert(std::endian::native == std::endian::little, "numbers are stored as they lie in memory");

namespace {

// A character beyond 16 bits is stored as two units, each of which carries ten bits of it.
constexpr char32_t kFirstWideCharacter = 0x10000, kHighSurrogate = 0xD800, kLowSurrogate = 0xDC00,
                   kTenBits = 0x3FF;

std::u16string ToUnits(std::wstring const& text)
{
  std::u16string units;
  for (char32_t const code : text) {
    if (code < kFirstWideCharacter) {
      units += static_cast<char16_t>(code);
      continue;
    }
    units += static_cast<char16_t>(kHighSurrogate | ((code - kFirstWideCharacter) >> 10 & kTenBits));
    units += static_cast<char16_t>(kLowSurrogate | (code & kTenBits));
  }
  return units;
}

std::wstring FromUnits(std::u16string const& units)
{
  std::wstring text;
  for (std::size_t at = 0; at < units.size(); ++at) {
    char32_t code = units[at];
    if ((code & ~kTenBits) == kHighSurrogate && (units[at + 1] & ~kTenBits) == kLowSurrogate)
      code = kFirstWideCharacter + ((code & kTenBits) << 10 | (units[++at] & kTenBits));
    text += static_cast<wchar_t>(code);
  }
  return text;
}

}  // namespace

void OzeFields::Bytes(void* data, std::size_t size)
{
  if (Reading())
    m_stream.ReadBytes(data, size);
  else
    m_stream.WriteBytes(data, size);
}

void OzeFields::Simple(bool& value)
{
  std::uint8_t byte = !Reading() && value;
  Bytes(&byte, sizeof byte);
  if (Reading())
    value = byte != 0;
}

void OzeFields::Simple(std::string& text)
{
  if (Reading())
    text.resize(m_stream.ReadCount());
  else
    m_stream.WriteCount(text.size());
  Bytes(text.data(), text.size());
}

void OzeFields::Simple(std::wstring& text)
{
  std::u16string units = Reading() ? std::u16string(m_stream.ReadCount(sizeof(char16_t)), 0) : ToUnits(text);
  if (!Reading())
    m_stream.WriteCount(units.size());
  Bytes(units.data(), units.size() * sizeof(char16_t));
  if (Reading())
    text = FromUnits(units);
}

void OzeFields::Simple(BLxGUID& guid)
{
  Bytes(guid.words.data(), sizeof guid.words);
}

void OzeFields::Simple(BLxResult& result)
{
  if (Cloning())
    return Copy(result);
  std::uint32_t code = result.GetStringId();
  Bytes(&code, sizeof code);
  if (Reading())
    result = BLxResultCode{code};
}

void OzeFields::Reference(OzeRefBase& reference)
{
  if (Reading())
    reference = m_stream.ReadReference();
  else
    m_stream.WriteReference(reference);
}

// A counterpart of another class merely leaves the clone's reference empty.
void OzeFields::RefuseTarget() const
{
  if (!Cloning())
    throw OzeStreamError("a reference leads to an object of the wrong class");
}

// The byte keeps true that every item of a container takes some room, which counts are checked against.
void OzeFields::Hold(std::any copy)
{
  m_stream.Write(true);
  m_stream.m_copies.push_back(std::move(copy));
}

std::any const& OzeFields::NextHeld()
{
  bool held = false;
  m_stream.Read(held);
  return m_stream.m_copies.at(m_stream.m_nextCopy++);
}

std::size_t OzeFields::Head(TypeCode container, std::size_t count, TypeCode first, TypeCode second)
{
  auto const code = [this](TypeCode expected, TypeCode older) {
    TypeCode found = expected;
    Enumeration(found);
    if (found != expected && found != older)
      throw OzeStreamError("a list is not of the expected kind");
  };

  code(container, container);
  if (Reading())
    count = m_stream.ReadCount();
  else
    m_stream.WriteCount(count);
  // A list among the items has a head of its own, whether or not it once stood in a struct.
  for (TypeCode const item : {first, second}) {
    if (count > 0 && item != kNoItem)
      code(item, item == kReference ? kReference : kValue);
  }
  return count;
}
