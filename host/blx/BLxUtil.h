#pragma once

#include <cstdint>
#include <string>

struct BLxPrefKey;

// The surroundings of the process: variables, folders, libraries, preferences.
struct BLxUtil {
  static constexpr std::uint32_t kLoadAsProgram = 0, kLoadAsDataFile = 2;

  static bool EnvVarExistsAndEquals(char const* name, char const* value);

  // A folder that only this process uses, without a separator at the end; it goes when the process ends. The
  // files exchanged there have fixed names, so a shared folder would not do.
  static std::wstring GetTempDirEnvVar();

  // Where the text library `file` is looked for, and whether it is there. "PlektRes.dll" is the file
  // PlektRes.txt beside the host's libraries, or in the folder that the variable PLEKT_TEXTS names.
  static bool GetLPResourceDLLPath(std::wstring const& file, std::wstring& path);
  // The place of `file` in the folder of the host's libraries.
  static std::wstring GetRunnableDLLPathName(std::wstring const& file);
  // Opens a text library (kLoadAsDataFile) or a program library. Null when it is not there. See FreeLibrary.
  static void* LoadLibraryExW(std::wstring const& path, std::uint32_t flags);

  // The root of the preferences, which needs no closing.
  static BLxPrefKey* GetSystemKey();
  static std::wstring GetSystemPreferencesKeyString();
  static std::wstring GetPreferencesSheetMetalKeyString();
};
