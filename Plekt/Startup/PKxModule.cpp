// The entry of the module. Classes, templates, style kinds, migrators and interfaces have registered
// themselves by the time it runs; attaching adds what needs the module's texts.

#include <utility>

#include "Plekt/Interfaces/PKxExtractRecognizers.h"
#include "Plekt/Interfaces/PKxFeatureInterfaces.h"
#include "Plekt/Styles/PKxStyleLibrary.h"
#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/oze/OzeMetaType.h"

namespace {

OzeModule const kModule(BLxGUID("{E902C3EC-C92E-11D3-B72C-0060B0FBA64A}"));

// Stands in the third and fourth digit of the module's message ids.
constexpr std::uint16_t kTextLibraryNumber = 0x26;

void* textLibrary = nullptr;

bool Attach(void* instance)
{
  OutputDebugStringW(L"Plekt.DLL Initializing!\n");
  DisableThreadLibraryCalls(instance);

  std::wstring path;
  BLxUtil::GetLPResourceDLLPath(L"PlektRes.dll", path);
  void* const texts = BLxUtil::LoadLibraryExW(path, BLxUtil::kLoadAsDataFile);
  if (!texts) {
    OutputDebugStringW(L"PlektRes not loaded");
    return false;
  }
  FreeLibrary(std::exchange(textLibrary, texts));
  BLx::RegisterDataFileLibrary(textLibrary, kTextLibraryNumber);
  PKxStyleLibrary::AddDefaultStyles();
  GYxFeatExtLib::GYxFeatureInterfaceMap::RegisterFeatures(PKxFeatureInterfaces::Records());
  AddExtractRecognizers();
  return true;
}

// Also right after an attach that failed.
void Detach()
{
  OutputDebugStringW(L"Plekt.DLL Terminating!\n");
  GYxFeatExtLib::GYxFeatureInterfaceMap::RemoveFeatures(PKxFeatureInterfaces::RecordsForRemoval());
  RemoveExtractRecognizers();
  FreeLibrary(std::exchange(textLibrary, nullptr));
}

}  // namespace

bool DllMain(void* instance, std::uint32_t reason, void* /*reserved*/)
{
  if (reason == kProcessAttach)
    return Attach(instance);
  if (reason == kProcessDetach)
    Detach();
  return true;
}
