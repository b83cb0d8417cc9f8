#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

// Texts by id, formatting and the conversion between narrow and wide strings.
//
// A text library is a UTF-8 file with one line a text: "6026058D Thickness". Empty lines and lines that start
// with # are skipped, and \n in a text is a line break. The host's own texts are always there.

namespace BLx {

// The text of an id with `arguments` in its places %1 to %5; a place without argument stays empty. An unknown
// id gives "id_6026058D", which shows what is missing and is still a valid parameter name.
std::wstring LoadBLxMessage(std::uint32_t id, std::vector<std::wstring> const& arguments);

template <class... W>
std::wstring LoadBLxMessage(std::uint32_t id, W const&... arguments)
{
  return LoadBLxMessage(id, std::vector<std::wstring>{std::wstring(arguments)...});
}

bool HasText(std::uint32_t id);

// From now on `library`, a text file opened by BLxUtil::LoadLibraryExW, answers the ids whose third and
// fourth hexadecimal digit are `number`, until it is freed.
void RegisterDataFileLibrary(void* library, std::uint16_t number);

// As wprintf, but %s takes wide text and numbers have a decimal point in every locale: what these write goes
// back into expressions and files.
std::wstring FormatString16(wchar_t const* format, ...);
std::string FormatString8(wchar_t const* format, ...);

// Narrow strings are UTF-8, also as paths. What is no valid character becomes U+FFFD.
std::string MakeNarrowString(std::wstring const& text);
std::wstring MakeWideString(std::string const& text);

}  // namespace BLx
