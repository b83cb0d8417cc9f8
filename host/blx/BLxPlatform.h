#pragma once

#include <cstdint>
#include <string>
#include <vector>

// The few calls of the operating system that a module makes.

inline constexpr std::uint32_t kProcessDetach = 0, kProcessAttach = 1;

// The entry of a module. The program calls it with kProcessAttach after static initialisation and before any
// document, and gives up when the answer is false; and with kProcessDetach at the end.
extern "C" bool DllMain(void* instance, std::uint32_t reason, void* reserved);

// An entry of a program library from BLxUtil::LoadLibraryExW; null when there is none.
void* GetProcAddress(void* library, char const* entry);
// Takes every handle of BLxUtil::LoadLibraryExW; false for null. A program library stays loaded.
bool FreeLibrary(void* library);
// There are no notices about threads to switch off here.
inline void DisableThreadLibraryCalls(void* /*instance*/) {}

// Writes a line for the developer to the error stream.
void OutputDebugStringW(wchar_t const* text);

namespace BLx {

// The system's own words for why the last program library could not be loaded.
std::string LastLoadFailure();

// Empties the list of what OutputDebugStringW was given, and answers it.
std::vector<std::wstring> TakeDebugLines();

}  // namespace BLx
