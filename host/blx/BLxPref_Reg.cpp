#include "host/blx/BLxPref_Reg.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <list>
#include <map>

#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"

struct BLxPrefKey {
  std::string section;
  std::map<std::string, std::string> entries;
};

namespace {

constexpr char const* kSystemSection = "System";

std::list<BLxPrefKey>& OpenKeys()
{
  static std::list<BLxPrefKey> keys;
  return keys;
}

std::filesystem::path PreferencesFile()
{
  if (char const* const chosen = std::getenv("PLEKT_PREFERENCES"))
    return chosen;
  if (char const* const folder = std::getenv("XDG_CONFIG_HOME"); folder && *folder)
    return std::filesystem::path(folder) / "plekt/preferences.ini";
  if (char const* const home = std::getenv("HOME"))
    return std::filesystem::path(home) / ".config/plekt/preferences.ini";
  return {};
}

std::string Trimmed(std::string const& text)
{
  constexpr char const* kBlanks = " \t\r";
  std::size_t const first = text.find_first_not_of(kBlanks);
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

// False unless the file has the key's section, or one below it. It is read anew each time, so a change of the
// preferences counts at once.
bool ReadSection(BLxPrefKey& key)
{
  std::ifstream lines(PreferencesFile());
  bool found = false;
  bool inside = false;
  for (std::string line; std::getline(lines, line);) {
    line = Trimmed(line);
    if (line.starts_with('[')) {
      inside = line == '[' + key.section + ']';
      found = found || inside || line.starts_with('[' + key.section + '/');
    } else if (std::size_t const sign = line.find('='); inside && sign != std::string::npos) {
      key.entries[Trimmed(line.substr(0, sign))] = Trimmed(line.substr(sign + 1));
    }
  }
  return found;
}

}  // namespace

BLxPrefKey* BLxUtil::GetSystemKey()
{
  static BLxPrefKey root{kSystemSection, {}};
  return &root;
}

std::wstring BLxUtil::GetSystemPreferencesKeyString()
{
  return L"Preferences";
}

std::wstring BLxUtil::GetPreferencesSheetMetalKeyString()
{
  return L"SheetMetal";
}

BLxPrefKey* BLxPref_Reg::OpenKey(BLxPrefKey* parent, std::wstring const& name)
{
  if (!parent)
    return nullptr;
  BLxPrefKey key{parent->section + '/' + BLx::MakeNarrowString(name), {}};
  std::replace(key.section.begin(), key.section.end(), '\\', '/');
  return ReadSection(key) ? &OpenKeys().emplace_back(std::move(key)) : nullptr;
}

bool BLxPref_Reg::Read(BLxPrefKey* key, std::wstring const& name, bool& value)
{
  if (!key)
    return false;
  auto const entry = key->entries.find(BLx::MakeNarrowString(name));
  if (entry == key->entries.end())
    return false;
  bool const yes = entry->second == "1" || entry->second == "true";
  if (!yes && entry->second != "0" && entry->second != "false")
    return false;
  value = yes;
  return true;
}

void BLxPref_Reg::CloseKey(BLxPrefKey* key)
{
  OpenKeys().remove_if([&](BLxPrefKey const& open) { return &open == key; });
}
