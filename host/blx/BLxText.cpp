#include "host/blx/BLxText.h"

#include <cstdarg>
#include <cwchar>
#include <string_view>

#include "host/blx/BLxLocaleEnglishSwitch.h"
#include "host/blx/BLxStringResource.h"
#include "host/blx/BLxTextLibrary.h"

namespace {

constexpr char32_t kReplacementCharacter = 0xFFFD;
constexpr std::size_t kLongestFormattedText = 1 << 24;

bool IsCharacter(char32_t code)
{
  return code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
}

std::wstring FillPlaces(std::wstring const& text, std::vector<std::wstring> const& arguments)
{
  std::wstring filled;
  for (std::size_t at = 0; at < text.size(); ++at) {
    if (text[at] != L'%' || text[at + 1] < L'1' || text[at + 1] > L'5') {
      filled += text[at];
      continue;
    }
    std::size_t const place = text[++at] - L'1';
    if (place < arguments.size())
      filled += arguments[place];
  }
  return filled;
}

// In a wide format the C library takes %s and %c for narrow text.
std::wstring WithWideConversions(std::wstring format)
{
  for (std::size_t at = format.find(L'%'); at != std::wstring::npos; at = format.find(L'%', at + 1)) {
    at = format.find_first_not_of(L"-+ #0123456789.*", at + 1);
    if (at == std::wstring::npos)
      break;
    if (format[at] == L's' || format[at] == L'c')
      format.insert(at, 1, L'l');
  }
  return format;
}

std::wstring Format(wchar_t const* format, std::va_list arguments)
{
  BLxLocaleEnglishSwitch const decimalPoint;
  std::wstring const wideFormat = WithWideConversions(format);
  // vswprintf does not tell the room it needs.
  for (std::size_t room = 128; room <= kLongestFormattedText; room *= 4) {
    std::wstring text(room, L'\0');
    std::va_list attempt;
    va_copy(attempt, arguments);
    int const length = std::vswprintf(text.data(), room, wideFormat.c_str(), attempt);
    va_end(attempt);
    if (length >= 0)
      return text.substr(0, length);
  }
  return {};
}

// Takes one character off the front of UTF-8 text, or the bytes that fail to be one.
char32_t TakeCharacter(std::string_view& text)
{
  auto const lead = static_cast<unsigned char>(text.front());
  text.remove_prefix(1);
  if (lead < 0x80)
    return lead;
  if (lead < 0xC0 || lead >= 0xF8)
    return kReplacementCharacter;

  int const followers = 1 + (lead >= 0xE0) + (lead >= 0xF0);
  char32_t code = lead & (0x3F >> followers);
  for (int i = 0; i < followers; ++i) {
    if (text.empty() || (text.front() & 0xC0) != 0x80)
      return kReplacementCharacter;
    code = code << 6 | (text.front() & 0x3F);
    text.remove_prefix(1);
  }
  constexpr char32_t kLeastCode[] = {0, 0x80, 0x800, 0x10000};
  return code >= kLeastCode[followers] && IsCharacter(code) ? code : kReplacementCharacter;
}

}  // namespace

std::wstring BLx::LoadBLxMessage(std::uint32_t id, std::vector<std::wstring> const& arguments)
{
  if (id == 0)
    return {};
  std::wstring const* const text = BLxTextLibrary::Find(id);
  return text ? FillPlaces(*text, arguments) : FormatString16(L"id_%08X", id);
}

bool BLx::HasText(std::uint32_t id)
{
  return BLxTextLibrary::Find(id) != nullptr;
}

void BLx::RegisterDataFileLibrary(void* library, std::uint16_t number)
{
  BLxTextLibrary::Register(library, number);
}

std::wstring BLx::FormatString16(wchar_t const* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  std::wstring text = Format(format, arguments);
  va_end(arguments);
  return text;
}

std::string BLx::FormatString8(wchar_t const* format, ...)
{
  std::va_list arguments;
  va_start(arguments, format);
  std::wstring const text = Format(format, arguments);
  va_end(arguments);
  return MakeNarrowString(text);
}

std::string BLx::MakeNarrowString(std::wstring const& text)
{
  constexpr unsigned kLeadBits[] = {0, 0xC0, 0xE0, 0xF0};
  std::string narrow;
  for (wchar_t const letter : text) {
    char32_t const code = IsCharacter(letter) ? static_cast<char32_t>(letter) : kReplacementCharacter;
    int followers = (code >= 0x80) + (code >= 0x800) + (code >= 0x10000);
    narrow += static_cast<char>(kLeadBits[followers] | code >> 6 * followers);
    while (followers-- > 0)
      narrow += static_cast<char>(0x80 | (code >> 6 * followers & 0x3F));
  }
  return narrow;
}

std::wstring BLx::MakeWideString(std::string const& text)
{
  std::wstring wide;
  for (std::string_view rest = text; !rest.empty();)
    wide += static_cast<wchar_t>(TakeCharacter(rest));
  return wide;
}

BLxStringResource::operator std::wstring() const
{
  return BLx::LoadBLxMessage(id, argument);
}

BLxLocaleEnglishSwitch::BLxLocaleEnglishSwitch()
{
  static locale_t const plain = newlocale(LC_ALL_MASK, "C", nullptr);
  m_before = uselocale(plain);
}

BLxLocaleEnglishSwitch::~BLxLocaleEnglishSwitch()
{
  uselocale(m_before);
}
