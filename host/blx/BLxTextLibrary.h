#pragma once

#include <cstdint>
#include <filesystem>
#include <string>
#include <unordered_map>

// An open file of texts: what the handle of a data library points to. BLxText.h describes the file.
class BLxTextLibrary {
public:
  // Null when the file cannot be read. Lines that are no "id text" are skipped.
  static BLxTextLibrary* Open(std::filesystem::path const& file);
  // False when `handle` is no open text library.
  static bool Close(void* handle);
  static bool IsOpen(void* handle);

  // Lets an open library answer the ids of that library number.
  static void Register(void* handle, std::uint16_t number);
  // From the library registered for the id, else from the host's own texts. Null when there is none.
  static std::wstring const* Find(std::uint32_t id);

private:
  bool Read(std::filesystem::path const& file);

  std::unordered_map<std::uint32_t, std::wstring> m_texts;
};
