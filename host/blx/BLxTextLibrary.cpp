#include "host/blx/BLxTextLibrary.h"

#include <charconv>
#include <fstream>
#include <map>
#include <memory>

#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"

namespace {

constexpr std::size_t kIdDigits = 8;

struct Libraries {
  std::map<void*, std::unique_ptr<BLxTextLibrary>> open;
  std::map<std::uint16_t, BLxTextLibrary const*> registered;
};

Libraries& TheLibraries()
{
  static Libraries libraries;
  return libraries;
}

std::uint16_t LibraryNumberOf(std::uint32_t id)
{
  return id >> 16 & 0xFF;
}

std::string WithLineBreaks(std::string text)
{
  for (std::size_t at = text.find("\\n"); at != std::string::npos; at = text.find("\\n", at))
    text.erase(at, 1)[at] = '\n';
  return text;
}

}  // namespace

bool BLxTextLibrary::Read(std::filesystem::path const& file)
{
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);) {
    if (line.ends_with('\r'))
      line.pop_back();
    if (line.size() <= kIdDigits || line[kIdDigits] != ' ')
      continue;
    std::uint32_t id = 0;
    char const* const idEnd = line.data() + kIdDigits;
    if (std::from_chars(line.data(), idEnd, id, 16).ptr == idEnd)
      m_texts.emplace(id, BLx::MakeWideString(WithLineBreaks(line.substr(kIdDigits + 1))));
  }
  return lines.eof() && !lines.bad();
}

BLxTextLibrary* BLxTextLibrary::Open(std::filesystem::path const& file)
{
  auto library = std::make_unique<BLxTextLibrary>();
  if (!library->Read(file))
    return nullptr;
  BLxTextLibrary* const handle = library.get();
  TheLibraries().open.emplace(handle, std::move(library));
  return handle;
}

bool BLxTextLibrary::Close(void* handle)
{
  std::erase_if(TheLibraries().registered, [&](auto const& entry) { return entry.second == handle; });
  return TheLibraries().open.erase(handle) != 0;
}

bool BLxTextLibrary::IsOpen(void* handle)
{
  return TheLibraries().open.contains(handle);
}

void BLxTextLibrary::Register(void* handle, std::uint16_t number)
{
  if (IsOpen(handle))
    TheLibraries().registered[number] = static_cast<BLxTextLibrary const*>(handle);
}

std::wstring const* BLxTextLibrary::Find(std::uint32_t id)
{
  static BLxTextLibrary const hostTexts = [] {
    BLxTextLibrary library;
    library.Read(BLx::MakeNarrowString(BLxUtil::GetRunnableDLLPathName(L"HostTexts.txt")));
    return library;
  }();

  auto const& registered = TheLibraries().registered;
  auto const owner = registered.find(LibraryNumberOf(id));
  auto const& texts = (owner != registered.end() ? *owner->second : hostTexts).m_texts;
  auto const text = texts.find(id);
  return text != texts.end() ? &text->second : nullptr;
}
