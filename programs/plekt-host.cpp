// The smallest host: loads the sheet-metal module at run time, shows what it brought, and lets it go again.
//
//   plekt-host [module]       by default libPlekt.so beside the host's libraries

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include "host/blx/BLxPlatform.h"
#include "host/blx/BLxText.h"
#include "host/blx/BLxUtil.h"
#include "host/gy/features/GYxTemplateFactory.h"
#include "host/gy/interfaces/GYxExtractRecognizer.h"
#include "host/gy/interfaces/GYxFeatureInterface.h"
#include "host/oze/OzeMetaType.h"
#include "host/oze/OzeSegmentMigrator.h"
#include "host/qh/QHxStylesFactory.h"

namespace {

using BLx::MakeNarrowString;

void ShowFeatureKinds()
{
  auto const& kinds = GYxFeatExtLib::GYxFeatureInterfaceMap::All();
  std::printf("%zu feature kinds (* has its template)\n", kinds.size());
  for (GYxFeatExtLib::FeatureInterfaceInfo const& kind : kinds) {
    std::printf("  0x%X %c %s\n", kind.interface->GetFeatureTypeId(),
                GYxTemplateFactory::Find(kind.guid) ? '*' : ' ', MakeNarrowString(kind.name).c_str());
  }
}

void ShowTemplates()
{
  std::printf("%zu templates\n", GYxTemplateFactory::All().size());
  for (GYxTemplateFactory const* factory : GYxTemplateFactory::All()) {
    std::printf("  %s %s\n", factory->GetGuid().Text().c_str(),
                MakeNarrowString(BLx::LoadBLxMessage(factory->GetResourceId())).c_str());
  }
}

// Those after the first `ofHost`.
void ShowStyleKinds(std::size_t ofHost)
{
  auto const& kinds = QHxStylesFactory::All();
  std::printf("%zu style kinds\n", kinds.size() - ofHost);
  for (std::size_t index = ofHost; index < kinds.size(); ++index)
    std::printf("  %s, version %d\n", kinds[index]->Collection().c_str(), kinds[index]->CurrentVersion());
}

void ShowMigrators()
{
  std::printf("%zu migrators for older documents\n", OzeSegmentMigrator::All().size());
  for (OzeSegmentMigrator const* migrator : OzeSegmentMigrator::All())
    std::printf("  %s\n", MakeNarrowString(migrator->GetName()).c_str());
}

void ShowCounts()
{
  std::vector<OzeMetaType const*> classes = OzeMetaType::All();
  std::erase_if(classes, [](OzeMetaType const* record) { return record->GetModuleGuid().IsNil(); });
  std::printf("%zu persistent classes, %zu recognizers\n", classes.size(),
              GYxTemplateExtractRecognizerPriorityMgr::All().size());
}

int Fail(std::string const& why)
{
  std::fprintf(stderr, "plekt-host: %s\n", why.c_str());
  return EXIT_FAILURE;
}

std::string WhyNotAttached()
{
  std::wstring texts;
  bool const isThere = BLxUtil::GetLPResourceDLLPath(L"PlektRes.dll", texts);
  return "the module cannot start without its texts. It looked for the file " + MakeNarrowString(texts) +
         (isThere ? ", which cannot be read." : ", which is not there.");
}

}  // namespace

int main(int argumentCount, char** arguments)
{
  std::string const file = argumentCount > 1
                               ? std::filesystem::absolute(arguments[1]).string()
                               : MakeNarrowString(BLxUtil::GetRunnableDLLPathName(L"libPlekt.so"));
  std::size_t const styleKindsOfHost = QHxStylesFactory::All().size();

  void* const library = BLxUtil::LoadLibraryExW(BLx::MakeWideString(file), BLxUtil::kLoadAsProgram);
  if (!library)
    return Fail("the module " + file + " cannot be loaded: " + BLx::LastLoadFailure());
  auto const entry = reinterpret_cast<decltype(&DllMain)>(GetProcAddress(library, "DllMain"));
  if (!entry)
    return Fail(file + " is no module: it has no entry DllMain.");
  if (!entry(library, kProcessAttach, nullptr))
    return Fail(WhyNotAttached());

  ShowFeatureKinds();
  ShowTemplates();
  ShowStyleKinds(styleKindsOfHost);
  ShowMigrators();
  ShowCounts();
  std::fflush(stdout);

  entry(library, kProcessDetach, nullptr);
  FreeLibrary(library);
  return EXIT_SUCCESS;
}
