#pragma once

#include <cstdint>
#include <string>

// An open section of the preferences file.
struct BLxPrefKey;

// Reads the user's preferences. They stand in the file that the variable PLEKT_PREFERENCES names, else in
// plekt/preferences.ini in the user's configuration folder:
//
//   [System/Preferences/SheetMetal]
//   UseArcUnrollAPI = 1
//
// Every operation takes a null key, and answers as for a missing one.
struct BLxPref_Reg {
  // The section `name` below `parent`, to be closed by the caller; null when there is none.
  static BLxPrefKey* OpenKey(BLxPrefKey* parent, std::wstring const& name);
  // False, and `value` as it was, unless the entry is 0, 1, false or true.
  static bool Read(BLxPrefKey* key, std::wstring const& name, bool& value);
  static void CloseKey(BLxPrefKey* key);
};
